/*
 * Turns campaign records, live run counts and job keys into the texts and figures that people see.
 * Its functions are pure and share no state, so they can be called in any order.
 */
import type { IntegrationCampaign } from '#shared/tests/campaigns';
import type { IntegrationLiveProgress } from '#shared/tests/records';

const STOP_REASON_LABELS: Readonly<Record<string, string>> = {
  unknown_needs_triage: '人による判定が必要なケースが残ったため停止しました',
  stall: '同じ未解決状態が続いたため停止しました',
  max_runs: '最大実行回数に到達したため停止しました',
  dependency_not_ready: '依存データを準備できないため停止しました',
  no_dispatchable_batch: '次に実行できるテストがないため停止しました',
  runtime_drift: '実行環境のリビジョンが変化したため停止しました',
  shadow_plan_completed: 'Shadow計画の確認が完了しました',
  manual_stop: '画面から停止されました',
};

export function stopReasonLabel(reason: string | null): string {
  if (reason === null) return 'オーケストレーターが停止しました';
  return STOP_REASON_LABELS[reason] ?? `停止理由: ${reason}`;
}

/** How far a campaign is, with what its run under way has already decided. */
export function displayProgress(
  campaign: Pick<
    IntegrationCampaign,
    'status' | 'totalCases' | 'processedCases' | 'remainingCases' | 'progressPercent'
  >,
  live: Pick<IntegrationLiveProgress, 'resolved'> | null,
) {
  const { status, totalCases, remainingCases } = campaign;
  // Missing live progress counts as zero.
  const resolved = status === 'active' ? (live?.resolved ?? 0) : 0;
  // Kept between 0 and the cases left: with four left, 9 becomes 4 and -2 becomes 0.
  const liveResolvedCases = Math.min(Math.max(0, resolved), remainingCases);
  const processedCases = Math.min(totalCases, campaign.processedCases + liveResolvedCases);
  // Remaining and percent both follow from the capped count, so they agree. A total of zero would
  // make the division NaN, hence the campaign's own percent.
  return {
    processedCases,
    remainingCases: totalCases - processedCases,
    progressPercent:
      totalCases === 0 ? campaign.progressPercent : Math.min(100, Math.round((processedCases / totalCases) * 100)),
    liveResolvedCases,
  };
}

/** A parallel job is named by its unit, perhaps with a part of it; of units that begin alike the longest counts. */
export function streamLabel(
  { key }: { key: string },
  scopes: readonly string[],
  unitNames: Readonly<Record<string, string>>,
): string {
  // Sorts a copy, longest first, so that orders-csv-2 meets orders-csv before orders. The hyphen
  // keeps ordersx from matching orders.
  const scope = scopes
    .toSorted((a, b) => b.length - a.length)
    .find((unitId) => key === unitId || key.startsWith(`${unitId}-`));
  if (scope === undefined) return key;
  const name = unitNames[scope] ?? scope;
  return key === scope ? name : `${name} · ${key.slice(scope.length + 1)}`;
}
