import { type SharedUsage, sharedUsageSchema } from '#shared/agents/usage';
import { Failure } from '#shared/lib/failure';
import { requestCloudflareSharedState } from '../core';
import { fetchGithubBillingWithFallback } from '../costs';
import { readClaudeIdentity } from './claudeIdentity';
import { readClaudeUsage } from './claudeUsage';
import { readCodexUsage } from './codexUsage';

/** Figures that only one member's computer can read reach the others through one record of the platform. */

const SHARED_USAGE_PATH = '/api/quillmark/shared-usage';

export const fetchCloudflareSharedUsage = (token: string): Promise<SharedUsage | null> =>
  requestCloudflareSharedState(token, SHARED_USAGE_PATH, sharedUsageSchema.nullable());

async function publishCloudflareSharedUsage(token: string, body: SharedUsage): Promise<void> {
  await requestCloudflareSharedState(token, SHARED_USAGE_PATH, sharedUsageSchema, { method: 'PUT', body });
}

/** What this computer can read; one thing after the other, so that nobody notices. */
async function readOwnUsage(organisation: string) {
  const absent = () => null;
  const claude = await readClaudeUsage().catch(absent);
  const billing = organisation ? await fetchGithubBillingWithFallback(organisation) : null;
  const codex = await readCodexUsage().catch(absent);
  const identity = await readClaudeIdentity();
  return { claude, billing: billing?.ok ? billing.billing : null, codex, identity };
}

/**
 * Adds what this computer can read to the shared record. Everything else in it stays: a record that
 * cannot be read is not written either.
 */
export async function publishUsage(token: string, by: string, organisation: string): Promise<void> {
  const { claude, billing, codex, identity } = await readOwnUsage(organisation);
  if (!claude && !billing && !codex?.accountId && !identity) {
    throw new Failure('このMacで共有できる使用量がありません');
  }
  const shared = await fetchCloudflareSharedUsage(token);
  const capturedAt = new Date().toISOString();
  const codexUsages = { ...shared?.codexUsages };
  if (codex?.accountId) codexUsages[codex.accountId] = codex;
  const claudeIdentities = { ...shared?.claudeIdentities };
  if (identity) {
    const { organizationId, ...login } = identity;
    claudeIdentities[organizationId] = { ...login, by, capturedAt };
  }
  await publishCloudflareSharedUsage(token, {
    claude: claude ?? shared?.claude ?? null,
    billing: billing ?? shared?.billing ?? null,
    codexUsages,
    claudeIdentities,
    capturedAt,
    by,
  });
}
