/*
 * Checks the share of a budget that remains and the choice between two readings. `billing` fills
 * in a whole record, so a case names only the fields that it turns on.
 */
import { expect, test } from 'vitest';
import { billingRemainingPercent, formatBillingDollars, type GithubBilling, pickNewerBilling } from './githubBilling';

const billing = (fields: Partial<GithubBilling>): GithubBilling => ({
  org: 'tavinlab',
  year: 2026,
  month: 1,
  budgetDollars: 100,
  spentDollars: 0,
  capturedAt: '2026-01-05T09:00:00.000Z',
  ...fields,
});

// 9.6 of 80 is 12 percent, which leaves 88. 150 of 100 would leave -50, which is raised to 0.
test.each([
  [100, 0, 100],
  [100, 150, 0],
  [80, 9.6, 88],
  [0, 5, null],
  [null, 5, null],
])('of a budget of %s with %s spent, %s percent remain', (budgetDollars, spentDollars, remaining) => {
  expect(billingRemainingPercent(billing({ budgetDollars, spentDollars }))).toBe(remaining);
});

test('the billing read later counts, and of two equal ones the first', () => {
  const [first, same] = [billing({}), billing({ spentDollars: 1 })];
  // 18:00:01 at +09:00 is 09:00:01 UTC, one second after the default reading.
  const later = billing({ capturedAt: '2026-01-05T18:00:01+09:00' });
  expect(pickNewerBilling(first, same)).toBe(first);
  expect(pickNewerBilling(first, later)).toBe(later);
  expect(pickNewerBilling(null, first)).toBe(first);
  expect(formatBillingDollars(12.99)).toBe('$12');
});
