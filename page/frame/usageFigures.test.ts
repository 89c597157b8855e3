/*
 * Checks the fleet summary on accounts with full, partial, empty and missing readings.
 */
import { expect, test } from 'vitest';
import type { ClaudeAccounts, ClaudeAccountUsage } from '../agents';
import { claudeFleetSummary } from './usageFigures';

const usage = (sessionPercent: number | null, weekPercent: number | null, email: string | null = null) =>
  ({ sessionPercent, weekPercent, email, organizationId: null }) as ClaudeAccountUsage;

test('the account with the least left is named, the week deciding where it is known and the first of equals', () => {
  const accounts = {
    claudeMain: usage(99, 40, 'a@example.com'),
    claudeFb1: null,
    claudeFb2: usage(70, null),
    claudeFb3: usage(0, 70),
    claudeFb4: usage(null, null),
  } as ClaudeAccounts;
  // claudeFb2 has 30 left in its session and claudeFb3 30 in its week. The earlier one stays,
  // since only a smaller figure replaces it. The null account gets no line.
  expect(claudeFleetSummary(accounts, {})).toEqual({
    lines: ['主(a@example.com): 5h 残1% · 週 残60%', '予備2: 5h 残30%', '予備3: 5h 残100% · 週 残30%', '予備4: 未計測'],
    lowest: { label: '予備2', remaining: 30 },
  });
});
