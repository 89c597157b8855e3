import { chmod, readFile, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { dispatch } from '#bridge/service';
import { site } from '#shared/site';
import { startTestProfile } from '../../practice/testProfile';
import { clearApiKey, saveApiKey } from '../core';
import { registerUserManagementHandlers } from './userManagement';

const { folder, practice, installProgram } = await startTestProfile();
registerUserManagementHandlers();

interface Answer {
  ok: boolean;
  data: { id: string; token: string; expiresAt: string; users: { id: string }[]; tokens: { id: string }[] };
}
const ask = async (action: string, input?: unknown) =>
  (await dispatch(`userManagement:${action}`, input, { send: () => {} })) as Answer;
const refused = (error: string) => ({ ok: false, error });
const signIn = (loginId: string) =>
  saveApiKey(practice.logins.find((login) => login.loginId === loginId)?.token ?? 'unknown');
const idOf = (loginId: string) =>
  [...practice.world.people.values()].find((person) => person.loginId === loginId)?.id ?? '';
const lastRequest = () => {
  const { method = '', url = '', body } = practice.requests.at(-1) ?? {};
  return [`${method} ${url.replace('/api/user-management', '')}`, body];
};

beforeEach(() => signIn('kuroda'));

test('who may manage users is the server’s word about the login', async () => {
  expect(await ask('access')).toMatchObject({ ok: true, data: { allowed: true, isSystemAdmin: true } });
  await signIn('asahi');
  expect(await ask('access')).toMatchObject({ ok: true, data: { allowed: false, projects: [] } });
  expect(await ask('list', { search: '', offset: 0 })).toEqual(refused('ユーザーを管理する権限がありません'));
  await signIn('nobody');
  expect(await ask('access')).toEqual(refused(expect.stringContaining('もう一度ログインしてください')));
  await clearApiKey();
  expect(await ask('access')).toEqual(refused('本人のアカウントでログインしてください'));
});

const userId = idOf('mizuho');
const someone = { displayName: '新見', loginId: 'niimi', projectKeys: ['pelorin'], role: 'member' };

test.each<[string, object]>([
  ['list', { search: 'あ'.repeat(101), offset: 0 }],
  ['list', { search: '', offset: -1 }],
  ['add', { ...someone, displayName: '　' }],
  ['add', { ...someone, loginId: '-niimi' }],
  ['add', { ...someone, projectKeys: [] }],
  ['add', { ...someone, projectKeys: ['pelorin', 'pelorin'] }],
  ['add', { ...someone, projectKeys: ['../tokens'] }],
  ['add', { ...someone, isSystemAdmin: true }],
  ['rename', { userId: `${userId}/tokens`, displayName: '新見' }],
  ['password', { userId, password: 'x'.repeat(11) }],
  ['membership', { userId, projectKey: 'pelorin', role: 'owner' }],
  ['issue', { userId, label: 'CI', days: 60 }],
])('%s sends nothing that the server does not expect: %o', async (action, input) => {
  const before = practice.requests.length;
  expect(await ask(action, input)).toEqual(refused('名前・ユーザーID・権限などの入力を確認してください'));
  expect(practice.requests.length).toBe(before);
});

test('a new user can sign in with the password that an administrator gave them, which they then replace', async () => {
  const added = await ask('add', { ...someone, displayName: ' 新見あおい ', loginId: ' Niimi ' });
  expect(added).toMatchObject({ ok: true, data: { displayName: '新見あおい', loginId: 'niimi' } });
  await ask('password', { userId: added.data.id, password: '  twelve  ab' });
  expect(lastRequest()).toEqual([`POST /users/${added.data.id}/password`, { password: '  twelve  ab' }]);
  expect(practice.world.people.get(added.data.id)).toMatchObject({ mustChangePassword: true });

  const found = await ask('list', { search: 'あおい & ', offset: 0 });
  expect(lastRequest()[0]).toBe(`GET /users?q=${encodeURIComponent('あおい & ')}&offset=0`);
  expect(found.data.users).toEqual([]);
  expect((await ask('list', { search: 'あおい', offset: 0 })).data.users).toHaveLength(1);
});

test('each change reaches the user that it is about, and the server’s refusal reads in its own words', async () => {
  await signIn('sagiri');
  await ask('identity', { userId, loginId: 'Mizuhara' });
  expect(lastRequest()).toEqual([`POST /users/${userId}/identity`, { loginId: 'mizuhara' }]);
  await ask('membership', { userId, projectKey: 'pelorin', role: 'admin' });
  expect(lastRequest()).toEqual([`PUT /users/${userId}/memberships/pelorin`, { role: 'admin' }]);
  expect(await ask('membership', { userId, projectKey: 'pelorin', role: null })).toMatchObject({ ok: true });
  expect(lastRequest()).toEqual([`DELETE /users/${userId}/memberships/pelorin`, null]);

  const takumi = { userId: idOf('takumi') };
  const noRight = refused('このユーザーの全参加プロジェクトで管理者権限が必要です');
  expect(await ask('rename', { ...takumi, displayName: '匠' })).toEqual(noRight);
  expect(await ask('delete', takumi)).toEqual(noRight);
  expect(await ask('systemRole', { ...takumi, systemAdmin: true })).toEqual(
    refused('システム権限はシステム管理者だけが変更できます'),
  );
  practice.trouble({ match: 'PATCH', reply: { status: 200 }, body: '{"ok":true,"data":{},"error":null}' });
  expect(await ask('rename', { ...takumi, displayName: '匠' })).toEqual(
    refused('チケットのサーバーから想定外の応答が返りました'),
  );
});

test('a token is told once, ends when it should and can be taken back', async () => {
  const owner = { userId: idOf('ren') };
  const { data: issued } = await ask('issue', { ...owner, label: ' CI ', days: 30 });
  const days = (Date.parse(issued.expiresAt) - Date.now()) / 86_400_000;
  expect(days).toBeCloseTo(30, 2);
  const listed = await ask('tokens', owner);
  expect(lastRequest()[0]).toBe(`GET /users/${owner.userId}/tokens`);
  expect(listed.data.tokens).toMatchObject([{ id: issued.id, label: 'CI', revokedAt: null }]);
  expect(JSON.stringify(listed)).not.toContain(issued.token);
  expect(await ask('revoke', { ...owner, tokenId: issued.id })).toMatchObject({ ok: true });
  expect((await ask('tokens', { ...owner, before: issued.id })).data.tokens).toEqual([]);
  expect(lastRequest()[0]).toBe(`GET /users/${owner.userId}/tokens?before=${issued.id}`);
  expect((await ask('tokens', owner)).data.tokens).toMatchObject([{ revokedAt: expect.any(String) }]);
});

test.runIf(process.platform === 'linux')('a saved token is for its owner’s eyes only', async () => {
  const token = `${site.TOKEN_PREFIX}${'a'.repeat(43)}`;
  await installProgram('zenity', 'exit 1');
  expect(await ask('saveToken', { token })).toEqual({ ok: true, data: { saved: false } });
  const path = join(folder, 'token.txt');
  await writeFile(path, 'an older and much longer text that everybody could read, and that must not stay');
  await chmod(path, 0o644);
  await installProgram('zenity', `echo '${path}'`);
  expect(await ask('saveToken', { token: token.slice(0, -1) })).toEqual(refused('トークンの形式が正しくありません'));
  expect(await ask('saveToken', { token })).toEqual({ ok: true, data: { saved: true } });
  expect(await readFile(path, 'utf8')).toBe(`${token}\n`);
  expect((await stat(path)).mode & 0o777).toBe(0o600);
  await installProgram('zenity', `echo '${folder}'`);
  expect(await ask('saveToken', { token })).toEqual(refused('トークンを保存できませんでした'));
});
