import type { Itv2Progress } from '#shared/tests/ledger';
import { buildUnexecutedCampaignTarget, unitTotalCases } from './cases';
import { buildItv2View } from './figures';
import type { UnitProgressRow } from './unitRows';

export type OverallCounts = Record<'executed' | 'total' | 'ok' | 'ng' | 'unknown', number>;

/** How all units stand together. The ledger has the last word. */
export function overallCounts(rows: readonly UnitProgressRow[], ledger: Itv2Progress | null): OverallCounts {
  const sum = (countOf: (row: UnitProgressRow) => number) => rows.reduce((total, row) => total + countOf(row), 0);
  const { executed, total } = ledger
    ? buildItv2View(ledger.totals)
    : {
        executed: sum((row) => Math.min(row.executed, row.total ?? row.executed)),
        total: sum((row) => row.total ?? 0),
      };
  return { executed, total, ok: sum(({ ok }) => ok), ng: sum(({ ng }) => ng), unknown: sum(({ unknown }) => unknown) };
}

type CampaignPlan = ReturnType<typeof buildUnexecutedCampaignTarget>;
type Standing = Parameters<typeof buildUnexecutedCampaignTarget>[0][number];

/** Whether a campaign takes the ids of the unit and of its cases. */
function fitsCampaigns(standing: Standing): boolean {
  try {
    buildUnexecutedCampaignTarget([standing]);
    return true;
  } catch {
    return false;
  }
}

/** What a campaign would run. Units that campaigns can't name are left to people, so that the others still run. */
export const campaignPlan = (rows: readonly UnitProgressRow[]): CampaignPlan =>
  buildUnexecutedCampaignTarget(standingsOf(rows).filter(fitsCampaigns));

/** For starting over: everything is to run, whatever came out before. */
export const fullCampaignPlan = (rows: readonly UnitProgressRow[]): CampaignPlan =>
  buildUnexecutedCampaignTarget(
    standingsOf(rows)
      .map((standing) => ({ ...standing, cases: null }))
      .filter(fitsCampaigns),
  );

const standingsOf = (rows: readonly UnitProgressRow[]): Standing[] =>
  rows.map(({ unit, settled, cases }) => ({
    unitId: unit.id,
    enabled: unit.enabled,
    totalCases: unitTotalCases(unit) ?? settled?.executed ?? 0,
    cases,
  }));
