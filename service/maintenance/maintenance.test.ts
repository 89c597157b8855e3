/*
 * Drives data maintenance from the channel inwards: `dispatch` runs the real handlers against a
 * practice platform that holds tickets and records and logs the requests it gets. The tests share
 * that one world, so they look for their own ids or compare counts before and after.
 * `practice.trouble` makes a matching request go wrong, and a movable clock lets background work
 * finish without waiting.
 */
import { beforeEach, expect, test } from 'vitest';
import type { ReplyOf, RequestChannel } from '#bridge/channels';
import { dispatch } from '#bridge/service';
import type { DataCopy } from '#shared/maintenance/copies';
import type { DataMaintenanceRequest } from '#shared/maintenance/requests';
import { startTestProfile } from '../../practice/testProfile';
import { clearApiKey } from '../core';
import { registerDataMaintenanceHandlers } from './index';

/**
 * Milliseconds by which the practice clock runs ahead. It is not set back between tests, so time
 * only moves forward through the file.
 */
let ahead = 0;
/**
 * `now` reads `ahead` at each call, so raising it later takes effect at once.
 */
const { practice, signIn } = await startTestProfile({ now: () => new Date(Date.now() + ahead) });
registerDataMaintenanceHandlers();

// Needed before each test because some sign in as somebody else or clear the token.
beforeEach(() => signIn());

/**
 * The cast gives the reply its channel's type but checks nothing at run time. Messages sent along
 * the way are dropped.
 */
const call = async <Channel extends RequestChannel>(channel: Channel, input?: unknown) =>
  (await dispatch(channel, input, { send() {} })) as ReplyOf<Channel>;
/**
 * Finds part of the text `METHOD url`, so `POST /api/data-maintenance` also counts longer paths
 * that begin this way, and `/targets` matches whatever the method.
 */
const sent = (line: string) => practice.requests.filter(({ method, url }) => `${method} ${url}`.includes(line));

const teamName = 'PelorinTeam';
const customer = 'tavin-ERP-master/v0/customers/0002';
/**
 * The note has 80 characters so that a shortened summary can be told from the full text. One
 * operation both sets and removes fields.
 */
const request = {
  teamName,
  environment: 'test',
  title: '与信限度額を上げる',
  operations: [
    { op: 'update', path: customer, fields: { creditLimit: 900, note: 'x'.repeat(80) }, removeFields: ['sortOrder'] },
  ],
};
/**
 * Source and target differ because a copy onto the same environment is refused.
 */
const copy = {
  teamName,
  sourceEnvironment: 'production',
  targetEnvironment: 'dev',
  mode: 'replace',
  collections: ['tavin-ERP-master/v0/items'],
  title: '商品をそろえる',
};

/**
 * Throws the reply's own error, so a setup that fails shows its cause. It also expects no warning,
 * which means that the first comment reached the ticket.
 */
async function create(changes: object = {}): Promise<DataMaintenanceRequest> {
  const made = await call('dataMaintenance:create', { ...request, ...changes });
  if (!made.ok) throw new Error(made.error);
  expect(made.warning).toBeNull();
  return made.request as DataMaintenanceRequest;
}
/**
 * Unlike `create`, this does not look at the warning.
 */
async function createCopy(changes: object = {}): Promise<DataCopy> {
  const made = await call('dataCopy:create', { ...copy, ...changes });
  if (!made.ok) throw new Error(made.error);
  return made.copy as DataCopy;
}

/** A record's ticket as the board knows it. */
function ticketOf({ issueId }: { issueId: string | null }) {
  const ticket = practice.world.tickets.get(issueId ?? '');
  const project = practice.world.projects.get('pelorin');
  // State and labels are turned from ids into the names a user sees. A ticket that is not found
  // gives undefined or empty values instead of an error.
  return {
    title: ticket?.title,
    text: ticket?.description ?? '',
    state: project?.states.find(({ id }) => id === ticket?.stateId)?.name,
    labels: project?.labels.filter(({ id }) => ticket?.labelIds.includes(id)).map(({ name }) => name),
    comments: ticket?.comments.map(({ body }) => body) ?? [],
  };
}
/**
 * Marks the ticket as deleted but leaves it in the world, so it can still be looked up there.
 */
const deleteTicket = ({ issueId }: { issueId: string | null }) => {
  const ticket = practice.world.tickets.get(issueId ?? '');
  if (ticket) ticket.deletedAt = new Date().toISOString();
};

test('a request is recorded on a ticket from its preview to its rollback', async () => {
  const made = await create();
  // A removed field counts as changed too. The order matters in this match, and the removed one
  // comes first.
  expect(made.preview.entries).toMatchObject([{ path: customer, changedFields: ['sortOrder', 'creditLimit', 'note'] }]);
  const ticket = ticketOf(made);
  expect(ticket).toMatchObject({ title: '【データ保守】与信限度額を上げる', labels: ['データ保守'] });
  // The summary line keeps 56 of the 80 characters and ends in an ellipsis without a closing
  // quote. The next check shows that the ticket also holds the value in full.
  expect(ticket.text).toContain(`- 一部更新 ${customer}: creditLimit=900, note="${'x'.repeat(56)}…, sortOrder を削除`);
  expect(ticket.text).toContain(`"note": "${'x'.repeat(80)}"`);
  expect(ticket.comments).toEqual([expect.stringContaining('- 前提条件: 問題なし(適用可能)')]);

  // The blanks around `test` are deliberate: they are accepted, while the capital in `Test` is
  // refused.
  const action = { teamName, requestId: made.id, confirmation: ' test ' };
  expect(await call('dataMaintenance:apply', { ...action, confirmation: 'Test' })).toEqual({
    ok: false,
    error: '確認のため環境名「test」を入力してください',
  });
  expect(await call('dataMaintenance:apply', action)).toMatchObject({ warning: null, request: { status: 'applied' } });
  expect(ticketOf(made)).toMatchObject({ state: '完了' });
  expect(await call('dataMaintenance:rollback', action)).toMatchObject({ request: { status: 'rolled_back' } });
  // Compares the first line of each comment. Three headings for four calls also show that the
  // refused apply left no comment.
  expect(ticketOf(made).comments.map((comment) => comment.split('\n')[0])).toEqual([
    '## 🔍 プレビューを作成しました',
    '## ✅ データ保守を適用しました',
    '## ↩️ データ保守を取り消しました',
  ]);
});

test('what the platform did stands even when the ticket does not hear of it', async () => {
  const made = await create();
  // Hits the comment on the ticket and not the apply, which goes through on the platform.
  practice.trouble({ match: '/comments', reply: { status: 503, error: '混み合っています' } });
  expect(await call('dataMaintenance:apply', { teamName, requestId: made.id, confirmation: 'test' })).toMatchObject({
    ok: true,
    request: { status: 'applied' },
    warning: `チケット${made.issueIdentifier}への記録に失敗しました: 混み合っています`,
  });
  // Without its comment the ticket is not moved to done either.
  expect(ticketOf(made).state).not.toBe('完了');
});

test('a rollback that did not happen is not told on the ticket', async () => {
  const made = await create();
  const action = { teamName, requestId: made.id, confirmation: 'test' };
  const applied = await call('dataMaintenance:apply', action);
  // Answers the rollback with the reply of the earlier apply, so the record that comes back still
  // says `applied`.
  practice.trouble({ match: '/rollback', body: JSON.stringify(applied) });
  expect(await call('dataMaintenance:rollback', action)).toMatchObject({ request: { status: 'applied' } });
  // The last comment is still the one about the apply, because the note depends on the returned
  // status and not on the channel called.
  expect(ticketOf(made).comments.at(-1)).toContain('## ✅ データ保守を適用しました');
});

test('a request that cannot be applied any more says so on its ticket and leaves it open', async () => {
  const made = await create();
  // The same change once more, without a ticket. Applying it first alters the document that `made`
  // was previewed against, so `made` can no longer be applied.
  const other = await create({ createTicket: false });
  await call('dataMaintenance:apply', { teamName, requestId: other.id, confirmation: 'test' });
  // A failed status is still a proper reply, hence `ok: true`. What went wrong is told by the
  // record and the ticket.
  expect(await call('dataMaintenance:apply', { teamName, requestId: made.id, confirmation: 'test' })).toMatchObject({
    ok: true,
    request: { status: 'failed' },
  });
  expect(ticketOf(made).comments.at(-1)).toContain('## ❌ データ保守の適用に失敗しました');
  expect(ticketOf(made).state).not.toBe('完了');
});

test('a failure says whether a ticket exists already', async () => {
  // Matches the platform's own POST and not the creation of the ticket, so in the first case the
  // ticket is there before the failure.
  const match = /^POST .+data-maintenance/;
  practice.trouble({ match, reply: { status: 500, error: '壊れています' } });
  const refused = await call('dataMaintenance:create', request);
  expect(refused).toEqual({
    ok: false,
    error: expect.stringMatching(/^チケット PEL-\d+ は作成済みです。壊れています$/),
  });

  // A reply of HTTP 200 that is not JSON is reported as malformed, with its status. Without a
  // ticket the message has no mention of one.
  practice.trouble({ match, body: '<html>' });
  expect(await call('dataMaintenance:create', { ...request, createTicket: false })).toEqual({
    ok: false,
    error: 'データ保守APIの応答が不正です（HTTP 200）',
  });
  // The request arrives but its answer is lost, so the message says that the outcome cannot be
  // confirmed instead of calling it a failure.
  practice.trouble({ match, drop: 'answer' });
  expect(await call('dataMaintenance:create', { ...request, createTicket: false })).toMatchObject({
    error: expect.stringContaining('処理が終わったか確認できません'),
  });

  // Counted first because the cases above sent such requests as well. An unchanged count shows
  // that nothing reaches the maintenance API when the ticket cannot be created.
  const before = sent('POST /api/data-maintenance').length;
  practice.trouble({ match: 'pelorin/tickets', reply: { status: 403, error: '権限がありません' } });
  expect(await call('dataMaintenance:create', request)).toEqual({
    ok: false,
    error: '依頼チケットを作成できませんでした: 権限がありません',
  });
  expect(sent('POST /api/data-maintenance')).toHaveLength(before);
});

// `%#` numbers the rows, as several share a channel. The 51 characters fail as input, whereas
// `kiosk-lab` is well formed and fails because the project is not registered. `../targets` stands
// for an id that would change the path.
test.each([
  ['dataMaintenance:list', { teamName: 'x'.repeat(51) }, 'プロジェクトの指定が不正です'],
  ['dataMaintenance:list', { teamName: 'kiosk-lab' }, 'このプロジェクトはCloudflare基盤(データ保守)に未登録です'],
  ['dataMaintenance:create', { ...request, operations: [] }, '操作を1つ以上追加してください'],
  ['dataMaintenance:apply', { teamName, requestId: '../targets' }, '依頼の指定が不正です'],
  ['dataCopy:create', { ...copy, targetEnvironment: 'production' }, 'コピー元とコピー先は別の環境にしてください'],
  ['dataCopy:apply', { teamName, copyId: 'x' }, 'コピーの指定が不正です'],
] as const)('%s refuses what it cannot do (%#)', async (channel, input, error) => {
  expect(await call(channel, input)).toEqual({ ok: false, error });
});

test('records go with their tickets, unless something was written that can be taken back', async () => {
  // One record that was never applied, one that will be, and one without a ticket. The first two
  // then lose their tickets.
  const [waiting, applied, kept] = [await create(), await create(), await create({ createTicket: false })];
  await call('dataMaintenance:apply', { teamName, requestId: applied.id, confirmation: 'test' });
  for (const record of [waiting, applied]) deleteTicket(record);
  // Gives pairs of id and deletion mark. A failed reply gives an empty list, which the checks
  // below would notice.
  const listed = async () => {
    const reply = await call('dataMaintenance:list', { teamName });
    return reply.ok ? reply.requests.map(({ id, ticketDeleted }) => [id, ticketDeleted]) : [];
  };

  // As long as one ticket cannot be looked at, nothing is deleted on a guess.
  practice.trouble({ match: `GET /api/tickets/${applied.issueId}`, reply: { status: 500 } });
  expect(await listed()).toContainEqual([waiting.id, false]);
  expect(sent('DELETE /api/data-maintenance')).toHaveLength(0);

  // This time both tickets can be looked up. The applied record stays and is marked, since it can
  // still be rolled back, and the waiting one is gone.
  const rest = await listed();
  expect(rest).toContainEqual([applied.id, true]);
  expect(rest).toContainEqual([kept.id, false]);
  expect(rest.map(([id]) => id)).not.toContain(waiting.id);
  // The last part of the URL is the record's id: one deletion was sent, for the waiting record.
  expect(sent('DELETE /api/data-maintenance').map(({ url }) => url.split('/').at(-1))).toEqual([waiting.id]);
});

test('a copy in the background tells its ticket once what came of each step', async () => {
  const roots = ['tavin-ERP-master/v0', 'tavin-ERP-transaction/v0'];
  const made = await createCopy({ scope: 'tree', execution: 'async', includeAuth: true, collections: roots });
  // The copy comes back before its preview is done, so the total is still 0.
  expect(made).toMatchObject({ status: 'previewing', progress: { unit: 'document', total: 0 } });
  expect(ticketOf(made).text).toContain('- マスタ配下: `tavin-ERP-master/v0`');
  const read = () => call('dataCopy:get', { teamName, copyId: made.id });
  expect(await read()).toMatchObject({ copy: { status: 'previewing' }, warning: null });
  // A read while the preview runs leaves no comment.
  expect(ticketOf(made).comments).toHaveLength(0);

  // Two minutes on the practice clock are enough for the background step to end.
  ahead += 120_000;
  // Two reads at the same moment see the same new state, and one comment comes of it. This holds
  // because the state is marked before the comment is sent.
  expect((await Promise.all([read(), read()]))[0]).toMatchObject({ copy: { status: 'previewed' } });
  expect(ticketOf(made).comments).toHaveLength(1);

  const action = { teamName, copyId: made.id, confirmation: 'dev' };
  expect(await call('dataCopy:apply', action)).toMatchObject({ copy: { status: 'applying' }, warning: null });
  ahead += 120_000;
  // Whoever looks first writes the note, but it names who applied the copy.
  await signIn({ userName: '通りすがり' });
  expect(await read()).toMatchObject({ copy: { status: 'applied', result: { snapshotKey: expect.any(String) } } });
  // Reading the finished copy once more must not add a third comment.
  await read();
  // The second comment names who applied the copy, not the user signed in by now. The `s` flag
  // lets `.+` run across line breaks.
  expect(ticketOf(made)).toMatchObject({
    state: '完了',
    comments: [
      expect.stringContaining('🔍'),
      expect.stringMatching(/✅ 環境間コピーを適用しました.+- 実行者: 佐倉さぎり/s),
    ],
  });
});

test('a copy makes the target like the source until it is taken back', async () => {
  const made = await createCopy({ createTicket: false, sourceEnvironment: 'staging', targetEnvironment: 'test' });
  const { toCreate, toUpdate, unchanged } = made.preview.totals;
  // All three counts have to be above zero, or the comparisons below could pass without the copy
  // having changed anything.
  expect(Math.min(toCreate, toUpdate, unchanged)).toBeGreaterThan(0);
  const action = { teamName, copyId: made.id, confirmation: 'test' };
  // The apply has to write as many documents as the preview announced.
  const result = { created: toCreate, updated: toUpdate };
  expect(await call('dataCopy:apply', action)).toMatchObject({ copy: { status: 'applied', result } });
  const again = { createTicket: false, sourceEnvironment: 'staging', targetEnvironment: 'test' };
  // A fresh preview serves as the measure: nothing is left to create or update after the apply,
  // and after the rollback the totals equal those of the first preview.
  expect((await createCopy(again)).preview.totals).toMatchObject({ toCreate: 0, toUpdate: 0 });
  await call('dataCopy:rollback', action);
  expect((await createCopy(again)).preview.totals).toEqual(made.preview.totals);
});

test('collections are listed at the root and beneath a document', async () => {
  const list = async (parent?: string) => {
    const reply = await call('dataCopy:collections', { teamName, environment: 'dev', parent });
    return reply.ok ? reply.collections.map(({ path }) => path) : reply.error;
  };
  expect(await list()).toEqual(['systemSettings', 'tavin-ERP-master', 'tavin-ERP-transaction']);
  // Anchored at the end to show that a missing parent adds nothing to the query.
  expect(sent('/collections').at(-1)?.url).toMatch(/\?environment=dev$/);
  expect(await list('tavin-ERP-transaction/v0')).toEqual([
    'tavin-ERP-transaction/v0/invoices',
    'tavin-ERP-transaction/v0/orders',
  ]);
  // A document's path has an even number of parts, as in `tavin-ERP-transaction/v0`. `a` has one
  // and would name a collection.
  expect(await list('a')).toBe('親はドキュメントのパス(偶数段)を指定してください');
});

test('targets are remembered for five minutes, but only for people who are logged in', async () => {
  // One call fails and the next succeeds, which shows that a failure is not remembered.
  practice.trouble({ match: '/targets', reply: { status: 503, error: '混み合っています' } });
  expect(await call('dataMaintenance:targets')).toEqual({ ok: false, error: '混み合っています' });
  expect(await call('dataMaintenance:targets')).toMatchObject({ ok: true });
  // Counted once the targets are remembered. The plain call adds no request and the one with
  // `true` adds one, so the difference is 1.
  const before = sent('/targets').length;
  await call('dataMaintenance:targets');
  await call('dataMaintenance:targets', true);
  expect(sent('/targets').length - before).toBe(1);
  // The targets were read moments ago, yet the call fails: being logged in is required even for
  // what is remembered.
  await clearApiKey();
  expect(await call('dataMaintenance:targets')).toEqual({ ok: false, error: 'トークンが未設定です' });
});
