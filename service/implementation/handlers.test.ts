/*
 * Runs the handlers for runs, pull requests, plans and resumes against a practice world that
 * stands in for the servers. Tests send requests through call and then check the answer, the
 * world's tickets or the list of sent requests. The world is shared by all tests of the file, and
 * beforeEach renews only the login, the chosen project and the GitHub token. Failures are staged
 * with practice.trouble just before the request that should meet them.
 */
import { beforeEach, expect, test } from 'vitest';
import { call, startTestProfile } from '../../practice/testProfile';
import { clearApiKey, clearGhToken, saveGhToken } from '../core';
import { registerPlanHandlers, registerResumeHandlers, registerRunHandlers } from './handlers';

/**
 * The profile is awaited at the top level and the handlers are registered once, since every test
 * goes through the same registrations.
 */
const { practice, signIn } = await startTestProfile();
registerRunHandlers();
registerResumeHandlers();
registerPlanHandlers();

const refused = (error: string) => ({ ok: false, error });

/**
 * Looks the ticket up on each call, so a test sees what a handler has just changed. An unknown
 * number throws at once instead of failing later on undefined.
 */
const ticketNumbered = (number: number) => {
  const found = [...practice.world.tickets.values()].find(
    (ticket) => ticket.projectKey === 'pelorin' && ticket.number === number,
  );
  if (!found) throw new Error(`There is no ticket ${number}`);
  return found;
};
/**
 * Resolves the ticket's current state to its name, which lets a test tell whether a decision or a
 * resume has moved the ticket.
 */
const stateOf = (number: number) => {
  const { stateId } = ticketNumbered(number);
  return practice.world.projects.get('pelorin')?.states.find(({ id }) => id === stateId)?.name;
};
const linkOf = (number: number, part: string) =>
  ticketNumbered(number).attachments.find(({ url }) => url?.includes(part))?.url ?? '';

/**
 * The kiosk project gets its repository in every case, so that a test can switch to it by name
 * alone.
 */
const chooseProject = (teamName: string) => signIn({ teamName, teamRepos: { 店頭キオスク: 'tavinlab/kiosk-lab' } });
// Tests may clear either credential; both are back before the next one starts.
beforeEach(async () => {
  await chooseProject('PelorinTeam');
  await saveGhToken('ghp_practice');
});

test('an execution log is read without any login, a run on GitHub with its token', async () => {
  await clearApiKey();
  await clearGhToken();
  const executionLog = linkOf(512, 'execution-log');
  const { run } = await call('actions:runStatus', executionLog);
  expect(run).toMatchObject({ status: 'in_progress', conclusion: null, jobName: '実装' });
  expect(run).not.toHaveProperty('log');
  expect((await call('actions:runLog', executionLog)).log).toContain('実装を始めます');
  // The request must carry no authorization header at all, not just an empty token.
  expect(practice.requests.at(-1)?.headers.authorization).toBeUndefined();

  const githubRun = linkOf(487, 'actions/runs');
  // The address of a GitHub run is valid, so it is the missing token that refuses it.
  expect(await call('actions:runStatus', githubRun)).toEqual(refused('GitHubトークンが未設定です'));
  await saveGhToken('ghp_practice');
  expect((await call('actions:runStatus', githubRun)).run).toMatchObject({
    conclusion: 'failure',
    htmlUrl: githubRun,
    jobName: 'test',
  });
  const { log, jobName } = await call('actions:runLog', githubRun);
  expect([jobName, log.split('\n').at(0)]).toEqual(['test', '##[group]Run npm test']);
  // The run itself can still be read when the list of its jobs fails; only the job name and the
  // steps are lost.
  practice.trouble({ match: '/jobs?', reply: { status: 500 } });
  expect((await call('actions:runStatus', githubRun)).run).toMatchObject({ jobName: null, steps: [] });
});

// The first address is no URL and fails in parseRunUrl. The other two are URLs and get as far as
// the run functions, for which the token from beforeEach is needed; without it they would be
// refused for the missing token. URL parsing drops the leading dots of the last one, which leaves
// a single segment before actions.
test.each([
  ['なし', '実行URLが不正です'],
  ['https://github.com/tavinlab/pelorin/pull/1', 'GitHub Actionsの実行URLではありません'],
  ['https://github.com/../user/actions/runs/1', 'GitHub Actionsの実行URLではありません'],
])('"%s" is refused as a run', async (address, text) => {
  // Comparing the count afterwards proves that a refused address causes no request.
  const sent = practice.requests.length;
  expect(await call('actions:runStatus', address)).toEqual(refused(text));
  expect(await call('actions:runLog', address)).toEqual(refused(text));
  expect(practice.requests.length).toBe(sent);
});

test('a pull request is read by its address, or by its number in the chosen project', async () => {
  const prUrl = linkOf(515, '/pull/');
  const { diff } = await call('actions:prDiff', { prUrl, prNumber: null });
  expect(diff).toMatchObject({ htmlUrl: prUrl, state: 'open', merged: false, truncated: false });
  // The third file has no patch, and the fourth carries its former name; the others have a patch
  // and no former name.
  expect(diff.files.map(({ patch, previousFilename }) => [patch === null, previousFilename])).toEqual([
    [false, null],
    [false, null],
    [true, null],
    [false, 'docs/invoice.md'],
  ]);
  // The number is completed with the repository of the chosen project and must lead to the very
  // same result as the address.
  expect((await call('actions:prDiff', { prUrl: null, prNumber: diff.number })).diff).toEqual(diff);
  expect(await call('actions:prDiff', { prUrl: null, prNumber: null })).toEqual(refused('PRの指定が不正です'));
  // This number is well formed, so the refusal comes from looking for the pull request and not
  // from the input check.
  expect(await call('actions:prDiff', { prUrl: null, prNumber: 1 })).toEqual(
    refused('PRが見つかりません。トークンのアクセス権を確認してください'),
  );
});

test('at most 300 files of a pull request are read, and one that says so is cut', async () => {
  const file = { filename: 'a', status: 'modified', additions: 1, deletions: 0 };
  // Three full pages of 100 make 300 files, while the pull request itself reports 301, hence
  // truncated.
  const fullPage = JSON.stringify(Array(100).fill(file));
  practice.trouble({ match: '/files?', times: 3, body: fullPage });
  const total = { number: 1, title: '', html_url: '', state: 'open', merged: false, additions: 301, deletions: 0 };
  // The pattern ends after the number, so it meets the pull request and not its pages of files.
  practice.trouble({ match: /pulls\/\d+$/, body: JSON.stringify({ ...total, changed_files: 301 }) });
  const { diff } = await call('actions:prDiff', { prUrl: linkOf(515, '/pull/'), prNumber: null });
  expect([diff.files.length, diff.changedFiles, diff.truncated]).toEqual([300, 301, true]);
});

const pelorin = (number: number) => ({ issueId: ticketNumbered(number).id, teamName: 'pelorin' });

test('a plan is decided in the name of the person, with a note only where there is one', async () => {
  expect((await call('plan:shared', pelorin(492))).plan).toMatchObject({ identifier: 'PEL-492', status: 'pending' });
  expect((await call('plan:shared', pelorin(515))).plan).toBeNull();
  // A note of nothing but spaces passes the input check but must not be sent; the exact comparison
  // of the body below shows that it is left out.
  const { plan } = await call('plan:decide', { ...pelorin(492), decision: 'approve', note: '  ' });
  expect(plan).toMatchObject({ status: 'approved', decidedBy: '佐倉さぎり' });
  expect(practice.requests.at(-1)?.body).toEqual({ decision: 'approve', decidedBy: '佐倉さぎり' });
  // Approving records the decision and leaves the ticket in the state it had.
  expect(stateOf(492)).toBe('未対応');
});

test('only projects on the platform have plans and shared advice', async () => {
  const kiosk = { issueId: 'a', teamName: '店頭キオスク' };
  // None of the three calls below may reach the network: the project is checked before anything is
  // sent.
  const sent = practice.requests.length;
  // Asking for a plan is answered with null, whereas advice and a decision are refused.
  expect(await call('plan:shared', kiosk)).toEqual({ ok: true, plan: null });
  expect(await call('rescue:shared', kiosk)).toEqual(refused('Cloudflare未登録のプロジェクトです'));
  expect(await call('plan:decide', { ...kiosk, decision: 'reject' })).toEqual(
    refused('このプロジェクトは実装計画の承認に対応していません'),
  );
  expect(practice.requests.length).toBe(sent);
});

// A readable error text from the platform wins over the status. Without one, a failed status is
// reported even if the body looks like a success, as with 503, and a 200 of the wrong shape is
// called invalid.
test.each([
  [500, '{"ok":false,"error":"計画を読めません"}', '計画を読めません'],
  [404, '<html>', 'Cloudflare推奨対応APIエラー（HTTP 404）'],
  [200, '{"ok":true}', 'Cloudflare推奨対応APIの応答が不正です（HTTP 200）'],
  [503, '{"ok":true,"shared":null}', 'Cloudflare推奨対応APIエラー（HTTP 503）'],
])('status %i with %s from the platform reads "%s"', async (status, body, text) => {
  practice.trouble({ match: '/rescue', reply: { status }, body });
  expect(await call('rescue:shared', pelorin(515))).toEqual(refused(text));
});

/**
 * Builds a submission that the server can accept: the versions and ids are those that it has just
 * handed out. Each call makes a new requestId, so a test that repeats a request must keep the
 * object.
 */
async function resumeOf(number: number) {
  const ticket = pelorin(number);
  const [{ data }, { shared }] = await Promise.all([
    call('rescue:preflight', ticket.issueId),
    call('rescue:shared', ticket),
  ]);
  return {
    issueId: ticket.issueId,
    requestId: crypto.randomUUID(),
    version: data.version,
    changeSeq: data.changeSeq,
    sourceRevision: data.sourceRevision,
    generationId: shared?.readiness?.generationId,
    executionId: data.execution?.execution_id,
    executionUpdatedAt: data.execution?.updated_at,
    policy: '候補を並べて人が選ぶ',
    answers: {},
    fableEnabled: false,
    acknowledgeSideEffects: true,
  };
}

test('a resume is refused for certain only when the server says no, and one request id counts once', async () => {
  const resume = await resumeOf(515);
  const submit = (changes = {}) => call('rescue:submit', { ...resume, ...changes });
  // The answer also has an uncertain field here, but it is undefined, and toEqual ignores
  // undefined properties. It stays so because nothing was sent.
  expect(await submit({ acknowledgeSideEffects: false })).toEqual(refused('再開入力が不正です'));
  await clearApiKey();
  expect(await submit()).toEqual(refused('トークンが未設定です'));
  await signIn();

  // A version that does not match is a clear no from the server, so uncertain is false.
  expect(await submit({ version: 99 })).toMatchObject({ ok: false, uncertain: false });
  practice.trouble({ match: 'rescue-resume', reply: { status: 502 } });
  expect(await submit()).toMatchObject({ ok: false, uncertain: true });
  // The body lacks the fields of an accepted resume, so the answer cannot be read although the
  // status is fine.
  practice.trouble({ match: 'rescue-resume', body: '{"ok":true,"data":{},"error":null}' });
  expect(await submit()).toMatchObject({ ok: false, uncertain: true });
  // The server has taken the request behind the answer that nobody could read.
  expect(stateOf(515)).toBe('未対応');
  // The same requestId goes out again and is accepted, yet the ticket gets the policy comment only
  // once.
  expect(await submit()).toMatchObject({ ok: true, data: { requestId: resume.requestId } });
  const policies = ticketNumbered(515).comments.filter(({ body }) => body.includes(resume.policy));
  expect(policies).toHaveLength(1);
  // The id of the ticket belongs in the path and is taken out of the body.
  expect(practice.requests.at(-1)?.body).not.toHaveProperty('issueId');
});

test('an agent on GitHub is sent back by a workflow, one on the platform needs none', async () => {
  expect(await call('rescue:resume', 'PEL-1x')).toEqual(refused('チケット識別子が不正です'));
  const sent = practice.requests.length;
  // The chosen project runs on the platform, so the answer is a success without a workflow being
  // started.
  expect(await call('rescue:resume', 'PEL-1')).toEqual({ ok: true });
  expect(practice.requests.length).toBe(sent);
  await chooseProject('店頭キオスク');
  expect(await call('rescue:resume', 'ksk-1')).toEqual({ ok: true });
  // The workflow is started in the repository that chooseProject set for the kiosk, and the
  // identifier keeps its lower case.
  expect(practice.requests.at(-1)).toMatchObject({
    url: '/repos/tavinlab/kiosk-lab/actions/workflows/resume.yml/dispatches',
    body: { ref: 'main', inputs: { identifier: 'ksk-1', request_id: expect.any(String) } },
  });
});
