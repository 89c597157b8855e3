/*
 * Checks how the verdicts of a unit become the choices for running it again. The rows come from
 * the real buildUnitProgressRow, fed with schema-parsed units and cases, so a change in how rows
 * are derived can fail these tests too. Two rows are shared and only read: one unit with failures
 * and an undecided case, and one without any run.
 */
import { expect, test } from 'vitest';
import type { FindingIssue } from '#shared/board/finding';
import { integrationCaseSchema, testUnitSchema } from '#shared/tests/records';
import { campaignPlan, fullCampaignPlan, overallCounts } from './progressFigures';
import { describeRun, nextReruns, openCaseIds, specCaseId } from './reruns';
import { buildUnitProgressRow, type UnitProgressRow } from './unitRows';

/** A unit that was tested once, with these verdicts by case; without any it never was. */
function rowOf(id: string, verdicts: Record<string, 'ok' | 'ng' | 'unknown'> = {}): UnitProgressRow {
  const unit = testUnitSchema.parse({ id, name: id, executor: 'llm', enabled: true, caseCount: 1 });
  const cases = Object.entries(verdicts).map(([caseId, verdict]) =>
    integrationCaseSchema.parse({ caseId, name: caseId, verdict }),
  );
  const at = '2026-01-10T00:00:00Z';
  // The request id is the unit id, and the result below is filed under the same key, which is what
  // joins the run to its verdicts.
  const run = {
    runId: 1,
    requestId: id,
    scopes: [id],
    status: 'completed',
    conclusion: null,
    runUrl: '',
    createdAt: at,
  };
  const result = { runUrl: null, target: '', units: [{ unitId: id, unitName: id, cases }], screenshotData: {} };
  // Without verdicts the run is left out while an empty result stays, and the tests expect such a
  // unit to count as never tested.
  return buildUnitProgressRow(unit, {
    runs: cases.length > 0 ? [run] : [],
    results: { [id]: result },
    errors: {},
    campaigns: [],
    ledger: null,
    findings: {},
  });
}

const orders = rowOf('orders', { 'orders:1': 'ng', 'orders:2': 'ng', 'orders:3': 'ng', 'orders:4': 'unknown' });
const stock = rowOf('stock');
/**
 * The third failed case has no ticket on purpose: nextReruns leaves it out, while the campaign
 * plan further down still lists it. The cast is needed because the entries hold nothing but a
 * state.
 */
const findings = { 'orders:1': { stateType: 'completed' }, 'orders:2': { stateType: 'started' } } as unknown as Record<
  string,
  FindingIssue
>;

test('people run again what failed with a ticket, what was mended, and what is open', () => {
  const reruns = nextReruns([orders, stock], new Set(), findings);
  expect(reruns).toEqual({
    ng: { scopes: ['orders'], scopeNames: ['orders'], cases: ['orders:1', 'orders:2'] },
    fixed: { scopes: ['orders'], scopeNames: ['orders'], cases: ['orders:1'] },
    pending: { scopes: ['orders', 'stock'], scopeNames: ['orders', 'stock'], cases: ['orders:4', 'stock:*'] },
  });
  // Of the two pending ids, "stock:*" is not counted as a case; it adds the words about whole
  // units, hence 1件 and the suffix.
  expect(describeRun(reruns.pending)).toContain(
    '対象ユニット: orders、stock\n対象ケース: 1件+未実施ユニットの全ケース',
  );
  // The line break in the expected text proves that no such suffix follows when all ids are single
  // cases.
  expect(describeRun(reruns.ng)).toContain('対象ケース: 2件\n');
  expect(describeRun({ ...reruns.ng, cases: [] })).toContain('対象ケース: 全ケース');
  const none = { scopes: [], scopeNames: [], cases: [] };
  // With both units active no row is left to collect from, so even the failed cases with tickets
  // are held back.
  expect(nextReruns([orders, stock], new Set(['orders', 'stock']), findings)).toEqual({
    ng: none,
    fixed: none,
    pending: none,
  });
});

test('cases that only the spec knows are named like the others of their unit', () => {
  const spec = ['1', '4', '5'].map((no) => ({ no, title: no, fields: [] }));
  // Case 5 is missing from the results, so it borrows the prefix "orders:" from a known case; case
  // 4 is known and undecided, and appears once.
  expect(openCaseIds(orders, spec)).toEqual(['orders:4', 'orders:5']);
  // Ids without a colon give no prefix to borrow, so cases 4 and 5 both become "bare:*", and the
  // set keeps one of them.
  expect(openCaseIds(rowOf('bare', { '1': 'ok', '2': 'unknown' }), spec)).toEqual(['2', 'bare:*']);
  // The undecided case of the spec is the one that the results know already: the others need not run again.
  expect(openCaseIds(rowOf('bare', { '1': 'ok', '4': 'unknown', '5': 'ok' }), spec)).toEqual(['4']);
  // The spec is empty here, so the whole-unit id comes from normalising the placeholder id of the
  // undecided case.
  expect(openCaseIds(rowOf('lost', { 'lost:no-result': 'unknown' }), [])).toEqual(['lost:*']);
  expect(openCaseIds(stock, spec)).toEqual(['stock:*']);
  // The placeholder is passed over, and the cut is made at the last colon: "v2:x:1" gives "v2:x:"
  // and then the 7.
  expect(specCaseId('7', [{ caseId: 'x:no-result' }, { caseId: 'v2:x:1' }])).toBe('v2:x:7');
});

test('a unit that campaigns cannot name keeps no other from running', () => {
  const rows = [orders, stock, rowOf('Orders_old')];
  expect(campaignPlan(rows)).toMatchObject({
    units: ['orders', 'stock'],
    judgedNgCases: ['orders:1', 'orders:2', 'orders:3'],
  });
});

test('the ledger can start over when every case has its verdict', () => {
  const done = [
    rowOf('done', Object.fromEntries(['1', '2', '3', '4', '5'].map((no) => [`done:${no}`, 'ok' as const]))),
  ];
  expect(campaignPlan(done).units).toEqual([]);
  expect(fullCampaignPlan(done)).toMatchObject({ units: ['done'], judgedCases: [] });
  // Executed is the five ok and the three ng verdicts. The ng figure is still 0, so it is no plain
  // count of verdicts, and the figures need not add up to the total.
  expect(overallCounts([...done, orders], null)).toEqual({ executed: 8, total: 10, ok: 5, ng: 0, unknown: 1 });
});
