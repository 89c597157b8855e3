import { type CloudflareAccountUsage, CODEX_SLOTS, type CodexSlot } from '#shared/agents/accounts';
import { type CodexUsage, codexUsageSchema } from '#shared/agents/usage';
import { z } from '#shared/lib/schema';
import { isCodexSlot } from './codexOrder';

/** The Codex accounts with which the automation works, by slot. */

const text = z.string().nullable().default(null);

export const codexAccountStateSchema = z.object({
  usage: codexUsageSchema.nullable().default(null),
  /** Why nothing new could be measured. */
  reason: text,
  /** Whose credential is registered. */
  email: text,
  accountId: text,
  /** Null when the platform does not say whether there is a credential. */
  configured: z.boolean().nullable().default(null),
});
export type CodexAccountState = z.infer<typeof codexAccountStateSchema>;
export type CodexAccounts = Record<CodexSlot, CodexAccountState>;

const WEEK_WINDOW_MINUTES = 10_080;
const SESSION_WINDOW_MINUTES = 300;

/** The first stays unless the second was read later. */
export function newerCodexUsage(first: CodexUsage | null, second: CodexUsage | null): CodexUsage | null {
  if (!first || !second) return first ?? second;
  return Date.parse(second.capturedAt) > Date.parse(first.capturedAt) ? second : first;
}

/** A row's tighter window as a reading; null when nothing was measured. */
export function codexUsageFromCloudflareAccount(row: CloudflareAccountUsage): CodexUsage | null {
  const week = { percent: row.weekPercent, resetsAt: row.weekResetsAt, minutes: WEEK_WINDOW_MINUTES };
  const session = { percent: row.sessionPercent, resetsAt: row.sessionResetsAt, minutes: SESSION_WINDOW_MINUTES };
  const { percent, resetsAt, minutes } = (session.percent ?? -1) > (week.percent ?? -1) ? session : week;
  if (percent === null || row.capturedAt === null) return null;
  return {
    usedPercent: percent,
    windowMinutes: minutes,
    resetsAt: Math.floor(Date.parse(resetsAt ?? '') / 1000) || 0,
    planType: row.planType ?? null,
    limitName: null,
    capturedAt: row.capturedAt,
    email: row.email ?? null,
    accountId: row.accountId ?? null,
    creditsBalanceDollars: row.creditsBalanceDollars ?? null,
  };
}

/** What people can do about an account that was not measured. */
export function codexReasonFromCloudflareAccount(row: CloudflareAccountUsage): string | null {
  if (row.configured === false) {
    return 'auth.jsonが未登録です。「auth.jsonを登録」か「再ログインして登録」で登録してください';
  }
  if (row.weekPercent !== null || row.sessionPercent !== null) return null;
  if (row.status === 'unauthorized') {
    return `Cloudflare側のCodex認証が失効しています。auth.jsonを再登録してください（${row.error ?? '401'}）`;
  }
  return row.error === null ? null : `Cloudflare側で使用量を取得できませんでした（${row.error}）`;
}

/** The slots after a measurement. What a row leaves out stays as it was. */
export function applyCodexRows(accounts: CodexAccounts, rows: readonly CloudflareAccountUsage[]): CodexAccounts {
  const next = { ...accounts };
  for (const row of rows) {
    if (row.provider !== 'codex' || !isCodexSlot(row.slot)) continue;
    const { usage, email, accountId, configured } = next[row.slot];
    const state: CodexAccountState = {
      usage,
      reason: codexReasonFromCloudflareAccount(row),
      email: row.email === undefined ? email : row.email,
      accountId: row.accountId === undefined ? accountId : row.accountId,
      configured: row.configured ?? configured,
    };
    next[row.slot] = { ...state, usage: newerCodexUsage(ownUsage(state), codexUsageFromCloudflareAccount(row)) };
  }
  return next;
}

/** A slot's reading, unless it is of an account that was registered there before. */
export const ownUsage = ({ usage, accountId }: CodexAccountState): CodexUsage | null =>
  usage?.accountId && accountId && usage.accountId !== accountId ? null : usage;

export const findCodexSlot = (accounts: CodexAccounts, accountId: string | null | undefined): CodexSlot | null =>
  CODEX_SLOTS.find((slot) => accountId && accounts[slot].accountId === accountId) ?? null;
