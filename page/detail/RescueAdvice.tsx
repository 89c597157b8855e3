/*
 * Supplies the pieces that surround the advice on a stuck ticket: why it waits, where the advice
 * came from, placeholders, and the policies recorded so far. They take their data as props and
 * change nothing themselves; a wish for new advice goes out through onRegenerate. The status of
 * the rescue entry decides whether the source line shows a running count of seconds or the author
 * of finished advice.
 */
import clsx from 'clsx';
import { Lightbulb, Sparkles } from 'lucide-react';
import { HUMAN_ACTION_STATE_NAME, START_STATE_NAME } from '#shared/board/states';
import { Badge, Button } from '../kit';
import { formatLocalDateTime, useNow } from '../shell';
import { SectionTitle } from './parts';
import type { RescueEntry } from './rescueStore';
import type { RecordedPolicy } from './resumePolicy';

/** Why the ticket is here, and what the button at the bottom will do. */
export function StuckNote({ stateName = '-', laps }: { stateName: string | undefined; laps: number }) {
  // A missing state name has become "-" by now, so it counts as not waiting and the closing
  // sentence prints the dash.
  const isWaiting = stateName === HUMAN_ACTION_STATE_NAME;
  return (
    <section
      className={clsx(
        'flex items-start gap-2 rounded-card border p-3 text-xs leading-relaxed',
        isWaiting ? 'border-danger/35 bg-danger/10' : 'border-line bg-hover',
      )}
    >
      <Lightbulb aria-hidden className={clsx('mt-0.5 size-4 shrink-0', isWaiting ? 'text-danger' : 'text-mute')} />
      <div className="min-w-0">
        <h3 className={clsx('text-sm', isWaiting && 'text-danger')}>
          {isWaiting ? '要人間対応 — 人の判断が必要です' : '対応方針の記録'}
        </h3>
        {laps > 0 && (
          <p>
            実装中になった回数：<strong className="tabular-nums">{laps}</strong>回（初回を含む）
            <span className="block text-mute">
              ステータスの変更履歴から数えています。レビューからの差し戻しや、手動で「実装中」に戻した場合も含みます。
            </span>
          </p>
        )}
        <p className="mt-1 text-mute">
          {isWaiting
            ? `AIが原因の整理と推奨対応を自動生成しています。方針を選んで実行すると、方針をコメントに記録し「要対応」ラベルを外して「${START_STATE_NAME}」へ戻して、再開を要求します。実行開始は受付後に確認します`
            : `このチケットは現在「${stateName}」です。推奨対応は参考表示です。再開対象の実行と必要条件を確認してください`}
        </p>
      </div>
    </section>
  );
}

interface AdviceSourceProps {
  entry: RescueEntry | undefined;
  /**
   * The present count, to be compared with the one stored in the entry. Advice written at 2 laps
   * on a ticket now at 3 is marked as made at 2; with equal counts the remark is left out.
   */
  laps: number;
  onRegenerate(): void;
}

/** Who wrote the advice and when, and the way to have it written anew. */
export function AdviceSource({ entry, laps, onRegenerate }: AdviceSourceProps) {
  // False without an entry. TypeScript carries this test into the branch below, where
  // entry.startedAt is read without a further check.
  const isComing = entry?.status === 'loading';
  return (
    <div className="flex min-h-9 items-center gap-3 text-xs text-mute">
      <Button size="small" icon={<Sparkles className="size-3.5" />} busy={isComing} onClick={onRegenerate}>
        AIで生成し直す(5〜10分程度)
      </Button>
      {isComing ? (
        <ComingAdvice startedAt={entry.startedAt} />
      ) : (
        entry?.source === 'ai' && (
          <span>
            <Badge tone="accent">AI生成</Badge> {entry.by && `(${entry.by}さんが生成・チーム共有)`}
            {entry.laps !== laps && `・実装中への変更${entry.laps}回の時点で生成`}
          </span>
        )
      )}
    </div>
  );
}

/**
 * A component of its own, so the clock hook is in use only while advice is being written, and
 * updates from it render this line alone.
 */
function ComingAdvice({ startedAt }: { startedAt: number }) {
  // Both times are in milliseconds: a start at 10000 and a present of 12600 give 2.6, shown as 3.
  // The lower bound of 0 covers a clock value slightly older than the start, which would otherwise
  // count from below zero.
  const seconds = Math.max(0, Math.round((useNow(1000) - startedAt) / 1000));
  return (
    <p className="tabular-nums">
      AIが原因と推奨対応を生成しています… {seconds}
      秒(Sandbox準備とコード調査を含め5〜10分程度。他の画面に移動しても続行されます)
    </p>
  );
}

/** Where the cause and the recommendation will stand. */
export const AdvicePlaceholders = () => (
  <div aria-hidden className="flex animate-appear-late flex-col gap-3">
    <div className="h-20 rounded-card bg-hover" />
    <div className="h-28 rounded-card bg-hover" />
  </div>
);

/**
 * Entries appear in the order given. createdAt is the key, so no two policies in the list may
 * share it.
 */
export const RecordedPolicies = ({ policies }: { policies: readonly RecordedPolicy[] }) => (
  <section>
    <SectionTitle title={`記録済みの対応方針(${policies.length}件)`} />
    <ol className="mt-2 flex flex-col gap-2">
      {policies.map(({ createdAt, by, policy }) => (
        <li key={createdAt} className="rounded-lg border border-line px-3 py-2">
          <p className="text-xs text-mute tabular-nums">
            {formatLocalDateTime(createdAt)}・{by}さんが記録
          </p>
          <p className="mt-0.5 text-sm wrap-anywhere whitespace-pre-wrap">{policy}</p>
        </li>
      ))}
    </ol>
  </section>
);
