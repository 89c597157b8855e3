import { expect, test } from 'vitest';
import { dispatch } from '#bridge/service';
import { startTestProfile } from '../../practice/testProfile';
import { saveApiKey } from '../core';
import { registerUserManagementHandlers } from './userManagement';

const { practice } = await startTestProfile();
registerUserManagementHandlers();
const access = () => dispatch('userManagement:access', undefined, { send: () => {} });

test('who may manage users is the server’s word about the login', async () => {
  expect(await access()).toEqual({ ok: false, error: '本人のアカウントでログインしてください' });
  await saveApiKey(practice.logins.find(({ loginId }) => loginId === 'kuroda')?.token ?? '');
  expect(await access()).toMatchObject({ ok: true, data: { allowed: true, isSystemAdmin: true } });
  await saveApiKey('ended');
  expect(await access()).toEqual({ ok: false, error: expect.stringContaining('もう一度ログインしてください') });
});
