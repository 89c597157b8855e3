/*
 * Checks how test runs, their results and the tickets for failed cases are combined into figures,
 * and how names of cases, jobs and runs are taken apart. The builders go through the shared
 * schemas, while findings and machines carry just the fields that the tests need.
 */
import { expect, test } from 'vitest';
import type { FindingIssue } from '#shared/board/finding';
import { integrationRunResultSchema, integrationRunSummarySchema, testUnitSchema } from '#shared/tests/records';
import type { RunResults } from '../tests';
import { belongsToCampaign, testName } from './TestRunnerCard';
import { splitLiveCaseName, testFlowStats, totalCasesOf } from './testFlow';

const unit = (id: string, caseCount: number | null = 2, executor = 'playwright') =>
  testUnitSchema.parse({ id, name: id, executor, enabled: true, caseCount });
const run = (requestId: string, status: string, scopes: string[]) =>
  integrationRunSummarySchema.parse({
    runId: 1,
    requestId,
    scopes,
    status,
    conclusion: null,
    runUrl: '',
    createdAt: '2026-01-05T00:00:00Z',
  });
const resultOf = (unitId: string, ng: string[]): RunResults[string] => {
  const cases = ng.map((caseId) => ({ caseId, name: caseId, verdict: 'ng' }));
  const units = [{ unitId, unitName: unitId, cases }];
  const reply = integrationRunResultSchema.parse({ ok: true, runUrl: null, target: '', units });
  // The schema also allows a failed reply, so this narrows the type to a result with units.
  if (!reply.ok) throw new Error(reply.error);
  return reply;
};
const findings = Object.fromEntries(
  Object.entries({ a1: 'started', a2: 'completed', b1: 'started', c1: 'started' }).map(([caseId, stateType]) => [
    caseId,
    { caseId, stateType } as FindingIssue,
  ]),
);

test('failed cases count once they have a ticket, and drop out while a newer result is on its way', () => {
  const units = ['a', 'b', 'c'].map((id) => unit(id));
  // Newest first. Unit a still shows its result from r1 while r4 and r5 are under way. Unit b has
  // the newer completed run r3, whose result is not read yet, so b1 from r2 does not count.
  const runs = [
    run('r5', 'queued', ['a', 'c']),
    run('r4', 'in_progress', ['a']),
    run('r3', 'completed', ['b']),
    run('r2', 'completed', ['b']),
    run('r1', 'completed', ['a']),
  ];
  // The case without a ticket is left out, which leaves a1 as filed and a2 as fixed.
  const results = { r1: resultOf('a', ['a1', 'a2', 'without-ticket']), r2: resultOf('b', ['b1']) };
  const stats = testFlowStats(units, { runs, results, errors: {}, findings });
  expect(stats).toMatchObject({ runningRuns: 2, runningUnits: 2, ng: 2, filed: 1, fixed: 1 });
  expect(stats.ngEntries.map(({ unit: { id }, case_ }) => [id, case_.caseId])).toEqual([
    ['a', 'a1'],
    ['a', 'a2'],
  ]);
  // Once r3 is known to be unreadable, the older result of r2 counts again and b1 makes the third
  // failed case.
  const unreadable = testFlowStats(units, { runs, results, errors: { r3: '保存期間を過ぎました' }, findings });
  expect(unreadable.ng).toBe(3);
});

test('a run has as many cases as its units together, when the catalogue knows them all', () => {
  const units = [unit('a', 3), unit('b', 5, 'llm'), unit('c', null), unit('d', 0)];
  // An unknown count, a unit missing from the catalogue, a total of zero and an empty run each
  // give null, so no misleading total appears.
  const totals = [['a', 'b'], ['a', 'c'], ['a', 'gone'], ['d'], []].map((scopes) => totalCasesOf(scopes, units));
  expect(totals).toEqual([12, null, null, null, null]);
});

// A prefix before the colon is dropped when a number and a title follow, and full-width colons and
// spaces work too. If no title follows the number, or no number is found, the whole name remains
// the title.
test.each([
  ['3-2 詳細検索', '3-2', '詳細検索'],
  ['orders:TC-006 締め時刻', 'TC-006', '締め時刻'],
  ['受注　S3-10-2： 登録する', 'S3-10-2', '登録する'],
  ['マスタ:3-4', '3-4', 'マスタ:3-4'],
  ['マスタ: 品目管理', null, 'マスタ: 品目管理'],
  ['tc-006 小文字', null, 'tc-006 小文字'],
  ['ABCDE-1 長すぎる', null, 'ABCDE-1 長すぎる'],
])('of the live case name "%s" the number is %s and the title "%s"', (name, no, title) => {
  expect(splitLiveCaseName(name)).toEqual({ no, title });
});

test('a machine tells its test, and whether the campaign sent it', () => {
  // The name runs from the first opening bracket to the last closing one, hence "a) (b". Names
  // that do not begin with the word, or have no brackets, stay whole.
  expect(['test (受注管理)', 'Test (a) (b)', 'test 受注', 'retest (a)'].map(testName)).toEqual([
    '受注管理',
    'a) (b',
    'test 受注',
    'retest (a)',
  ]);
  // The request id at the end of the run title ties a machine to the campaign; without a job or a
  // request id nothing matches.
  const busy = { job: { runTitle: '受注管理 12件 · 5f2c' } };
  expect([busy, { job: null }].map((vm) => belongsToCampaign(vm, '5f2c'))).toEqual([true, false]);
  expect([null, '77aa'].map((requestId) => belongsToCampaign(busy, requestId))).toEqual([false, false]);
});
