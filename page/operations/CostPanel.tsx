/*
 * Shows the month's costs on the overview: the amount so far, the forecast and a breakdown by
 * source. The figures arrive ready in `summary`, while the cost store tells whether they are being
 * read, how old they are and what failed. Figures already there stay visible during a later
 * reading and after a failure, with a note about their state.
 */
import { CircleDollarSign } from 'lucide-react';
import { formatCostDollars, useCostStore } from '../costs';
import { EmptyState } from '../kit';
import { relativeTime } from '../shell';
import { Link, LoadingStatus, OverviewLoading, OverviewPanel } from './OverviewParts';
import type { OverviewCostSummary } from './overviewSignals';

/** In the order of the breakdown. */
const COLORS = ['#4779de', '#708ba6', '#d6a46c', '#96b7a9'];

/**
 * Keeps an unknown amount apart from a real zero, which is formatted as money.
 */
const orNothing = (dollars: number | null) => (dollars === null ? '—' : formatCostDollars(dollars));

export function CostPanel({ summary, onOpenCost }: { summary: OverviewCostSummary; onOpenCost(): void }) {
  // Covers both readings, the costs and the fixed monthly costs, and only marks the panel as
  // loading.
  const isReading = useCostStore((store) => store.loading || store.fixedMonthlyCostsLoading);
  // The placeholder replaces the figures only while no snapshot exists. Reading the fixed monthly
  // costs alone does not bring it up.
  const isFirst = useCostStore((store) => store.loading && !store.snapshot);
  return (
    <OverviewPanel
      title="費用"
      label="03 / COST INSIGHT"
      icon={<CircleDollarSign className="size-4" aria-hidden />}
      action={<Link onOpen={onOpenCost}>詳細</Link>}
      loading={isReading}
    >
      {isFirst ? (
        <OverviewLoading kind="cost" label="費用を集計しています…" />
      ) : (
        <OverviewCosts summary={summary} isReading={isReading} />
      )}
    </OverviewPanel>
  );
}

/**
 * The warning appears when the summary is partial or either reading failed, but its sentence about
 * earlier values needs `error` itself. The footer puts a running reading first, then the age of
 * the snapshot, and points to the settings only when there is neither.
 */
function OverviewCosts({ summary, isReading }: { summary: OverviewCostSummary; isReading: boolean }) {
  // Taken without a selector, so this part renders again on every change in the store.
  const { snapshot, loading, error, fixedMonthlyCostsError } = useCostStore();
  const { period, total, forecast, hasData, lowConfidence, partial } = summary;
  return (
    <div className="flex min-h-[191px] flex-1 flex-col gap-3 px-4 py-3">
      <div className="grid grid-cols-2 gap-4">
        <Amount
          label={`${period ?? '今月'}の取得済み費用`}
          unit="USD"
          value={orNothing(total)}
          note="固定費・Google Cloudの推計を含む"
        />
        <Amount
          label="月末の見込み"
          value={orNothing(forecast)}
          note={lowConfidence ? '月初のため予想精度は低めです' : '取得時点の変動費を日割り推計'}
        />
      </div>
      {hasData ? <Breakdown rows={summary.breakdown} /> : <EmptyState title="費用データは未取得です" />}
      {(partial || error !== null || fixedMonthlyCostsError !== null) && (
        <p role="status" className="text-xs text-warning">
          一部の費用を取得できていません。表示額は取得済みの範囲です。
          {error !== null && ' 更新に失敗したため前回値を表示しています。'}
        </p>
      )}
      <div className="mt-auto flex flex-wrap justify-between gap-x-4 text-xs text-mute">
        <span>
          {loading
            ? '費用を取得中…'
            : snapshot
              ? `取得 ${relativeTime(snapshot.capturedAt)}`
              : '接続設定は費用の詳細画面で確認できます。'}
        </span>
        {isReading && <LoadingStatus label="表示中の費用を更新しています…" />}
      </div>
    </div>
  );
}

interface AmountProps {
  label: string;
  unit?: string;
  value: string;
  note: string;
}

const Amount = ({ label, unit, value, note }: AmountProps) => (
  <div className="min-w-0">
    <p className="text-xs text-mute">
      {label} {unit}
    </p>
    <p className="text-2xl leading-tight font-bold tabular-nums">{value}</p>
    <p className="text-xs text-mute">{note}</p>
  </div>
);

/**
 * Draws the bar and its legend from the same rows. Colours go by position, so the order of `rows`
 * has to match that of `COLORS`, and a row beyond the fourth would have none. An unread amount
 * takes no width in the bar, but the legend names it as not obtained instead of showing zero.
 */
function Breakdown({ rows }: { rows: OverviewCostSummary['breakdown'] }) {
  const sum = rows.reduce((dollars, { value }) => dollars + (value ?? 0), 0);
  // Shares are of the known amounts: 30, 10 and an unread one make a sum of 40 and widths of 75,
  // 25 and 0 percent. The check on `sum` avoids dividing by zero when nothing is known or all
  // amounts are 0.
  const share = (value: number | null) => (sum > 0 ? ((value ?? 0) / sum) * 100 : 0);
  return (
    <>
      <div aria-hidden className="flex h-2 overflow-hidden rounded-full bg-track">
        {rows.map(({ label, value }, index) => (
          <span key={label} style={{ width: `${share(value)}%`, background: COLORS[index] }} />
        ))}
      </div>
      <ul className="grid grid-cols-2 gap-x-6 gap-y-1 text-xs">
        {rows.map(({ label, value }, index) => (
          <li key={label} className="flex items-center gap-2">
            <span aria-hidden style={{ background: COLORS[index] }} className="size-2 shrink-0 rounded-full" />
            <span className="min-w-0 flex-1 truncate text-mute">{label}</span>
            <span className="font-semibold tabular-nums">{value === null ? '未取得' : formatCostDollars(value)}</span>
          </li>
        ))}
      </ul>
    </>
  );
}
