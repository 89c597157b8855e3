/*
 * Checks the row that shows a unit's progress, and how such rows are sorted into categories and
 * searched. A row is built from runs, campaigns, the ledger and finding tickets; the tests start
 * from `nothing` or `ended` and add one source at a time to show what it changes. The later tests
 * work on plain progress items and need no runs.
 */
import { expect, test } from 'vitest';
import type { IntegrationCampaign } from '#shared/tests/campaigns';
import type { Itv2Progress } from '#shared/tests/ledger';
import { integrationCaseSchema, integrationRunSummarySchema, testUnitSchema } from '#shared/tests/records';
import type { FindingIssues } from './findings';
import {
  buildUnitProgressRow,
  filterProgressItems,
  type ProgressItem,
  progressCategory,
  progressItem,
} from './unitRows';

const unit = testUnitSchema.parse({ id: 'orders', name: '受注', executor: 'llm', enabled: true, caseCount: 6 });
const cases = [
  ['x', 'ok'],
  ['y', 'ng'],
].map(([caseId, verdict]) => integrationCaseSchema.parse({ caseId, name: caseId, verdict }));
const run = integrationRunSummarySchema.parse({
  runId: 1,
  requestId: 'a',
  scopes: ['orders'],
  status: 'completed',
  conclusion: 'success',
  runUrl: '',
  createdAt: '2026-01-10T00:00:00Z',
});
/**
 * Updated a day after the run, so its findings are the newer ones. The cast allows for giving just
 * the fields that matter here.
 */
const campaign = {
  status: 'active',
  updatedAt: '2026-01-11T00:00:00Z',
  currentScopes: ['orders'],
  units: [
    {
      unitId: 'orders',
      deferredCases: 2,
      cases: [{ caseId: 'z', name: 'z', route: null, verdict: 'unknown', notes: ['時間切れ'] }],
    },
  ],
} as unknown as IntegrationCampaign;
const nothing = { runs: [], results: {}, errors: {}, campaigns: [], ledger: null, findings: {} };
const ended = {
  ...nothing,
  runs: [run],
  results: { a: { runUrl: null, target: '', units: [{ unitId: 'orders', unitName: '', cases }], screenshotData: {} } },
};

// The failed y is part of `executed` (x and y make 2) while `ng` stays 0; the ticket for y at the
// end raises `ng` to 1.
test('without a ledger, runs and campaigns are counted together; a failure counts once it has a ticket', () => {
  const row = buildUnitProgressRow(unit, { ...ended, campaigns: [campaign] });
  expect(row).toMatchObject({ executed: 2, total: 10, ok: 1, ng: 0, unknown: 1, deferred: 2, campaignRunning: true });
  // The time comes from the campaign as the newer source, but the run to open is still a, since a
  // campaign has none.
  expect(row.status).toMatchObject({ kind: 'done', at: campaign.updatedAt });
  expect(row.resultSource).toEqual({ requestId: 'a', at: run.createdAt });
  expect(row.cases?.[0]).toMatchObject({ caseId: 'z', details: ['時間切れ'], notes: [] });
  const findings = { y: {} } as unknown as FindingIssues;
  expect(buildUnitProgressRow(unit, { ...ended, findings }).ng).toBe(1);
});

test('a unit that only a campaign knows has a result, but no run to open', () => {
  const known = { ...campaign, status: 'stopped' } as IntegrationCampaign;
  // A stopped campaign is no longer shown as the unit's campaign, yet its cases still give the
  // unit a result.
  const row = buildUnitProgressRow(unit, { ...nothing, campaigns: [known] });
  expect(row).toMatchObject({ status: { kind: 'done' }, resultSource: null, campaign: null, campaignRunning: false });
  expect(buildUnitProgressRow(unit, nothing)).toMatchObject({ status: { kind: 'never' }, cases: null, executed: 0 });
});

test('the ledger has the last word on the counts', () => {
  const totals = {
    total: 9,
    okEver: 7,
    okCurrent: 5,
    okStale: 2,
    ngFiled: 0,
    ngUnfiled: 1,
    needsTriage: 1,
    deferred: 0,
  };
  const ledger = { units: { orders: totals } } as unknown as Itv2Progress;
  const row = buildUnitProgressRow(unit, { ...ended, ledger });
  // The run alone would give one ok, and the unit itself states 6 cases; the ledger's figures
  // replace both. Here 3 ok, 1 ng and 1 unknown make up the 5 executed.
  expect(row).toMatchObject({ ok: 3, ng: 1, unknown: 1, deferred: 0, executed: 5, total: 9 });
  expect(progressCategory(progressItem(row))).toBe('attention');
});

/**
 * Complete as it stands, with 5 of 5 executed and nothing open, so each row below shows what its
 * own fields change.
 */
const item: ProgressItem = {
  id: 'orders',
  name: '受注管理',
  description: 'Orders のCSV',
  enabled: true,
  running: false,
  loading: false,
  executed: 5,
  total: 5,
  ng: 0,
  unknown: 0,
};

// The order of precedence shows where two fields meet: a disabled unit is pending despite a
// failure, while a failure outweighs a run that is underway. A total of null is pending, as
// nothing tells that the unit is through.
test.each<[Partial<ProgressItem>, string]>([
  [{}, 'complete'],
  [{ total: 6 }, 'pending'],
  [{ total: null }, 'pending'],
  [{ running: true }, 'pending'],
  [{ loading: true }, 'pending'],
  [{ running: true, ng: 1 }, 'attention'],
  [{ unknown: 1 }, 'attention'],
  [{ enabled: false, ng: 1 }, 'pending'],
])('an item with %j is of the category "%s"', (fields, category) => {
  expect(progressCategory({ ...item, ...fields })).toBe(category);
});

test('people find units by name and description', () => {
  const found = (query: string, filter: Parameters<typeof filterProgressItems>[2] = 'all') =>
    filterProgressItems([item], query, filter).length;
  // A query of just a full-width space finds everything, and spaces around a word and its case do
  // not matter. A space inside the text does: "ordersのcsv" misses "Orders のCSV". The last query
  // fits the text, but the item is complete and not pending.
  expect([found('　'), found('ordersのcsv'), found(' orders '), found('csv', 'pending')]).toEqual([1, 0, 1, 0]);
});
