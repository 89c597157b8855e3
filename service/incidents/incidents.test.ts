/*
 * Drives the incident, error log and health channels from request to reply against a practice
 * server that records what it is sent. Tests prepare failures with practice.trouble, call a
 * channel, and then compare the reply with the recorded requests. The practice world and its
 * request list are shared by all tests, so counts are taken as differences and changes to the
 * world are undone. The workflow's retries are tested on the function directly, because there the
 * delays can be shortened.
 */
import { beforeEach, expect, test } from 'vitest';
import type { ReplyOf, RequestChannel } from '#bridge/channels';
import { dispatch } from '#bridge/service';
import type { QaProgress } from '#shared/voice/questions';
import { hurriedClock, startTestProfile } from '../../practice/testProfile';
import { clearApiKey, saveGhToken } from '../core';
import { registerMonitorHandlers } from './cloudRunErrors';
import { dispatchIncidentResponse } from './githubLane';
import { registerIncidentHandlers } from './handlers';
import { registerHealthHandlers } from './operationalHealth';

const { practice, signIn } = await startTestProfile({ now: hurriedClock() });
// Dispatch finds a channel only once its handlers are registered, so this comes before the tests.
registerIncidentHandlers();
registerHealthHandlers();
registerMonitorHandlers();

const settings = { userName: '佐倉さぎり', teamRepos: { 'kiosk-lab': 'tavinlab/kiosk-lab' } };
// Some tests sign in as somebody else or clear the key; signing in anew keeps that from reaching
// the next test.
beforeEach(async () => {
  await saveGhToken('ghp_practice');
  await signIn(settings);
});

/**
 * This list is never emptied. The investigation below can compare it whole because nothing has
 * pushed progress before it.
 */
const progress: QaProgress[] = [];
const caller = { send: (_channel: string, payload?: unknown) => void progress.push(payload as QaProgress) };
/**
 * Going through dispatch covers the checks of the input and the wording of failures as well as the
 * work itself.
 */
const call = async <Channel extends RequestChannel>(channel: Channel, input: unknown) =>
  (await dispatch(channel, input, caller)) as ReplyOf<Channel>;

/**
 * Takes in the posts of earlier tests too, so callers use the last one or subtract a count taken
 * before.
 */
const posts = (part: string) => practice.requests.filter(({ method, url }) => method === 'POST' && url.includes(part));
const incident = { teamName: 'PelorinTeam', title: '受注を確定できない', body: '本文', severity: 'P0' };

/** The newest ticket as the board shows it. */
function newestTicket() {
  // A Map keeps the order of insertion, so the last value is the ticket added last.
  const ticket = [...practice.world.tickets.values()].at(-1);
  const project = practice.world.projects.get(ticket?.projectKey ?? '');
  const nameOf = (id: string) => project?.labels.find((label) => label.id === id)?.name;
  return { ...ticket, labels: ticket?.labelIds.map(nameOf) };
}

test('an investigation asks about the code, and about data only where it is connected', async () => {
  // The list of data targets cannot be read here, and the investigation must go on without data
  // instead of failing.
  practice.trouble({ match: '/api/qa/data-targets', reply: { status: 500 } });
  const report = '見積 Q-1024 の内訳が合わない';
  const found = await call('incident:investigate', { teamName: 'PelorinTeam', report, environment: 'production' });
  expect(found).toMatchObject({ ok: true, analysis: { severity: 'P0', title: expect.any(String) } });
  // The ticket proposal is given as the analysis, so its marker must not show up in the text of
  // the answer.
  expect(found).toHaveProperty('answer', expect.not.stringContaining('incident-ticket'));
  expect(progress.map(({ stage }) => stage)).toEqual(['dispatch', 'queued', 'download']);
  // The prompt has to say that no data is connected before it comes to the report. The pattern
  // uses [\s\S]* because the text between them runs over several lines.
  expect(posts('/api/qa/').at(-1)?.body).toMatchObject({
    prompt: expect.stringMatching(/実データは未接続です[\s\S]*【報告された障害の内容】\n見積 Q-1024/),
    dataQueryKind: null,
    environment: 'production',
    responseModel: 'gpt-6-astra',
  });
});

// A report of nothing but a space counts as empty, and a project can be known to the app and still
// not be registered for questions.
test.each([
  [{ teamName: 'PelorinTeam', report: ' ' }, '障害の内容を入力してください'],
  [{ teamName: '', report: 'x' }, 'プロジェクトを選んでください'],
  [
    { teamName: 'kiosk-lab', report: 'x' },
    'このプロジェクトはCloudflare質問機能に未登録のため、障害調査を実行できません',
  ],
])('%j is not investigated', async (input, error) => {
  expect(await call('incident:investigate', input)).toEqual({ ok: false, error });
});

test('an incident is filed urgently in the name of its reporter, and mended at once', async () => {
  // Four characters 3000 times make 12,000; the description must contain them all, so a shortened
  // body would fail the test.
  const body = '調査結果'.repeat(3000);
  const created = await call('incident:createTicket', { ...incident, body });
  expect(created).toMatchObject({ ok: true, incidentStarted: true, warning: null, uncertain: false });
  // The state is looked up by its name in the practice project, since the request carries only its
  // id.
  expect(posts('/projects/pelorin/tickets').at(-1)?.body).toMatchObject({
    priority: 1,
    description: expect.stringContaining(body),
    stateId: practice.world.projects.get('pelorin')?.states.find(({ name }) => name === '課題発生')?.id,
    aiDelegated: false,
  });
  expect(newestTicket()).toMatchObject({
    labels: ['障害対応', '障害:P0'],
    assigneeId: [...practice.world.people.values()].find(({ displayName }) => displayName === settings.userName)?.id,
  });
  // An exact comparison: the severity and the reporter's name are all that the lane is sent.
  expect(posts('/incident').at(-1)?.body).toEqual({ severity: 'P0', actor: settings.userName });
});

test('a reporter who is no member is named by a label, and existing labels are used', async () => {
  await signIn({ ...settings, userName: '外部の人' });
  const made = posts('/projects/pelorin/labels').length;
  await call('incident:createTicket', { ...incident, severity: 'P1' });
  expect(newestTicket()).toMatchObject({ labels: ['障害対応', '障害:P1', '担当:外部の人'], assigneeId: null });
  // Of the three labels on this ticket one has to be created, and the other two are found in the
  // project. A count of two or more would mean that an existing label was made again.
  expect(posts('/projects/pelorin/labels').length - made).toBe(1);
});

test('no ticket is made where the lane could not start or the project has no state for it', async () => {
  const before = practice.world.tickets.size;
  const project = practice.world.projects.get('morva');
  const labels = posts('/labels').length;
  // Empties the project's own array in place and keeps the states, which are put back right after
  // the call because later tests share this world.
  const states = project?.states.splice(0) ?? [];
  expect(await call('incident:createTicket', { ...incident, teamName: 'morva' })).toMatchObject({
    error: expect.stringContaining('「課題発生」または「未対応」から起票します'),
  });
  project?.states.push(...states);
  // The missing state has to be noticed before labels are made, or a refused ticket would leave
  // new labels behind.
  expect(posts('/labels').length).toBe(labels);

  // GitHub answers with 200 for a disabled workflow too; only the state in the body shows that it
  // would not start.
  practice.trouble({
    match: 'linear-agent-incident.yml',
    reply: { status: 200 },
    body: '{"state":"disabled_manually"}',
  });
  expect(await call('incident:createTicket', { ...incident, teamName: 'kiosk-lab' })).toEqual({
    ok: false,
    error: '障害対応ワークフローが無効です。GitHub Actionsで有効化してください',
  });
  await clearApiKey();
  expect(await call('incident:createTicket', incident)).toMatchObject({ ok: false });
  // One count covers all three refusals: no state, a disabled workflow and no key.
  expect(practice.world.tickets.size).toBe(before);
});

test('a ticket that may exist is not reported as one that does not', async () => {
  const match = /^POST .+pelorin\/tickets$/;
  // The request may have taken effect in each case: the answer is lost, a gateway gives up
  // waiting, or a success says nothing of the ticket. None of them proves that there is no ticket.
  for (const trouble of [{ drop: 'answer' }, { reply: { status: 504 }, body: '<html>' }, { body: '{}' }] as const) {
    practice.trouble({ match, ...trouble });
    expect(await call('incident:createTicket', incident)).toEqual({
      ok: false,
      error: expect.stringContaining('作成できたか確認できません'),
    });
  }
  // In contrast, a 503 with an error message of its own is a clear refusal, and its text is passed
  // on unchanged.
  practice.trouble({ match, reply: { status: 503, error: '混み合っています' } });
  expect(await call('incident:createTicket', incident)).toEqual({ ok: false, error: '混み合っています' });
});

test('a refused lane leaves the ticket with a warning, and one without an answer is called uncertain', async () => {
  // The ticket exists by the time the lane refuses, so the reply stays ok and the refusal becomes
  // a warning.
  practice.trouble({ match: '/incident', reply: { status: 503, error: '混み合っています' } });
  expect(await call('incident:createTicket', incident)).toMatchObject({
    ok: true,
    incidentStarted: false,
    warning: '混み合っています',
    uncertain: false,
  });
  for (const trouble of [{ drop: 'answer' }, { reply: { status: 502 }, body: '<html>' }] as const) {
    practice.trouble({ match: '/incident', ...trouble });
    const sent = posts('/incident').length;
    expect(await call('incident:createTicket', incident)).toMatchObject({
      incidentStarted: false,
      warning: expect.stringContaining('開始できたか確認できません'),
      uncertain: true,
    });
    // After an unclear outcome the start is not sent again, since a second request could begin the
    // same work twice.
    expect(posts('/incident').length - sent).toBe(1);
  }
});

test('two who start the same ticket at once start it once', async () => {
  const { id: issueId } = newestTicket();
  const start = { issueId, identifier: 'PEL-1', title: '題名', description: '', teamName: 'pelorin', severity: 'P1' };
  const sent = posts('/incident').length;
  // Both calls are under way before either has an answer. They must share one request, and the
  // second must still be told of success.
  const replies = await Promise.all([call('incident:start', start), call('incident:start', start)]);
  expect(replies).toEqual([{ ok: true }, { ok: true }]);
  expect(posts('/incident').length - sent).toBe(1);
  // As part of a path, dots would lead to another address. The second id has no slash, so looking
  // for slashes alone would not catch it.
  for (const elsewhere of ['../x', '..']) {
    expect(await call('incident:start', { ...start, issueId: elsewhere })).toMatchObject({
      error: 'チケットIDの形式が不正です',
    });
  }
});

const lane = { token: 'ghp_practice', repository: 'tavinlab/kiosk-lab' };
const input = {
  issueId: 'x',
  identifier: 'KSK-1',
  title: '題名',
  description: '本文',
  teamName: 'kiosk-lab',
  severity: 'P1',
} as const;

// Each row gives the troubles in order, the expected error and the number of posts. Two 503s are
// followed by an untroubled third attempt, which succeeds; a third 503 finds no delay left and
// becomes the error. A 403 is final at once.
test.each([
  [[503, 503], undefined, 3],
  [[503, 503, 503], '障害対応の開始に失敗しました(HTTP 503)', 3],
  [[403], 'Actions「Read and write」権限がありません', 1],
  // The workflow may run already.
  [[502], '開始できたか確認できません', 1],
  [['silence'], '開始できたか確認できません', 1],
])('a workflow that answers %j is started at most once', async (answers, error, attempts) => {
  for (const status of answers) {
    // A dropped answer means that the request did arrive, unlike one that was never sent and could
    // be repeated.
    practice.trouble({
      match: '/dispatches',
      ...(typeof status === 'number' ? { reply: { status } } : { drop: 'answer' }),
    });
  }
  const sent = posts('/dispatches').length;
  // Two delays allow three attempts, and a millisecond each keeps the test short.
  const started = dispatchIncidentResponse(lane, input, { retryDelaysMs: [1, 1] });
  if (error) await expect(started).rejects.toThrow(error);
  else await started;
  expect(posts('/dispatches').length - sent).toBe(attempts);
});

test('a project with a repository of its own starts the workflow there', async () => {
  expect(await call('incident:prepare', { teamName: 'kiosk-lab' })).toEqual({ ok: true });
  expect(await call('incident:start', input)).toEqual({ ok: true });
  // The team name only chooses the lane and is not among the workflow's inputs.
  expect(posts('/dispatches').at(-1)?.body).toEqual({
    ref: 'dev',
    inputs: { issue_id: 'x', identifier: 'KSK-1', title: '題名', description: '本文', severity: 'P1' },
  });
});

test('errors are read once a minute for each environment and period, and anew when somebody asks', async () => {
  const reads = () => practice.requests.filter(({ url }) => url.includes('cloud-run-errors')).map(({ url }) => url);
  const asked = { teamName: 'PelorinTeam', environment: null, hours: 24 };
  const read = (changes: object = {}) => call('monitor:cloudRunErrors', { ...asked, ...changes });
  practice.trouble({ match: 'cloud-run-errors', reply: { status: 503, error: '混み合っています' } });
  expect(await read()).toEqual({ ok: false, error: '混み合っています' });
  // Counted after the failed read, so the list below also shows that a failure is not kept: the
  // next call asks the server again.
  const before = reads().length;
  const replies = await Promise.all([read(), read()]);
  expect(replies).toMatchObject([{ view: { environment: 'production', state: 'ok' } }, { ok: true }]);
  await read();
  await read({ environment: 'test', hours: 1 });
  await read({ force: true });
  const path = '/api/quillmark/projects/pelorin/cloud-run-errors?hours=';
  // Five calls make three requests. The two at once share the first and the call after them uses
  // its result; another environment and period need the second, and force brings the third
  // although a fresh view is there.
  expect(reads().slice(before)).toEqual([`${path}24`, `${path}1&environment=test`, `${path}24`]);
  // The period must be one of those allowed, and 2 hours is not.
  expect(await read({ hours: 2 })).toEqual({ ok: false, error: '監視の条件が不正です' });
  expect(await read({ teamName: 'kiosk-lab' })).toEqual({
    ok: false,
    error: 'Cloudflare基盤に未登録のプロジェクトです',
  });
});

test('the health of a project is read once in five minutes under the name that asks, and anew after a failure', async () => {
  const reads = () => practice.requests.filter(({ url }) => url.endsWith('/projects/fendral/operations-health')).length;
  practice.trouble({ match: 'operations-health', reply: { status: 503, error: '混み合っています' } });
  expect(await call('operations:health', 'FendralTeam')).toEqual({ ok: false, error: '混み合っています' });
  const before = reads();
  // Two names for one project, one with spaces around it, asked at the same moment. They share a
  // single read, yet each reply carries the name it was asked under, without the spaces.
  const both = await Promise.all([call('operations:health', ' FendralTeam '), call('operations:health', 'fendral')]);
  expect(both).toMatchObject([
    { health: { teamName: 'FendralTeam', status: 'danger', deployment: { failuresAfterSuccess: 2 } } },
    { health: { teamName: 'fendral' } },
  ]);
  expect(reads() - before).toBe(1);
  expect(await call('operations:health', ' ')).toEqual({ ok: false, error: 'プロジェクトの指定が不正です' });
  // This one has errors to watch, but no automation of its own.
  expect(await call('operations:health', 'qtm-nebrin')).toEqual({
    ok: false,
    error: 'Cloudflare基盤に未登録のプロジェクトです',
  });
});
