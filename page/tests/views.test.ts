/*
 * Checks the pure functions behind the test pages: the notice on run time, the parsing of spec
 * tables, the choice of cases for a campaign, the ledger's figures, the count of machines and the
 * message for a failed launch. Inputs are small objects made by helpers in this file, and those
 * for the ledger and the fleet go through their shared schemas first. No test depends on another
 * or on their order.
 */
import { expect, test } from 'vitest';
import { integrationVmFleetSchema } from '#shared/tests/fleet';
import { itv2TotalsSchema } from '#shared/tests/ledger';
import { campaignLaunchFailureMessage } from './campaignActions';
import { buildUnexecutedCampaignTarget, normalizeRerunCaseIds } from './cases';
import { buildItv2View, testPoolCounts } from './figures';
import { runBudgetNotice } from './runBudget';
import { parseSpecCases, pendingSpecCases } from './specCases';

/**
 * The executor is the only field the notice is given here.
 */
const units = (count: number) => Array.from({ length: count }, () => ({ executor: 'llm' as const }));

// The columns are the number of AI-tested units, a part of the text and whether it warns. The
// warning begins between 5 units (16 minutes each) and 6 (13 minutes each).
test.each([
  [1, '最大45分', false],
  [5, '最大16分', false],
  [6, '約13分', true],
  [0, 'GitHub Actions上で', false],
])('on GitHub Actions %i AI-tested units share the time', (count, text, warn) => {
  // The one playwright unit is added to each row, so the row with 0 still has something to run,
  // and the AI-tested units' share has to come out without counting it.
  expect(runBudgetNotice([...units(count), { executor: 'playwright' }], false)).toEqual({
    text: expect.stringContaining(text),
    warn,
  });
});

// Twenty units get the same 50 minutes each that the text promises for any number, so there is no
// warning.
test('the test centre gives every AI-tested unit the same time', () => {
  expect(runBudgetNotice(units(20), true)).toEqual({
    text: 'AI実行ユニットはCloudflareで1件あたり最大50分・最大6並列で実行します(選択数で按分されません)',
    warn: false,
  });
});

// Only two rows survive. "3 - 2" loses its spaces, and empty cells or a column without a heading,
// such as the one with メモ, give no field. Left out are the table without a title column, the
// number 12 without a hyphen, the row without a title, the rows between the inventory marks and
// the table without a heading.
test('the cases of a spec are the numbered rows of its tables of cases', () => {
  const markdown = `
| No | 用語 |
|---|---|
| 1-1 | 受注 |

| No | 画面 | テスト項目 | 期待結果 |  |
|:---|---|---|---|---|
| 3 - 2 | /orders | 登録する | 一覧に出る | メモ |
| 12 | /orders | 数えない | | |
| S3-10 | | 削除する | | |
| 3-4 | /orders | | 題名がない | |
<!-- BEGIN INVENTORY 1 -->
| 9-1 | /x | 在庫の行 | | |
<!-- END INVENTORY -->

| 3-5 | /orders | 見出しのない表 | | |`;
  expect(parseSpecCases(markdown)).toEqual([
    {
      no: '3-2',
      title: '登録する',
      fields: [
        { label: '画面', value: '/orders' },
        { label: '期待結果', value: '一覧に出る' },
      ],
    },
    { no: 'S3-10', title: '削除する', fields: [] },
  ]);
});

// Results may carry prefixes before the case number, as in "v2:orders:A-1". Both ok and ng decide
// a case. A-3 stays pending because its verdict is unknown, and A-4 because it has no result.
test('a case of the spec is pending until a result decides it', () => {
  const specCases = ['A-1', 'A-2', 'A-3', 'A-4'].map((no) => ({ no, title: no, fields: [] }));
  const judged = [
    { caseId: 'v2:orders:A-1', verdict: 'ok' as const },
    { caseId: 'A-2', verdict: 'ng' as const },
    { caseId: 'orders:A-3', verdict: 'unknown' as const },
  ];
  expect(pendingSpecCases(specCases, judged).map(({ no }) => no)).toEqual(['A-3', 'A-4']);
});

test('a campaign runs what has no verdict yet', () => {
  const entry = (unitId: string, totalCases: number, cases: [string, 'ok' | 'ng' | 'unknown'][], enabled = true) => ({
    unitId,
    enabled,
    totalCases,
    cases: cases.map(([caseId, verdict]) => ({ caseId, verdict })),
  });
  // Case 1-2 appears with and without its unit's prefix and must count once. Neither the unknown
  // verdict nor "no-result" counts as judged, so 2 of 3 cases are judged and 1 remains.
  const orders = entry('orders', 3, [
    ['1-1', 'ng'],
    ['orders:1-2', 'ok'],
    ['1-2', 'ok'],
    ['1-3', 'unknown'],
    ['orders:no-result', 'ok'],
  ]);
  const stock = entry('stock', 1, [['2-1', 'ok']]);
  const judged = { judgedCases: ['orders:1-1', 'orders:1-2', 'stock:2-1'], judgedNgCases: ['orders:1-1'] };
  // The disabled unit and the one with no cases add nothing, neither to the units nor to the
  // remaining cases. A fully judged unit such as stock is still listed as long as another has
  // cases left.
  expect(buildUnexecutedCampaignTarget([orders, stock, entry('off', 9, [], false), entry('empty', 0, [])])).toEqual({
    ...judged,
    judgedOkCases: ['orders:1-2', 'stock:2-1'],
    units: ['orders', 'stock'],
    remainingCases: 1,
  });
  // With a total of 2 both cases of orders are judged, so no unit is left to run, though the
  // judged cases are still reported.
  expect(buildUnexecutedCampaignTarget([{ ...orders, totalCases: 2 }, stock])).toMatchObject({ ...judged, units: [] });
  // The capital letter makes the unit's id invalid, and that throws instead of skipping the unit.
  expect(() => buildUnexecutedCampaignTarget([entry('Orders', 1, [])])).toThrow('テストユニットIDの形式が不正です');
  // One "no-result" entry widens the rerun to the whole unit, and the single case 1-1 is absorbed
  // by the wildcard.
  expect(normalizeRerunCaseIds('orders', ['1-1', 'orders:no-result'])).toEqual(['orders:*']);
});

/**
 * Each count starts at zero, so a row of the table names only those that matter to it.
 */
const totals = (fields: object) =>
  itv2TotalsSchema.parse({
    total: 0,
    okEver: 0,
    okCurrent: 0,
    ngFiled: 0,
    ngUnfiled: 0,
    retryable: 0,
    needsTriage: 0,
    deferred: 0,
    unexecuted: 0,
    okStale: 0,
    ...fields,
  });

// The edges of the view: 999 of 1000 is 99.9 percent and must be rounded down, so that 100 means
// done. One ok less two stale ones stops at 0, and 3 + 3 settled cases are capped at the total of
// 4. Deferred cases count as executed, as 2 + 1 + 1 = 4 shows.
test.each([
  ['nothing to test', {}, { percent: 0, remaining: 0 }],
  ['one case left of many', { total: 1000, okCurrent: 999 }, { percent: 99, remaining: 1 }],
  ['all done', { total: 4, okCurrent: 2, ngUnfiled: 1, deferred: 1 }, { percent: 100, executed: 4, ng: 1 }],
  ['more stale than ok', { total: 4, okCurrent: 1, okStale: 2 }, { okConfirmed: 0, executed: 0 }],
  ['more settled than there are', { total: 4, okCurrent: 3, needsTriage: 3 }, { executed: 4, remaining: 0 }],
])('the ledger with %s', (_name, fields, view) => {
  expect(buildItv2View(totals(fields))).toMatchObject(view);
});

// Three machines count. The one named vm-deploy-1 is left out although its pool is "integration",
// and agent-1 because of its pool.
test('the places for tests count the machines for tests alone, and are never fewer than those', () => {
  const machine = (name: string, state: string, pool = 'integration') => ({
    id: 1,
    name,
    number: null,
    pool,
    os: 'Linux',
    state,
    labels: [],
    job: null,
  });
  const fleet = integrationVmFleetSchema.parse({
    fetchedAt: 'now',
    jobDetailsComplete: true,
    summary: { total: 0, busy: 0, idle: 0, offline: 0 },
    vms: [
      machine('test-1', 'busy'),
      machine('test-2', 'offline'),
      machine('test-3', 'idle'),
      machine('vm-deploy-1', 'busy'),
      machine('agent-1', 'busy', 'agent'),
    ],
  });
  const withPlaces = (capacity: number) => ({
    ...fleet,
    pools: { integration: { capacity, busy: 0 }, agent: { capacity: 0, busy: 0 }, deploy: { busy: 0 } },
  });
  expect(testPoolCounts(null)).toEqual({ capacity: 0, busy: 0, idle: 0 });
  expect(testPoolCounts(fleet)).toEqual({ capacity: 3, busy: 1, idle: 1 });
  // Six places less one busy and one offline leave 4 idle. In the next case a capacity of 1 is
  // raised to 2, and the same subtraction leaves 0.
  expect(testPoolCounts(withPlaces(6))).toEqual({ capacity: 6, busy: 1, idle: 4 });
  expect(testPoolCounts(withPlaces(1))).toEqual({ capacity: 2, busy: 1, idle: 0 });
});

test.each([
  ['failure', 'Check: Integration specs are stale', '結合テスト仕様書が古いため'],
  ['failure', 'Build', 'Enforceの起動処理が失敗で'],
  ['cancelled', null, 'Enforceの起動処理がキャンセルで'],
])('a launch that ended with %s at the step %s', (conclusion, failedStep, text) => {
  // A null step drops out of the list, so the cancelled run has only a successful step and its
  // message has to come from the conclusion.
  const steps = ['Check out', failedStep].flatMap((name) =>
    name === null ? [] : [{ name, status: 'completed', conclusion: name === failedStep ? 'failure' : 'success' }],
  );
  const run = { status: 'completed', conclusion, htmlUrl: '', jobName: null, steps };
  expect(campaignLaunchFailureMessage(run)).toContain(text);
});
