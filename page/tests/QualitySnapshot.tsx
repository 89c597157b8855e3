/*
 * Shows the result counts of a catalogue as a progress card and three tiles for OK, NG and
 * unconfirmed. The caller passes in the counts, and nothing here is stored or fetched. The NG tile
 * sits inside a button that calls back to the parent, which decides what opens. While earlier
 * results are still being read, the percentage and bar pulse and a status line says that the
 * numbers aren't final yet.
 */
import clsx from 'clsx';
import type { ReactNode } from 'react';
import { Card, Spinner } from '../kit';
import { ProgressBar } from './ProgressBar';
import type { OverallCounts } from './progressFigures';

interface QualitySnapshotProps {
  overall: OverallCounts;
  /** Results that are still to be read. */
  pendingResults: number;
  /** The failed cases that have a ticket. */
  ngEntries: readonly unknown[];
  onOpenNg(): void;
  /** A campaign runs what is left by itself. */
  locked: boolean;
}

/** How the whole catalogue came out, for a project without a verdict ledger. */
export function QualitySnapshot({ overall, pendingResults, ngEntries, onOpenNg, locked }: QualitySnapshotProps) {
  const { executed, total, ok, ng, unknown } = overall;
  // An empty catalogue gives 0 instead of a division by zero. Rounding can hide small steps: 1 of
  // 300 gives 0%, yet the bar is still drawn at 2 because something was executed.
  const percent = total > 0 ? Math.round((executed / total) * 100) : 0;
  const isLoading = pendingResults > 0;
  // The button and its tooltip follow this list, while the number on the tile and the hint below
  // it follow `ng`. They are separate inputs, so the caller has to keep them in step.
  const hasNg = ngEntries.length > 0;
  return (
    <>
      <div className="grid grid-cols-3 gap-3 @min-[760px]:grid-cols-[minmax(0,2fr)_1fr_1fr_1fr]">
        <Card className="col-span-3 @min-[760px]:col-span-1">
          <h3 className="text-xs text-mute">テストケース消化率</h3>
          <p className="flex items-baseline gap-3 tabular-nums">
            <span className={clsx('text-2xl font-bold', isLoading && 'animate-pulse')}>{percent}%</span>
            <span className="text-sm text-mute">
              {executed} / {total} 件
            </span>
          </p>
          <ProgressBar
            label="テストケース進捗"
            percent={percent}
            text={`${executed} / ${total} 件`}
            shown={executed > 0 ? Math.max(2, percent) : 0}
            className={clsx('mt-2', isLoading && 'animate-pulse')}
          />
          <p className="mt-2 text-xs text-mute">
            {total > executed
              ? `${locked ? '完了runの確定結果を累積・' : ''}残り ${total - executed} ケース`
              : '定義済みケースをすべて確認済みです'}
          </p>
        </Card>
        <Figure label="OK" count={ok} tone="text-success">
          正常を確認
        </Figure>
        <button
          type="button"
          disabled={!hasNg}
          onClick={onOpenNg}
          title={hasNg ? 'NGケースの内容と関連チケットの対応状況を確認できます' : 'NGのケースはありません'}
          className="cursor-pointer rounded-card text-left enabled:hover:brightness-95 disabled:cursor-default"
        >
          <Figure label="NG" count={ng} tone="text-danger">
            {ng > 0 ? 'クリックして内容を確認' : '問題なし'}
          </Figure>
        </button>
        <Figure label="未確認" count={unknown} tone="text-warning">
          判定待ち・環境要因
        </Figure>
      </div>
      {isLoading && (
        <p role="status" className="flex items-center gap-2 text-xs text-mute tabular-nums">
          <Spinner className="size-3.5" />
          過去の実行結果を読み込み中です。残り {pendingResults} 件の取得後に集計が確定します
        </p>
      )}
    </>
  );
}

interface FigureProps {
  label: string;
  count: number;
  tone: string;
  children: ReactNode;
}

/**
 * `tone` is a text colour class for the number alone. The full height keeps the tiles level with
 * the taller progress card in the same grid row.
 */
const Figure = ({ label, count, tone, children }: FigureProps) => (
  <Card className="h-full">
    <span className="block text-xs text-mute">{label}</span>
    <span className={clsx('block text-2xl font-bold tabular-nums', tone)}>{count}</span>
    <span className="block text-xs text-mute">{children}</span>
  </Card>
);
