/*
 * Shows a summary of logged GitHub API calls beside the cost items that grew or are largest. The
 * caller owns the data: it passes the summary, the loading flag and the error, and gets `onReload`
 * called when the button is pressed. Each half falls back to a hint on how to fill it when its
 * data is missing or empty. `GithubUsage` and `CostRows` cut their lists to a fixed length and
 * keep the order they are given.
 */
import { RefreshCw } from 'lucide-react';
import type { ReactNode } from 'react';
import type { CostItem, UsageDiagnostics } from '#shared/costs/usageDiagnostics';
import { Badge, Button, Panel } from '../kit';
import { formatCostDollars } from './amounts';

/**
 * Further endpoints are left out without a note. The list is cut, not sorted, so the summary has
 * to put the important ones first.
 */
const SHOWN_ENDPOINTS = 7;
/**
 * Applies to each of the two cost lists separately, so up to twelve rows can appear.
 */
const SHOWN_ITEMS = 6;

interface UsageDiagnosticsPanelProps {
  summary: UsageDiagnostics | null;
  /**
   * Blocks the button and spins its icon, while the summary already there stays readable.
   */
  loading: boolean;
  /**
   * Shown above the summary, not in place of it.
   */
  error: string | null;
  onReload(): void;
}

/** Where GitHub's quota and the money go, as this computer's own log tells it. */
export const UsageDiagnosticsPanel = ({ summary, loading, error, onReload }: UsageDiagnosticsPanelProps) => (
  <Panel
    title="API・コスト診断ログ"
    actions={
      <Button
        size="small"
        disabled={loading}
        onClick={onReload}
        icon={<RefreshCw className={loading ? 'size-3.5 animate-spin' : 'size-3.5'} aria-hidden />}
      >
        集計を更新
      </Button>
    }
  >
    <p className="text-xs text-mute">
      このMacのAPI呼び出しと費用スナップショットを端末内へ記録します。トークン・本文・クエリ値は保存しません。
    </p>
    {error !== null && (
      <p role="alert" className="mt-2 text-xs text-danger">
        {error}
      </p>
    )}
    <div className="mt-4 grid gap-6 min-[1000px]:grid-cols-2">
      <Part title="GitHub API消費">
        {summary && summary.github.localRequests > 0 ? (
          <GithubUsage github={summary.github} />
        ) : (
          <Nothing>このバージョンでAPIを呼び出すと、エンドポイント別の回数がここへ表示されます。</Nothing>
        )}
      </Part>
      <Part title="コスト増加箇所">
        <p className="text-xs text-mute">
          「増加」は異なる取得日時の直近2スナップショットを比較します。リポジトリ別はGitHub Actionsの別軸内訳です。
        </p>
        <h4 className="mt-3 text-xs font-semibold">前回取得からの増加</h4>
        <CostRows
          items={summary?.cost.increases ?? []}
          emptyText="費用データを2回取得すると、増加したサービスを順位表示します。"
        />
        <h4 className="mt-3 text-xs font-semibold">当月累計の大きい項目</h4>
        <CostRows
          items={summary?.cost.current ?? []}
          emptyText="「最新に更新」で費用を取得すると、サービス別の累計を表示します。"
        />
      </Part>
    </div>
    {summary && (
      <p className="mt-4 truncate text-xs text-mute" title={summary.logPath}>
        保存先: {summary.logPath}
      </p>
    )}
  </Panel>
);

/**
 * The title is also the section's accessible name, so screen readers can announce it as a region.
 */
const Part = ({ title, children }: { title: string; children: ReactNode }) => (
  <section aria-label={title} className="min-w-0">
    <h3 className="mb-2 text-sm">{title}</h3>
    {children}
  </section>
);

const Nothing = ({ children }: { children: string }) => (
  <p className="my-2 rounded-lg bg-hover px-3 py-2 text-xs text-mute">{children}</p>
);

function GithubUsage({ github }: { github: UsageDiagnostics['github'] }) {
  const { latestRemaining, latestLimit } = github;
  // 4200 left of 5000 reads "4200/5000", and an unknown limit gives just "4200". If the remaining
  // number is unknown, the limit is not shown either.
  const limit = latestLimit === null ? '' : `/${latestLimit}`;
  // Null means unknown and becomes dashes further down; a real 0 is kept, because `??` replaces
  // only null and undefined.
  const figures = [
    { label: 'このMacの記録', value: github.localRequests },
    { label: 'GitHub側の増分', value: github.rateObservedConsumed },
    { label: '別端末等の推定', value: github.unobservedRequests, look: 'text-warning' },
    { label: '残り', value: latestRemaining === null ? null : `${latestRemaining}${limit}` },
  ];
  // The key joins method and path, since one path can be called with several methods.
  return (
    <>
      <dl className="grid grid-cols-4 gap-2">
        {figures.map(({ label, value, look }) => (
          <div key={label} className="min-w-0 rounded-lg bg-hover px-2.5 py-2">
            <dt className="text-xs text-mute">{label}</dt>
            <dd className={`text-sm font-bold wrap-anywhere tabular-nums ${look ?? ''}`}>{value ?? '--'}</dd>
          </div>
        ))}
      </dl>
      <ol className="mt-3 divide-y divide-line">
        {github.endpoints.slice(0, SHOWN_ENDPOINTS).map(({ method, path, count, errors }) => (
          <li key={`${method} ${path}`} className="flex items-center gap-2 py-1.5 text-xs">
            <Badge>{method}</Badge>
            <span className="min-w-0 flex-1 truncate font-mono" title={path}>
              {path}
            </span>
            {errors > 0 && <span className="text-danger tabular-nums">失敗 {errors}</span>}
            <span className="font-semibold tabular-nums">{count}回</span>
          </li>
        ))}
      </ol>
    </>
  );
}

function CostRows({ items, emptyText }: { items: readonly CostItem[]; emptyText: string }) {
  // A missing summary reaches this as an empty list too, so both cases show the same hint.
  if (items.length === 0) return <Nothing>{emptyText}</Nothing>;
  // The rank is the position in the list. Repository rows split up Actions costs that service rows
  // may already contain, so the amounts must not be added up.
  return (
    <ol className="divide-y divide-line">
      {items.slice(0, SHOWN_ITEMS).map(({ key, label, scope, dollars }, index) => (
        <li key={key} className="flex items-center gap-2 py-1.5 text-xs">
          <span className="w-4 text-right text-mute tabular-nums">{index + 1}</span>
          <span className="min-w-0 flex-1 truncate" title={label}>
            {label}
          </span>
          <Badge>{scope === 'repository' ? 'リポジトリ別' : 'サービス別'}</Badge>
          <span className="min-w-14 text-right font-semibold tabular-nums">{formatCostDollars(dollars)}</span>
        </li>
      ))}
    </ol>
  );
}
