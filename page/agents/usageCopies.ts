/*
 * Writes figures to page storage under fixed keys and reads them back as the store's starting
 * state. Each copy is checked against a schema on reading, and what is absent or does not fit
 * gives way to a default, so the store starts with every Codex slot present.
 */
import { CODEX_SLOTS } from '#shared/agents/accounts';
import { type ClaudeIdentities, claudeIdentitiesSchema } from '#shared/agents/usage';
import { type GithubBilling, githubBillingSchema } from '#shared/costs/githubBilling';
import { z } from '#shared/lib/schema';
import { readStoredRecord, writeStorage } from '../shell';
import { type ClaudeAccounts, claudeAccountsSchema, normalizeClaudeOrder } from './claudeAccounts';
import { type CodexAccounts, codexAccountStateSchema } from './codexAccounts';
import { isCodexSlot, normalizeCodexOrder } from './codexOrder';

/** The last figures stay in page storage, so that people see them at once after a start. */

const KEYS = {
  billing: 'quillmark.github-billing.v1',
  claudeAccounts: 'quillmark.claude-pipeline-usage.v1',
  codexAccounts: 'quillmark.codex-accounts.v2',
  codexOrder: 'quillmark.codex-order.v1',
  claudeIdentities: 'quillmark.claude-identities.v1',
};

/**
 * Ties each name to the type of its value, so that keepCopy cannot store one figure under
 * another's key.
 */
interface Copies {
  billing: GithubBilling;
  claudeAccounts: ClaudeAccounts;
  codexAccounts: CodexAccounts;
  codexOrder: readonly string[];
  claudeIdentities: ClaudeIdentities;
}

export const keepCopy = <Name extends keyof Copies>(name: Name, value: Copies[Name]): void =>
  writeStorage(KEYS[name], JSON.stringify(value));

function readClaudeAccounts(): ClaudeAccounts {
  const kept = readStoredRecord(KEYS.claudeAccounts, claudeAccountsSchema);
  // The order is normalized just for a kept record. With none, the accounts are null and the order
  // is an empty list.
  return kept ? { ...kept, claudeOrder: normalizeClaudeOrder(kept.claudeOrder) } : claudeAccountsSchema.parse({});
}

function readCodexAccounts(): CodexAccounts {
  const kept = readStoredRecord(KEYS.codexAccounts, z.record(z.string(), codexAccountStateSchema)) ?? {};
  const known = Object.entries(kept).filter(([slot]) => isCodexSlot(slot));
  const empty = CODEX_SLOTS.map((slot) => [slot, codexAccountStateSchema.parse({})]);
  // Later entries win, so kept slots replace the blank ones: if codex-2 alone was kept, the other
  // slots are there with null fields.
  return Object.fromEntries([...empty, ...known]);
}

/**
 * The Claude accounts are spread to the top level, because the store holds them as fields of its
 * own.
 */
export const readCopies = () => ({
  billing: readStoredRecord(KEYS.billing, githubBillingSchema),
  ...readClaudeAccounts(),
  codexAccounts: readCodexAccounts(),
  codexOrder: normalizeCodexOrder(readStoredRecord(KEYS.codexOrder, z.array(z.string())) ?? []),
  claudeIdentities: readStoredRecord(KEYS.claudeIdentities, claudeIdentitiesSchema) ?? {},
});
