/*
 * Checks the pure rules behind the account cards: how percentages, window names and orders are
 * worked out, and how measured rows are merged into the state kept for Codex and Claude. Nothing
 * is rendered or fetched. Most cases start from a row with no figures and fill in the fields that
 * matter, so what an expectation depends on stands in the test itself.
 */
import { expect, test } from 'vitest';
import { type CloudflareAccountUsage, CODEX_SLOTS } from '#shared/agents/accounts';
import type { CodexUsage } from '#shared/agents/usage';
import { codexWindowName } from './CodexAccountCard';
import {
  applyClaudeRows,
  CLAUDE_ACCOUNT_VARS,
  type ClaudeAccountUsage,
  claudeAccountsSchema,
  normalizeClaudeOrder,
  resolveClaudeAccountEmail,
  resolveClaudeFableLimit,
} from './claudeAccounts';
import {
  applyCodexRows,
  type CodexAccounts,
  codexAccountStateSchema,
  codexReasonFromCloudflareAccount,
  codexUsageFromCloudflareAccount,
} from './codexAccounts';
import { codexOrderFromCloudflareAccounts, codexSlotName, normalizeCodexOrder, reorderCodexSlots } from './codexOrder';
import { meterTone, remainingOf } from './figures';

/**
 * A healthy Codex row without any figures, captured at 09:00. That hour matters below, where
 * stored readings from 08:00 and 10:00 are older and newer than it.
 */
const row = (fields: Partial<CloudflareAccountUsage>): CloudflareAccountUsage => ({
  slot: 'codex-1',
  provider: 'codex',
  remainingPercent: null,
  sessionPercent: null,
  sessionResetsAt: null,
  weekPercent: null,
  weekResetsAt: null,
  status: 'ok',
  unavailableUntil: null,
  capturedAt: '2026-01-05T09:00:00.000Z',
  error: null,
  ...fields,
});

// The remainder is rounded and kept within 0 to 100: 100 - 12.5 = 87.5 becomes 88, and 105 used
// leaves 0. The pairs around 70 and 90 pin the tone limits, with 30 left already a warning and 10
// left already danger.
test.each([
  [-3, 100, 'accent'],
  [12.5, 88, 'accent'],
  [69.5, 31, 'accent'],
  [70, 30, 'warning'],
  [89.5, 11, 'warning'],
  [90, 10, 'danger'],
  [105, 0, 'danger'],
])('%s percent used leave %s, which is "%s"', (used, remaining, tone) => {
  expect(remainingOf(used)).toBe(remaining);
  expect(meterTone(remaining)).toBe(tone);
});

test('a slot is named by its place, and a dropped one takes the place of the one under it', () => {
  // The unknown name and the repeated slot are dropped, and the missing slots follow in their
  // standard sequence.
  const order = normalizeCodexOrder(['codex-3', 'x', 'codex-3']);
  expect(order).toEqual(['codex-3', 'codex-1', 'codex-2', 'codex-4']);
  expect(order.map((slot) => codexSlotName(slot, order))).toEqual(['主アカウント', '予備1', '予備2', '予備3']);
  // Moving down, codex-1 goes from index 0 to index 2 and the two it passed move up. The next case
  // moves up, from index 3 to index 1, and pushes the others down.
  expect(reorderCodexSlots(CODEX_SLOTS, 'codex-1', 'codex-3')).toEqual(['codex-2', 'codex-3', 'codex-1', 'codex-4']);
  expect(reorderCodexSlots(CODEX_SLOTS, 'codex-4', 'codex-2')).toEqual(['codex-1', 'codex-4', 'codex-2', 'codex-3']);
  expect(reorderCodexSlots(CODEX_SLOTS, 'codex-2', 'codex-2')).toEqual(CODEX_SLOTS);
});

test('a measurement tells the order only when it knows the place of every slot', () => {
  // The numbers are places: codex-1 is third, codex-2 first, codex-3 fourth and codex-4 second.
  const rows = [3, 1, 4, 2].map((order, index) => row({ slot: `codex-${index + 1}`, order }));
  expect(codexOrderFromCloudflareAccounts(rows)).toEqual(['codex-2', 'codex-4', 'codex-1', 'codex-3']);
  // The row for codex-1 now lacks its place, and a partial order is refused as a whole.
  expect(codexOrderFromCloudflareAccounts([...rows.slice(1), row({})])).toBeNull();
});

test('the tighter window of a Codex account counts, the week before the session', () => {
  const reading = (fields: Partial<CloudflareAccountUsage>) => codexUsageFromCloudflareAccount(row(fields));
  // Both windows stand at 80, so this is the tie, and the week wins it.
  expect(reading({ weekPercent: 80, sessionPercent: 80 })).toMatchObject({ usedPercent: 80, windowMinutes: 10_080 });
  // Zero percent used is a reading, not a missing one. The reset time is cut to whole seconds: the
  // extra 900 milliseconds must not round up to the next one.
  expect(reading({ sessionPercent: 0, sessionResetsAt: '2026-01-05T09:00:00.900Z' })).toMatchObject({
    usedPercent: 0,
    windowMinutes: 300,
    resetsAt: Date.UTC(2026, 0, 5, 9) / 1000,
  });
  // A date that cannot be read becomes 0 without losing the percentage. A row without a capture
  // time or without any percentage gives no reading at all.
  expect(reading({ weekPercent: 1, weekResetsAt: 'soon' })?.resetsAt).toBe(0);
  expect(reading({ weekPercent: 1, capturedAt: null })).toBeNull();
  expect(reading({})).toBeNull();
  expect([10_080, 300, 90, 30].map(codexWindowName)).toEqual(['週間', '5時間枠', '2時間枠', '使用枠']);
});

// An unregistered slot is reported even if it has a percentage, whereas an old error is silent
// once there is a reading. A row with neither figures nor an error has no reason to show.
test.each([
  [{ configured: false, weekPercent: 5 }, /^auth.jsonが未登録です/],
  [{ weekPercent: 5, error: 'old' }, null],
  [{ status: 'unauthorized' }, /失効しています。auth.jsonを再登録してください（401）$/],
  [{ error: '503' }, /^Cloudflare側で使用量を取得できませんでした（503）$/],
  [{}, null],
])('%o has the reason %s', (fields, reason) => {
  const text = codexReasonFromCloudflareAccount(row(fields));
  if (reason) expect(text).toMatch(reason);
  else expect(text).toBeNull();
});

test('a slot keeps what a row leaves out, and newer readings of its own account alone', () => {
  const reading = (accountId: string, capturedAt: string): CodexUsage => ({
    usedPercent: 50,
    windowMinutes: 300,
    resetsAt: 0,
    planType: null,
    limitName: null,
    capturedAt,
    email: null,
    accountId,
    creditsBalanceDollars: null,
  });
  // The schema lets the remaining fields be left out. The account id ties the stored readings to
  // their owner.
  const state = codexAccountStateSchema.parse({ email: 'a@example.com', accountId: 'a' });
  const withUsage = (capturedAt: string) =>
    Object.fromEntries(
      CODEX_SLOTS.map((slot) => [slot, { ...state, usage: reading('a', capturedAt) }]),
    ) as CodexAccounts;
  const [older, newer] = [withUsage('2026-01-05T08:00:00Z'), withUsage('2026-01-05T10:00:00Z')];
  const measured = row({ weekPercent: 70 });

  // The 09:00 row replaces the 08:00 reading, and the address survives because the row does not
  // carry one.
  expect(applyCodexRows(older, [measured])['codex-1']).toMatchObject({
    usage: { usedPercent: 70 },
    email: 'a@example.com',
  });
  // The stored 10:00 reading is newer than the row, so its 50 percent stays.
  expect(applyCodexRows(newer, [measured])['codex-1'].usage?.usedPercent).toBe(50);
  // Somebody registered another account, which could not be measured yet.
  expect(applyCodexRows(newer, [row({ accountId: 'b', email: null })])['codex-1']).toMatchObject({
    usage: null,
    email: null,
    accountId: 'b',
  });
});

test('Claude accounts are told apart by their secrets, and by their sequence where there are none', () => {
  const claude = (fields: Partial<CloudflareAccountUsage>) => row({ provider: 'claude', slot: 'c', ...fields });
  const none = claudeAccountsSchema.parse({});
  // A row of the other provider changes nothing, which is told by null rather than by an unchanged
  // copy.
  expect(applyClaudeRows(none, [row({})])).toBeNull();
  // Without secret names, the first row goes to claudeMain and the second to claudeFb1.
  const unnamed = applyClaudeRows(none, [claude({ weekPercent: 1 }), claude({ weekPercent: 2 })]);
  expect([unnamed?.claudeMain?.weekPercent, unnamed?.claudeFb1?.weekPercent]).toEqual([1, 2]);
  const [second, first] = ['CLAUDE_CODE_OAUTH_TOKEN', 'CLAUDE_CODE_OAUTH_TOKEN_FALLBACK3'];
  const named = applyClaudeRows(unnamed ?? none, [
    claude({ secretName: second, order: 2, weekPercent: 9 }),
    claude({ secretName: first, order: 1 }),
  ]);
  // The secret puts 9 into claudeMain although its row is second in the order of use, and
  // claudeFb1 keeps the 2 from before.
  expect(named).toMatchObject({ claudeMain: { weekPercent: 9 }, claudeFb1: { weekPercent: 2 } });
  // Sorted by the order numbers, not by the sequence of the rows, which is the reverse here.
  expect(named?.claudeOrder).toEqual([first, second]);
});

// With no known name left, the standard order applies. Otherwise known names stay once each in
// their sequence, and the absent FALLBACK4 is put in ahead of FALLBACK. Other absent names such as
// FALLBACK3 are not filled in, unlike with the Codex order.
test.each([
  [[], CLAUDE_ACCOUNT_VARS],
  [['unknown'], CLAUDE_ACCOUNT_VARS],
  [
    ['CLAUDE_CODE_OAUTH_TOKEN', 'x', 'CLAUDE_CODE_OAUTH_TOKEN', 'CLAUDE_CODE_OAUTH_TOKEN_FALLBACK'],
    ['CLAUDE_CODE_OAUTH_TOKEN', 'CLAUDE_CODE_OAUTH_TOKEN_FALLBACK4', 'CLAUDE_CODE_OAUTH_TOKEN_FALLBACK'],
  ],
])('the kept order %o reads as %o', (kept, order) => {
  expect(normalizeClaudeOrder(kept)).toEqual(order);
});

test("members' logins tell what an account does not", () => {
  const usage: ClaudeAccountUsage = {
    email: null,
    sessionPercent: null,
    sessionResetsAt: null,
    weekPercent: null,
    weekResetsAt: null,
    organizationId: 'org',
    fablePercent: null,
    fableResetsAt: null,
    capturedAt: '',
  };
  // Keyed by organization id, which is how an account finds its login. The 0 percent checks that
  // zero counts as a known figure.
  const identities = {
    org: { email: 'a@example.com', by: '', capturedAt: '', fablePercent: 0, fableResetsAt: 'soon' },
  };
  expect(resolveClaudeAccountEmail(usage, identities)).toBe('a@example.com');
  expect(resolveClaudeFableLimit(usage, identities)).toEqual({ percent: 0, resetsAt: 'soon' });
  // The account's own percentage brings its own reset time, even a null one; "soon" belongs to the
  // other reading and is not mixed in.
  expect(resolveClaudeFableLimit({ ...usage, fablePercent: 7 }, identities)).toEqual({ percent: 7, resetsAt: null });
  // Plain objects inherit a property called "constructor", so the lookup has to accept the
  // object's own keys alone.
  expect(resolveClaudeAccountEmail({ ...usage, organizationId: 'constructor' }, identities)).toBeNull();
  expect(resolveClaudeFableLimit({ ...usage, organizationId: null }, identities)).toBeNull();
});
