/*
 * Drives the get and set channels of a project's automation switch against a practice server, once
 * for a project that the platform switches itself and otherwise for one whose GitHub repository
 * holds the switch. Calls go through the registered handlers, and the tests look at the answers as
 * well as at the requests the server recorded. What is known of a repository is kept by token, so
 * a fresh token before each test keeps one test's state out of the next. Troubles and held replies
 * on the server bring about refusals, rate limits and readings that overlap a change.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { WorkflowControlAction } from '#shared/operations/workflowControl';
import { call, startTestProfile } from '../../practice/testProfile';
import { clearApiKey, saveGhToken } from '../core';
import { registerWorkflowControlHandlers } from './workflowControl';

const { practice, signIn } = await startTestProfile();
registerWorkflowControlHandlers();

const stateOf = (teamName: string) => call('workflowControl:get', teamName);
const change = (teamName: string, action: WorkflowControlAction) =>
  call('workflowControl:set', { teamName, action, actor: '佐倉さぎり' });

/** Outside the registry: the repository holds the switch. */
const KIOSK = '店頭キオスク';
/**
 * The start index leaves out what signing in and earlier tests have sent, so a test counts its own
 * requests.
 */
const sentSince = (start: number) => practice.requests.slice(start).map(({ method, url }) => `${method} ${url}`);
let token = 0;

beforeEach(async () => {
  await signIn({ teamRepos: { [KIOSK]: 'tavinlab/kiosk-lab' } });
  // What is known is kept by token: each test begins with nothing.
  token += 1;
  await saveGhToken(`ghp_${token}`);
});
afterEach(() => {
  // One test moves Date; without this the later ones would run on the shifted clock.
  vi.useRealTimers();
});

test('the platform switches its projects and says how much still runs', async () => {
  expect(await stateOf('pelorin')).toMatchObject({
    status: { mode: 'running', message: '稼働中', repository: 'tavinlab/pelorin', vmCount: null, updatedBy: null },
  });
  const { status } = await change('PelorinTeam', 'pause');
  expect(status).toMatchObject({ mode: 'paused', targetMode: 'paused', phase: 'complete', updatedBy: '佐倉さぎり' });
  expect(status.runningExecutions).toBeGreaterThan(0);
  expect(await change('PelorinTeam', 'resume')).toMatchObject({ status: { mode: 'running' } });

  // From here the key is missing, yet the blank and the empty name get other errors, because the
  // input is parsed before the key is looked for.
  await clearApiKey();
  expect(await stateOf('PelorinTeam')).toMatchObject({ error: 'トークンが未設定です。設定ページで指定してください' });
  expect(await stateOf(' ')).toMatchObject({ error: 'プロジェクトの指定が不正です' });
  expect(await change('', 'pause')).toMatchObject({ error: '停止・開始の指定が不正です' });
});

test('a repository is asked once for many callers, and anew once its switch moves', async () => {
  const start = practice.requests.length;
  // Two callers at the same moment and a third right after share one reading of three requests.
  // Read separately they would send nine.
  const [first] = await Promise.all([stateOf(KIOSK), stateOf(KIOSK)]);
  await stateOf(KIOSK);
  expect(first).toMatchObject({ status: { mode: 'running', supported: true, repository: 'tavinlab/kiosk-lab' } });
  expect(sentSince(start)).toHaveLength(3);

  expect(await change(KIOSK, 'pause')).toMatchObject({
    status: { mode: 'pausing', message: '新しい処理を遮断しています', updatedBy: '佐倉さぎり' },
  });
  // The last request is the start of the workflow, so the answer "pausing" is given without
  // reading the repository again.
  expect(practice.requests.at(-1)?.body).toMatchObject({
    ref: 'main',
    inputs: { action: 'pause', actor: '佐倉さぎり' },
  });
  expect(await stateOf(KIOSK)).toMatchObject({ status: { mode: 'pausing' } });
});

test('a reading that began before a change does not hide it', async () => {
  // This reply tells the state from before the change and is let go only after the change has gone
  // out. If the late reading were kept, the next question would show running instead of resuming.
  const letGo = practice.hold('/variables/QUILLMARK_WORKFLOW_MODE', {
    body: JSON.stringify({ name: 'QUILLMARK_WORKFLOW_MODE', value: 'running' }),
  });
  const early = stateOf(KIOSK);
  // The reading must have asked for the variable before the change is made, or nothing would
  // overlap.
  await vi.waitUntil(() => sentSince(0).at(-1)?.includes('/variables/'), 10_000);
  await change(KIOSK, 'resume');
  letGo();
  await early;
  expect(await stateOf(KIOSK)).toMatchObject({ status: { mode: 'resuming' } });
});

test('a token that may not read variables learns the state from the latest run', async () => {
  await change(KIOSK, 'pause');
  // Nothing is known under the new token, so the state has to be read from the repository again.
  await saveGhToken('ghp_lesser');
  practice.trouble({ match: '/actions/variables/', times: 2, reply: { status: 403 } });
  expect(await stateOf(KIOSK)).toMatchObject({
    status: { mode: 'pausing', message: '停止処理を実行しています', updatedBy: 'sagiri' },
  });
});

test('under a rate limit the last known state is better than none', async () => {
  const limited = { match: '/actions/workflows/', reply: { status: 429 } };
  practice.trouble(limited);
  expect(await stateOf(KIOSK)).toHaveProperty('error', expect.stringContaining('GitHub API利用上限'));
  const known = await stateOf(KIOSK);
  // Only Date is faked, so the timers that real requests rely on keep running. The 61 seconds let
  // the known state age before the limit strikes again.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 61_000 });
  practice.trouble(limited);
  expect(await stateOf(KIOSK)).toEqual(known);
});

test.each([
  ['is refused', { reply: { status: 422 } }, '制御ワークフローを起動できませんでした(HTTP 422)'],
  ['gets no answer', { drop: 'request' }, 'GitHubに接続できません。ネットワークを確認してください'],
] as const)('a change that %s is recorded as failed, not as going on', async (_, trouble, error) => {
  practice.trouble({ match: '/dispatches', ...trouble });
  expect(await change(KIOSK, 'pause')).toEqual({ ok: false, error });
  // The failure is kept as the state of the project, with the mode that was aimed at.
  expect(await stateOf(KIOSK)).toMatchObject({ status: { mode: 'error', targetMode: 'paused', message: error } });
});

test('a repository without the control workflow cannot be switched', async () => {
  // The 404 is given twice, so that the change after the reading still finds no workflow.
  practice.trouble({ match: 'workflow-control.yml', times: 2, reply: { status: 404 } });
  expect(await stateOf(KIOSK)).toMatchObject({
    status: { mode: 'running', supported: false, message: '制御ワークフローが未導入です' },
  });
  expect(await change(KIOSK, 'pause')).toMatchObject({ error: 'リポジトリに workflow-control.yml がありません' });
});
