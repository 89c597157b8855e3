import { PLATFORM_ORIGIN } from '#shared/core/platform';
import type { z } from '#shared/lib/schema';
import type { CanonicalVerdict, integrationCampaignSummarySchema } from '#shared/tests/campaigns';
import type { integrationVmFleetSchema, integrationVmSchema } from '#shared/tests/fleet';
import type { Itv2Category, Itv2NgCase, Itv2Totals, itv2ProgressSchema } from '#shared/tests/ledger';
import type { integrationRunSummarySchema, integrationUnitResultSchema } from '#shared/tests/records';
import { executionLogPath } from './executions';
import { screenshot, seedOf } from './pictures';
import { casesOf, type TestCase, type TestUnit } from './sampleTests';
import { type Campaign, keyOf, type TestedProject, type TestRun } from './testRuns';
import { identifierOf } from './tickets';
import type { World } from './world';

/** The test centre's answers, told from the runs and verdicts. */

const iso = (time: number) => new Date(time).toISOString();

export const runUrlOf = ({ project }: TestedProject, run: TestRun) =>
  `${PLATFORM_ORIGIN}/api/test/projects/${project.key}/runs/${run.requestId}`;

const countOf = (run: TestRun) => run.units.reduce((sum, { cases }) => sum + cases.length, 0);

function labelOf(run: TestRun): string {
  const [first, second, ...others] = run.units;
  const names = [first, second].flatMap((entry) => entry?.unit.name ?? []).join('・');
  const listed = first?.cases.filter(({ id }) => id.startsWith('TC-')) ?? [];
  const cases = listed.length > 1 && !second ? ` (${listed[0]?.id}〜${listed.at(-1)?.id})` : '';
  return `${names}${others.length > 0 ? `ほか${others.length}機能` : ''} ${countOf(run)}件${cases}`;
}

const countVerdicts = (verdicts: readonly string[]) => {
  const count = (verdict: string) => verdicts.filter((other) => other === verdict).length;
  return { ok: count('ok'), ng: count('ng'), unknown: count('unknown') };
};

export function conclusionOf(tested: TestedProject, run: TestRun): string | null {
  if (!tested.hasEnded(run)) return null;
  if (run.cancelledAt) return 'cancelled';
  return run.isBroken ? 'failure' : 'success';
}

export function runSummary(tested: TestedProject, run: TestRun): z.input<typeof integrationRunSummarySchema> {
  const conclusion = conclusionOf(tested, run);
  return {
    runId: run.id,
    requestId: run.requestId,
    scopes: run.units.map(({ unit }) => unit.id),
    status: tested.statusOf(run),
    conclusion,
    runUrl: runUrlOf(tested, run),
    createdAt: iso(run.createdAt),
    label: labelOf(run),
    origin: run.campaignId ? 'ledger' : 'manual',
    caseCount: countOf(run),
    outcome:
      conclusion === null
        ? null
        : {
            runStatus: { cancelled: 'cancelled', failure: 'failed' }[conclusion] ?? 'completed',
            infraStatus: run.isBroken ? 'sandbox_failed' : 'ok',
            failureSummary: run.isBroken ? '検証環境の入れ替えで中断されました' : null,
            ...countVerdicts([...run.findings.values()].map(({ verdict }) => verdict)),
          },
  };
}

const screenshotName = (unit: TestUnit, { id }: TestCase) => `${unit.id}-${id}.png`;

/** What a run has found so far, with a picture of each case that did not pass. */
export async function runResult(tested: TestedProject, run: TestRun) {
  const screenshotData: Record<string, string> = {};
  const units: z.input<typeof integrationUnitResultSchema>[] = [];
  for (const { unit, cases } of run.units) {
    const judged = cases.filter((entry) => run.findings.has(keyOf(unit, entry)));
    for (const entry of judged) {
      if (run.findings.get(keyOf(unit, entry))?.verdict === 'ok') continue;
      const picture = await screenshot(seedOf(keyOf(unit, entry)));
      screenshotData[screenshotName(unit, entry)] = `data:image/png;base64,${picture.toString('base64')}`;
    }
    units.push({
      unitId: unit.id,
      unitName: unit.name,
      cases: judged.map((entry) => {
        const { verdict = 'unknown', notes = [] } = run.findings.get(keyOf(unit, entry)) ?? {};
        const name = screenshotName(unit, entry);
        const screenshots = screenshotData[name] ? [name] : [];
        return { caseId: entry.id, name: entry.name, route: unit.route, verdict, details: notes, screenshots };
      }),
    });
  }
  return {
    status: tested.statusOf(run),
    conclusion: conclusionOf(tested, run),
    targetUrl: run.targetUrl,
    units: units.filter(({ cases }) => cases.length > 0),
    screenshotData,
  };
}

/** The log that the tester writes while it works through the cases. */
export function runLive(tested: TestedProject, run: TestRun, now: number) {
  const all = run.units.flatMap(({ unit, cases }) => cases.map((entry) => ({ key: keyOf(unit, entry), entry })));
  const time = iso(now);
  const lines = run.units.flatMap(({ unit, cases }) => {
    const done = cases.filter((entry) => run.findings.has(keyOf(unit, entry)));
    const next = cases[done.length];
    const title = (entry: TestCase) => `${keyOf(unit, entry)} ${entry.name}`;
    return [
      ...done.map((entry) => `✔ 完了: ${title(entry)} (${run.findings.get(keyOf(unit, entry))?.verdict})`),
      ...(next ? [`▶ 開始: ${title(next)}`] : []),
    ];
  });
  // The case that runs now stands last, as it does in a log that grows.
  lines.sort((a, b) => Number(a.startsWith('▶')) - Number(b.startsWith('▶')));
  return {
    requestId: run.requestId,
    status: tested.statusOf(run),
    elapsedMinutes: Math.round((now - run.createdAt) / 6000) / 10,
    progressLog: [`▷ 合計: ${all.length}`, ...lines].map((line) => `${time} ${line}`).join('\n'),
    cases: all.flatMap(({ key, entry }) => {
      const verdict = run.findings.get(key)?.verdict;
      return verdict ? [{ caseId: key, name: entry.name, verdict }] : [];
    }),
    expectedCases: all.length,
    caseKeys: all.map(({ key }) => key),
  };
}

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
        const isStale = verdict === 'ok' && tested.isStale(key, entry);
        return { unit, entry, key, verdict, isStale, isDue: tested.isDue(key, entry) };
      }),
    );

function totalsOf(tested: TestedProject, cases: readonly Standing[]): Itv2Totals {
  const count = (verdict: CanonicalVerdict) => cases.filter((standing) => standing.verdict === verdict).length;
  const everOk = cases.filter(({ key }) => tested.judged.get(key)?.wasOk);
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

function categoryOf({ verdict, isStale }: Standing): Itv2Category | null {
  if (verdict.startsWith('ng')) return 'ng';
  if (verdict === 'unknown_needs_triage') return 'blocked';
  if (verdict === 'deferred_external') return 'skipped';
  return isStale ? 'recheck' : null;
}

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
  const count = (start: string) => cases.filter(({ verdict }) => verdict.startsWith(start)).length;
  const remainingCases = cases.filter(({ isDue }) => isDue).length;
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
  const covered = tested.units.filter(({ id, enabled }) => enabled && campaign.unitIds.includes(id));
  const all = standings(tested, covered);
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

type Machine = z.input<typeof integrationVmSchema>;

const machine = (pool: 'integration' | 'agent', number: number, job: Machine['job']): Machine => ({
  id: (pool === 'agent' ? 900 : 100) + number,
  name: `sandbox-${pool === 'agent' ? 'agent' : 'test'}-${number}`,
  number,
  pool,
  os: 'Linux',
  state: 'busy',
  labels: ['cloudflare', pool],
  job,
});

/** A machine for each unit that is being tested, and one for each ticket that an agent works on. */
export function fleet(world: World, tested: TestedProject): z.input<typeof integrationVmFleetSchema> {
  const testing = tested.runs
    .filter((run) => tested.statusOf(run) === 'in_progress')
    .flatMap((run) =>
      run.units.flatMap(({ unit, cases }) => {
        const next = cases.find((entry) => !run.findings.has(keyOf(unit, entry)));
        return next ? [{ run, unit, next }] : [];
      }),
    )
    .map(({ run, unit, next }, index) =>
      machine('integration', index + 1, {
        id: run.id * 10 + index,
        name: `${unit.name}: ${next.name}`,
        runId: run.id,
        runName: '結合テスト',
        runTitle: labelOf(run),
        runUrl: runUrlOf(tested, run),
        jobUrl: runUrlOf(tested, run),
        startedAt: iso(run.createdAt),
      }),
    );
  const workStates = new Map(
    tested.project.states.filter(({ type }) => type === 'started').map(({ id, name }) => [id, name]),
  );
  const working = [...world.tickets.values()]
    .filter((ticket) => ticket.projectKey === tested.project.key && ticket.aiDelegated && !ticket.deletedAt)
    .filter(({ stateId }) => ['実装中', 'レビュー中', '検証中', 'テスト中'].includes(workStates.get(stateId) ?? ''))
    .slice(0, AGENT_CAPACITY)
    .map((ticket, index) => {
      const log = `${PLATFORM_ORIGIN}${executionLogPath(ticket.id)}`;
      return machine('agent', index + 1, {
        id: ticket.number,
        name: workStates.get(ticket.stateId) ?? '',
        runId: ticket.number,
        runName: '自動実装',
        runTitle: `${identifierOf(world, ticket)} ${ticket.title}`,
        runUrl: log,
        jobUrl: log,
        startedAt: ticket.updatedAt,
      });
    });
  const vms = [...testing, ...working];
  return {
    fetchedAt: world.now().toISOString(),
    jobDetailsComplete: true,
    summary: { total: vms.length, busy: vms.length, idle: 0, offline: 0 },
    pools: {
      integration: { capacity: TEST_CAPACITY, busy: testing.length },
      agent: { capacity: AGENT_CAPACITY, busy: working.length },
      deploy: { busy: 0 },
    },
    vms,
  };
}
const TEST_CAPACITY = 6;
const AGENT_CAPACITY = 8;
