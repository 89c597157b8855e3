import { answer, handle } from '#bridge/service';
import {
  type CodexReloginResult,
  type CodexSlot,
  codexCredentialInputSchema,
  codexReloginInputSchema,
} from '#shared/agents/accounts';
import { codexOrderSaveInputSchema } from '#shared/agents/codexOrder';
import { Failure, failureText, parseInput } from '#shared/lib/failure';
import { loadApiKey, loadSettings, requireApiKey } from '../core';
import { fetchGithubBillingWithFallback, NO_ORGANISATION, organisationOf } from '../costs';
import { readClaudeIdentity } from './claudeIdentity';
import { readClaudeUsage } from './claudeUsage';
import { pickAndRegisterCodexCredentialFile, registerCodexCredentialText } from './codexRegistration';
import { readCodexUsage } from './codexUsage';
import {
  fetchCloudflareAccountUsage,
  fetchCloudflareCodexOrder,
  refreshCloudflareAccountUsage,
  saveCloudflareCodexOrder,
} from './platformAccounts';
import { fetchCloudflareSharedUsage, publishUsage } from './sharedUsage';

async function publish(): Promise<void> {
  const settings = await loadSettings();
  const token = await loadApiKey();
  const organisation = organisationOf(settings);
  if (!settings || !token || organisation === undefined) throw new Failure('共有に必要な設定がありません');
  await publishUsage(token, settings.userName, organisation);
}

async function sharedUsage() {
  const token = await loadApiKey();
  return { shared: token ? await fetchCloudflareSharedUsage(token) : null };
}

async function githubBilling() {
  const organisation = organisationOf(await loadSettings());
  if (!organisation) return { ok: false as const, error: NO_ORGANISATION };
  return fetchGithubBillingWithFallback(organisation);
}

async function saveOrder(given: unknown) {
  const input = codexOrderSaveInputSchema.parse(given);
  const token = await requireApiKey();
  const updatedBy = (await loadSettings())?.userName.trim() || '利用者';
  return { order: await saveCloudflareCodexOrder(token, { ...input, updatedBy }) };
}

/** A registration tells whose credential was refused, so it answers for itself; what it throws is a refusal too. */
function answerRegistration(
  channel: 'ai:codexRelogin' | 'ai:codexCredentialRegister' | 'ai:codexCredentialPickFile',
  fallback: string,
  work: (given: unknown) => Promise<CodexReloginResult>,
): void {
  handle(channel, async (given) => {
    try {
      return await work(given);
    } catch (error) {
      return { ok: false, error: failureText(error, fallback) };
    }
  });
}

const slotOf = (given: unknown): CodexSlot => parseInput(codexReloginInputSchema, given, '登録先の枠が不正です').slot;

async function relogin(given: unknown) {
  const slot = slotOf(given);
  const token = await requireApiKey();
  // Few people ever sign in here, so nobody else loads a web server.
  const { loginCodexInBrowser } = await import('./codexLogin');
  return registerCodexCredentialText(token, slot, await loginCodexInBrowser());
}

async function registerCredential(given: unknown) {
  const refusal = '登録先の枠か auth.json の内容が不正です';
  const { slot, credential } = parseInput(codexCredentialInputSchema, given, refusal);
  return registerCodexCredentialText(await requireApiKey(), slot, credential);
}

async function pickCredentialFile(given: unknown) {
  const slot = slotOf(given);
  return pickAndRegisterCodexCredentialFile(await requireApiKey(), slot);
}

export function registerAgentHandlers(): void {
  answer('codex:usage', '使用量を取得できませんでした', async () => ({ usage: await readCodexUsage() }));
  answer('claude:usage', '使用量を取得できませんでした', async () => ({ usage: await readClaudeUsage() }));
  answer('claude:identity', 'アカウントを取得できませんでした', async () => ({ identity: await readClaudeIdentity() }));
  answer('usage:publish', '共有に失敗しました', publish);
  answer('usage:shared', '取得できませんでした', sharedUsage);
  answer('ai:codexOrderGet', 'Codex枠の順序を取得できませんでした', async () => ({
    order: await fetchCloudflareCodexOrder(await requireApiKey()),
  }));
  answer('ai:codexOrderSave', 'Codex枠の順序を保存できませんでした', saveOrder);
  answer('ai:cloudflareUsage', '取得できませんでした', async () => ({
    accounts: await fetchCloudflareAccountUsage(await requireApiKey()),
  }));
  answerRegistration('ai:codexRelogin', 'Codexへのログインに失敗しました', relogin);
  answerRegistration('ai:codexCredentialRegister', 'Cloudflareへの登録に失敗しました', registerCredential);
  answerRegistration('ai:codexCredentialPickFile', 'ファイルを選べませんでした', pickCredentialFile);
  answer('ai:cloudflareUsageRefresh', '再計測できませんでした', async () =>
    refreshCloudflareAccountUsage(await requireApiKey()),
  );
  handle('billing:github', githubBilling);
}
