/*
 * Shows one month of GitHub costs: metric cards, the Actions budget, and bars by repository and by
 * product. All figures derive from `detail` on each render, and nothing is kept in state. The
 * budget is measured against Actions costs alone, not against the total. `GithubCostDashboard`
 * works out the percentage once and hands it to the card note and to `ActionsBudget`, so both show
 * the same number.
 */
import clsx from 'clsx';
import { FolderGit2, ReceiptText, Wallet, Workflow } from 'lucide-react';
import type { GithubCostDetail } from '#shared/costs/costSnapshot';
import { Card, Meter, Notice } from '../kit';
import { GithubIcon } from '../shell';
import { formatCostDollars } from './amounts';
import { CostBar, DashboardHeading, EmptyDashboard, MetricCard, MetricRow, RatioRow, SectionCard } from './parts';
import { serviceLooks } from './serviceLooks';

/**
 * Used by the empty and the filled page alike, which add their own description. `as const` keeps
 * the tone a literal type instead of widening it to string.
 */
const heading = {
  eyebrow: 'DEVELOPER COST',
  title: 'GitHub',
  icon: <GithubIcon className="size-5" />,
  tone: 'github' as const,
};

interface GithubCostDashboardProps {
  detail: GithubCostDetail | null;
  /**
   * May come together with a detail: the figures then stay on the page with the error above them.
   * Without a detail it goes to the empty page.
   */
  error: string | null;
}

export function GithubCostDashboard({ detail, error }: GithubCostDashboardProps) {
  if (!detail) {
    return (
      <>
        <DashboardHeading {...heading} description="課金APIの実額（無料枠適用後）" />
        <EmptyDashboard message="GitHubの費用データがありません" error={error} />
      </>
    );
  }
  const { org, totalDollars, actionsDollars, budgetDollars, byProduct, actionsByRepo } = detail;
  // 45 of 60 dollars gives 75, and 75 of 50 is capped at 100. Without a budget, or with one of
  // zero, there is no percentage, which avoids a division by zero and hides the budget section.
  const usedPercent =
    budgetDollars !== null && budgetDollars > 0
      ? Math.min(Math.round((actionsDollars / budgetDollars) * 100), 100)
      : null;
  // Overspending leaves 0 rather than a negative rest: 60 spent of 50 gives 0. Null means that no
  // budget is known and is shown as dashes.
  const left = budgetDollars === null ? null : Math.max(budgetDollars - actionsDollars, 0);
  // The extra 0 matters for an empty list, where `Math.max()` would give -Infinity.
  const mostOfProducts = Math.max(...byProduct.map(({ dollars }) => dollars), 0);
  return (
    <>
      <DashboardHeading {...heading} description={`${org}・課金APIの実額（無料枠適用後）`} />
      {error !== null && <Notice tone="danger">{error}</Notice>}
      <MetricRow>
        <MetricCard
          tone="github"
          icon={<ReceiptText className="size-4" aria-hidden />}
          label="当月合計"
          value={formatCostDollars(totalDollars)}
          note={`${byProduct.length}プロダクトの課金実額`}
        />
        <MetricCard
          tone="github"
          icon={<Workflow className="size-4" aria-hidden />}
          label="GitHub Actions"
          value={`${formatCostDollars(actionsDollars)} 使用`}
          note="無料枠適用後の当月実額"
        />
        <MetricCard
          tone="github"
          icon={<Wallet className="size-4" aria-hidden />}
          label="予算残額"
          value={left === null ? '--' : formatCostDollars(left)}
          note={usedPercent === null ? '組織予算は未設定です' : `予算の${usedPercent}%を使用`}
        />
        <MetricCard
          tone="github"
          icon={<FolderGit2 className="size-4" aria-hidden />}
          label="リポジトリ"
          value={String(actionsByRepo.length)}
          note="Actions費用が記録されたプロジェクト"
        />
      </MetricRow>
      {budgetDollars !== null && usedPercent !== null && (
        <ActionsBudget spent={actionsDollars} budget={budgetDollars} usedPercent={usedPercent} />
      )}
      <div className="grid items-start gap-4 min-[1000px]:grid-cols-[minmax(0,2fr)_minmax(0,1fr)]">
        <Repositories rows={actionsByRepo} />
        <SectionCard title="プロダクト別" description="GitHub課金APIのプロダクト集計">
          {byProduct.map(({ product, dollars }) => (
            <RatioRow key={product} label={product} dollars={dollars} maxDollars={mostOfProducts} tone="github" />
          ))}
        </SectionCard>
      </div>
    </>
  );
}

/** Calm until the budget runs short. */
function budgetLook(usedPercent: number): { ink: string; fill: string } {
  // The higher limit has to be tested first, or 95 would end as a mere warning. The percentage
  // arrives rounded, so 89.5% spent already counts as 90.
  if (usedPercent >= 90) return { ink: 'text-danger', fill: 'bg-danger' };
  return usedPercent >= 70 ? { ink: 'text-warning', fill: 'bg-warning' } : serviceLooks.github;
}

/**
 * Rendered only with a budget above zero, because `usedPercent` is null otherwise. The text shows
 * the real amounts, so spending beyond the budget can still be read there while the meter stops at
 * 100.
 */
function ActionsBudget({ spent, budget, usedPercent }: { spent: number; budget: number; usedPercent: number }) {
  const { ink, fill } = budgetLook(usedPercent);
  return (
    <SectionCard
      title="Actions予算"
      description={`${formatCostDollars(spent)} / ${formatCostDollars(budget)}`}
      aside={<span className={clsx('text-sm font-semibold', ink)}>{usedPercent}%</span>}
    >
      <Meter label="使ったActions予算" value={usedPercent} least={0.02} fill={fill} />
    </SectionCard>
  );
}

function Repositories({ rows }: { rows: GithubCostDetail['actionsByRepo'] }) {
  // The longest bar is the dearest repository. The product bars have a scale of their own, so
  // lengths cannot be compared between the two cards.
  const most = Math.max(...rows.map(({ dollars }) => dollars), 0);
  return (
    <SectionCard
      title="リポジトリ別"
      description="GitHub Actionsの費用をリポジトリ単位で表示します"
      aside={`${rows.length}件`}
    >
      {rows.length === 0 && <p className="text-sm text-mute">リポジトリ別の費用はありません</p>}
      <ul className="grid gap-3 sm:grid-cols-2">
        {rows.map(({ repositoryName, dollars }) => (
          <li key={repositoryName} className="min-w-0">
            <Card className="flex flex-col gap-2">
              <p className="flex items-center gap-2 text-sm font-semibold">
                <GithubIcon className="size-4 shrink-0 text-violet" />
                <span className="min-w-0 flex-1 truncate" title={repositoryName}>
                  {repositoryName}
                </span>
                <span className="tabular-nums">{formatCostDollars(dollars)}</span>
              </p>
              <CostBar label={repositoryName} dollars={dollars} maxDollars={most} tone="github" />
            </Card>
          </li>
        ))}
      </ul>
    </SectionCard>
  );
}
