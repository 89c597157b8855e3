/*
 * Checks how the pure functions of overviewSignals turn raw project data and cost snapshots into
 * labels, tones, concerns and sums. Fixtures build the input and each case compares the result, so
 * no store or service takes part. The Japanese labels are matched exactly, so a change of wording
 * there has to be made here too.
 */
import { expect, test } from 'vitest';
import { costSnapshotSchema } from '#shared/costs/costSnapshot';
import type { DeploymentHistory, Environment } from '#shared/operations/deployment';
import { deploymentWith, entryWith, healthWith, projectWith, unwatched, withErrors } from './fixtures';
import { costSummary, deploymentSignal, platformConcerns, serviceSignal } from './overviewSignals';

// State ok without a report still reads 未確認, as does a null service. A truncated count of 7 shows
// as 7+, but a total of 0 is decided before truncation matters and gets no plus.
test.each([
  [null, '未確認', 'muted'],
  [unwatched('unsupported'), '監視未設定', 'muted'],
  [unwatched('forbidden'), '閲覧権限なし', 'muted'],
  [unwatched('ok'), '未確認', 'muted'],
  [withErrors(7, true), 'エラー 7+件', 'warning'],
  [withErrors(0, true), 'エラー検出なし', 'success'],
])('errors of production: case %#', (service, label, tone) => {
  expect(serviceSignal({ service })).toMatchObject({ label, tone });
});

// A step counts for what stands after its last arrow, in either arrow style and any case. A
// redeploy of dev has no arrow and counts for dev alone. The last row lists the timed-out entry
// second and expects it to win, so the choice must come from createdAt and not from the position.
test.each<[Environment, DeploymentHistory[], string]>([
  ['test', [entryWith(['dev → test'])], '成功'],
  ['production', [entryWith(['test -> staging', 'staging -> Production'])], '成功'],
  ['production', [entryWith(['develop → main'])], '履歴なし'],
  ['dev', [entryWith(['devを再デプロイ'])], '成功'],
  ['test', [entryWith(['devを再デプロイ'])], '履歴なし'],
  [
    'test',
    [entryWith(['dev → test']), entryWith(['dev → test'], { kind: 'timeout', createdAt: '2026-01-06' })],
    '失敗',
  ],
])('the newest deployment that reached %s: case %#', (environment, history, label) => {
  expect(deploymentSignal({ deployment: deploymentWith({ history }) }, environment).label).toBe(label);
});

test('a running deployment counts for all environments on its way, and an empty note gives way to the title', () => {
  const failed = entryWith(['staging → production'], { kind: 'conflict', title: '本番へ反映', note: '' });
  const deployment = deploymentWith({ activeAction: 'through-staging', history: [failed] });
  const signals = (['dev', 'test', 'staging', 'production'] as const).map((id) => deploymentSignal({ deployment }, id));
  // The running action covers test and staging. Production is not on its way, so its failed
  // history still shows.
  expect(signals.map(({ label }) => label)).toEqual(['履歴なし', '反映中', '反映中', '失敗']);
  expect(signals[3]).toMatchObject({ at: failed.createdAt, detail: '本番へ反映' });
});

test('concerns tell of incidents, of failing tests once, and of what could not be read', () => {
  const titles = (fields: Parameters<typeof healthWith>[0], errors: string[] = []) =>
    platformConcerns(projectWith({ operations: healthWith(fields), errors })).map(({ title }) => title);
  // One failure in a row stays below the threshold of 2 and is not told; 5 are.
  const failing = (consecutiveFailures: number) => ({ lastRunAt: null, activeRuns: 0, consecutiveFailures });
  const stalled = { kind: 'tests_stalled', title: '停滞', detail: '時間切れ', runUrl: null, occurredAt: null } as const;
  expect(titles({ status: 'danger', label: '停止', tests: failing(5) })).toEqual(['停止', 'テストが5回連続で失敗']);
  expect(titles({ tests: failing(1) }, ['本番ログ'])).toEqual(['本番ログを取得できません']);
  // The stalled incident stands for both the danger status and the three failures, which would
  // otherwise add two more lines.
  expect(titles({ status: 'danger', incidents: [stalled], tests: failing(3) })).toEqual(['停滞']);
});

test('costs add up what could be read, and expect storage and fixed costs once', () => {
  const fixed = [{ label: 'AI', dollars: 100 }];
  expect(costSummary(null, fixed)).toEqual({
    hasData: false,
    period: null,
    total: null,
    forecast: null,
    breakdown: [],
    partial: false,
  });
  const unread = { year: 2026, month: 4, github: null, githubError: '失敗', gcpProjects: [] };
  const nothing = costSnapshotSchema.parse({ ...unread, capturedAt: '2026-04-01T06:00:00.000Z' });
  // The fixed 100 dollars are known, yet the total stays null: fixed costs alone would look like
  // the cost of the month.
  expect(costSummary(nothing, fixed)).toMatchObject({ hasData: false, total: null, forecast: null, partial: true });

  const usage = Object.fromEntries(
    [
      'firestoreReads',
      'firestoreWrites',
      'firestoreDeletes',
      'runCpuSeconds',
      'runMemoryGibSeconds',
      'runRequests',
    ].map((name) => [name, 0]),
  );
  const snapshot = costSnapshotSchema.parse({
    ...nothing,
    gcpProjects: [
      // 20 dollars for what is stored, 10 for what was used on the first day.
      { projectId: 'a', ok: true, error: null, usage: { ...usage, artifactStorageGib: 200 }, estimatedDollars: 30 },
      { projectId: 'b', ok: false, error: '権限なし', usage: null, estimatedDollars: null },
    ],
  });
  // So far 30 + 100 = 130. For the forecast the first day's 10 dollars are taken for 30 days of
  // April, while 20 for storage and 100 fixed count once: 420.
  expect(costSummary(snapshot, fixed)).toEqual({
    hasData: true,
    period: '2026年4月',
    total: 130,
    forecast: 10 * 30 + 20 + 100,
    lowConfidence: true,
    breakdown: [
      { label: 'Cloudflare', value: null },
      { label: 'GitHub', value: null },
      { label: 'Google Cloud（推計）', value: 30 },
      { label: '月額固定費', value: 100 },
    ],
    partial: true,
  });
});
