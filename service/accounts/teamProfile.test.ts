/*
 * Checks reading and saving of the profiles kept on the Cloudflare platform, with the practice
 * server's replies set per project. The tests build on each other: the profile starts without
 * login and settings, the first test stores a key, and the last one stores settings only after
 * showing that a save needs them. Hence their order matters.
 */
import { expect, test, vi } from 'vitest';
import { call, startTestProfile } from '../../practice/testProfile';
import { saveApiKey, saveSettings } from '../core';
import { registerTeamProfileHandlers } from './teamProfile';

const { practice } = await startTestProfile();
registerTeamProfileHandlers();

/** The platform answers the project's record with these fields. */
const stored = (projectKey: string, fields: object) => {
  // The given fields are spread last and so replace these defaults, which have gaps on purpose.
  const record = {
    projectKey,
    inProduction: true,
    note: '',
    updatedAt: '2026-01-02 03:04Z',
    updatedBy: ' ',
    ...fields,
  };
  const body = JSON.stringify({ ok: true, data: record, error: null });
  practice.trouble({ match: `/projects/${projectKey}/operation`, reply: { status: 200 }, body });
};

// Each call gets one check further: a blank name, then a good name without login, then a login
// with a project that is not registered.
test('the input is checked before the login, the login before the platform', async () => {
  expect(await call('team:profile', ' ')).toEqual({ ok: false, error: 'チーム名が不正です' });
  expect(await call('team:profile', 'PelorinTeam')).toEqual({ ok: false, error: 'トークンが未設定です' });
  await saveApiKey('token');
  expect(await call('team:profile', 'Nowhere')).toEqual({
    ok: false,
    error: '「Nowhere」はCloudflare基盤に未登録のため、運用プロファイルを共有できません',
  });
});

test('a stored record reads with its gaps filled in', async () => {
  // The two absent fields come out as true and an empty text, the time is rewritten in ISO form,
  // and the blank author becomes '不明'.
  stored('pelorin', {});
  expect(await call('team:profile', 'pelorin')).toEqual({
    ok: true,
    profile: {
      inProduction: true,
      autoMergeHumanVerified: true,
      note: '',
      chatworkRoomId: '',
      updatedAt: '2026-01-02T03:04:00.000Z',
      updatedBy: '不明',
    },
  });
});

test('a project whose profile cannot be read does not hide the others', async () => {
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  for (const key of ['pelorin', 'fendral', 'tavin-hr', 'morva']) stored(key, {});
  // With 201 characters the note is one over the limit, so this record fails its check while the
  // other four pass.
  stored('qtm', { note: 'x'.repeat(201) });
  const reply = await call('team:profiles');
  expect(reply).toMatchObject({ ok: true, shared: { version: 1 } });
  const { teams } = (reply as { shared: { teams: object } }).shared;
  // The result is keyed by team name, not by project key, and qtm is missing.
  expect(Object.keys(teams)).toEqual(['PelorinTeam', 'FendralTeam', 'TavinHR', 'モルヴァ 新VALMO']);
  expect(warned).toHaveBeenCalledOnce();
});

test('a save sends the whole profile in the saver’s name', async () => {
  // The note has 202 characters with its spaces and exactly 200 once trimmed, so it must pass.
  const input = { teamName: 'PelorinTeam', inProduction: true, note: ` ${'あ'.repeat(200)} `, chatworkRoomId: '12' };
  expect(await call('team:saveProfile', input)).toEqual({ ok: false, error: '設定が未完了です' });
  await saveSettings({ version: 1, userName: '佐倉', themeId: 'light', onboardingCompleted: true });
  expect(await call('team:saveProfile', { ...input, chatworkRoomId: '12a' })).toEqual({
    ok: false,
    error: 'ChatworkルームIDは数字だけで入力してください',
  });
  stored('pelorin', { updatedBy: '佐倉' });
  expect(await call('team:saveProfile', input)).toMatchObject({ ok: true, profile: { updatedBy: '佐倉' } });
  // `autoMergeHumanVerified` was not in the input, yet it is sent as true: the schema fills it in,
  // and the request carries the full profile.
  expect(practice.requests.at(-1)).toMatchObject({
    method: 'PUT',
    body: {
      inProduction: true,
      autoMergeHumanVerified: true,
      note: 'あ'.repeat(200),
      chatworkRoomId: '12',
      updatedBy: '佐倉',
    },
  });
});
