/*
 * Tests the deployments by GitHub branches in two ways. The choice of branches, the offered
 * actions and the history are checked as plain functions. The start and the status go through the
 * handlers, against a practice GitHub whose runs proceed as the tests move the clock. Settings and
 * token are saved before every test, since one of them takes both away.
 */
import { beforeEach, expect, test } from 'vitest';
import type { DeploymentActionId, EnvironmentBranches } from '#shared/operations/deployment';
import { call, startTestProfile } from '../../practice/testProfile';
import { clearGhToken, saveGhToken, saveSettings } from '../core';
import { registerDeployHandlers } from './deploys';
import { availableActions, historyOfRuns, resolveDeploymentBranches, type WorkflowRun } from './githubDeploys';

let now = Date.now();
const { practice } = await startTestProfile({ now: () => new Date(now) });
registerDeployHandlers();

const start = (action: DeploymentActionId) => call('deploy:start', { teamName: '店頭キオスク', action });
const status = async () => (await call('deploy:status', '店頭キオスク')).status;
const changes = () => practice.requests.filter(({ method }) => method === 'POST');

/**
 * The saved name begins with a blank that the calls leave out, so every call here also depends on
 * names being compared without it. The given fields come last and replace the defaults: an empty
 * teamRepos removes the repository.
 */
const save = (fields: object) =>
  saveSettings({
    version: 1,
    userName: '佐倉さぎり',
    themeId: 'light',
    onboardingCompleted: true,
    teamRepos: { ' 店頭キオスク': 'tavinlab/kiosk-lab' },
    ...fields,
  });
beforeEach(async () => {
  await save({});
  await saveGhToken('ghp_practice');
});

/**
 * Takes the branches in the order in which changes move through them.
 */
const branches = (dev: string | null, test: string | null, staging: string | null, production: string | null) => ({
  dev,
  test,
  staging,
  production,
});

// In the second row both products have three environments, and the tie goes to "app" by the
// alphabet. Its staging stays null although "web-staging" exists, because products are not mixed.
// In the third row the default branch "web-dev" decides for "web". In the last one "main" has to
// serve as dev.
test.each<[string, string[], string, EnvironmentBranches]>([
  [
    'names alone',
    ['main', 'dev', 'test', 'staging', 'production'],
    'main',
    branches('dev', 'test', 'staging', 'production'),
  ],
  [
    'the first of two products',
    ['app-dev', 'app-test', 'app-production', 'web-dev', 'web-test', 'web-staging'],
    'main',
    branches('app-dev', 'app-test', null, 'app-production'),
  ],
  [
    'the product of the default branch',
    ['app-dev', 'app-test', 'app-production', 'web-dev', 'web-test', 'web-staging'],
    'web-dev',
    branches('web-dev', 'web-test', 'web-staging', null),
  ],
  ['the default branch only', ['main', 'fix'], 'main', branches('main', null, null, null)],
])('environments are found by %s', (_, names, defaultBranch, expected) => {
  expect(resolveDeploymentBranches(names, defaultBranch)).toEqual(expected);
});

test('a branch set by hand counts, and one that does not exist switches its environment off', () => {
  const names = ['dev', 'test', 'staging', 'production', 'release'];
  // Staging takes "release" although a branch "staging" exists. Production is set to "live", which
  // does not exist, and does not fall back to "production".
  const found = resolveDeploymentBranches(names, 'dev', { ...branches(null, null, 'release', 'live') });
  expect(found).toEqual(branches('dev', 'test', 'release', null));
  // Without a production branch, both actions that end there are gone.
  expect(availableActions(found)).toEqual(['development', 'test', 'staging', 'through-staging']);
});

test('the history tells what was deployed where', () => {
  // The id is also the day of creation, so a higher id is a newer run.
  const run = (id: number, fields: Partial<WorkflowRun>): WorkflowRun => ({
    id,
    name: 'Cloud Run Deploy',
    status: 'completed',
    conclusion: 'success',
    head_branch: 'test',
    html_url: 'https://github.com/o/r/actions/runs/1',
    created_at: `2026-01-0${id}T00:00:00Z`,
    ...fields,
  });
  // Run 4 is on a branch of no environment and run 5 has not ended, so both are left out. Run 3
  // has no name and is recognised by its path.
  const runs = [
    run(1, { conclusion: 'timed_out', head_branch: 'dev' }),
    run(2, { conclusion: 'cancelled', name: 'Deploy Firebase rules' }),
    run(3, { name: null, path: '.github/workflows/deploy-docs.yml', head_branch: 'live' }),
    run(4, { head_branch: 'feature' }),
    run(5, { status: 'in_progress' }),
  ];
  const history = historyOfRuns(runs, branches('dev', 'test', 'stage', 'live'));
  // Newest first. A run that timed out counts as failed and a cancelled one as skipped. Dev has no
  // environment before it, so its step names one branch only.
  expect(history.map(({ id, category, kind, title, steps }) => [id, category, kind, title, ...steps])).toEqual([
    ['github-3', 'workflow', 'success', '配備ワークフローが完了しました', 'stage → live'],
    ['github-2', 'firebase', 'skipped', 'Firebase設定の配備がスキップされました', 'testのFirebase設定'],
    ['github-1', 'app', 'deploy-failed', '環境反映が失敗しました', 'devをデプロイ'],
  ]);
});

test('changes are merged from branch to branch, one start at a time', async () => {
  // The repository has no branches for staging and production, so only two actions are offered,
  // and "main" stands for dev.
  expect(await status()).toMatchObject({
    project: { repository: 'tavinlab/kiosk-lab', provider: 'github' },
    availableActions: ['development', 'test'],
    ready: true,
  });
  expect(await start('test')).toMatchObject({ ok: true, repository: 'tavinlab/kiosk-lab', startedDeployments: [] });
  // The merge brings the dev branch, as head, into the test branch, as base.
  expect(changes().at(-1)?.body).toEqual({
    base: 'kiosk-test',
    head: 'main',
    commit_message: '店頭キオスク: main → kiosk-test (tavin-dev-ops)',
  });
  expect(await status()).toMatchObject({ activeAction: 'test', ready: false });
  // Both refusals below must happen before any change is sent. Production is refused as
  // unavailable even while another run is active, because that check comes first.
  const sent = changes().length;
  expect(await start('development')).toMatchObject({ error: '別のデプロイを実行中です。完了後に再実行してください' });
  expect(await start('production')).toMatchObject({
    error: 'このプロジェクトでは選択したデプロイ操作を利用できません',
  });
  expect(changes().length).toBe(sent);

  now += 60_000;
  expect((await status()).history).toMatchObject([{ kind: 'success', steps: ['main → kiosk-test'] }]);
  // A conflict is reported with the two branches it concerns, not just with its status.
  practice.trouble({ match: '/merges', reply: { status: 409 } });
  expect(await start('test')).toMatchObject({ error: 'main → kiosk-test でマージ競合が発生しました' });
  practice.trouble({ match: '/dispatches', drop: 'answer' });
  expect(await start('development')).toHaveProperty('error', expect.stringContaining('開始できたか確認できません'));
});

test('what is missing is named before anything is asked', async () => {
  await clearGhToken();
  expect(await call('deploy:status', '店頭キオスク')).toMatchObject({
    error: 'GitHubトークンが未設定です。設定ページで指定してください',
  });
  // Token and repository are both missing now, and the repository is named first.
  await save({ teamRepos: {} });
  expect(await start('test')).toEqual({
    ok: false,
    error: 'このプロジェクトの参照リポジトリが未設定です。設定ページで指定してください',
    startedDeployments: [],
  });
});
