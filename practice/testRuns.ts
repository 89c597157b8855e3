/*
 * Plays the tests of a product from the clock alone, without timers. A run stores when it began;
 * advance works out which cases have ended since, and judge writes each result both to the run's
 * findings and to the shared judged map. verdictOf and isDue read that map and the tickets, and
 * dispatch uses them to choose a campaign's next run. Creation replays HISTORY and then starts the
 * campaign of CAMPAIGN_PROJECT. Verdicts are as of the last advance, so it has to come before a
 * read.
 */
import { FINDING_ISSUE_LABEL } from '#shared/board/finding';
import { site } from '#shared/site';
import type { CanonicalVerdict } from '#shared/tests/campaigns';
import { newId, stableId } from './ids';
import { casesOf, type TestCase, type TestUnit } from './sampleTests';
import type { Project, Ticket, World } from './world';

/** Runs, campaigns and verdicts of a product under test. They move on with the clock, read by read. */

const QUEUE_MS = 6_000;
/** Units run side by side, the cases of a unit one after the other. */
const CASE_MS = 5_000;
/** A campaign takes its time, so that people find it at work. */
const CAMPAIGN_CASE_MS = 30_000;
/** A campaign shows up in the list a while after its start. */
const LISTED_MS = 8_000;
/**
 * A case that is still unknown after this many attempts goes to triage instead of another retry.
 */
const MAX_ATTEMPTS = 2;
export const TEST_MACHINES = 6;
const MINUTE_MS = 60_000;

export interface Finding {
  verdict: 'ok' | 'ng' | 'unknown';
  notes: string[];
}
export interface TestRun {
  id: number;
  requestId: string;
  targetUrl: string;
  units: { unit: TestUnit; cases: TestCase[] }[];
  campaignId: string | null;
  createdAt: number;
  cancelledAt: number | null;
  /** The machines broke down before anything was judged. */
  isBroken: boolean;
  /** By case key. */
  findings: Map<string, Finding>;
}
interface Judged extends Finding {
  /**
   * When the case ended on the run's own schedule, not when somebody looked.
   */
  at: number;
  attempts: number;
  wasOk: boolean;
}
export interface Campaign {
  id: string;
  status: 'active' | 'completed' | 'stopped';
  stopReason: string | null;
  unitIds: readonly string[];
  targetUrl: string;
  unitsPerRun: number;
  maxRuns: number;
  createdAt: number;
  updatedAt: number;
  /**
   * The same objects as in the project's list of runs, so what judge writes shows in both.
   */
  runs: TestRun[];
}

export const keyOf = (unit: TestUnit, { id }: TestCase) => `${unit.id}:${id}`;
const caseTimeOf = ({ campaignId }: TestRun) => (campaignId === null ? CASE_MS : CAMPAIGN_CASE_MS);
/**
 * The longest unit decides: a run outside a campaign with units of 3 and 5 cases ends 6 + 5 × 5 =
 * 31 seconds after its creation. Without units Math.max gives -Infinity, so the run has ended at
 * once.
 */
const endOf = (run: TestRun) =>
  run.cancelledAt ??
  run.createdAt + QUEUE_MS + Math.max(...run.units.map(({ cases }) => cases.length)) * caseTimeOf(run);

/** What happened before anybody looked: which units ran how many minutes ago. */
const HISTORY: Readonly<Record<string, readonly (readonly [minutesAgo: number, unitIds: string, how?: 'broken'])[]>> = {
  pelorin: [
    [3100, 'orders customers inventory'],
    [1720, 'shipping billing'],
    [1490, 'signin'],
    [410, 'inventory'],
    [290, 'customers', 'broken'],
    [240, 'customers'],
    [75, 'orders'],
  ],
  fendral: [
    [2900, 'photos reports'],
    [130, 'photos'],
  ],
};
/** The one whose tests go on by themselves from the start, and that has a verdict ledger. */
const CAMPAIGN_PROJECT = 'pelorin';

export type TestedProject = ReturnType<typeof createTestedProject>;

export function createTestedProject(world: World, project: Project, units: readonly TestUnit[]) {
  const started = world.now().getTime();
  const runs: TestRun[] = [];
  const campaigns: Campaign[] = [];
  const judged = new Map<string, Judged>();

  /** The ticket that was opened for a case: an open one before one that is done. */
  function findingTicket(key: string): Ticket | undefined {
    const label = project.labels.find(({ name }) => name === FINDING_ISSUE_LABEL)?.id ?? '';
    // The space after the key keeps orders:1 from matching the heading of orders:12.
    const found = [...world.tickets.values()].filter(
      (ticket) =>
        ticket.projectKey === project.key &&
        !ticket.deletedAt &&
        ticket.labelIds.includes(label) &&
        ticket.description?.includes(`### ${key} `),
    );
    return found.find((ticket) => !ticket.completedAt) ?? found[0];
  }

  /** What a tester finds at a time: a case fails until its ticket is done. */
  function test(key: string, { trouble }: TestCase, at: number): Finding {
    const ticket = findingTicket(key);
    // A ticket stops failing its case only if it was done by the time of the test. A case tested
    // at 10:00 is ng when the ticket was completed at 10:05.
    if (ticket && !(ticket.completedAt && Date.parse(ticket.completedAt) <= at)) {
      const notes = ticket.description?.match(/## 検出内容\s+([\s\S]*?)\n\n/)?.[1] ?? '';
      return { verdict: 'ng', notes: notes.split('\n').map((line) => line.replace(/^- /, '')) };
    }
    // With no ticket in the way, the case's own trouble decides: its first element is the verdict,
    // the rest are notes, and none means ok. A finding has no deferred, so that becomes unknown.
    const [verdict = 'ok', ...notes] = trouble ?? [];
    return { verdict: verdict === 'deferred' ? 'unknown' : verdict, notes };
  }

  function judge(run: TestRun, now: number): void {
    if (run.isBroken) return;
    const begun = run.createdAt + QUEUE_MS;
    // Each unit is equally far along. Outside a campaign, 17 seconds after creation give (17 - 6)
    // / 5, so 2 cases; a queued run gives 0. A cancelled run stops counting at its cancellation,
    // though cases that ended before it are still judged later.
    const done = Math.max(0, Math.floor((Math.min(now, run.cancelledAt ?? now) - begun) / caseTimeOf(run)));
    for (const { unit, cases } of run.units) {
      for (const [index, entry] of cases.slice(0, done).entries()) {
        const key = keyOf(unit, entry);
        // Makes judge repeatable: without it, each advance would raise attempts and test old cases
        // again against the tickets of today.
        if (run.findings.has(key)) continue;
        const at = begun + (index + 1) * caseTimeOf(run);
        const finding = test(key, entry, at);
        const before = judged.get(key);
        run.findings.set(key, finding);
        // The new finding replaces the old one, but attempts add up and a former pass keeps wasOk
        // true.
        judged.set(key, {
          ...finding,
          at,
          attempts: (before?.attempts ?? 0) + 1,
          wasOk: before?.wasOk || finding.verdict === 'ok',
        });
      }
    }
  }

  // A flagged case is stale until it is judged after the start. One never judged is not stale,
  // since it counts as judged at started.
  const isStale = (key: string, { isStale }: TestCase) => isStale && (judged.get(key)?.at ?? started) < started;

  function verdictOf(key: string, { trouble }: TestCase): CanonicalVerdict {
    if (trouble?.[0] === 'deferred') return 'deferred_external';
    const known = judged.get(key);
    if (!known) return 'unexecuted';
    if (known.verdict === 'ng') return findingTicket(key) ? 'ng_filed' : 'ng_unfiled';
    if (known.verdict === 'unknown')
      return known.attempts < MAX_ATTEMPTS ? 'unknown_retryable' : 'unknown_needs_triage';
    return 'ok';
  }

  /** Cases that a campaign has yet to run. */
  function isDue(key: string, entry: TestCase): boolean {
    const verdict = verdictOf(key, entry);
    // A filed failure waits until its ticket is done; an earlier run would only give ng again.
    if (verdict === 'ng_filed') return findingTicket(key)?.completedAt != null;
    return verdict === 'unexecuted' || verdict === 'unknown_retryable' || isStale(key, entry);
  }

  function startRun(
    run: Pick<TestRun, 'units' | 'targetUrl' | 'campaignId'> &
      Partial<Pick<TestRun, 'requestId' | 'createdAt' | 'isBroken'>>,
  ): TestRun {
    // The spread lets the caller replace the defaults above it, while cancelledAt and findings
    // come after it so that a run begins empty. Ids go up from 4801 by the length of the list, so
    // no run may be taken out of it.
    const begun: TestRun = {
      id: 4801 + runs.length,
      requestId: newId(),
      createdAt: world.now().getTime(),
      isBroken: false,
      ...run,
      cancelledAt: null,
      findings: new Map(),
    };
    runs.push(begun);
    return begun;
  }

  function endCampaign(campaign: Campaign, status: Campaign['status'], stopReason: string | null): void {
    Object.assign(campaign, { status, stopReason, updatedAt: world.now().getTime() });
  }

  /** Sends the next cases once those under way are through. */
  function dispatch(campaign: Campaign): void {
    const last = campaign.runs.at(-1);
    // The next run has to wait, because the verdicts of the last one decide what is still due.
    if (campaign.status !== 'active' || (last && !hasEnded(last))) return;
    const due = units
      .filter(({ id, enabled }) => enabled && campaign.unitIds.includes(id))
      .map((unit) => ({ unit, cases: casesOf(unit).filter((entry) => isDue(keyOf(unit, entry), entry)) }))
      .filter(({ cases }) => cases.length > 0);
    // Checked before the limit, so a campaign whose last allowed run clears everything ends as
    // completed and not as stopped.
    if (due.length === 0) endCampaign(campaign, 'completed', null);
    else if (campaign.runs.length >= campaign.maxRuns) endCampaign(campaign, 'stopped', 'max_runs');
    else {
      const { id, targetUrl, unitsPerRun } = campaign;
      campaign.runs.push(
        startRun({ units: due.slice(0, Math.min(unitsPerRun, TEST_MACHINES)), targetUrl, campaignId: id }),
      );
      campaign.updatedAt = world.now().getTime();
    }
  }

  const hasEnded = (run: TestRun) => run.isBroken || endOf(run) <= world.now().getTime();

  function startCampaign(
    input: Pick<Campaign, 'unitIds' | 'targetUrl' | 'unitsPerRun' | 'maxRuns'>,
    id: string = newId(),
  ) {
    const now = world.now().getTime();
    const campaign: Campaign = {
      ...input,
      id: `itv2-${id.slice(0, 8)}`,
      status: 'active',
      stopReason: null,
      createdAt: now,
      updatedAt: now,
      runs: [],
    };
    campaigns.push(campaign);
    dispatch(campaign);
    return campaign;
  }

  // This replay has to stand below the arrow functions above, which can't be used before their
  // lines are reached. The entries go from old to new, so judged ends with the latest result.
  for (const [minutes, unitIds, how] of HISTORY[project.key] ?? []) {
    const createdAt = started - minutes * MINUTE_MS;
    const ran = units.filter(({ id }) => unitIds.split(' ').includes(id));
    const run = startRun({
      requestId: stableId(`${project.key} run ${minutes}`),
      createdAt,
      units: ran.map((unit) => ({ unit, cases: casesOf(unit).filter(({ trouble }) => trouble?.[0] !== 'deferred') })),
      targetUrl: site.TEST_TARGET_URL,
      campaignId: null,
      isBroken: how === 'broken',
    });
    judge(run, started);
  }
  if (project.key === CAMPAIGN_PROJECT) {
    const unitIds = units.map(({ id }) => id);
    const campaign = startCampaign(
      { unitIds, targetUrl: site.TEST_TARGET_URL, unitsPerRun: TEST_MACHINES, maxRuns: 30 },
      stableId(`${project.key} campaign`),
    );
    // Moves the start back so that listedCampaigns shows this one from the beginning.
    campaign.createdAt -= LISTED_MS;
  }

  return {
    project,
    units,
    runs,
    judged,
    hasLedger: project.key === CAMPAIGN_PROJECT,
    findingTicket,
    verdictOf,
    isStale,
    isDue,
    hasEnded,
    startRun,
    startCampaign,

    findCase(key: string): [TestUnit, TestCase] | null {
      for (const unit of units) {
        const entry = casesOf(unit).find((found) => keyOf(unit, found) === key);
        if (entry) return [unit, entry];
      }
      return null;
    },

    /** Brings everything up to now. */
    advance(): void {
      const now = world.now().getTime();
      // Judging comes before dispatching: otherwise the cases of a run that has just ended would
      // look unjudged and be sent again. A campaign starts at most one run in each call, however
      // long the gap.
      for (const run of runs) judge(run, now);
      for (const campaign of campaigns) dispatch(campaign);
    },

    /** Newest first. */
    listedCampaigns: () =>
      campaigns.filter(({ createdAt }) => createdAt + LISTED_MS <= world.now().getTime()).reverse(),
    activeCampaign: () => campaigns.find(({ status }) => status === 'active'),

    statusOf(run: TestRun): 'queued' | 'in_progress' | 'completed' {
      if (hasEnded(run)) return 'completed';
      return run.createdAt + QUEUE_MS > world.now().getTime() ? 'queued' : 'in_progress';
    },

    cancelRun(run: TestRun): boolean {
      if (hasEnded(run)) return false;
      run.cancelledAt = world.now().getTime();
      return true;
    },

    stopCampaign(campaign: Campaign): void {
      endCampaign(campaign, 'stopped', 'manual_stop');
      // The call goes through this, so stopCampaign must be called as a method of the object. Runs
      // that have ended stay as they are.
      for (const run of campaign.runs) this.cancelRun(run);
    },

    // The findings in the runs stay, so judge skips those cases and they read as unexecuted until
    // a new run.
    forgetVerdicts: () => judged.clear(),
  };
}
