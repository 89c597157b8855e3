import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { CODEX_CREDENTIAL_MAX_LENGTH, CODEX_SLOTS } from '#shared/agents/accounts';
import { call, startTestProfile } from '../../practice/testProfile';
import { registerAgentHandlers } from './handlers';

const { folder, practice, signIn, installProgram, moveHome } = await startTestProfile();
const home = await moveHome();
await mkdir(join(home, '.codex/sessions'), { recursive: true });
await mkdir(join(home, '.claude'));

registerAgentHandlers();
const asked = (path: string) => practice.requests.filter(({ url }) => url.startsWith(path));

const jwt = (claims: object) => `head.${Buffer.from(JSON.stringify(claims)).toString('base64url')}.signature`;
const credentialOf = (email: string) =>
  JSON.stringify({ tokens: { id_token: jwt({ email }), access_token: 'secret', account_id: 'account' } });

test('without a login nothing is asked, and no browser opens', async () => {
  await installProgram('xdg-open', `touch '${folder}/opened'`);
  const refused = { ok: false, error: 'トークンが未設定です' };
  expect(await call('ai:cloudflareUsage')).toEqual(refused);
  expect(await call('ai:codexRelogin', { slot: 'codex-1' })).toEqual(refused);
  expect(await call('usage:shared')).toEqual({ ok: true, shared: null });
  expect(await call('usage:publish')).toEqual({ ok: false, error: '共有に必要な設定がありません' });
  await expect(readFile(join(folder, 'opened'))).rejects.toThrow();
  expect(practice.requests).toEqual([]);
});

test('a new measurement says whether there was one, and when the next is due', async () => {
  await signIn();
  expect(await call('ai:cloudflareUsageRefresh')).toMatchObject({ ok: true, refreshed: true, nextRefreshAt: null });
  expect(await call('ai:cloudflareUsageRefresh')).toMatchObject({
    refreshed: false,
    nextRefreshAt: expect.any(String),
  });
  const { accounts } = await call('ai:cloudflareUsage');
  expect(accounts).toHaveLength(9);
  expect(accounts[0]).toMatchObject({ provider: 'claude', fablePercent: 21, organizationId: expect.any(String) });
  // Older platforms know no new measurement.
  practice.trouble({ match: 'POST /api/accounts/usage', reply: { status: 200 }, body: '{"ok":true,"data":[]}' });
  expect(await call('ai:cloudflareUsageRefresh')).toEqual({
    ok: true,
    accounts: [],
    refreshed: false,
    nextRefreshAt: null,
  });
});

test.each([
  [502, '<html>', 'Cloudflare使用率APIエラー（HTTP 502）'],
  [200, '{"ok":true,"data":[{"slot":""}]}', 'Cloudflare使用率APIの応答が不正です（HTTP 200）'],
  [500, '{"ok":false,"error":"計測できません"}', '計測できません'],
])('a platform that answers %i %s is told as "%s"', async (status, body, error) => {
  practice.trouble({ match: 'GET /api/accounts/usage', reply: { status }, body });
  expect(await call('ai:cloudflareUsage')).toEqual({ ok: false, error });
});

test('of two people who reorder the slots, the later one is told', async () => {
  const save = (slots: readonly string[], expectedUpdatedAt?: string) =>
    call('ai:codexOrderSave', { slots, expectedUpdatedAt });
  expect(await save(['codex-1', 'codex-2', 'codex-3'])).toEqual({
    ok: false,
    error: 'Codex枠は4件すべてを並べてください',
  });
  expect(await save(['codex-1', 'codex-2', 'codex-3', 'codex-3'])).toEqual({
    ok: false,
    error: 'Codex枠が重複しています',
  });
  expect(await call('ai:codexOrderGet')).toEqual({ ok: true, order: null });
  const slots = CODEX_SLOTS.toReversed();
  const first = (await save(slots)) as { order: { updatedAt: string } };
  expect(first).toMatchObject({ ok: true, order: { slots, updatedBy: '佐倉さぎり' } });
  expect(asked('/api/accounts/order').at(-1)?.body).not.toHaveProperty('expectedUpdatedAt');
  expect(await save(CODEX_SLOTS)).toEqual({
    ok: false,
    error: '別のユーザーが先に並び替えました。最新の順序を読み込みました',
  });
  expect(await save(CODEX_SLOTS, first.order.updatedAt)).toMatchObject({ ok: true, order: { slots: CODEX_SLOTS } });
});

test('a pasted credential is registered, and a refusal names its account', async () => {
  const register = (credential: string) => call('ai:codexCredentialRegister', { slot: 'codex-4', credential });
  const refusals = {
    '': '登録先の枠か auth.json の内容が不正です',
    [`${' '.repeat(CODEX_CREDENTIAL_MAX_LENGTH)}{}`]: '登録先の枠か auth.json の内容が不正です',
    'auth_mode: chatgpt': 'auth.jsonとして読めません（JSONではありません）',
    '[]': 'auth.jsonの形式が違います（オブジェクトではありません）',
  };
  for (const [credential, error] of Object.entries(refusals)) {
    expect(await register(credential)).toEqual({ ok: false, error });
  }
  expect(asked('/api/accounts/codex-4')).toEqual([]);

  const credential = credentialOf('a@example.com');
  practice.trouble({ match: 'PUT /api/accounts/codex-4', reply: { status: 422, error: '使えない認証です' } });
  expect(await register(credential)).toEqual({ ok: false, error: '使えない認証です', email: 'a@example.com' });
  expect(await register(` \n${credential}\n`)).toMatchObject({
    ok: true,
    slot: 'codex-4',
    email: 'a@example.com',
    accountId: 'account',
    usage: { slot: 'codex-4', configured: true },
  });
  expect(asked('/api/accounts/codex-4').at(-1)?.body).toEqual({ credential });
});

/** Elsewhere the system's dialogs are other programs. */
const onLinux = test.runIf(process.platform === 'linux');

onLinux('a chosen file is registered; choosing none changes nothing', async () => {
  const pick = () => call('ai:codexCredentialPickFile', { slot: 'codex-2' });
  await installProgram('zenity', 'exit 1');
  expect(await pick()).toEqual({ ok: true, canceled: true, slot: 'codex-2', email: null, usage: null });
  const file = join(folder, 'auth.json');
  await installProgram('zenity', `echo '${file}'`);
  expect(await pick()).toEqual({ ok: false, error: 'auth.jsonを読めません（ENOENT）' });
  await writeFile(file, credentialOf('b@example.com'));
  expect(await pick()).toMatchObject({ ok: true, slot: 'codex-2', email: 'b@example.com' });
});

test('what this computer knows joins what others have shared, under one Claude login read once an hour', async () => {
  const expired = { claudeAiOauth: { accessToken: 'old', expiresAt: 1 } };
  await writeFile(join(home, '.claude/.credentials.json'), JSON.stringify({ claudeAiOauth: { accessToken: 'mine' } }));
  await writeFile(join(home, '.codex/auth.json'), credentialOf('c@example.com'));
  const limits = { primary: { used_percent: 40, window_minutes: 10_080, resets_at: 1_800_000_000 } };
  await writeFile(join(home, '.codex/sessions/a.jsonl'), JSON.stringify({ rate_limits: limits }));
  await installProgram('claude', 'echo "not logged in"');

  expect(await call('claude:identity')).toMatchObject({
    ok: true,
    identity: { email: 'sagiri@tavinlab.example', fablePercent: 12.4 },
  });
  expect(asked('/api/oauth/profile').at(-1)?.headers).toMatchObject({
    authorization: 'Bearer mine',
    'anthropic-beta': 'oauth-2025-04-20',
  });
  await writeFile(join(home, '.claude/.credentials.json'), JSON.stringify(expired));

  const before = await call('usage:shared');
  // Nobody's figures may be lost because the record could not be read.
  practice.trouble({ match: 'GET /api/quillmark/shared-usage', reply: { status: 500, error: '障害中です' } });
  expect(await call('usage:publish')).toEqual({ ok: false, error: '障害中です' });
  expect(await call('usage:publish')).toEqual({ ok: true });
  const { shared } = await call('usage:shared');
  expect(shared).toMatchObject({
    claude: before.shared?.claude,
    codexUsages: { account: { usedPercent: 40, email: 'c@example.com' } },
    claudeIdentities: before.shared?.claudeIdentities,
    by: '佐倉さぎり',
  });
  expect(Object.keys(shared?.claudeIdentities ?? {})).toHaveLength(2);
  expect(asked('/api/oauth/profile')).toHaveLength(1);
});
