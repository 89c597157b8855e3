import { expect, test, vi } from 'vitest';
import type { DeploymentHistory, DeploymentHistoryKind, StartedDeployment } from '#shared/operations/deployment';

vi.stubGlobal('desktopBridge', { request: () => new Promise(() => {}), listen: () => () => {} });
const { createDeploymentSpeechTracker } = await import('./deploymentReports');

const HOUR_MS = 3_600_000;
const BATCH: StartedDeployment[] = [
  { id: 't', environment: 'test' },
  { id: 's', environment: 'staging' },
  { id: 'p', environment: 'production' },
];
const ended = (id: string, kind: DeploymentHistoryKind = 'success'): DeploymentHistory => ({
  id: `cloudflare-${id}`,
  kind,
  title: '',
  steps: [],
  note: null,
  createdAt: '',
  url: null,
});

test('a batch is reported once, by the environment that it ends in', () => {
  const tracker = createDeploymentSpeechTracker();
  tracker.track('PelorinTeam', BATCH);
  tracker.track('PelorinTeam', [BATCH[0] as StartedDeployment]);
  expect(tracker.observe('PelorinTeam', [ended('s', 'skipped'), ended('t')])).toEqual([]);
  expect(tracker.observe('FendralTeam', [ended('p')])).toEqual([]);
  // The earlier results have left the history meanwhile.
  expect(tracker.observe('PelorinTeam', [ended('p')])).toEqual(['PelorinTeamの本番環境へのデプロイが完了しました。']);
  expect(tracker.teams()).toEqual([]);
});

test('a failure is reported at once, and nothing after it', () => {
  const tracker = createDeploymentSpeechTracker();
  tracker.track('PelorinTeam', BATCH);
  expect(tracker.observe('PelorinTeam', [ended('s', 'timeout')])).toEqual([
    'PelorinTeamのステージング環境へのデプロイが完了しませんでした。デプロイ画面で結果を確認してください。',
  ]);
  expect(tracker.observe('PelorinTeam', [ended('p')])).toEqual([]);
});

test('the newest start is told first, and one that never ends is given up after a day', () => {
  const tracker = createDeploymentSpeechTracker();
  tracker.track('PelorinTeam', [{ id: 'old', environment: 'dev' }], 0);
  tracker.track('PelorinTeam', [{ id: 'new', environment: 'test' }], HOUR_MS);
  tracker.track('FendralTeam', [{ id: 'other', environment: 'dev' }], HOUR_MS);
  expect(tracker.teams(24 * HOUR_MS)).toEqual(['PelorinTeam', 'FendralTeam']);
  expect(tracker.observe('PelorinTeam', [ended('old'), ended('new')])).toEqual([
    'PelorinTeamのテスト環境へのデプロイが完了しました。',
    'PelorinTeamの開発環境へのデプロイが完了しました。',
  ]);
  expect(tracker.teams(25 * HOUR_MS + 1)).toEqual([]);
});
