import type { IntegrationProgress } from '#shared/tests/records';

type Stage = IntegrationProgress['stage'];

/** In the order in which a run goes through them. */
export const INTEGRATION_STAGES: readonly Stage[] = ['dispatch', 'queued', 'running', 'download'];

export const INTEGRATION_STAGE_LABELS: Readonly<Record<Stage, string>> = {
  dispatch: 'テストを起動',
  queued: '実行環境の起動を待機',
  running: 'テストを実行',
  download: '結果を受信',
};
