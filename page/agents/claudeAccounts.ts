import type { CloudflareAccountUsage } from '#shared/agents/accounts';
import { type ClaudeIdentities, fableLimitShape } from '#shared/agents/usage';
import { ownEntry } from '#shared/lib/lookup';
import { z } from '#shared/lib/schema';

/** The Claude accounts with which the automation works. */

const percent = z.number().nullable();
const text = z.string().nullable();

const claudeAccountUsageSchema = z.object({
  email: text,
  /** Used shares: of the five-hour window, and of the week. */
  sessionPercent: percent,
  sessionResetsAt: text,
  weekPercent: percent,
  weekResetsAt: text,
  /** Finds the account among the logins that members share. */
  organizationId: text.default(null),
  ...fableLimitShape,
  capturedAt: z.string(),
});
export type ClaudeAccountUsage = z.infer<typeof claudeAccountUsageSchema>;

/** Each account's place in the store, and the secret that the platform knows it by. */
export const CLAUDE_ACCOUNTS = [
  { field: 'claudeMain', secretName: 'CLAUDE_CODE_OAUTH_TOKEN' },
  { field: 'claudeFb1', secretName: 'CLAUDE_CODE_OAUTH_TOKEN_FALLBACK' },
  { field: 'claudeFb2', secretName: 'CLAUDE_CODE_OAUTH_TOKEN_FALLBACK2' },
  { field: 'claudeFb3', secretName: 'CLAUDE_CODE_OAUTH_TOKEN_FALLBACK3' },
  { field: 'claudeFb4', secretName: 'CLAUDE_CODE_OAUTH_TOKEN_FALLBACK4' },
] as const;

const LATEST_ACCOUNT = 'CLAUDE_CODE_OAUTH_TOKEN_FALLBACK4';

/** The order in which the automation uses them unless the platform says otherwise. */
export const CLAUDE_ACCOUNT_VARS: readonly string[] = [
  'CLAUDE_CODE_OAUTH_TOKEN_FALLBACK3',
  LATEST_ACCOUNT,
  'CLAUDE_CODE_OAUTH_TOKEN',
  'CLAUDE_CODE_OAUTH_TOKEN_FALLBACK',
  'CLAUDE_CODE_OAUTH_TOKEN_FALLBACK2',
];

/** An order that was kept, perhaps by a version that did not know the latest account yet. */
export function normalizeClaudeOrder(order: readonly string[]): string[] {
  const known = [...new Set(order)].filter((name) => CLAUDE_ACCOUNT_VARS.includes(name));
  if (known.length === 0) return [...CLAUDE_ACCOUNT_VARS];
  return known.includes(LATEST_ACCOUNT) ? known : known.toSpliced(1, 0, LATEST_ACCOUNT);
}

const account = claudeAccountUsageSchema.nullable().default(null);

export const claudeAccountsSchema = z.object({
  claudeMain: account,
  claudeFb1: account,
  claudeFb2: account,
  claudeFb3: account,
  claudeFb4: account,
  /** Names of secrets. */
  claudeOrder: z.array(z.string()).default([]),
});
export type ClaudeAccounts = z.infer<typeof claudeAccountsSchema>;

const usageOf = (row: CloudflareAccountUsage): ClaudeAccountUsage => ({
  email: row.email ?? null,
  sessionPercent: row.sessionPercent,
  sessionResetsAt: row.sessionResetsAt,
  weekPercent: row.weekPercent,
  weekResetsAt: row.weekResetsAt,
  organizationId: row.organizationId ?? null,
  fablePercent: row.fablePercent ?? null,
  fableResetsAt: row.fableResetsAt ?? null,
  capturedAt: row.capturedAt ?? new Date().toISOString(),
});

/** The accounts after a measurement, or null when it tells of none. Older platforms do not name them. */
export function applyClaudeRows(
  accounts: ClaudeAccounts,
  rows: readonly CloudflareAccountUsage[],
): ClaudeAccounts | null {
  const measured = new Map(
    rows
      .filter(({ provider }) => provider === 'claude')
      .map((row, index) => [row.secretName ?? CLAUDE_ACCOUNTS[index]?.secretName ?? row.slot, row]),
  );
  if (measured.size === 0) return null;
  const next: ClaudeAccounts = {
    ...accounts,
    claudeOrder: [...measured].sort(([, a], [, b]) => (a.order ?? 0) - (b.order ?? 0)).map(([name]) => name),
  };
  for (const { field, secretName } of CLAUDE_ACCOUNTS) {
    const row = measured.get(secretName);
    if (row) next[field] = usageOf(row);
  }
  return next;
}

const identityOf = (usage: ClaudeAccountUsage, identities: ClaudeIdentities) =>
  usage.organizationId === null ? undefined : ownEntry(identities, usage.organizationId);

/** The automation's own tokens often cannot tell whose account it is; a member's computer can. */
export function resolveClaudeAccountEmail(
  usage: ClaudeAccountUsage | null,
  identities: ClaudeIdentities,
): string | null {
  return usage && (usage.email ?? identityOf(usage, identities)?.email ?? null);
}

/** What is used of the separate limit of the model "Fable", or null where none is known. */
export function resolveClaudeFableLimit(
  usage: ClaudeAccountUsage | null,
  identities: ClaudeIdentities,
): { percent: number; resetsAt: string | null } | null {
  if (!usage) return null;
  const known = [usage, identityOf(usage, identities)].find((limit) => typeof limit?.fablePercent === 'number');
  return typeof known?.fablePercent === 'number'
    ? { percent: known.fablePercent, resetsAt: known.fableResetsAt }
    : null;
}
