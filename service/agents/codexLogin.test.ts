import { once } from 'node:events';
import { readFile, rm } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestProfile } from '../../practice/testProfile';
import { readCodexCredentialIdentity } from './codexCredential';
import { loginCodexInBrowser } from './codexLogin';

const { folder, practice, installProgram } = await startTestProfile();

/** The browser only notes where it was sent; the test goes there for it. */
const opened = join(folder, 'opened');
for (const opener of ['xdg-open', 'open'])
  await installProgram(opener, `echo "$1" > '${opened}.new' && mv '${opened}.new' '${opened}'`);

interface Visit {
  status: number;
  page: string;
}
const visit = async (address: string | URL): Promise<Visit> => {
  const reply = await fetch(address);
  return { status: reply.status, page: await reply.text() };
};

/** Starts a sign-in and waits until its page is open. */
async function start(options: Parameters<typeof loginCodexInBrowser>[0] = {}) {
  await rm(opened, { force: true });
  const login = loginCodexInBrowser({ ports: [0], ...options });
  login.catch(() => {});
  await expect.poll(() => readFile(opened, 'utf8').catch(() => '')).toContain('http');
  const signInPage = new URL((await readFile(opened, 'utf8')).trim());
  const callback = (answer: Record<string, string>) => {
    const address = new URL(signInPage.searchParams.get('redirect_uri') ?? '');
    address.search = new URLSearchParams({ state: signInPage.searchParams.get('state') ?? '', ...answer }).toString();
    return address;
  };
  return { login, signInPage, callback };
}

test('who signs in in the browser gives the console a credential, from the first free port', async () => {
  const other = createServer().listen(0, '127.0.0.1');
  await once(other, 'listening');
  const { port } = other.address() as AddressInfo;
  const { login, signInPage } = await start({ ports: [port, 0] });

  expect(signInPage.searchParams.get('redirect_uri')).not.toContain(`:${port}/`);
  expect(await visit(signInPage)).toMatchObject({
    status: 200,
    page: expect.stringContaining('<h1>ログインが完了しました</h1>'),
  });
  const credential = await login;
  expect(JSON.parse(credential)).toMatchObject({
    auth_mode: 'chatgpt',
    OPENAI_API_KEY: null,
    tokens: { refresh_token: expect.any(String) },
  });
  expect(readCodexCredentialIdentity(credential)).toEqual({
    email: 'codex-yobi@tavinlab.example',
    accountId: expect.any(String),
  });
  // Nothing goes on listening.
  await expect(fetch(signInPage.searchParams.get('redirect_uri') ?? '')).rejects.toThrow();

  await expect(loginCodexInBrowser({ ports: [port] })).rejects.toThrow(`ログイン用のポート(${port})が使用中です`);
  other.close();
});

test('strangers change nothing, and a refusal ends the sign-in with its reason', async () => {
  const { login, callback } = await start();
  const icon = callback({});
  icon.pathname = '/favicon.ico';
  for (const stray of [icon, callback({ state: 'guessed', code: 'x' }), callback({ state: 'guessed', error: 'x' })]) {
    expect(await visit(stray)).toMatchObject({ status: 400 });
  }
  const refusal = await visit(callback({ error: 'access_denied', error_description: '<b>取り消し</b>' }));
  expect(refusal.page).toContain('ログインが拒否されました（&lt;b&gt;取り消し&lt;/b&gt;）');
  await expect(login).rejects.toThrow('ログインが拒否されました（<b>取り消し</b>）');
});

test('a code is exchanged once, and a failed exchange is told to both sides', async () => {
  const { login, callback } = await start();
  const answer = practice.hold('POST /oauth/token', { reply: { status: 400, error: 'expired' } });
  const first = visit(callback({ code: 'a' }));
  await expect.poll(() => practice.requests.at(-1)?.url).toBe('/oauth/token');
  expect((await visit(callback({ code: 'b' }))).page).toContain('ログイン応答を受け付けています');
  answer();
  expect(await first).toMatchObject({ status: 500, page: expect.stringContaining('HTTP 400') });
  await expect(login).rejects.toThrow('OpenAIのtoken交換に失敗しました（HTTP 400: {"error":"expired"}）');
});

test('nobody is waited for without end', async () => {
  const { login } = await start({ timeout: 50 });
  await expect(login).rejects.toThrow('待ちきれませんでした(5分)');
});
