/*
 * Checks the arithmetic and the wording behind the cost charts: forecasts, daily costs, grouping
 * of projects, bar widths and short amounts. The functions are called directly with small made-up
 * histories, without a page or a store. The helpers `snapshotOf`, `entry` and `rows` keep the
 * cases short enough to work out by hand.
 */
import { expect, test } from 'vitest';
import type { CostHistoryEntry } from '#shared/costs/costHistory';
import { costSnapshotSchema } from '#shared/costs/costSnapshot';
import { formatCostDollars } from './amounts';
import { barLayout, formatCompactDollars } from './barLayout';
import { barTitle } from './DailyCostBarChart';
import { dailyCostBreakdown, enrichCurrentCostHistory } from './dailyCosts';
import { forecastMonthEnd, monthEndCosts } from './forecast';
import { gcpEnvLabel, groupGcpProjects } from './gcpProjects';

test.each([
  ['2026-06-01T12:00Z', 300, true],
  ['2026-06-04T00:00Z', 100, false],
  ['2026-04-16T00:00Z', 20, false],
  ['2028-02-11T00:00Z', 29, false],
])('10 dollars by %s will be %d', (time, projectedDollars, lowConfidence) => {
  // Three full days of June give 10 / 3 * 30 = 100. Half a day counts as a whole one, hence 300
  // rather than 600, and February 2028 has 29 days.
  expect(forecastMonthEnd(10, new Date(time))).toMatchObject({ projectedDollars, lowConfidence });
});

/** Ten gibibytes stored cost a dollar a month. */
const snapshotOf = (githubDollars: number, storedGib: number) =>
  costSnapshotSchema.parse({
    capturedAt: '2026-06-11T00:00:00Z',
    year: 2026,
    month: 6,
    github: {
      ...{ org: 'o', totalDollars: githubDollars, actionsDollars: 0, budgetDollars: null },
      ...{ byProduct: [], actionsByRepo: [] },
    },
    githubError: null,
    gcpProjects: [
      {
        ...{ projectId: 'a', ok: true, error: null, estimatedDollars: storedGib / 10 },
        usage: {
          ...{ firestoreReads: 0, firestoreWrites: 0, firestoreDeletes: 0 },
          ...{ runCpuSeconds: 0, runMemoryGibSeconds: 0, runRequests: 0, artifactStorageGib: storedGib },
        },
      },
      { projectId: 'b', ok: false, error: '失敗', usage: null, estimatedDollars: null },
    ],
  });

test('storage and fixed costs do not grow with the days', () => {
  // Ten of thirty days are over, so GitHub's 7 grows threefold to 21. The 5 for storage and the 30
  // of fixed costs are added as they are.
  expect(monthEndCosts(snapshotOf(7, 50), 30).totalDollars).toBeCloseTo(7 * 3 + 5 + 30);
  // A credit is not projected into a negative sum; it counts as zero.
  expect(monthEndCosts(snapshotOf(-20, 50), 30).totalDollars).toBeCloseTo(5 + 30);
});

/**
 * The total is the sum of both sources, which leaves nothing for the platform unless `more` sets
 * another total.
 */
const entry = (date: string, github: number | null, gcp: number | null, more: Partial<CostHistoryEntry> = {}) => ({
  date,
  githubDollars: github,
  gcpDollars: gcp,
  totalDollars: (github ?? 0) + (gcp ?? 0),
  ...more,
});
const rows = (...input: Parameters<typeof dailyCostBreakdown>) =>
  dailyCostBreakdown(...input).map(({ date, cloudflare, gcp, github }) => [date.slice(5), cloudflare, gcp, github]);

test('a day has cost what the month has more than before', () => {
  // The first entry is only a starting point and gets no row. The third lacks GitHub and is
  // skipped, so the fourth is compared with the second: 15 - 14 = 1. The fall from 15 to 12 counts
  // as 0.
  const june = [
    entry('2026-06-01', 10, null),
    entry('2026-06-02', 14, null),
    entry('2026-06-03', null, null),
    entry('2026-06-04', 15, null),
    entry('2026-06-05', 12, null),
  ];
  expect(rows(june, [])).toEqual([
    ['06-02', 0, 0, 4],
    ['06-04', 0, 0, 1],
    ['06-05', 0, 0, 0],
  ]);
  // A new month starts from zero, not from May's 50: 9 less 7 for storage leaves 2.
  expect(rows([entry('2026-05-31', 0, 50), entry('2026-06-01', 0, 9, { gcpArtifactDollars: 7 })], [])).toEqual([
    ['06-01', 0, 2, 0],
  ]);
});

test("the platform's own daily costs count from their first day on", () => {
  // The totals 5, 10 and 15 belong to the platform alone. June 2 gets the difference of 5; from
  // June 3 on the told amounts replace it, even though they come unsorted and June 4 has no entry.
  const history = [1, 2, 3].map((day) => entry(`2026-06-0${day}`, 0, 0, { totalDollars: day * 5 }));
  const daily = [
    { date: '2026-06-04', dollars: 2 },
    { date: '2026-06-03', dollars: 1 },
  ];
  expect(rows(history, daily)).toEqual([
    ['06-02', 5, 0, 0],
    ['06-03', 1, 0, 0],
    ['06-04', 2, 0, 0],
  ]);
});

test("today's entry learns from the snapshot what is storage", () => {
  // Only the entry dated like the snapshot gets the 5 dollars for 50 gibibytes; the day before
  // stays without a value.
  const history = [entry('2026-06-10', 0, 9), entry('2026-06-11', 0, 9)];
  expect(enrichCurrentCostHistory(history, snapshotOf(0, 50)).map((day) => day.gcpArtifactDollars)).toEqual([
    undefined,
    5,
  ]);
});

test('projects are grouped by product and named by environment', () => {
  const project = (projectId: string, estimatedDollars: number | null) => ({
    ...{ projectId, ok: true, error: null, usage: null, estimatedDollars },
  });
  // A missing estimate adds 0, but its project still forms a group.
  const groups = groupGcpProjects([project('a-dev-x', 1), project('b-prod', null), project('a-test', 2)]);
  expect(groups.map(({ product, projects, totalDollars }) => [product, projects.length, totalDollars])).toEqual([
    ['A', 2, 3],
    ['B', 1, 0],
  ]);
  // "stagings" merely begins like an environment name and gets no label.
  expect(['a-dev-x', 'b-prod', 'a-test', 'a-stagings'].map(gcpEnvLabel)).toEqual(['開発', '本番', 'テスト', null]);
});

// The cases sit at the limits: 580 / 20 = 29 pixels is just too narrow for every date, 180 / 10 =
// 18 still fits, and 600 / 40 = 15 scrolls at 40 * 18 = 720.
test.each([
  [600, 10, { minWidth: null, amountMode: 'full', dateStep: 1, scrollsToNewest: false }],
  [600, 20, { minWidth: null, amountMode: 'compact', dateStep: 1, scrollsToNewest: false }],
  [580, 20, { minWidth: null, amountMode: 'compact', dateStep: 2, scrollsToNewest: false }],
  [600, 30, { minWidth: null, amountMode: 'staggered', dateStep: 2, scrollsToNewest: false }],
  [180, 10, { minWidth: null, amountMode: 'staggered', dateStep: 2, scrollsToNewest: false }],
  [600, 40, { minWidth: 720, amountMode: 'staggered', dateStep: 2, scrollsToNewest: true }],
])('in %d pixels %d bars are drawn readably', (width, count, layout) => {
  expect(barLayout(width, count)).toEqual(layout);
});

test('amounts are written as exactly as there is room', () => {
  expect([99.994, 100, 12_345.6, 0].map(formatCostDollars)).toEqual(['$99.99', '$100', '$12,346', '$0.00']);
  // The form is chosen before rounding, so 999.6 becomes "$1000" and not "$1.0k", and 99.96 keeps
  // its decimal.
  expect([999.6, 99.96, 1234].map(formatCompactDollars)).toEqual(['$1000', '$100.0', '$1.2k']);
  // The service with zero dollars is left out of the title.
  const segments = { cloudflare: 0, gcp: 2, github: 1 };
  expect(barTitle({ date: '2026-06-01', dollars: 3, segments })).toBe(
    '2026-06-01: +$3.00（Google Cloud $2.00・GitHub $1.00）',
  );
});
