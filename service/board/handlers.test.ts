import { writeFile } from 'node:fs/promises';
import { beforeEach, expect, test } from 'vitest';
import type { RequestChannel } from '#bridge/channels';
import { emptyTicketTest, ticketTestMarkdown } from '#shared/compose/ticketTest';
import { call, startTestProfile } from '../../practice/testProfile';
import { clearApiKey, dataPath, removeFile, settingsPath } from '../core';
import { registerLinearHandlers } from './handlers';

const { practice, signIn } = await startTestProfile();
registerLinearHandlers();
const [login] = practice.logins;
const token = login?.token ?? '';

const refused = (error: string) => ({ ok: false, error });

const world = practice.world;
const projectOf = (key: string) => {
  const project = world.projects.get(key);
  if (!project) throw new Error(`no project ${key}`);
  return project;
};
const stateId = (name: string, key = 'pelorin') => projectOf(key).states.find((state) => state.name === name)?.id ?? '';
const openTickets = () =>
  [...world.tickets.values()].filter(
    (ticket) => ticket.projectKey === 'pelorin' && !ticket.deletedAt && ticket.stateId === stateId('未対応'),
  );
const openTicket = () => {
  const [ticket] = openTickets();
  if (!ticket) throw new Error('no open ticket');
  return ticket;
};

/** The requests that one action sends. */
async function sentBy(action: () => Promise<unknown>) {
  const before = practice.requests.length;
  await action();
  return practice.requests.slice(before);
}

const newTicket = {
  teamId: 'pelorin',
  stateId: stateId('実装中'),
  reporterName: '別の人',
  title: '受注を保存できない',
  body: '本文',
  labelIds: [],
  priority: 2,
  assigneeId: null,
};

beforeEach(() => signIn());

test('without a login every channel says so first, whatever it was sent', async () => {
  await clearApiKey();
  const channels: RequestChannel[] = [
    'board:fetch',
    'issue:delete',
    'issues:search',
    'issues:findings',
    'label:create',
    'teams:list',
    'issue:update',
    'file:upload',
    'issue:create',
  ];
  for (const channel of channels) expect(await call(channel, 0)).toEqual(refused('トークンが未設定です'));
  expect(await call('apiKey:status')).toEqual({ saved: false });
});

test('a token is stored only when the ticket server knows it', async () => {
  await clearApiKey();
  expect(await call('apiKey:save', ' ')).toEqual(refused('トークンを入力してください'));
  expect(await call('apiKey:save', 'made up')).toMatchObject({ ok: false });
  expect(await call('apiKey:status')).toEqual({ saved: false });
  expect(await call('apiKey:save', ` ${token} `)).toEqual({ ok: true, viewerName: '佐倉さぎり' });
  expect(await call('apiKey:status')).toEqual({ saved: true });
  expect(await call('apiKey:clear')).toBeUndefined();
  expect(await call('apiKey:status')).toEqual({ saved: false });
});

test.each<[RequestChannel, unknown, string]>([
  ['board:fetch', ' ', 'チーム名が不正です'],
  ['board:fetch', { teamName: 'pelorin', completedVisibleDays: 366 }, 'チーム名が不正です'],
  ['issue:detail', '', 'Issue IDが不正です'],
  ['issue:detail', '..', 'IDの形式が不正です'],
  ['issues:search', { teamName: 'pelorin', query: ' a ' }, '検索語は2文字以上で入力してください'],
  ['issues:findings', 'あ'.repeat(51), 'チームが選択されていません'],
  ['issue:bulkUpdate', { issueIds: [], stateId: 'a' }, '対象のIssueを選択してください'],
  ['issue:bulkUpdate', { issueIds: ['a'] }, '変更する項目を指定してください'],
  ['issue:bulkUpdate', { issueIds: Array(51).fill('a'), stateId: 'a' }, '一度に変更できるのは50件までです'],
  ['issue:addBlocker', { issueId: 'a', blockerIssueId: 'a' }, '自分自身を先行チケットにはできません'],
  ['issue:create', { ...newTicket, title: ' ' }, 'タイトルを入力してください'],
  ['file:upload', { filename: 'a', contentType: 'text/plain', data: '' }, 'ファイルは10MB以内にしてください'],
])('%s refuses %j before any request', async (channel, input, error) => {
  const sent = await sentBy(async () => expect(await call(channel, input)).toEqual(refused(error)));
  expect(sent).toEqual([]);
});

test('the board follows a moved and a deleted ticket with one small read each', async () => {
  const board = async () => (await call('board:fetch', 'PelorinTeam')).snapshot;
  const first = await board();
  expect(first).toMatchObject({ teamId: 'pelorin', teamName: 'pelorin', states: projectOf('pelorin').states });
  const { id } = openTicket();
  expect(first.issues.find((issue) => issue.id === id)?.stateId).toBe(stateId('未対応'));

  expect(await call('issue:move', { issueId: id, stateId: stateId('実装中') })).toEqual({ ok: true });
  const reads = await sentBy(async () => {
    expect((await board()).issues.find((issue) => issue.id === id)?.stateId).toBe(stateId('実装中'));
  });
  expect(reads.map(({ url }) => url)).toEqual([expect.stringMatching(/\/board\?since=\d+$/)]);

  expect(await call('issue:delete', id)).toEqual({ ok: true });
  expect((await board()).issues.some((issue) => issue.id === id)).toBe(false);
});

test('a move meets one conflict calmly, a second one or any other refusal with the server’s words', async () => {
  const { id } = openTicket();
  const move = (name: string) => call('issue:move', { issueId: id, stateId: stateId(name) });
  const refuse = (status: number, times: number) =>
    practice.trouble({ match: 'PATCH', times, reply: { status, error: '変更できません' } });
  refuse(409, 1);
  expect(await move('実装中')).toEqual({ ok: true });
  refuse(409, 2);
  expect(await move('未対応')).toEqual(refused('変更できません'));
  refuse(503, 1);
  expect(await move('未対応')).toEqual(refused('変更できません'));
  expect(world.tickets.get(id)?.stateId).toBe(stateId('実装中'));
});

test('a bulk change names what failed and leaves the delegation to people alone', async () => {
  const [first, second] = openTickets();
  if (!first || !second) throw new Error('too few open tickets');
  const [{ personId } = { personId: '' }] = projectOf('pelorin').members;
  const delegated = [first, second].map((ticket) => ticket.aiDelegated);
  const issueIds = [first.id, 'gone', second.id];
  expect(await call('issue:bulkUpdate', { issueIds, assigneeId: personId })).toEqual({
    ok: true,
    updated: 2,
    failed: ['gone'],
  });
  expect([first, second].map((ticket) => ticket.assigneeId)).toEqual([personId, personId]);
  expect([first, second].map((ticket) => ticket.aiDelegated)).toEqual(delegated);
  await call('issue:bulkUpdate', { issueIds, assigneeId: 'agent:pelorin' });
  expect([first.assigneeId, first.aiDelegated]).toEqual([null, true]);
});

test('an edit keeps what it leaves out, and is refused on a version that somebody else replaced', async () => {
  const ticket = openTicket();
  const { id, parentId } = ticket;
  ticket.aiDelegated = true;
  const edit = {
    issueId: id,
    version: ticket.version,
    title: '新しい題名',
    description: '本文 $&',
    priority: 1,
    assigneeId: null,
  };
  expect(await call('issue:update', edit)).toEqual({ ok: true });
  expect(ticket).toMatchObject({ title: '新しい題名', description: '本文 $&', parentId, aiDelegated: true });
  expect(ticket.stateId).toBe(stateId('未対応'));
  expect(await call('issue:update', { ...edit, title: '古い画面から' })).toMatchObject({ ok: false });
  expect(await call('issue:update', { ...edit, version: ticket.version, delegateId: null })).toEqual({ ok: true });
  expect(ticket).toMatchObject({ title: '新しい題名', aiDelegated: false });
});

test('a new ticket is reported by this computer’s user', async () => {
  const made = await call('issue:create', newTicket);
  expect(made).toMatchObject({ ok: true, identifier: expect.stringMatching(/^PEL-\d+$/) });
  expect(made.url).toMatch(new RegExp(`/t/${made.identifier}$`));
  expect(world.tickets.get(made.issueId)).toMatchObject({
    description: '> 起票者: 佐倉さぎり(tavin-dev-ops より登録)\n\n本文',
    stateId: stateId('実装中'),
    reporterName: '佐倉さぎり',
    aiDelegated: false,
  });
  await removeFile(settingsPath());
  expect(await call('issue:create', newTicket)).toEqual(refused('プロフィールで名前を設定してください'));
});

test('a ticket test starts with the project’s agent, whatever the form asked for', async () => {
  const body = ticketTestMarkdown({ ...emptyTicketTest(), goal: '受注を保存できる' });
  const [{ personId } = { personId: '' }] = projectOf('pelorin').members;
  const made = await call('issue:create', { ...newTicket, body, assigneeId: personId });
  expect(world.tickets.get(made.issueId)).toMatchObject({
    stateId: stateId('未対応'),
    assigneeId: null,
    aiDelegated: true,
  });

  const twice = await call('issue:create', { ...newTicket, body: `${body}\n${body}`, assigneeId: personId });
  expect(world.tickets.get(twice.issueId)).toMatchObject({ stateId: stateId('実装中'), assigneeId: personId });

  const elsewhere = (teamId: string) => call('issue:create', { ...newTicket, body, teamId });
  expect(await elsewhere('unknown')).toEqual(refused('起票先プロジェクトが見つかりません'));
  const { states } = projectOf('fendral');
  const start = states.findIndex(({ name }) => name === '未対応');
  states.splice(start, 1);
  expect(await elsewhere('fendral')).toEqual(
    refused('実行開始用の「未対応」ステータスがありません。チーム設定を標準に揃えてください'),
  );
});

test('a ticket’s detail tells its history, its comments and what it waits for', async () => {
  const [waiting, blocker] = openTickets();
  if (!waiting || !blocker) throw new Error('too few open tickets');
  await call('issue:move', { issueId: waiting.id, stateId: stateId('実装中') });
  await call('issue:comment', { issueId: waiting.id, body: '確認しました' });
  expect(await call('issue:addBlocker', { issueId: waiting.id, blockerIssueId: blocker.id })).toEqual({ ok: true });

  const { detail } = await call('issue:detail', waiting.id);
  expect(detail.stateChanges.at(-1)).toMatchObject({ fromState: '未対応', toState: '実装中' });
  expect(detail.comments.at(-1)).toMatchObject({ body: '確認しました', authorName: '佐倉さぎり' });
  expect(detail.updaterName).toBe('佐倉さぎり');
  const relation = detail.blockers?.find(({ title }) => title === blocker.title);
  expect(relation).toMatchObject({ stateName: '未対応', stateType: 'unstarted' });
  expect(await call('issue:removeBlocker', relation?.relationId)).toEqual({ ok: true });
  expect((await call('issue:detail', waiting.id)).detail.blockers).not.toContainEqual(relation);
});

test('digits find the ticket with that number, first and once', async () => {
  const { number, id } = openTicket();
  const other = await call('issue:create', { ...newTicket, title: `#${number} の続き`, body: '' });
  const { issues } = await call('issues:search', { teamName: 'PelorinTeam', query: String(number) });
  const ids = issues.map((issue) => issue.id);
  expect(ids[0]).toBe(id);
  expect(ids).toContain(other.issueId);
  expect(new Set(ids).size).toBe(ids.length);
});

test('projects without a name in the list get the one of their workflow, or their key', async () => {
  const bare = [
    { projectKey: 'pelorin', role: 'member', prefix: 'PEL' },
    { projectKey: 'gone', role: 'member', prefix: null, name: ' ' },
  ];
  const body = JSON.stringify({ ok: true, data: bare, error: null });
  practice.trouble({ match: /GET \/api\/projects$/, body });
  expect((await call('teams:list')).teams).toEqual([
    { id: 'pelorin', name: 'PelorinTeam' },
    { id: 'gone', name: 'gone' },
  ]);
});

test('forms get the project’s people and agent, mentions the people of all projects', async () => {
  const { options } = await call('issueForm:options', 'kiosk-lab');
  expect(options.members.at(-1)).toMatchObject({ id: 'agent:kiosk-lab', isAgent: true });
  expect((await call('linear:teamAgent', 'TavinHR')).agent.name).toBe('TavinHR 自動実装エージェント');
  const { users } = await call('users:list');
  const names = users.map((user) => user.displayName);
  expect(names).toContain('三浦湊');
  expect(new Set(names).size).toBe(names.length);
  expect(names.some((name) => name.includes('エージェント'))).toBe(false);
});

test('a finding ticket stands once for each case it names', async () => {
  const label = projectOf('pelorin').labels.find(({ name }) => name === '結合テストNG');
  const body = '検出ケース: order-901, order-902';
  const made = await call('issue:create', { ...newTicket, body, labelIds: [label?.id] });
  const { issues } = await call('issues:findings', 'PelorinTeam');
  const own = issues.filter((issue) => issue.id === made.issueId);
  expect(own.map((issue) => issue.caseId)).toEqual(['order-901', 'order-902']);
  expect(own[0]).toMatchObject({ stateName: '実装中', stateType: 'started' });

  // The server gives them 200 at a time.
  for (let number = 1001; number <= 1200; number += 1) {
    const like = world.tickets.get(made.issueId);
    if (like) world.tickets.set(`finding-${number}`, { ...like, id: `finding-${number}`, number });
  }
  const all = (await call('issues:findings', 'PelorinTeam')).issues;
  expect(all).toHaveLength(issues.length + 400);
});

test('a file goes to the project that the console shows, byte for byte', async () => {
  const bytes = Buffer.from([0, 255, 10, 13, 128]);
  const file = { filename: 'a.bin', contentType: 'application/x-sample', data: bytes.toString('base64') };
  const [request] = await sentBy(async () => {
    expect(await call('file:upload', file)).toMatchObject({ ok: true, assetUrl: expect.stringContaining('/files/') });
  });
  expect(request).toMatchObject({ url: '/api/projects/pelorin/uploads', body: bytes });
  expect(request?.headers['content-type']).toBe('application/x-sample');
});

test('an end-to-end test may put a file in the place of the board', async () => {
  process.env.QUILLMARK_E2E_SNAPSHOT = dataPath('board.json');
  try {
    await clearApiKey();
    expect(await call('apiKey:status')).toEqual({ saved: true });
    expect(await call('board:fetch', 'pelorin')).toEqual(
      refused(expect.stringMatching(/^E2Eスナップショットを読めません: /)),
    );
    await writeFile(dataPath('board.json'), '{"any":"thing"}');
    expect(await call('board:fetch', 'pelorin')).toEqual({ ok: true, snapshot: { any: 'thing' } });
  } finally {
    delete process.env.QUILLMARK_E2E_SNAPSHOT;
  }
});
