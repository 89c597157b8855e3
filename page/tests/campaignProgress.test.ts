/*
 * Checks the campaign labels and progress figures with plain values, so neither a store nor a page
 * is needed.
 */
import { expect, test } from 'vitest';
import { displayProgress, stopReasonLabel, streamLabel } from './campaignProgress';

/**
 * Six of ten cases are done and four are left; each row below overrides only the fields it is
 * about.
 */
const campaign = {
  status: 'active',
  totalCases: 10,
  processedCases: 6,
  remainingCases: 4,
  progressPercent: 60,
} as const;

// The four expected numbers are processed, remaining, percent and live cases, in that order.
test.each([
  ['what the run has decided counts already', {}, 3, [9, 1, 90, 3]],
  ['it never counts more than is left', {}, 9, [10, 0, 100, 4]],
  ['nor less than nothing', {}, -2, [6, 4, 60, 0]],
  ['a campaign that has ended takes no part in a run', { status: 'stopped' as const }, 3, [6, 4, 60, 0]],
  ['without cases the platform knows best', { totalCases: 0, processedCases: 0, remainingCases: 0 }, 3, [0, 0, 60, 0]],
])('%s', (_name, fields, resolved, [processedCases, remainingCases, progressPercent, liveResolvedCases]) => {
  expect(displayProgress({ ...campaign, ...fields }, { resolved })).toEqual({
    processedCases,
    remainingCases,
    progressPercent,
    liveResolvedCases,
  });
});

test.each([
  ['orders', '受注'],
  ['orders-csv-2', '受注CSV · 2'],
  ['orders-2', '受注 · 2'],
  ['stock-1', 'stock · 1'],
  ['ordersx', 'ordersx'],
])('the parallel job %s is called %s', (key, label) => {
  // The scopes list orders before orders-csv, so taking the first match unsorted would turn
  // orders-csv-2 into "受注 · csv-2".
  const names = { orders: '受注', 'orders-csv': '受注CSV' };
  expect(streamLabel({ key }, ['orders', 'stock', 'orders-csv'], names)).toBe(label);
});

test('an unknown reason for a stop is shown as it is', () => {
  expect([null, 'stall', 'quota'].map(stopReasonLabel)).toEqual([
    'オーケストレーターが停止しました',
    '同じ未解決状態が続いたため停止しました',
    '停止理由: quota',
  ]);
});
