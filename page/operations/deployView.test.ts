import { expect, test } from 'vitest';
import {
  type ActiveDeployment,
  type DeploymentActionId,
  type DeploymentStatus,
  deploymentActionById,
  deploymentStatusSchema,
} from '#shared/operations/deployment';
import {
  blockingActions,
  isActionDisabled,
  projectCodeFor,
  routeOf,
  shownDeployments,
  splitNote,
  visibleActions,
} from './deployView';

const ALL: DeploymentActionId[] = [
  'development',
  'test',
  'staging',
  'production',
  'through-staging',
  'through-production',
];

const running = (...actions: DeploymentActionId[]): ActiveDeployment[] =>
  actions.map((action) => ({ action, deploymentId: action, buildUrl: null, buildLog: null, buildPath: null }));

const statusWith = (fields: Partial<DeploymentStatus>): DeploymentStatus =>
  deploymentStatusSchema.parse({
    project: { teamName: 'PelorinTeam', repository: null, provider: 'linear' },
    branches: { dev: 'main', test: 'release', staging: 'stage', production: 'prod' },
    availableActions: ALL,
    ticket: null,
    activeAction: fields.activeDeployments?.[0]?.action ?? null,
    ready: !fields.activeDeployments?.some(({ action }) => action !== 'development'),
    missingLabels: [],
    history: [],
    ...fields,
  });

const enabled = (status: DeploymentStatus | null, isStarting = false) =>
  ALL.filter(
    (action) =>
      !isActionDisabled(action, { status, isStarting, blocking: blockingActions(shownDeployments(status, null)) }),
  );

test.each<[string, DeploymentStatus | null, DeploymentActionId[]]>([
  ['no status', null, []],
  ['nothing running', statusWith({}), ALL],
  ['test running', statusWith({ activeDeployments: running('test') }), ['development', 'staging', 'production']],
  [
    'a batch up to production running',
    statusWith({ activeDeployments: running('test', 'staging', 'production') }),
    ['development'],
  ],
  ['dev running', statusWith({ activeDeployments: running('development') }), ALL],
  ['a project that is not ready', statusWith({ ready: false }), []],
])('with %s people can start what does not collide', (_, status, expected) => {
  expect(enabled(status)).toEqual(expected);
  expect(enabled(status, true)).toEqual([]);
});

test('a new deployment of dev hides the one that it replaces', () => {
  const status = statusWith({ activeDeployments: running('test', 'development') });
  expect(shownDeployments(status, 'newer').map(({ action }) => action)).toEqual(['test']);
  expect(shownDeployments(status, 'development')).toHaveLength(2);
});

test('before the first status nothing promises that dev can be deployed anew', () => {
  expect(visibleActions(null).map(({ id }) => id)).toEqual(ALL.slice(1));
});

test('the route names the branches, and environments whose branch is unknown', () => {
  const action = deploymentActionById('through-production');
  expect(routeOf(action, statusWith({}).branches)).toBe('main → release / release → stage / stage → prod');
  expect(routeOf(action, { dev: 'main', test: null, staging: null, production: 'prod' })).toBe(
    'main → test / test → staging / staging → prod',
  );
});

test.each([
  ['PelorinTeam', 'PELORIN'],
  ['  QTM　新VALMO', 'QTM'],
  ['モルヴァ 新VALMO', 'モルヴァ'],
  ['myteam', 'MY'],
  ['Team', ''],
])('the project "%s" is %s for short', (name, code) => {
  expect(projectCodeFor(name)).toBe(code);
});

test('the end of a build log is told apart from the failure', () => {
  expect(splitNote('型が違います\n直近のビルドログ:\n[1] build\n[2] 失敗\n')).toEqual({
    text: '型が違います',
    log: '[1] build\n[2] 失敗',
  });
  expect(splitNote('直近のビルドログ: なし')).toEqual({ text: '', log: 'なし' });
  expect(splitNote('中止\nしました')).toEqual({ text: '中止\nしました', log: null });
});
