/*
 * Runs callTicketsApi against the practice server of a test profile and checks which message and
 * status its error carries. Most tests first arrange a fault for one path, then make one call and
 * compare the rejection. Together they cover the branches in which the client uses its own text,
 * the server's text or a plain HTTP status. The last test goes one layer down, to fetchOutside.
 */
import { expect, test } from 'vitest';
import { z } from '#shared/lib/schema';
import { startTestProfile } from '../../practice/testProfile';
import { fetchOutside } from './outside';
import { callTicketsApi } from './ticketsClient';

const { practice } = await startTestProfile();
const me = z.object({ member: z.object({ id: z.string() }) });
const RELOGIN = 'ログインの有効期限が切れたか、ログイン情報が変更されました。もう一度ログインしてください';

// In the first row the envelope schema fails, because `error` may be null but not absent, so the
// text falls back to the status. In the 401 row the body has a text of its own, which must lose to
// RELOGIN.
test.each([
  ['an envelope without the error member', 200, '{"ok":true,"data":{}}', 'APIエラー(HTTP 200)'],
  ['a refusal without a text', 200, '{"ok":false,"data":null,"error":null}', 'APIエラー(HTTP 200)'],
  ['a refusal with a text', 500, '{"ok":false,"error":"混み合っています"}', '混み合っています'],
  ['a success that the status denies', 404, '{"ok":true,"data":{},"error":null}', 'APIエラー(HTTP 404)'],
  ['a page in place of JSON', 502, '<html>', 'APIエラー(HTTP 502)'],
  ['an ended login, whatever the body says', 401, '{"ok":false,"error":"別の文"}', RELOGIN],
  [
    'data of another shape',
    200,
    '{"ok":true,"data":{"member":1},"error":null}',
    'チケットのサーバーから想定外の応答が返りました',
  ],
])('%s fails with the right text', async (_name, status, body, message) => {
  practice.trouble({ match: '/api/me', reply: { status }, body });
  await expect(callTicketsApi('token', 'GET', '/api/me', me)).rejects.toMatchObject({ message, status });
});

test('a wrong password is told in the server’s own words', async () => {
  const json = { loginId: 'sagiri', password: 'wrong' };
  // Paths under /api/auth/ skip the client's own 401 text, so the envelope's `error` comes
  // through.
  await expect(callTicketsApi('', 'POST', '/api/auth/login', me, { json })).rejects.toMatchObject({
    message: 'ユーザーIDまたはパスワードが違います',
    status: 401,
  });
});

test('a redirect takes no password along', async () => {
  const headers = { location: `${practice.origin}/elsewhere` };
  // A 307 repeats method and body at the new address when it is followed, so this is the status
  // that would carry the password on.
  practice.trouble({ match: '/api/auth/login', reply: { status: 307, headers }, body: '' });
  const json = { loginId: 'sagiri', password: 'secret' };
  await expect(callTicketsApi('', 'POST', '/api/auth/login', me, { json })).rejects.toMatchObject({ status: 307 });
  // Had the redirect been followed, the last recorded request would be /elsewhere.
  expect(practice.requests.at(-1)?.url).toBe('/api/auth/login');
});

test('a broken connection fails with status 0', async () => {
  practice.trouble({ match: '/api/me', drop: 'request' });
  await expect(callTicketsApi('token', 'GET', '/api/me', me)).rejects.toMatchObject({
    message: 'チケットのサーバーに接続できません。ネットワークを確認してください',
    status: 0,
  });
});

test('a server that accepts and then says nothing is given up', async () => {
  // Never settles, so only the silence limit can end the request.
  const silence = new Promise(() => {});
  practice.trouble({ match: '/api/me', delay: silence });
  const started = performance.now();
  await expect(fetchOutside('https://platform.tavinlab.example/api/me', { silence: 200 })).rejects.toThrow();
  // Far above the limit of 200, so that a slow machine does not fail the test.
  expect(performance.now() - started).toBeLessThan(5000);
});
