/*
 * Builds the summary tab: three headline figures, the comparison of services, the daily chart, AI
 * usage, diagnostics and the editor for fixed costs. Nearly all of it derives from the cost store
 * on each render, so a refresh or an edited fixed cost shows up everywhere at once. The sum of the
 * fixed costs feeds the forecast, the service cards and the AI card alike.
 */
import { CircleDollarSign, TrendingUp, Wallet } from 'lucide-react';
import type { ReactNode } from 'react';
import type { AppSettings } from '#shared/core/settings';
import {
  type CostSnapshot,
  snapshotCloudflareFixedDollars,
  snapshotGcpDollars,
  snapshotVariableDollars,
} from '#shared/costs/costSnapshot';
import { AiUsageCostCard } from './AiUsageCostCard';
import { formatCostDollars } from './amounts';
import { CostHistoryChart } from './CostHistoryChart';
import { CostServiceOverview } from './CostServiceOverview';
import { useCostStore } from './costStore';
import { enrichCurrentCostHistory } from './dailyCosts';
import { FixedCostsEditor } from './FixedCostsEditor';
import { monthEndCosts } from './forecast';
import { SectionCard, SummaryTile } from './parts';

/**
 * Only undefined counts as unknown. A cost of 0 is a real amount and is written out.
 */
const orUnknown = (dollars: number | undefined) => (dollars === undefined ? '--' : formatCostDollars(dollars));

/**
 * Cloudflare enters with its usage alone, since its plan fee is counted among the fixed costs.
 */
const variableNote = (snapshot: CostSnapshot) =>
  [
    `GitHub ${orUnknown(snapshot.github?.totalDollars)}`,
    `Google 約${formatCostDollars(snapshotGcpDollars(snapshot))}`,
    `Cloudflare ${orUnknown(snapshot.cloudflare?.usageDollars)}`,
  ].join('・');

/**
 * The first case that fits wins. Two entries and a plan give both texts, a plan without entries
 * gives the plan alone, and neither gives the hint where to register costs.
 */
function fixedNote(count: number, planDollars: number, loading: boolean): string {
  if (loading) return 'チーム共有設定を同期中です';
  const plans = planDollars > 0 ? `Cloudflareプラン ${formatCostDollars(planDollars)}` : '';
  // The filter drops an empty plan text, which would otherwise leave a separator at the end.
  if (count > 0) return [`${count}件の登録費用`, plans].filter(Boolean).join('・');
  return plans ? `${plans}を自動集計` : '下の「月額固定費」から全員共通で登録できます';
}

/** Everything together. The diagnostics outlive this tab, so the page brings them. */
export function CostSummary({ settings, diagnostics }: { settings: AppSettings; diagnostics: ReactNode }) {
  const { snapshot, history, fixedMonthlyCosts, fixedMonthlyCostsLoading } = useCostStore();
  // The shared list wins as soon as it is there, even when it is empty. The settings fill in only
  // while it is null.
  const fixedCosts = fixedMonthlyCosts?.costs ?? settings.fixedMonthlyCosts;
  const ownFixedDollars = fixedCosts.reduce((sum, { dollars }) => sum + dollars, 0);
  const planDollars = snapshot ? snapshotCloudflareFixedDollars(snapshot) : 0;
  // Stays null without a snapshot, which turns the forecast tile to "--" and its explanation.
  const monthEnd = snapshot && monthEndCosts(snapshot, ownFixedDollars);
  // The chart gets the history enriched with the current snapshot, while the number of days beside
  // its title counts the recorded entries.
  return (
    <>
      <div className="grid gap-3 sm:grid-cols-3">
        <SummaryTile
          icon={<Wallet className="size-4" aria-hidden />}
          label="今月ここまで（変動費）"
          value={snapshot ? formatCostDollars(snapshotVariableDollars(snapshot)) : '--'}
          description={snapshot ? variableNote(snapshot) : '「最新に更新」で当月の費用を取得します'}
        />
        <SummaryTile
          icon={<TrendingUp className="size-4" aria-hidden />}
          label="月末予想"
          value={monthEnd ? `約${formatCostDollars(monthEnd.totalDollars)}` : '--'}
          description={
            monthEnd
              ? `変動費 約${formatCostDollars(monthEnd.projectedDollars)}・保存容量 ${formatCostDollars(monthEnd.storageDollars)}・固定費 ${formatCostDollars(monthEnd.fixedDollars)}`
              : '月初からの実績を日割りで外挿します'
          }
          warning={monthEnd?.lowConfidence ? '月初のため予想精度は低めです' : null}
        />
        <SummaryTile
          icon={<CircleDollarSign className="size-4" aria-hidden />}
          label="月額固定費"
          value={formatCostDollars(ownFixedDollars + planDollars)}
          description={fixedNote(fixedCosts.length, planDollars, fixedMonthlyCostsLoading)}
        />
      </div>
      <CostServiceOverview snapshot={snapshot} aiFixedDollars={ownFixedDollars} />
      <SectionCard
        title="全体の日次推移（加算額・USD）"
        description="Cloudflareは請求実額の日次按分、GitHubとGoogle Cloudは前回取得からの加算額(記録のない日をまたぐ場合は次の取得日に合算)。Artifact Registryの月額推計は除きます"
        aside={`${history.length}日分`}
      >
        <CostHistoryChart
          entries={snapshot ? enrichCurrentCostHistory(history, snapshot) : history}
          cloudflareDaily={snapshot?.cloudflare?.dailyUsage}
        />
      </SectionCard>
      <AiUsageCostCard fixedTotalDollars={ownFixedDollars} />
      {diagnostics}
      <FixedCostsEditor costs={fixedCosts} />
    </>
  );
}
