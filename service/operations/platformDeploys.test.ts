/*
 * Checks the pure parts of the platform status without any request: which records count as running
 * and in what order, how finished records join the history, and which page a build links to. Times
 * are derived from one fixed moment, so the limits can be tested to the minute.
 */
import { expect, test } from 'vitest';
import type { DeploymentHistory, DeploymentStatus } from '#shared/operations/deployment';
import { assembleStatus, buildPageOf, type PlatformDeployment, runningDeployments } from './platformDeploys';

const NOW = Date.parse('2026-05-01T12:00:00.000Z');
/**
 * A negative number gives a time in the future: -1 is one minute after NOW.
 */
const minutesAgo = (minutes: number) => new Date(NOW - minutes * 60_000).toISOString();

/**
 * The id is made from the environment passed in, so a record without one should set its own
 * deploymentId, as the history test does.
 */
const record = (fields: Partial<PlatformDeployment>): PlatformDeployment => ({
  projectKey: 'pelorin',
  deploymentId: `${fields.environment}-1`,
  environment: 'test',
  status: 'running',
  error: null,
  startedAt: minutesAgo(5),
  finishedAt: null,
  buildId: null,
  ...fields,
});

test('what runs for more than an hour, or from tomorrow on, is forgotten; dev comes last', () => {
  const running = runningDeployments(
    [
      record({ environment: 'dev', startedAt: minutesAgo(60) }),
      record({ environment: 'test', startedAt: minutesAgo(2) }),
      record({ environment: 'staging', startedAt: minutesAgo(3) }),
      record({ environment: 'production', startedAt: minutesAgo(61) }),
      record({ environment: 'production', startedAt: minutesAgo(-1) }),
      record({ environment: 'production', startedAt: '昨日' }),
      record({ environment: 'production', status: 'failed' }),
    ],
    NOW,
  );
  // Exactly 60 minutes still counts, 61 does not, and an unreadable date fails both comparisons.
  // Staging started 3 minutes ago and so precedes test with 2; dev comes last although it started
  // first.
  expect(running.map(({ environment }) => environment)).toEqual(['staging', 'test', 'dev']);
});

test('the platform’s own words replace those made from a record, and the ten newest stay', () => {
  const told = (id: string, minutes: number): DeploymentHistory => ({
    id,
    kind: 'success',
    title: 'サーバーの記録',
    steps: [],
    note: null,
    createdAt: minutesAgo(minutes),
    url: null,
  });
  const base: DeploymentStatus = {
    project: { teamName: 'PelorinTeam', repository: null, provider: 'linear' },
    branches: { dev: 'dev', test: 'test', staging: null, production: null },
    availableActions: ['development'],
    ticket: null,
    activeAction: null,
    activeDeployments: [],
    ready: false,
    missingLabels: [],
    history: [
      told('cloudflare-known', 30),
      ...Array.from({ length: 9 }, (_, index) => told(`old-${index}`, 100 + index)),
    ],
  };
  // Ten minutes ago is newer than anything in the base history, so the added entry must come
  // first.
  const finished = { status: 'failed', error: '型が合いません', finishedAt: minutesAgo(10) } as const;
  const { history, ready } = assembleStatus(
    base,
    [record({ ...finished, deploymentId: 'known' }), record({ ...finished, deploymentId: 'new', environment: 'dev' })],
    [],
  );
  // The base says false; one available action and no active deployment make it true.
  expect(ready).toBe(true);
  // The base holds ten entries and the record "new" adds an eleventh, so the oldest drops out. The
  // record "known" adds none, because its id is already told.
  expect(history).toHaveLength(10);
  expect(history.slice(0, 2)).toMatchObject([
    { id: 'cloudflare-new', kind: 'deploy-failed', note: '型が合いません', steps: ['devを再デプロイ'] },
    { id: 'cloudflare-known', title: 'サーバーの記録' },
  ]);
});

// The cases cover no build at all, an id whose slash must be escaped, and a run address that wins
// over an existing buildId.
test.each([
  [{ buildId: null }, null],
  [{ buildId: 'a/b' }, expect.stringMatching(/view\/pelorin-app-test\/production\/builds\/a%2Fb$/)],
  [
    { buildId: 'b', buildPath: 'github-actions', buildRunUrl: 'https://github.com/o/r/actions/runs/1' } as const,
    'https://github.com/o/r/actions/runs/1',
  ],
])('the page of the build %j', (fields, page) => {
  expect(buildPageOf(record(fields))).toEqual(page);
});
