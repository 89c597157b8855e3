/*
 * Drives the login channels against a practice server and checks three sides: the answer to the
 * page, the request body and the stored key. The tests share one profile and run in order, so the
 * key carries over: the refused logins leave 'before' behind, and the next test expects to find it
 * again. Faults and held replies are set on the practice server just before the call they are
 * meant for.
 */
import { expect, test, vi } from 'vitest';
import { desktop } from '#desktop';
import { call, startTestProfile } from '../../practice/testProfile';
import { clearApiKey, findCompanionDevice, issueDeviceCompanionToken, loadApiKey, saveApiKey } from '../core';
import { registerPasswordAuthHandlers } from './login';

const { practice } = await startTestProfile();
registerPasswordAuthHandlers();

const sagiri = { loginId: ' Sagiri ', password: 'sakura-no-michi' };

test('a login stores the session, which the page never sees', async () => {
  expect(await call('auth:login', sagiri)).toEqual({
    ok: true,
    data: { passwordChangeRequired: false, viewerName: '佐倉さぎり', loginId: 'sagiri' },
  });
  // The id goes in as ' Sagiri ' and arrives as 'sagiri': the input schema has trimmed and
  // lowercased it before the request.
  expect(practice.requests.at(-1)?.body).toEqual({ loginId: 'sagiri', password: 'sakura-no-michi' });
  expect(await call('auth:status')).toEqual({ saved: true });
  expect(await call('auth:account')).toMatchObject({
    ok: true,
    data: { displayName: '佐倉さぎり', hasPassword: true },
  });
});

test('an initial password must be replaced before anything is stored', async () => {
  // The key left by the test above must go first, or the null check below would say nothing about
  // this login.
  await clearApiKey();
  const initial = { loginId: 'asahi', password: 'hajimete-2024' };
  expect(await call('auth:login', initial)).toEqual({ ok: true, data: { passwordChangeRequired: true } });
  expect(await loadApiKey()).toBeNull();
  const complete = { ...initial, newPassword: 'atarashii-pass' };
  expect(await call('auth:login', complete)).toMatchObject({ ok: true, data: { loginId: 'asahi' } });
  expect(await loadApiKey()).not.toBeNull();
});

// Only the wrong password gets as far as the server. The others fail in the input schema:
// 'eleven-char' has 11 characters where 12 are needed, and `remember` is a field the schema does
// not know.
test.each([
  [{ ...sagiri, password: 'wrong' }, 'ユーザーIDまたはパスワードが違います'],
  [{ ...sagiri, newPassword: 'eleven-char' }, /^IDとパスワードを確認してください/],
  [{ ...sagiri, loginId: '.x' }, /^IDとパスワードを確認してください/],
  [{ ...sagiri, remember: true }, /^IDとパスワードを確認してください/],
])('%o is refused and the stored login stays', async (input, text) => {
  await saveApiKey('before');
  expect(await call('auth:login', input)).toEqual({ ok: false, error: expect.stringMatching(text) });
  expect(await loadApiKey()).toBe('before');
});

test('a session that cannot be kept safely is no login', async () => {
  // Applies to one question only. The server accepts the login, but storing its session fails with
  // a plain error, so the page gets the channel's general text.
  vi.spyOn(desktop.secrets, 'available').mockResolvedValueOnce(false);
  expect(await call('auth:login', sagiri)).toEqual({ ok: false, error: 'ログインの処理に失敗しました' });
  expect(await loadApiKey()).toBe('before');
});

test('a new password brings a new session and ends the pairing of phones', async () => {
  await call('auth:login', sagiri);
  // Pairings are looked up under the owner's key, so the old one is kept here for asking again
  // after the change has replaced it.
  const owner = (await loadApiKey()) ?? '';
  const phone = await issueDeviceCompanionToken(owner, 'phone');
  const change = { currentPassword: 'sakura-no-michi', newPassword: 'sakura-no-hanamichi' };
  // Refused for its length before any request, so the phone must still be paired afterwards.
  expect(await call('auth:password', { ...change, newPassword: 'short' })).toMatchObject({ ok: false });
  expect(await findCompanionDevice(owner, phone)).toBe('phone');
  expect(await call('auth:password', change)).toMatchObject({ ok: true });
  expect(await loadApiKey()).not.toBe(owner);
  expect(await findCompanionDevice(owner, phone)).toBeNull();
});

test('only the server’s refusal of the token counts as not logged in', async () => {
  await saveApiKey('stale');
  practice.trouble({ match: '/api/me', drop: 'request' });
  expect(await call('auth:status')).toEqual({ saved: true });
  practice.trouble({ match: '/api/me', reply: { status: 503 } });
  expect(await call('auth:status')).toEqual({ saved: true });
  // No trouble is set for this third call, so the practice server itself judges 'stale' and
  // refuses it. The status only reports this; the key stays stored.
  expect(await call('auth:status')).toEqual({ saved: false });
  expect(await loadApiKey()).toBe('stale');
});

test('a login or logout during the status probe is the newer truth', async () => {
  await saveApiKey('stale');
  // Holding the reply lets the stored key change while the status waits. The refusal then concerns
  // 'stale', no longer the current key 'newer', and must not count.
  const answerLogin = practice.hold('/api/me');
  const duringLogin = call('auth:status');
  await saveApiKey('newer');
  answerLogin();
  expect(await duringLogin).toEqual({ saved: true });

  const answerLogout = practice.hold('/api/me');
  const duringLogout = call('auth:status');
  // The server does not hear of the logout, yet the key is cleared here, so the waiting status
  // finds none.
  practice.trouble({ match: '/api/auth/logout', drop: 'request' });
  expect(await call('auth:logout')).toEqual({ ok: true });
  answerLogout();
  expect(await duringLogout).toEqual({ saved: false });
  expect(await loadApiKey()).toBeNull();
});
