import { randomUUID } from 'node:crypto';
import { setTimeout as sleep } from 'node:timers/promises';
import { Failure } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import type {
  IntegrationCase,
  IntegrationLiveProgress,
  IntegrationProgress,
  IntegrationRunResult,
  runIntegrationTestInputSchema,
} from '#shared/tests/records';
import { parseIntegrationRunLog } from './runLog';
import {
  fetchRunPayload,
  type RunPayload,
  requestTestCenter,
  runPath,
  type TestCentre,
  testCenterUrl,
} from './testCentre';

const RUN_POLL_INTERVAL_MS = 5000;
const RUN_MAX_POLLS = 360;
const RECENT_MAX = 8;
const LOG_TAIL_LINES = 12;

/** A run's result, and how far the run had come when it was read. */
export type RunReading = IntegrationRunResult & Pick<RunPayload, 'status' | 'conclusion'>;

const toRunResult = (projectKey: string, requestId: string, payload: RunPayload): RunReading => ({
  status: payload.status,
  conclusion: payload.conclusion,
  runUrl: testCenterUrl(projectKey, runPath(requestId)),
  target: payload.targetUrl ?? '',
  units: payload.units,
  screenshotData: payload.screenshotData,
});

export const fetchCloudflareTestRunResult = async (centre: TestCentre, requestId: string): Promise<RunReading> =>
  toRunResult(centre.projectKey, requestId, await fetchRunPayload(centre, requestId));

interface RunOptions {
  onProgress?(progress: IntegrationProgress): void;
  wait?(milliseconds: number): Promise<unknown>;
  maximumPolls?: number;
}

const dispatchSchema = z.object({ requestId: z.string().min(1), runUrl: z.url() });

/**
 * Runs tests and gives their result once the run has ended, up to half an hour later. The test centre may
 * know the run by another id than the caller: it is asked by its own, and progress carries the caller's.
 */
export async function runCloudflareTest(
  centre: TestCentre,
  { scopes, targetUrl, cases, requestId: given }: z.output<typeof runIntegrationTestInputSchema>,
  { onProgress, wait = sleep, maximumPolls = RUN_MAX_POLLS }: RunOptions = {},
): Promise<RunReading> {
  const requestId = given ?? randomUUID();
  let runUrl: string | null = null;
  const report = (stage: IntegrationProgress['stage']) => onProgress?.({ stage, runUrl, requestId, live: null });

  report('dispatch');
  const run = await requestTestCenter(centre, '/runs', dispatchSchema, { requestId, scopes, targetUrl, cases });
  runUrl = run.runUrl;
  report('queued');
  for (let poll = 1; poll <= maximumPolls; poll += 1) {
    const payload = await fetchRunPayload(centre, run.requestId);
    if (payload.status === 'completed') {
      report('download');
      return toRunResult(centre.projectKey, run.requestId, payload);
    }
    report(payload.status === 'queued' ? 'queued' : 'running');
    if (poll < maximumPolls) await wait(RUN_POLL_INTERVAL_MS);
  }
  throw new Failure('Cloudflareでの結合テストが時間内に完了しませんでした');
}

const verdictCounts = (cases: readonly { verdict: string }[]) => {
  const ok = cases.filter(({ verdict }) => verdict === 'ok').length;
  const ng = cases.filter(({ verdict }) => verdict === 'ng').length;
  return { ok, ng, unknown: cases.length - ok - ng };
};

const namesNewestFirst = (cases: readonly { name: string }[]) =>
  cases
    .slice(-RECENT_MAX)
    .reverse()
    .map(({ name }) => name);

const runLiveDataSchema = z.object({
  requestId: z.string(),
  status: z.enum(['queued', 'in_progress', 'completed']),
  elapsedMinutes: z.number(),
  /** What the tester writes while it works. */
  progressLog: z.string(),
  cases: z.array(z.object({ caseId: z.string(), name: z.string(), verdict: z.string() })).nullable(),
  expectedCases: z.number(),
  /** The cases that belong to the run; older test centres do not say. */
  caseKeys: z.array(z.string()).optional(),
});

/** Null unless the run is under way. The cases' own verdicts count, and the log tells the rest. */
export async function fetchCloudflareTestLive(
  centre: TestCentre,
  requestId: string,
): Promise<IntegrationLiveProgress | null> {
  const live = await requestTestCenter(centre, runPath(requestId, '/live'), runLiveDataSchema);
  if (live.status !== 'in_progress') return null;
  const log = parseIntegrationRunLog(live.progressLog);
  const cases = (live.cases ?? []).filter(({ caseId }) => !live.caseKeys?.length || live.caseKeys.includes(caseId));
  const judged = cases.filter(({ verdict }) => verdict === 'ok' || verdict === 'ng');
  const hasCases = cases.length > 0;
  return {
    completed: log.completed ?? (hasCases ? judged.length : null),
    resolved: judged.length,
    verdictCounts: hasCases ? verdictCounts(cases) : null,
    total: log.total ?? (cases.length || live.expectedCases || null),
    current: log.current,
    recent: log.recent.length > 0 ? log.recent : namesNewestFirst(judged),
    logTail: live.progressLog
      .split('\n')
      .filter((line) => line.trim())
      .slice(-LOG_TAIL_LINES)
      .join('\n'),
  };
}

/** The progress of a run that has ended, as its result tells it. */
export function finishedProgress({ units }: Pick<IntegrationRunResult, 'units'>): IntegrationLiveProgress | null {
  const cases: IntegrationCase[] = units.flatMap((unit) => unit.cases);
  if (cases.length === 0) return null;
  const counts = verdictCounts(cases);
  return {
    completed: cases.length,
    resolved: counts.ok + counts.ng,
    verdictCounts: counts,
    total: cases.length,
    current: null,
    recent: namesNewestFirst(cases),
  };
}
