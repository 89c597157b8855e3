/*
 * Checks how the results of several runs are merged into the cases and the status of one unit, and
 * which results are still to be read. `history` builds runs from newest to oldest with the results
 * read so far, and the tests pass both to the functions under test. Compared lists keep their
 * order, so the place of a case or run is checked along with its value.
 */
import { expect, test } from 'vitest';
import {
  type IntegrationCase,
  type IntegrationRunResult,
  integrationCaseSchema,
  integrationRunSummarySchema,
} from '#shared/tests/records';
import {
  caseResultSource,
  casesOfRun,
  coveringRuns,
  mergeUnitCases,
  mergeUnitCasesWithSnapshots,
  pendingResultRequestIds,
  unitStatus,
} from './unitResults';

type Verdicts = Record<string, IntegrationCase['verdict']>;

const casesOf = (verdicts: Verdicts) =>
  Object.entries(verdicts).map(([caseId, verdict]) => integrationCaseSchema.parse({ caseId, name: caseId, verdict }));

/** Runs of the unit "orders", the newest first, named "a", "b" and so on. Null: their result is not read yet. */
function history(...found: (Verdicts | null)[]) {
  const results: Record<string, IntegrationRunResult> = {};
  // Index 0 becomes run "a" of 20 January, index 9 run "j" of 11 January. Beyond eleven runs the
  // day would lose its second digit and no longer be a valid ISO date.
  const runs = found.map((verdicts, index) => {
    const requestId = String.fromCharCode(97 + index);
    if (verdicts) {
      const units = [{ unitId: 'orders', unitName: '受注', cases: casesOf(verdicts) }];
      results[requestId] = { runUrl: null, target: '', units, screenshotData: {} };
    }
    return runOf(requestId, { createdAt: `2026-01-${20 - index}T00:00:00Z` });
  });
  return { runs, results };
}

const runOf = (requestId: string, fields: object = {}) =>
  integrationRunSummarySchema.parse({
    runId: 1,
    requestId,
    scopes: ['orders'],
    status: 'completed',
    conclusion: 'success',
    runUrl: '',
    createdAt: '2026-01-20T00:00:00Z',
    ...fields,
  });

const verdictsOf = (cases: readonly IntegrationCase[]) => cases.map(({ caseId, verdict }) => `${caseId} ${verdict}`);
const orders = { id: 'orders', enabled: true };

// Each row gives the runs from newest to oldest. In the row about places, x is replaced by the
// older "ng" but stays ahead of y, because setting a known key of a Map does not move it.
test.each<[string, Verdicts[], string[]]>([
  ['an undecided case gives way to the newest decision', [{ x: 'unknown' }, { x: 'ok' }, { x: 'ng' }], ['x ok']],
  ['a decision stands against older ones', [{ x: 'ng' }, { x: 'ok' }, { x: 'unknown' }], ['x ng']],
  [
    'a case keeps its first place',
    [
      { x: 'unknown', y: 'ok' },
      { z: 'ok', x: 'ng' },
    ],
    ['x ng', 'y ok', 'z ok'],
  ],
  ['placeholders vanish beside cases', [{ 'orders:no-result': 'unknown' }, { x: 'ok' }], ['x ok']],
  ['placeholders alone stay', [{ 'orders:filtered-out': 'unknown' }], ['orders:filtered-out unknown']],
])('of several runs, %s', (_, found, expected) => {
  const { runs, results } = history(...found);
  expect(verdictsOf(mergeUnitCases('orders', runs, results))).toEqual(expected);
});

test('what a campaign knows counts by its time, and names no run', () => {
  const { runs, results } = history({ x: 'ok' }, { y: 'ng' });
  // By time the order is campaign (25th), run a (20th), run b (19th), then "some day", which
  // cannot be parsed and counts as time 0. So x is "ng" from the campaign, and y keeps the "ng" of
  // run b.
  const snapshots = [
    { at: '2026-01-25T00:00:00Z', cases: casesOf({ x: 'ng', z: 'ok' }) },
    { at: 'some day', cases: casesOf({ y: 'ok' }) },
  ];
  const merged = mergeUnitCasesWithSnapshots('orders', runs, results, snapshots);
  expect(verdictsOf(merged)).toEqual(['x ng', 'z ok', 'y ng']);
  expect(caseResultSource('orders', runs, results, 'y')?.requestId).toBe('b');
  expect(caseResultSource('orders', runs, results, 'z')).toBeNull();
});

test('a run of one unit is about that unit whatever its result calls it; one of several is not', () => {
  // The result calls its unit "orders", so "juchu" is not found by name and only the run's scopes
  // can decide.
  const { results } = history({ x: 'ok' });
  expect(casesOfRun(runOf('a', { scopes: ['juchu'] }), 'juchu', results)).toHaveLength(1);
  expect(casesOfRun(runOf('a', { scopes: ['juchu', 'stock'] }), 'juchu', results)).toBeUndefined();
});

test('the eight newest ended runs take part, also those that could not be read', () => {
  const { runs, results } = history(...Array.from({ length: 9 }, () => null), { x: 'ok' });
  const underway = runOf('now', { status: 'in_progress' });
  expect(
    coveringRuns(orders, [underway, ...runs], results)
      .map(({ requestId }) => requestId)
      .join(''),
  ).toBe('abcdefgh');
  // The limit of eight is applied before failed runs are taken out. With a to h in error nothing
  // moves up, and the readable result of run j stays out of reach.
  const errors = Object.fromEntries([...'abcdefgh'].map((requestId) => [requestId, '取得できません']));
  expect(unitStatus(orders, runs, results, errors)).toEqual({ kind: 'never' });
});

test('a unit stands as its newest readable run says, and tells what is known meanwhile', () => {
  const { runs, results } = history(null, { x: 'ok', y: 'unknown' });
  // `executed` is ok plus ng, here 1 + 0; the undecided y is left out.
  const done = { kind: 'done', requestId: 'b', ok: 1, ng: 0, unknown: 1, executed: 1 };
  expect(unitStatus(orders, runs, results)).toMatchObject({ kind: 'done-loading', requestId: 'a', done });
  // An entry in the errors takes run a out, so b becomes the newest readable run and nothing is
  // left to wait for.
  expect(unitStatus(orders, runs, results, { a: '' })).toMatchObject(done);
  const underway = runOf('now', { status: 'queued' });
  expect(unitStatus(orders, [underway, ...runs], results)).toMatchObject({ kind: 'running', requestId: 'now', done });
  // Being disabled is checked first, even before a run that is underway.
  expect(unitStatus({ ...orders, enabled: false }, [underway], results)).toEqual({ kind: 'disabled' });
});

test('results are read for the enabled units, and for the two newest runs that name no units', () => {
  const { runs, results } = history(null, { x: 'ok' }, null, null);
  const unscoped = ['u1', 'u2', 'u3'].map((requestId) => runOf(requestId, { scopes: [] }));
  const units = [orders, { id: 'stock', enabled: false }];
  const others = [runOf('stock', { scopes: ['stock'] }), ...unscoped];
  // Run b is already read, c has failed, "stock" is disabled and u3 is beyond the limit of two.
  // Runs that cover a unit come first, although the unscoped ones stand earlier in the list.
  expect(pendingResultRequestIds(units, [...others, ...runs], results, { c: '' })).toEqual(['a', 'd', 'u1', 'u2']);
});
