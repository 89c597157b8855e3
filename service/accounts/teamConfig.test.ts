/*
 * Checks the channels for a project's settings against the practice server: the order of their
 * checks, how a project is put together from the server's replies, and creating and renaming.
 * Several tests count or slice the recorded requests to prove what was sent and what was stopped
 * before. They share one practice world in which the login made by the first test stays valid for
 * the rest.
 */
import { expect, test } from 'vitest';
import { call, startTestProfile } from '../../practice/testProfile';
import { clearApiKey } from '../core';
import { registerTeamConfigHandlers } from './teamConfig';

const { practice, signIn } = await startTestProfile();
registerTeamConfigHandlers();

const refused = (error: string) => ({ ok: false, error });

test('without a login every channel says so first; then what it was sent is checked', async () => {
  await clearApiKey();
  expect(await call('team:config', ' ')).toEqual(refused('トークンが未設定です'));
  expect(await call('team:deleteGitAutomation', '')).toEqual(refused('トークンが未設定です'));
  await signIn();
  // From here on the login exists, so each call gets as far as its input check. The unchanged
  // count at the end proves that none of them reached the server.
  const before = practice.requests.length;
  expect(await call('team:config', ' ')).toEqual(refused('チーム名が不正です'));
  expect(await call('team:deleteGitAutomation', '')).toEqual(refused('Git自動化のIDが不正です'));
  // Even a well-formed id is refused, because there is no such automation to delete.
  expect(await call('team:deleteGitAutomation', 'rule')).toEqual(
    refused(expect.stringContaining('Git自動化がありません')),
  );
  // The name is a single full-width space, which trimming removes, leaving it empty.
  expect(await call('team:update', { teamId: 'qtm', name: '　', description: '' })).toEqual(
    refused('チーム名を入力してください'),
  );
  expect(await call('team:createStates', { teamId: 'qtm', states: [] })).toMatchObject({ ok: false });
  expect(practice.requests.length).toBe(before);
});

test('a project reads with its people and its agent apart, whatever the server leaves out', async () => {
  // The padded name is trimmed and then turned into the key 'pelorin'.
  const { config } = await call('team:config', ' PelorinTeam ');
  expect(config).toMatchObject({ id: 'pelorin', key: 'PEL', name: 'PelorinTeam', gitAutomations: [] });
  expect(config.agent?.name).toBe('PELORIN 自動実装エージェント');
  expect(config.members).toHaveLength(8);
  // Without a picture the property must be absent, not merely undefined.
  expect(config.members.find(({ name }) => name === '朝比奈陽')).not.toHaveProperty('avatarUrl');
  const tickets = [...practice.world.tickets.values()].filter(({ projectKey }) => projectKey === 'pelorin');
  // Deleted tickets are in the practice world but must not be counted.
  expect(config.issueCount).toBe(tickets.filter(({ deletedAt }) => !deletedAt).length);

  // This reply has no name, no description and no agent. The name falls back to the key, the
  // description to null, and an agent is made up from the key.
  const bare = { projectKey: 'kiosk-lab', prefix: 'KSK', states: [], labels: [], members: [] };
  const body = JSON.stringify({ ok: true, data: bare, error: null });
  practice.trouble({ match: 'kiosk-lab/workflow', reply: { status: 200 }, body });
  expect((await call('team:config', 'kiosk-lab')).config).toMatchObject({
    name: 'kiosk-lab',
    description: null,
    agent: { id: 'agent:kiosk-lab', name: 'tavin-dev-ops エージェント' },
  });
});

test('what cannot be created is named, and does not keep the rest back', async () => {
  const state = (name: string, type = 'started') => ({ name, type, color: '#4ea7fc', position: 9000 });
  const before = practice.requests.length;
  // Three outcomes in one batch: the first is refused without a request, the second by the server
  // because the name exists, and the third is created under its trimmed name.
  const states = [state('受付箱', 'triage'), state('完了'), { ...state(' 顧客待ち '), description: ' ' }];
  expect(await call('team:createStates', { teamId: 'pelorin', states })).toEqual({
    ok: true,
    created: ['顧客待ち'],
    failed: [
      { name: '受付箱', error: 'tavin-dev-ops には受付箱(triage)の状態が無いため作れません' },
      { name: '完了', error: '「完了」はすでにあります' },
    ],
  });
  // Two bodies for three states: the triage one was not sent, and the blank description arrives as
  // an empty string.
  expect(practice.requests.slice(before).map(({ body }) => body)).toEqual([
    state('完了'),
    { ...state('顧客待ち'), description: '' },
  ]);
  const labels = ['バグ', '顧客待ち'].map((name) => ({ name, color: '#4EA7FC' }));
  expect(await call('team:createLabels', { teamId: 'pelorin', labels })).toMatchObject({
    created: ['顧客待ち'],
    failed: [{ name: 'バグ' }],
  });
});

test('a project gets another name and keeps its key', async () => {
  const identity = { name: ' ペロリン ', description: ' ' };
  expect(await call('team:update', { teamId: 'pelorin', ...identity })).toEqual({
    ok: true,
    name: 'ペロリン',
    description: null,
  });
  // The project is still found under its old key, and the new name comes from a fresh read.
  expect((await call('team:config', 'pelorin')).config).toMatchObject({ id: 'pelorin', key: 'PEL', name: 'ペロリン' });
});
