import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startTestPage } from '../../practice/testPage';
import { registerDeployHandlers, registerWorkflowControlHandlers } from '../../service/operations';

const { practice } = await startTestPage();
registerDeployHandlers();
registerWorkflowControlHandlers();
const { useDeployStore } = await import('./deployStore');
const { useWorkflowControlStore } = await import('./workflowControlStore');
const { useBoardStore } = await import('../board');

const store = useDeployStore.getState;
const starts = () => practice.requests.filter(({ method }) => method === 'POST').length;

let hide = () => {};
beforeEach(async () => {
  hide = store().show('PelorinTeam');
  await vi.waitUntil(() => store().status, 10_000);
});
afterEach(() => hide());

test('a start is sent once however often it is pressed, also by people who leave and come back', async () => {
  const sent = starts();
  const letGo = practice.hold('POST /api/deploy');
  const running = store().start('test');
  store().start('test');
  hide();
  hide = store().show('PelorinTeam');
  await store().start('production');
  expect(store().starting).toEqual({ PelorinTeam: 'test' });
  letGo();
  await running;
  expect(starts() - sent).toBe(1);
  expect(store()).toMatchObject({
    starting: {},
    notice: 'testへ反映を開始しました。Cloudflareで進行状況を追跡します',
    status: { activeAction: 'test' },
  });
});

test('the outcome follows people who have gone on to something else', async () => {
  const letGo = practice.hold('POST /api/deploy');
  practice.trouble({ match: 'POST /api/deploy', reply: { status: 500, error: '混み合っています' } });
  const first = store().start('staging');
  hide();
  hide = store().show('FendralTeam');
  await vi.waitUntil(() => store().status, 10_000);
  letGo();
  await first;
  expect(store()).toMatchObject({ teamName: 'FendralTeam', notice: null, actionError: null });
  expect(useBoardStore.getState().notice).toMatch(/^PelorinTeam: stagingへ反映を開始しました/);

  const failing = store().start('test');
  hide();
  await failing;
  expect(useBoardStore.getState().actionError).toBe('FendralTeam: 混み合っています');
});

test('an accepted deployment of dev has its line until it shows up', async () => {
  const letGo = practice.hold('/latest');
  const running = store().start('development');
  await vi.waitUntil(() => store().acceptedDevId, 10_000);
  expect(store().notice).toBeNull();
  letGo();
  await running;
  expect(store().acceptedDevId).toBeNull();
  expect(store().status?.activeDeployments.at(-1)?.action).toBe('development');
});

test('a failed reading keeps what was known, and another project never sees it', async () => {
  practice.trouble({ match: '/status', reply: { status: 500, error: '記録を読めません' } });
  await store().refresh();
  expect(store()).toMatchObject({ statusError: '記録を読めません', refreshing: false });
  expect(store().status).not.toBeNull();

  const letGo = practice.hold('/pelorin/status');
  const late = store().refresh();
  hide();
  hide = store().show('FendralTeam');
  await vi.waitUntil(() => store().status, 10_000);
  letGo();
  await late;
  expect(store().status?.project.teamName).toBe('FendralTeam');
});

test('a pause shows at once, and its failure stays with the way to try again', async () => {
  const control = useWorkflowControlStore.getState;
  const input = { teamName: 'PelorinTeam', action: 'pause', actor: '佐倉さぎり' } as const;
  await control().load('PelorinTeam');
  expect(control().status).toMatchObject({ mode: 'running' });
  practice.trouble({ match: 'PUT', reply: { status: 500, error: 'あ'.repeat(301) } });
  const failing = control().request(input);
  expect(control().status).toMatchObject({ mode: 'pausing', message: '停止を要求しています' });
  await failing;
  expect(control().status).toMatchObject({
    mode: 'error',
    targetMode: 'paused',
    message: 'ワークフローの操作に失敗しました',
    repository: 'tavinlab/pelorin',
  });

  const letGo = practice.hold('PUT');
  const late = control().request(input);
  await control().load('FendralTeam');
  letGo();
  await late;
  expect(control()).toMatchObject({ teamName: 'FendralTeam', status: { mode: 'running' } });
});
