/*
 * Counts how the cases stand, as a ledger over the whole product and as a summary of one campaign.
 * Both begin with standings, which reads the verdict of each case of the enabled units once, and
 * then filter and count that one list, so the figures of a report agree with each other. Nothing
 * here changes a run or a verdict: the reports are as current as the last advance.
 */
import type { z } from '#shared/lib/schema';
import type { CanonicalVerdict, integrationCampaignSummarySchema } from '#shared/tests/campaigns';
import type { Itv2Category, Itv2NgCase, Itv2Totals, itv2ProgressSchema } from '#shared/tests/ledger';
import { casesOf, type TestCase, type TestUnit } from './sampleTests';
import { runUrlOf } from './testRecords';
import { type Campaign, keyOf, type TestedProject } from './testRuns';
import { identifierOf } from './tickets';
import type { World } from './world';

/** How the cases stand now, over the whole product and over a campaign. */

const iso = (time: number) => new Date(time).toISOString();

/**
 * One case with its verdict as read at one moment. The reports pick the cases of a unit by
 * comparing the unit object itself, so it must be the one from tested.units.
 */
interface Standing {
  unit: TestUnit;
  entry: TestCase;
  key: string;
  verdict: CanonicalVerdict;
  isStale: boolean;
  isDue: boolean;
}

const standings = (tested: TestedProject, units: readonly TestUnit[]): Standing[] =>
  units
    .filter(({ enabled }) => enabled)
    .flatMap((unit) =>
      casesOf(unit).map((entry) => {
        const key = keyOf(unit, entry);
        const verdict = tested.verdictOf(key, entry);
        // TestedProject.isStale looks at the flag and the time alone. Asking for ok as well keeps
        // a failing case out of okStale.
        const isStale = verdict === 'ok' && tested.isStale(key, entry);
        return { unit, entry, key, verdict, isStale, isDue: tested.isDue(key, entry) };
      }),
    );

function totalsOf(tested: TestedProject, cases: readonly Standing[]): Itv2Totals {
  const count = (verdict: CanonicalVerdict) => cases.filter((standing) => standing.verdict === verdict).length;
  // wasOk stays true after a later failure, so okEver can exceed okCurrent.
  const everOk = cases.filter(({ key }) => tested.judged.get(key)?.wasOk);
  // Say one case is ok, one passed once but is ng_filed now, and one is unexecuted: total 3,
  // okEver 2, okCurrent 1, okEverOverridden 1. A case that waits for a retry doesn't count as
  // overridden.
  return {
    total: cases.length,
    okEver: everOk.length,
    okCurrent: count('ok'),
    okEverOverridden: everOk.filter(({ verdict }) => !['ok', 'unknown_retryable'].includes(verdict)).length,
    ngFiled: count('ng_filed'),
    ngUnfiled: count('ng_unfiled'),
    retryable: count('unknown_retryable'),
    needsTriage: count('unknown_needs_triage'),
    deferred: count('deferred_external'),
    unexecuted: count('unexecuted'),
    okStale: cases.filter(({ isStale }) => isStale).length,
  };
}

/**
 * Null keeps a case off the attention list: an ok that is not stale, an unexecuted case and an
 * unknown_retryable one.
 */
function categoryOf({ verdict, isStale }: Standing): Itv2Category | null {
  if (verdict.startsWith('ng')) return 'ng';
  if (verdict === 'unknown_needs_triage') return 'blocked';
  if (verdict === 'deferred_external') return 'skipped';
  return isStale ? 'recheck' : null;
}

/**
 * Notes of the last judgement win, even when they are empty. A case that was never judged, such as
 * a deferred one, falls back to trouble, whose first element is the verdict and is cut off.
 */
const notesOf = (tested: TestedProject, { key, entry }: Standing): string[] =>
  tested.judged.get(key)?.notes ?? entry.trouble?.slice(1) ?? [];

export function ledger(world: World, tested: TestedProject): z.input<typeof itv2ProgressSchema> {
  const all = standings(tested, tested.units);
  return {
    schemaVersion: 'itv2-progress-1',
    product: tested.project.key,
    campaignId: `itv2-${tested.project.key}`,
    generatedAt: world.now().toISOString(),
    dispatching: tested.activeCampaign() !== undefined,
    totals: totalsOf(tested, all),
    units: Object.fromEntries(
      tested.units
        .filter(({ enabled }) => enabled)
        .map((unit) => [
          unit.id,
          totalsOf(
            tested,
            all.filter((standing) => standing.unit === unit),
          ),
        ]),
    ),
    attentionCases: all.flatMap((standing): Itv2NgCase[] => {
      const category = categoryOf(standing);
      if (!category) return [];
      const { unit, entry, key, verdict } = standing;
      const ticket = tested.findingTicket(key);
      return [
        {
          caseKey: key,
          category,
          unitId: unit.id,
          unitName: unit.name,
          caseNo: entry.id,
          caseName: entry.name,
          verdict,
          notes: notesOf(tested, standing),
          issueId: ticket?.id ?? null,
          issueIdentifier: ticket ? identifierOf(world, ticket) : null,
          lastJudgedAt: judgedAt(tested, key),
        },
      ];
    }),
  };
}

export function judgedAt(tested: TestedProject, key: string): string | null {
  const judged = tested.judged.get(key);
  return judged ? iso(judged.at) : null;
}

const simpleVerdict = (verdict: CanonicalVerdict) =>
  verdict === 'ok' ? 'ok' : verdict.startsWith('ng') ? 'ng' : ('unknown' as const);

function progressOf(cases: readonly Standing[]) {
  // Prefixes join related verdicts: ng takes ng_filed and ng_unfiled, unknown takes both unknown
  // ones. An unexecuted case matches none of them.
  const count = (start: string) => cases.filter(({ verdict }) => verdict.startsWith(start)).length;
  // Remaining means due, so an ng case with an open ticket counts as processed, and a stale ok
  // counts as both ok and remaining.
  const remainingCases = cases.filter(({ isDue }) => isDue).length;
  // Seven cases with two due give 5 processed and 71 percent; rounding down keeps 100 for when
  // nothing remains.
  const processedCases = cases.length - remainingCases;
  return {
    totalCases: cases.length,
    processedCases,
    remainingCases,
    okCases: count('ok'),
    ngCases: count('ng'),
    unknownCases: count('unknown'),
    deferredCases: count('deferred'),
    progressPercent: cases.length > 0 ? Math.floor((processedCases / cases.length) * 100) : 0,
  };
}

export function campaignSummary(
  tested: TestedProject,
  campaign: Campaign,
): z.input<typeof integrationCampaignSummarySchema> {
  // The same choice of units as in the campaign's dispatch, so the remaining cases here are the
  // ones it still has to send.
  const covered = tested.units.filter(({ id, enabled }) => enabled && campaign.unitIds.includes(id));
  const all = standings(tested, covered);
  // A campaign that found nothing due at its start has no run at all, so last may be undefined and
  // round null.
  const last = campaign.runs.at(-1);
  return {
    campaignId: campaign.id,
    mode: 'enforce',
    status: campaign.status,
    stopReason: campaign.stopReason,
    seq: campaign.runs.length + 1,
    updatedAt: iso(campaign.updatedAt),
    round: campaign.runs.length || null,
    runCount: campaign.runs.length,
    maxRuns: campaign.maxRuns,
    unitsPerRun: campaign.unitsPerRun,
    currentRequestId: last && !tested.hasEnded(last) ? last.requestId : null,
    currentScopes: last?.units.map(({ unit }) => unit.id) ?? [],
    ...progressOf(all),
    targetOrigin: new URL(campaign.targetUrl).origin,
    firebaseProjectId: `tavinlab-${tested.project.key}-dev`,
    runUrl: last ? runUrlOf(tested, last) : null,
    units: covered.map((unit) => {
      const cases = all.filter((standing) => standing.unit === unit);
      const due = cases.filter(({ isDue }) => isDue);
      return {
        unitId: unit.id,
        ...progressOf(cases),
        unexecutedCases: cases.filter(({ verdict }) => verdict === 'unexecuted').length,
        remainingCaseIds: due.map(({ entry }) => entry.id),
        dispatchCaseIds: due.map(({ key }) => key),
        cases: cases
          .filter(({ verdict }) => verdict !== 'unexecuted')
          .map((standing) => ({
            caseId: standing.entry.id,
            name: standing.entry.name,
            route: unit.route,
            verdict: simpleVerdict(standing.verdict),
            canonicalVerdict: standing.verdict,
            attempts: tested.judged.get(standing.key)?.attempts ?? 0,
            notes: notesOf(tested, standing),
            issueId: tested.findingTicket(standing.key)?.id ?? null,
          })),
      };
    }),
  };
}
