/*
 * Draws the verdict ledger's totals as a percentage, a bar and a row of tiles, with buttons that
 * start, pause or reset the automatic dispatch. One view object, built from the totals on each
 * render, feeds the completion line, the bar and the tiles, so the three agree. No state is held
 * here and nothing is changed: a press goes up through a callback, and its effect comes back as
 * new props.
 */
import clsx from 'clsx';
import { Layers, Pause, Play, RotateCcw } from 'lucide-react';
import {
  ITV2_CATEGORY_DESCRIPTIONS,
  ITV2_CATEGORY_LABELS,
  type Itv2Category,
  type Itv2Progress,
} from '#shared/tests/ledger';
import { Badge, Button, Notice, Panel, Tooltip } from '../kit';
import { buildItv2View, type Itv2View } from './figures';
import { ProgressBar } from './ProgressBar';

interface Controls {
  /**
   * Disables whichever of start or pause is shown, and reset too. hasCampaign reaches the start
   * button alone, which it marks as busy.
   */
  busy: boolean;
  /** A campaign is on its way or not over yet, whatever the ledger says: another start would do nothing. */
  hasCampaign: boolean;
  onResume(): void;
  onPause(): void;
  onReset(): void;
  /** Why the last of them failed. */
  error: string | null;
}

interface Itv2ProgressCardProps {
  progress: Itv2Progress | null;
  error: string | null;
  onOpenCategory(category: Itv2Category): void;
  controls: Controls;
}

/** The verdict ledger: how many cases have a verdict, and the automatic dispatch that works on the others. */
export function Itv2ProgressCard({ progress, error, onOpenCategory, controls }: Itv2ProgressCardProps) {
  // Without a ledger there is no card: an error gives the notice alone, and no error gives false,
  // which React draws as nothing. Once there is a ledger, the error prop is not shown beside the
  // figures.
  if (!progress) return error !== null && <Notice tone="danger">v2進捗を取得できません: {error}</Notice>;
  // dispatching may be undefined. The badge is then left out, as neither state can be claimed,
  // while the buttons take it as false and offer the start.
  const { dispatching, generatedAt, totals } = progress;
  const view = buildItv2View(totals);
  return (
    <Panel
      icon={<Layers aria-hidden className="size-4" />}
      title="判定台帳(常時最新)"
      actions={
        <>
          {dispatching !== undefined && (
            <Badge tone={dispatching ? 'success' : 'neutral'}>自動配信 {dispatching ? '稼働中' : '停止中'}</Badge>
          )}
          <span className="text-xs text-mute tabular-nums">{new Date(generatedAt).toLocaleString('ja-JP')} 更新</span>
        </>
      }
    >
      <div className="flex flex-wrap items-center gap-x-6 gap-y-3">
        <Dispatch {...controls} dispatching={dispatching ?? false} />
        <Completion view={view} />
      </div>
      <ProgressBar
        label="v2テスト完了ケース進捗"
        percent={view.percent}
        text={`${view.executed} / ${view.total} 件`}
        fill="bg-linear-to-r from-info to-success"
        className="mt-3"
      />
      <Tiles view={view} onOpenCategory={onOpenCategory} />
    </Panel>
  );
}

/**
 * Offers either pause or start, by what the ledger says of the dispatch, and reset beside both.
 * Start can still be on show while a campaign is under way, because the ledger may not tell of it
 * yet; hasCampaign marks the button busy for that time.
 */
function Dispatch({
  dispatching,
  busy,
  hasCampaign,
  onResume,
  onPause,
  onReset,
  error,
}: Controls & { dispatching: boolean }) {
  return (
    <div className="flex min-w-0 flex-1 flex-wrap items-center gap-2">
      {dispatching ? (
        <Tooltip text="自動配信を止めます。判定台帳の結果はそのまま残り、再開するとこの続きから配ります">
          <Button size="small" disabled={busy} icon={<Pause aria-hidden className="size-3.5" />} onClick={onPause}>
            自動配信を停止
          </Button>
        </Tooltip>
      ) : (
        <Tooltip text="未実施・要再テストのケースを Cloudflare Sandbox で順に実行します。判定台帳の続きから配ります">
          <Button
            size="small"
            tone="accent"
            busy={hasCampaign}
            disabled={busy}
            icon={<Play aria-hidden className="size-3.5" />}
            onClick={onResume}
          >
            自動配信を開始
          </Button>
        </Tooltip>
      )}
      <Tooltip text="判定台帳を作り直します。これまでの OK・NG の結果を引き継がず、全ケースを未実施からやり直します">
        <Button
          size="small"
          tone="quiet"
          disabled={busy}
          icon={<RotateCcw aria-hidden className="size-3.5" />}
          onClick={onReset}
          className="enabled:hover:text-danger!"
        >
          最初からやり直す
        </Button>
      </Tooltip>
      {error !== null && (
        <p role="alert" className="text-xs text-danger wrap-anywhere">
          {error}
        </p>
      )}
    </div>
  );
}

/**
 * The numbers are taken from the view as they are; nothing is added up here, though the tooltip
 * spells out executed as a sum of four of them. The badges for unexecuted and retrying cases go
 * away at zero.
 */
function Completion({ view }: { view: Itv2View }) {
  const { okConfirmed, ng, unknown, deferred, executed, total, remaining, percent, unexecuted, retrying } = view;
  // Unknown verdicts are named in the label only when nothing remains. With remaining 0 and
  // unknown 3 it reads 完了・要確認 3件; with remaining 5 and unknown 3 it is the plain 完了, and the 3 are
  // found in the tooltip and the tile.
  const label = remaining === 0 && unknown > 0 ? `完了・要確認 ${unknown}件 ` : '完了 ';
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1 text-sm tabular-nums">
      <span className="text-2xl font-bold">{percent}%</span>
      <Tooltip
        text={`自動テストが終端まで到達したケースです。現行コードでOK ${okConfirmed} + NG ${ng} + 完了・要確認 ${unknown} + 自動テスト対象外 ${deferred} = ${executed}。要再テスト・再試行中・未実施は含みません`}
      >
        <span className="text-mute">
          {label}
          <strong className="text-ink">{executed}</strong> / {total} 件
        </span>
      </Tooltip>
      {unexecuted > 0 && <Badge>未実施 {unexecuted}</Badge>}
      {retrying > 0 && (
        <Tooltip text="自動で再テストされる順番待ちのケースです(人の対応は不要)">
          <span>
            <Badge tone="info">再テスト中 {retrying}</Badge>
          </span>
        </Tooltip>
      )}
    </div>
  );
}

/**
 * Pairs the category that a click opens with the field of the view that is counted, as their names
 * mostly differ: blocked counts unknown, skipped counts deferred, recheck counts stale. "as const"
 * keeps the literal types, so view[count] compiles and a misspelt field does not.
 */
const TILES = [
  { category: 'ng', count: 'ng', tone: 'text-danger' },
  { category: 'blocked', count: 'unknown', tone: 'text-warning' },
  { category: 'skipped', count: 'deferred', tone: 'text-mute' },
  { category: 'recheck', count: 'stale', tone: 'text-info' },
] as const;

/**
 * Shared by the plain OK tile and the buttons so that they look alike; the pointer and hover
 * styles are added only to the tiles that can be clicked.
 */
const tileLook = 'flex min-w-0 flex-col items-start justify-between rounded-lg border border-line px-3 py-2 text-left';

/**
 * OK is a plain box because it has no list to open; the tiles from TILES are buttons. The grid has
 * five columns for OK and those four, so another entry in TILES would wrap onto a second row
 * unless the column count is changed with it.
 */
const Tiles = ({ view, onOpenCategory }: { view: Itv2View } & Pick<Itv2ProgressCardProps, 'onOpenCategory'>) => (
  <div className="mt-4 grid grid-cols-5 gap-2">
    <Tooltip text="現行コードで期待どおり動いたケースです">
      <div className={tileLook}>
        <TileText label="OK" count={view.okConfirmed} tone="text-success" />
      </div>
    </Tooltip>
    {TILES.map(({ category, count, tone }) => (
      <Tooltip key={category} text={`${ITV2_CATEGORY_DESCRIPTIONS[category]}(クリックで一覧)`}>
        <button
          type="button"
          onClick={() => onOpenCategory(category)}
          className={clsx(tileLook, 'cursor-pointer hover:border-accent hover:bg-hover')}
        >
          <TileText label={ITV2_CATEGORY_LABELS[category]} count={view[count]} tone={tone} />
        </button>
      </Tooltip>
    ))}
  </div>
);

/**
 * A fragment and not an element of its own, so that the label and the count are direct children of
 * the tile's flex column, which spreads them apart.
 */
const TileText = ({ label, count, tone }: { label: string; count: number; tone: string }) => (
  <>
    <span className="text-xs text-mute">{label}</span>
    <span className={clsx('text-xl font-bold tabular-nums', tone)}>{count}</span>
  </>
);
