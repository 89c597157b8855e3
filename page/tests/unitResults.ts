import type { IntegrationCase, IntegrationRunResult, IntegrationRunSummary, TestUnit } from '#shared/tests/records';
import { isPlaceholderCaseId, summarizeRun } from './cases';

/** What the latest runs together say about a unit: each covers other cases, and some end before they judged all. */

type Runs = readonly IntegrationRunSummary[];
/** Of the runs that were read so far, by request id. */
export type RunResults = Readonly<Record<string, IntegrationRunResult>>;
/** Why results could not be read, by request id. */
export type ResultErrors = Readonly<Record<string, string>>;

/** How many of the newest runs take part in a unit's result. */
const MERGE_RUN_LIMIT = 8;
/** How many results a page reads at once. */
export const RESULT_FETCH_CONCURRENCY = 8;
/** Older runs name no units. Only the newest of them are read to see what they covered. */
const UNSCOPED_FETCH_LIMIT = 2;

const runCoversUnit = (run: IntegrationRunSummary, unitId: string, results: RunResults): boolean =>
  run.scopes.length > 0
    ? run.scopes.includes(unitId)
    : (results[run.requestId]?.units.some((unit) => unit.unitId === unitId) ?? false);

export const coveringRuns = ({ id }: Pick<TestUnit, 'id'>, runs: Runs, results: RunResults): IntegrationRunSummary[] =>
  runs.filter((run) => run.status === 'completed' && runCoversUnit(run, id, results)).slice(0, MERGE_RUN_LIMIT);

/** Nothing when the run says nothing about the unit. */
export function casesOfRun(
  run: Pick<IntegrationRunSummary, 'requestId' | 'scopes'>,
  unitId: string,
  results: RunResults,
): IntegrationCase[] | undefined {
  const units = results[run.requestId]?.units;
  const named = units?.find((unit) => unit.unitId === unitId);
  if (named) return named.cases;
  // A run of this unit alone is about it, whatever its result calls it.
  const isOnlyScope = run.scopes.length === 1 && run.scopes[0] === unitId;
  return isOnlyScope ? units?.flatMap(({ cases }) => cases) : undefined;
}

/** The newest verdict of each case counts, but an undecided one gives way to an older that decided. */
function mergeCases<Source extends { cases: readonly IntegrationCase[] }>(newestFirst: readonly Source[]) {
  const merged = new Map<string, { entry: IntegrationCase; source: Source }>();
  for (const source of newestFirst) {
    for (const entry of source.cases) {
      const known = merged.get(entry.caseId)?.entry.verdict;
      if (!known || (known === 'unknown' && entry.verdict !== 'unknown')) merged.set(entry.caseId, { entry, source });
    }
  }
  return merged;
}

const sourcesOf = (unitId: string, runs: Runs, results: RunResults) =>
  runs.map(({ requestId, createdAt, scopes }) => ({
    requestId,
    at: createdAt,
    cases: casesOfRun({ requestId, scopes }, unitId, results) ?? [],
  }));

/** By case id, each case with the run that judged it. */
const mergeUnitCaseSources = (unitId: string, newestFirst: Runs, results: RunResults) =>
  new Map(
    [...mergeCases(sourcesOf(unitId, newestFirst, results))].map(([caseId, { entry, source }]) => [
      caseId,
      { entry, requestId: source.requestId },
    ]),
  );

/** What stands for a unit without case results shows only while there are none. */
function withoutPlaceholders(merged: ReturnType<typeof mergeCases>): IntegrationCase[] {
  const cases = [...merged.values()].map(({ entry }) => entry);
  const real = cases.filter(({ caseId }) => !isPlaceholderCaseId(caseId));
  return real.length > 0 ? real : cases;
}

export const mergeUnitCases = (unitId: string, newestFirst: Runs, results: RunResults): IntegrationCase[] =>
  withoutPlaceholders(mergeCases(sourcesOf(unitId, newestFirst, results)));

/** The cases of a unit as a campaign had them at some time. */
interface CaseSnapshot {
  at: string;
  cases: readonly IntegrationCase[];
}

const timeOf = ({ at }: { at: string }) => Date.parse(at) || 0;

export const mergeUnitCasesWithSnapshots = (
  unitId: string,
  newestFirst: Runs,
  results: RunResults,
  snapshots: readonly CaseSnapshot[],
): IntegrationCase[] =>
  withoutPlaceholders(
    mergeCases([...sourcesOf(unitId, newestFirst, results), ...snapshots].sort((a, b) => timeOf(b) - timeOf(a))),
  );

/** The run that judged the case, with its pictures. Null when only a campaign knows the case. */
export function caseResultSource(unitId: string, newestFirst: Runs, results: RunResults, caseId: string) {
  const requestId = mergeUnitCaseSources(unitId, newestFirst, results).get(caseId)?.requestId;
  return requestId === undefined ? null : { requestId, screenshotData: results[requestId]?.screenshotData ?? {} };
}

export interface UnitVerdicts {
  kind: 'done';
  ok: number;
  ng: number;
  unknown: number;
  /** Cases with a final verdict. */
  executed: number;
  cases: IntegrationCase[];
  /** When the newest of it was found. */
  at?: string;
}

export const unitVerdicts = (cases: IntegrationCase[]): UnitVerdicts => {
  const counts = summarizeRun([{ cases }]);
  return { kind: 'done', ...counts, executed: counts.ok + counts.ng, cases };
};

export interface SettledUnitStatus extends UnitVerdicts {
  /** The newest run that it rests on. */
  requestId: string;
  at: string;
}

export type UnitStatus<Settled extends UnitVerdicts = SettledUnitStatus> =
  | { kind: 'disabled' }
  /** `done` is what earlier runs found. */
  | { kind: 'running'; requestId: string; done: Settled | null }
  /** The result of the newest run is still to be read. */
  | { kind: 'done-loading'; requestId: string; at: string; done: Settled | null }
  | Settled
  | { kind: 'never' };

const hasFailed = (errors: ResultErrors, { requestId }: IntegrationRunSummary) => errors[requestId] !== undefined;

const readableRuns = (unit: Pick<TestUnit, 'id'>, runs: Runs, results: RunResults, errors: ResultErrors) =>
  coveringRuns(unit, runs, results).filter((run) => !hasFailed(errors, run));

function settledStatus(
  unit: Pick<TestUnit, 'id'>,
  runs: Runs,
  results: RunResults,
  errors: ResultErrors,
): SettledUnitStatus | null {
  const readable = readableRuns(unit, runs, results, errors);
  const latest = readable.find(({ requestId }) => results[requestId]);
  if (!latest) return null;
  const { requestId, createdAt } = latest;
  return { ...unitVerdicts(mergeUnitCases(unit.id, readable, results)), requestId, at: createdAt };
}

export function unitStatus(
  unit: Pick<TestUnit, 'id' | 'enabled'>,
  runs: Runs,
  results: RunResults,
  errors: ResultErrors = {},
): UnitStatus {
  if (!unit.enabled) return { kind: 'disabled' };
  const done = settledStatus(unit, runs, results, errors);
  const running = runs.find(({ status, scopes }) => status !== 'completed' && scopes.includes(unit.id));
  if (running) return { kind: 'running', requestId: running.requestId, done };
  const [newest] = readableRuns(unit, runs, results, errors);
  if (newest && !results[newest.requestId]) {
    return { kind: 'done-loading', requestId: newest.requestId, at: newest.createdAt, done };
  }
  return done ?? { kind: 'never' };
}

/** What is known of the unit, also while more is on its way. */
export function settledOf(status: UnitStatus): SettledUnitStatus | null {
  if (status.kind === 'done') return status;
  return 'done' in status ? status.done : null;
}

/** The runs whose results are needed to tell how the units stand, in the order in which to read them. */
export function pendingResultRequestIds(
  units: readonly Pick<TestUnit, 'id' | 'enabled'>[],
  runs: Runs,
  results: RunResults,
  errors: ResultErrors = {},
): string[] {
  const covering = units.filter(({ enabled }) => enabled).flatMap((unit) => coveringRuns(unit, runs, results));
  const unscoped = runs
    .filter(({ status, scopes }) => status === 'completed' && scopes.length === 0)
    .slice(0, UNSCOPED_FETCH_LIMIT);
  const pending = [...covering, ...unscoped].filter((run) => !results[run.requestId] && !hasFailed(errors, run));
  return [...new Set(pending.map(({ requestId }) => requestId))];
}
