/*
 * Drives the real store through its bridge against practice replies, a moved home directory and a
 * readable page storage. The tests share one store and run in order, so later ones build on
 * earlier state: the sharing test takes the account id of codex-2 that the test before it loaded.
 * Several store actions start work that they do not await, which is why some expectations poll
 * with vi.waitUntil instead of checking at once.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { CODEX_SLOTS, type CodexSlot } from '#shared/agents/accounts';
import { startTestPage } from '../../practice/testPage';
import { registerAgentHandlers } from '../../service/agents';

const { practice, installProgram, moveHome, stored } = await startTestPage();
const home = await moveHome();
await mkdir(join(home, '.codex/sessions'), { recursive: true });
registerAgentHandlers();
// Both values must be in place before the store is imported, because it reads its copies once,
// while it is created. The short order is filled up to codex-4, codex-1, codex-2, codex-3; the
// other value has a string where a list belongs, so the Claude accounts start out empty.
stored.set('quillmark.codex-order.v1', '["codex-4"]');
stored.set('quillmark.claude-pipeline-usage.v1', '{"claudeOrder":"none"}');

const { quillmark } = await import('#bridge/page');
const { useAiUsageStore } = await import('.');
const store = useAiUsageStore.getState;
const sent = (line: string) =>
  practice.requests.filter(({ method, url }) => `${method} ${url}`.startsWith(line)).length;

test('after a start, what was kept shows at once', () => {
  expect(store().codexOrder).toEqual(['codex-4', 'codex-1', 'codex-2', 'codex-3']);
  expect(store()).toMatchObject({ claudeMain: null, claudeOrder: [], billing: null });
});

test('a computer without a Claude login shows what another one shared', async () => {
  // The first call sets claudeLoading before it gives up control, so the second returns early and
  // the shared figures are requested once.
  await Promise.all([store().loadQuick(false), store().loadQuick(false)]);
  expect(store()).toMatchObject({ claude: { weekPercent: 58 }, claudeBy: '高梨匠', claudeLoading: false });
  expect(store().billing?.budgetDollars).toBe(400);
  expect(sent('GET /api/quillmark/shared-usage')).toBe(1);
  // loadQuick does not await the platform's accounts, so they may arrive after it has resolved.
  await vi.waitUntil(() => store().claudeMain);
  expect(stored.get('quillmark.claude-pipeline-usage.v1')).toContain('agents@tavinlab.example');
  expect(stored.get('quillmark.codex-accounts.v2')).toContain('codex-2@tavinlab.example');
  expect(sent('PUT /api/quillmark/shared-usage')).toBe(0);
});

test("a computer that works with one of the automation's accounts always shares, and knows it best", async () => {
  const { accountId } = store().codexAccounts['codex-2'];
  // With this id the local login matches slot codex-2, and that match makes loadQuick(false)
  // publish all the same.
  await writeFile(join(home, '.codex/auth.json'), JSON.stringify({ tokens: { account_id: accountId } }));
  const limits = { primary: { used_percent: 99, window_minutes: 300, resets_at: 1_800_000_000 } };
  // The present time makes this reading newer than the platform's, so its 99 percent wins in the
  // slot, whichever of the two arrives first.
  const line = { timestamp: new Date().toISOString(), rate_limits: limits };
  await writeFile(join(home, '.codex/sessions/a.jsonl'), JSON.stringify(line));
  await installProgram('claude', 'echo "Current session: 5% used"');

  await store().loadQuick(false);
  expect(store()).toMatchObject({ claude: { sessionPercent: 5 }, claudeBy: null });
  expect(store().codexAccounts['codex-2'].usage?.usedPercent).toBe(99);
  await vi.waitUntil(() => sent('PUT /api/quillmark/shared-usage') === 1);
});

test('a new measurement says when it brought none', async () => {
  await store().refreshCodex();
  expect(store().cloudflareRefreshNote).toBeNull();
  // The second request falls within five minutes of the first: the reply carries kept values and a
  // time for the next measurement, which the note shows.
  await store().refreshCodex();
  expect(store().cloudflareRefreshNote).toMatch(/^直近5分以内に計測済みのため.*（次の再計測は \d\d:\d\d 以降）$/);
  practice.trouble({ match: 'POST /api/accounts/usage', reply: { status: 500, error: '停止中' } });
  await store().refreshCodex();
  expect(store()).toMatchObject({ cloudflareRefreshNote: '再計測できませんでした（停止中）', codexLoading: false });
});

test('a new order shows at once, and goes back when somebody else was faster', async () => {
  await store().loadCodexOrder();
  expect(store()).toMatchObject({ codexOrder: CODEX_SLOTS, codexOrderMeta: null, codexOrderSupported: true });
  const mine = CODEX_SLOTS.toReversed();
  // Left unawaited on purpose: the new order and the saving flag are set synchronously, and a
  // second save is refused while this one runs.
  const saving = store().saveCodexOrder(mine);
  expect(store()).toMatchObject({ codexOrder: mine, codexOrderSaving: true });
  expect(await store().saveCodexOrder(CODEX_SLOTS)).toBe(false);
  expect(await saving).toBe(true);
  expect(store().codexOrderMeta?.updatedBy).toBe('佐倉さぎり');

  const theirs: CodexSlot[] = ['codex-2', 'codex-1', 'codex-3', 'codex-4'];
  // Saving through the bridge passes the store by, so its codexOrderMeta keeps the older updatedAt
  // and the next save meets a conflict.
  await quillmark.saveCodexOrder({ slots: theirs, expectedUpdatedAt: store().codexOrderMeta?.updatedAt });
  expect(await store().saveCodexOrder(CODEX_SLOTS)).toBe(false);
  await vi.waitUntil(() => store().codexOrder[0] === 'codex-2');
  // Why the cards moved is still there to read.
  await vi.waitUntil(() => store().codexOrderNote?.includes('別のユーザーが先に並び替えました'));
});

test('one credential is registered at a time, and shows with its account', async () => {
  // The email is read from the middle part of the dotted token, which is JSON in base64url; the
  // head and the signature are mere filler here.
  const claims = Buffer.from(JSON.stringify({ email: 'new@example.com' })).toString('base64url');
  const tokens = { id_token: `head.${claims}.signature`, access_token: 'secret', account_id: 'new' };
  const registering = store().registerCodexCredential('codex-4', JSON.stringify({ tokens }));
  expect(store().codexReloginSlot).toBe('codex-4');
  expect(await store().pickCodexCredentialFile('codex-1')).toBe(false);
  expect(await registering).toBe(true);
  expect(store()).toMatchObject({ codexReloginSlot: null, codexReloginNote: 'new@example.com の認証を登録しました' });
  expect(store().codexAccounts['codex-4']).toMatchObject({ configured: true, reason: null, accountId: 'new' });
  expect([...stored.values()].join()).not.toContain('secret');

  // An empty list is valid JSON but not an object, so it is refused with a note of its own.
  expect(await store().registerCodexCredential('codex-4', '[]')).toBe(false);
  expect(store().codexReloginNote).toBe('auth.jsonの形式が違います（オブジェクトではありません）');
});
