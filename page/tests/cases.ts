import type { FindingIssue } from '#shared/board/finding';
import { Failure } from '#shared/lib/failure';
import { campaignCaseSelectorSchema, campaignUnitIdSchema } from '#shared/tests/campaigns';
import {
  DEFAULT_TEST_TARGET_URL,
  type IntegrationCase,
  type IntegrationUnitResult,
  type TestManifest,
  type TestUnit,
  type VerdictCounts,
} from '#shared/tests/records';

/** What an AI tester checks in a unit besides the cases of its spec. */
const LLM_EXTRA_CRUD_CASES = 4;

/** Null when the catalogue does not say how many cases the spec has. */
export const unitTotalCases = ({ caseCount, executor }: Pick<TestUnit, 'caseCount' | 'executor'>): number | null =>
  caseCount === null ? null : caseCount + (executor === 'llm' ? LLM_EXTRA_CRUD_CASES : 0);

export const resolveTestTargetUrl = (manifest: Pick<TestManifest, 'targetUrl'> | null): string =>
  manifest?.targetUrl ?? DEFAULT_TEST_TARGET_URL;

/** Such an id stands for a unit that a run left without case results. */
export const isPlaceholderCaseId = (caseId: string): boolean => /:(no-result|filtered-out)$/.test(caseId);

/** The cases to ask for when these are to run again: all of the unit's when it had no results. */
export const normalizeRerunCaseIds = (unitId: string, caseIds: readonly string[]): string[] =>
  caseIds.some(isPlaceholderCaseId) ? [`${unitId}:*`] : [...caseIds];

export function summarizeRun(units: readonly Pick<IntegrationUnitResult, 'cases'>[]): VerdictCounts {
  const counts = { ok: 0, ng: 0, unknown: 0 };
  for (const { verdict } of units.flatMap(({ cases }) => cases)) counts[verdict] += 1;
  return counts;
}

export const isFixedFinding = ({ stateType }: Pick<FindingIssue, 'stateType'>): boolean => stateType === 'completed';

/** How campaigns name a case. Fails when an id is not of the form that they take. */
const campaignCaseSelector = (unitId: string, caseId: string): string =>
  parseId(campaignCaseSelectorSchema, `${unitId}:${caseId.slice(caseId.indexOf(':') + 1)}`);

function parseId(schema: typeof campaignUnitIdSchema, id: string): string {
  const read = schema.safeParse(id);
  if (!read.success) throw new Failure(read.error.issues[0]?.message);
  return read.data;
}

interface UnitStanding {
  unitId: string;
  enabled: boolean;
  totalCases: number;
  /** What its latest runs found; null when there were none. */
  cases: readonly Pick<IntegrationCase, 'caseId' | 'verdict'>[] | null;
}

/**
 * What a campaign is to run: the units, with the cases whose verdict stands. No units when nothing is left. Fails when
 * an id is not of the form that campaigns take.
 */
export function buildUnexecutedCampaignTarget(entries: readonly UnitStanding[]) {
  const units = entries
    .filter(({ enabled, totalCases }) => enabled && totalCases > 0)
    .map(({ unitId, totalCases, cases }) => {
      parseId(campaignUnitIdSchema, unitId);
      const decided = (cases ?? [])
        .filter(({ caseId, verdict }) => verdict !== 'unknown' && !isPlaceholderCaseId(caseId))
        .map(({ caseId, verdict }) => ({ verdict, selector: campaignCaseSelector(unitId, caseId) }));
      const selectors = (...verdicts: IntegrationCase['verdict'][]) => [
        ...new Set(decided.flatMap(({ verdict, selector }) => (verdicts.includes(verdict) ? [selector] : []))),
      ];
      const judged = selectors('ok', 'ng');
      return {
        unitId,
        ok: selectors('ok'),
        ng: selectors('ng'),
        judged,
        remaining: Math.max(0, totalCases - judged.length),
      };
    });
  const remainingCases = units.reduce((sum, { remaining }) => sum + remaining, 0);
  return {
    units: remainingCases > 0 ? units.map(({ unitId }) => unitId) : [],
    judgedCases: units.flatMap(({ judged }) => judged),
    judgedOkCases: units.flatMap(({ ok }) => ok),
    judgedNgCases: units.flatMap(({ ng }) => ng),
    remainingCases,
  };
}
