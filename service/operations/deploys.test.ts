/*
 * Runs the deploy handlers against a practice platform whose clock the tests move by hand. A start
 * is followed by adding time: the deployment waits, builds and is done only as the clock goes on.
 * Troubles replace single answers of the platform, and the recorded requests show what was really
 * sent. Nearly every test works with a start of its own and compares counts before and after it,
 * since the profile is shared.
 */
import { beforeEach, expect, test } from 'vitest';
import type { DeploymentActionId } from '#shared/operations/deployment';
import { call, startTestProfile } from '../../practice/testProfile';
import { clearApiKey } from '../core';
import { registerDeployHandlers } from './deploys';

/**
 * The profile reads this variable at each call, so adding to it moves the platform's time at once.
 */
let now = Date.now();
const { practice, signIn } = await startTestProfile({ now: () => new Date(now) });
registerDeployHandlers();

const start = (teamName: string, action: DeploymentActionId) => call('deploy:start', { teamName, action });
const statusOf = async (teamName: string) => (await call('deploy:status', teamName)).status;
/**
 * A start is the request sent with POST, so the reads of a status do not disturb the counts.
 */
const starts = () => practice.requests.filter(({ method }) => method === 'POST');

beforeEach(() => signIn());

test('a deployment is confirmed to the platform, followed with its log and found in the history', async () => {
  // The blanks around the name must not keep the project from being found.
  const started = await start(' FendralTeam ', 'production');
  expect(started).toMatchObject({ ok: true, notice: null, startedDeployments: [{ environment: 'production' }] });
  // The whole body is compared: a start for production names staging as its source and carries the
  // confirmation.
  expect(starts().at(-1)?.body).toEqual({
    actor: '佐倉さぎり (tavin-dev-ops)',
    commitMessage: 'tavin-dev-opsからproductionへ反映',
    sourceEnvironment: 'staging',
    confirmProduction: true,
  });
  const waiting = await statusOf('FendralTeam');
  expect(waiting).toMatchObject({ ready: false, activeAction: 'production', project: { teamName: 'FendralTeam' } });
  // No time has passed yet, so there is a deployment but no build, and everything about the build
  // is null.
  expect(waiting.activeDeployments).toMatchObject([{ buildId: null, buildUrl: null, buildLog: null }]);

  now += 20_000;
  const [building] = (await statusOf('FendralTeam')).activeDeployments ?? [];
  expect(building?.buildUrl).toMatch(/\/services\/view\/fendral-app-production\/production\/builds\/[\w-]+$/);
  expect(building?.buildLog?.join()).toContain('npm ci');
  // A log that cannot be read costs only the log; the status still arrives.
  practice.trouble({ match: '/latest/log', reply: { status: 500 } });
  expect((await statusOf('FendralTeam')).activeDeployments).toMatchObject([{ buildLog: null }]);

  now += 60_000;
  const done = await statusOf('FendralTeam');
  expect(done).toMatchObject({ ready: true, activeAction: null, activeDeployments: [] });
  // The history uses the id that the start returned, behind a prefix, which ties the two together.
  const id = started.startedDeployments?.[0]?.id;
  expect(done.history[0]).toMatchObject({ id: `cloudflare-${id}`, kind: 'success', steps: ['staging → production'] });
});

test('what the platform already has is told, and not taken for started', async () => {
  expect(await start('qtm', 'test')).toMatchObject({ ok: true, startedDeployments: [{ environment: 'test' }] });
  // The first start is still running. The second succeeds with a notice but lists nothing, because
  // it started nothing.
  expect(await start('qtm', 'test')).toMatchObject({
    notice: 'testへ同じ内容の反映がすでに実行中です',
    startedDeployments: [],
  });
  // After a minute the first one is done, and the same start is now told that there is nothing new
  // to deploy.
  now += 60_000;
  expect(await start('qtm', 'test')).toMatchObject({
    notice: 'testは最新のdevをすでに反映済みです(新しい変更はありません)',
    startedDeployments: [],
  });
});

test('a batch ends with the environment that fails, and names what runs already', async () => {
  practice.trouble({ match: 'POST /api/deploy/pelorin/staging', reply: { status: 503, error: '混み合っています' } });
  const sent = starts().length;
  expect(await start('PelorinTeam', 'through-production')).toMatchObject({
    ok: false,
    error: '混み合っています',
    startedDeployments: [{ environment: 'test' }],
  });
  // Two requests: test, which started, and staging, which failed. Production was not asked for any
  // more.
  expect(starts().length - sent).toBe(2);
});

test('a start without an answer is sent once and called uncertain', async () => {
  // The request goes out but its answer is lost. A single POST shows that it is not repeated,
  // since the deployment may have started.
  practice.trouble({ match: 'POST /api/deploy/pelorin/dev', drop: 'answer' });
  const sent = starts().length;
  const reply = await start('PelorinTeam', 'development');
  expect(reply).toMatchObject({ ok: false, startedDeployments: [] });
  expect(reply).toHaveProperty('error', expect.stringContaining('開始できたか確認できません'));
  expect(starts().length - sent).toBe(1);
});

test('a sibling that did not start makes the whole start a failure, and its project stays followed', async () => {
  // Builds a successful answer of the platform for the deployment "d1", to which each case adds
  // its outcome and its siblings.
  const body = (data: object) => JSON.stringify({ ok: true, error: null, data: { deploymentId: 'd1', ...data } });
  const siblings = [
    { status: 'failed', projectKey: 'qtm-nebrin', error: '設定がありません' },
    { status: 'started', projectKey: 'qtm-kita', deploymentId: 'd2' },
  ];
  practice.trouble({ match: 'POST /api/deploy', body: body({ parentOutcome: 'started', siblings }) });
  // One failed sibling makes the result a failure although the parent and the other sibling have
  // started. The list names only the parent's deployment.
  expect(await start('qtm', 'staging')).toEqual({
    ok: false,
    error:
      '一部の反映を開始できませんでした: qtm-nebrin (staging)。開始済みの反映は継続します。同じ操作で失敗した対象だけを再試行できます',
    startedDeployments: [{ id: 'd1', environment: 'staging' }],
  });
  const others = [
    { status: 'up-to-date', projectKey: 'qtm-nebrin', deploymentId: 'd2' },
    { status: 'started', projectKey: 'qtm-kita', deploymentId: 'd3' },
    { status: 'skipped', projectKey: 'qtm-lab', reason: 'not_configured' },
  ];
  practice.trouble({ match: 'POST /api/deploy', body: body({ outcome: 'retried', siblings: others }) });
  // The notice has one sentence for the project itself and one for each sibling. A sibling that
  // was skipped is mentioned, but it is no failure.
  expect((await start('qtm', 'staging')).notice?.split('。')).toEqual([
    'stagingの前回失敗した反映を同じ内容でやり直します',
    'qtm-nebrin: stagingは最新のtestをすでに反映済みです(新しい変更はありません)',
    'qtm-kita: stagingへ反映を開始しました',
    'qtm-lab (staging)は配信設定が未登録のため対象外です',
  ]);
});

test('a status that the platform cannot give is a failure with its text', async () => {
  // One environment whose latest deployment cannot be read fails the whole status, unlike the
  // missing log above.
  practice.trouble({ match: 'pelorin/test/latest', reply: { status: 500, error: '記録を読めません' } });
  expect(await call('deploy:status', 'PelorinTeam')).toEqual({ ok: false, error: '記録を読めません' });
  // The reply has status 200 but no JSON, so the text has to name the status itself.
  practice.trouble({ match: 'pelorin/status', body: '<html>' });
  expect(await call('deploy:status', 'PelorinTeam')).toEqual({
    ok: false,
    error: 'デプロイ画面の情報を読み取れませんでした(HTTP 200)',
  });
  expect(await call('deploy:status', ' ')).toEqual({ ok: false, error: 'プロジェクトの指定が不正です' });
  // A refused start carries the list too, empty, so that callers can read it in any case.
  expect(await start('PelorinTeam', 'everything' as DeploymentActionId)).toEqual({
    ok: false,
    error: 'デプロイ操作の指定が不正です',
    startedDeployments: [],
  });
  await clearApiKey();
  expect(await start('PelorinTeam', 'test')).toMatchObject({ error: 'トークンが未設定です' });
});
