/*
 * Checks how readings of a project's workflow, automation, tests, tickets and deployment become
 * tones, labels and one verdict. The builders at the top describe a project in good order, and
 * each table row changes just the fields its case is about. The summaries are tested alone first;
 * `assess` then runs them together and hands the results to assessProjectDelivery. Ages are
 * measured from the fixed NOW, so limits such as 72 hours can be hit exactly.
 */
import { expect, test } from 'vitest';
import type { BoardIssue } from '#shared/board/board';
import { type OperationalHealth, operationalHealthSchema } from '#shared/incidents/operationalHealth';
import type { TestHealth } from '#shared/incidents/projectHealth';
import { workflowControlStatus } from '#shared/operations/workflowControl';
import type { IntegrationCampaign } from '#shared/tests/campaigns';
import { type Itv2Progress, itv2ProgressSchema, itv2TotalsSchema } from '#shared/tests/ledger';
import type { IntegrationRunSummary } from '#shared/tests/records';
import { board, issue, label } from '../board/fixtures';
import { assessProjectDelivery, summarizeGitDelivery, summarizeTicketProgress } from './deliveryAssessment';
import {
  overallHealth,
  summarizeAutomation,
  summarizeTests,
  summarizeWorkflow,
  type TestReadings,
} from './healthSignals';

const NOW = new Date('2026-01-10T12:00:00.000Z');
const hoursAgo = (hours: number) => new Date(NOW.getTime() - hours * 3_600_000).toISOString();

const incident = {
  kind: 'deployment_stalled',
  title: 'デプロイが止まっています',
  detail: '詳細',
  runUrl: 'https://github.com/tavinlab/pelorin/actions/runs/1',
  occurredAt: null,
} as const;

/**
 * Parsed by the schema, so a fixture that no longer fits it fails here. `fields` replaces whole
 * top-level values: whoever changes one field of `deployment` has to spread the others in again.
 */
const health = (fields: Partial<OperationalHealth> = {}): OperationalHealth =>
  operationalHealthSchema.parse({
    teamName: 'PelorinTeam',
    repository: 'tavinlab/pelorin',
    status: 'healthy',
    label: '正常',
    detail: '順調',
    incidents: [],
    checkedAt: NOW.toISOString(),
    activeRuns: 0,
    lastProgressAt: hoursAgo(1),
    deployment: { supported: true, pendingChanges: false, lastSuccessAt: hoursAgo(2), failuresAfterSuccess: 0 },
    tests: { lastRunAt: null, activeRuns: 0, consecutiveFailures: 0 },
    ...fields,
  });

const ledger = (totals: object = {}, dispatching = true): Itv2Progress => {
  // Takes the counter names from the schema and sets each to 0, so a test names only the totals it
  // cares about. Unless overridden, 10 of 10 cases are fine.
  const none = Object.fromEntries(Object.keys(itv2TotalsSchema.shape).map((name) => [name, 0]));
  return itv2ProgressSchema.parse({
    schemaVersion: 'itv2-progress-1',
    product: 'pelorin',
    campaignId: 'c',
    generatedAt: 'x',
    dispatching,
    totals: { ...none, total: 10, okCurrent: 10, okEver: 10, ...totals },
    units: {},
  });
};

// Unknown has two labels: no status at all, and a project that is not supported, even if its mode
// is `error`. A runner count of 0 is a warning, while null, a count nobody knows, is not.
test.each([
  [null, 'unknown', '取得できません'],
  [workflowControlStatus({ mode: 'error', supported: false }), 'unknown', '未対応'],
  [workflowControlStatus({ mode: 'error', message: '復旧できません' }), 'danger', 'エラー'],
  [workflowControlStatus({ mode: 'paused' }), 'stopped', '停止中'],
  [workflowControlStatus({ mode: 'running', runnerCount: 0 }), 'warning', 'Runnerなし'],
  [workflowControlStatus({ mode: 'running', runnerCount: null }), 'healthy', '稼働中'],
])('workflow %#: %3$s', (status, tone, name) => {
  expect(summarizeWorkflow(status)).toMatchObject({ tone, label: name });
});

const recovered = (count: number) => ({ recoveredInterruptions: { count, latestAt: null } });

// Three recovered interruptions are enough for a warning, two are not, and an incident comes
// before five of them. The status `danger` without any incident gives `unknown`, not an alarm. The
// optional fourth value is the test ledger.
test.each<[string, OperationalHealth | null, object, Itv2Progress?]>([
  ['nothing known', null, { tone: 'unknown', label: '取得できません', lastProgressAt: null }],
  [
    'an incident outranks interruptions',
    health({ status: 'danger', incidents: [incident, incident], ...recovered(5) }),
    { tone: 'danger', label: incident.title, incidentCount: 2, runUrl: incident.runUrl },
  ],
  [
    'danger without an incident',
    health({ status: 'danger' }),
    { tone: 'unknown', label: '監視対象なし', incidentCount: 0 },
  ],
  ['three interruptions', health(recovered(3)), { tone: 'warning', label: '中断3件・回復済み' }],
  ['two interruptions', health({ status: 'running', ...recovered(2) }), { tone: 'running' }],
  ['no tests sent out', health(), { tone: 'healthy', label: 'テスト配信は停止中' }, ledger({}, false)],
  ['all well', health(), { tone: 'healthy', label: '自動化は正常' }, ledger()],
])('automation: %s', (_name, given, expected, progress) => {
  expect(summarizeAutomation(given, progress ?? null, false)).toMatchObject(expected);
  // The same reading with the project stopped: whatever the row holds, the tone is `stopped` and
  // no incident is counted, not even in the row that has two.
  expect(summarizeAutomation(given, progress ?? null, true)).toMatchObject({ tone: 'stopped', incidentCount: 0 });
});

/**
 * The cast lets a run carry just these three fields. `createdAt` is a plain string that sorts, so
 * '2' is newer than '1'.
 */
const run = (conclusion: string | null, status = 'completed', createdAt = '1') =>
  ({ conclusion, status, createdAt }) as IntegrationRunSummary;
const campaign = (status: string, fields: object = {}) =>
  ({ status, updatedAt: '1', ngCases: 0, unknownCases: 0, remainingCases: 0, ...fields }) as IntegrationCampaign;

// In the third row the newest run, '3', is still queued, so the timed-out '2' decides over the
// success of '1', while the queued one makes the result active. In the fourth, 1 filed and 2 to
// triage make 3 cases to look at; the 9 of the campaign are not added, because the ledger is
// there.
test.each<[string, Partial<TestReadings>, Partial<TestHealth>]>([
  ['no source answered', { answered: 0 }, { tone: 'unknown', label: '取得できません' }],
  ['nothing to read', {}, { tone: 'unknown', label: '履歴なし', progress: null }],
  [
    'the newest run that ended decides',
    { runs: [run('timed_out', 'completed', '2'), run('success'), run(null, 'queued', '3')] },
    { tone: 'danger', active: true, detail: '復旧実行中ですが、自動化基盤の確認が必要です' },
  ],
  [
    'cases to look at, by the ledger alone',
    { ledger: ledger({ okCurrent: 7, ngFiled: 1, needsTriage: 2 }), campaigns: [campaign('active', { ngCases: 9 })] },
    { tone: 'warning', attention: 3, progress: 100, detail: '実行中・3件の確認が必要です' },
  ],
  ['a run without a conclusion failed', { runs: [run(null)] }, { tone: 'warning', label: 'テスト失敗' }],
  ['cancelled', { runs: [run('cancelled')] }, { tone: 'stopped', label: 'キャンセル' }],
  [
    'cancelled, and going on',
    { runs: [run('cancelled')], campaigns: [campaign('active'), campaign('aborted', { updatedAt: '2' })] },
    { tone: 'running', detail: 'テストキャンペーンを実行しています' },
  ],
  [
    'stopped halfway',
    { campaigns: [campaign('stopped', { remainingCases: 4 })] },
    { tone: 'stopped', label: '停止中', detail: '4件を残して停止しています' },
  ],
  ['stopped at the end', { campaigns: [campaign('stopped')] }, { tone: 'healthy', detail: 'テストは完了しています' }],
  ['cases left', { ledger: ledger({ okCurrent: 8 }) }, { tone: 'warning', label: '実行待ち', completed: 8, total: 10 }],
])('tests: %s', (_name, readings, expected) => {
  // Three sources have answered unless a row says otherwise. That separates an empty history from
  // one that could not be fetched, though both are `unknown`.
  expect(summarizeTests({ ledger: null, runs: [], campaigns: [], answered: 3, ...readings })).toMatchObject(expected);
});

test('a stopped project outranks one with warnings', () => {
  // The order of the list does not matter: `stopped` wins from the middle. An empty list is
  // `unknown`, not healthy.
  expect(overallHealth(['warning', 'stopped', 'healthy'])).toBe('stopped');
  expect(overallHealth([])).toBe('unknown');
});

/**
 * Updated at NOW, so a ticket is stale only where a test gives it an older time.
 */
const open = (number: number, fields: Partial<BoardIssue> = {}) =>
  issue(number, { updatedAt: NOW.toISOString(), ...fields });

test('tickets count by their state, their labels and their age', () => {
  // Number 3 is a duplicate and drops out, which leaves 5 tickets. 1 and 6 are completed, so
  // progress is 2 / 5 = 40%. 2, 4 and 5 are active, 5 although its column no longer exists. Only 4
  // is blocked, since the label on the completed 6 does not count. Only 2 is stale: it is exactly
  // 72 hours old, 4 is just below that, and 6 is done.
  const tickets = summarizeTicketProgress(
    board([
      open(1, { stateId: '完了' }),
      open(2, { stateId: '実装中', updatedAt: hoursAgo(72) }),
      open(3, { stateId: 'Duplicate', labels: [label('要対応:確認')] }),
      open(4, { labels: [label('要対応:確認')], updatedAt: hoursAgo(71.9) }),
      open(5, { stateId: '消えた列' }),
      open(6, { stateId: '完了', labels: [label('要対応:確認')], updatedAt: hoursAgo(500) }),
    ]),
    NOW,
  );
  expect(tickets).toEqual({
    available: true,
    progress: 40,
    completed: 2,
    total: 5,
    active: 3,
    inProgress: 1,
    blocked: 1,
    stale: 1,
  });
  // Without tickets there is no percentage: null, not 0, though the board itself was available.
  expect(summarizeTicketProgress(board([]), NOW)).toMatchObject({ available: true, progress: null });
});

const working = [open(1, { stateId: '実装中' }), open(2, { stateId: '完了' })];
/**
 * All 10 cases are fine, which gives the 100% in the comments expected below.
 */
const calmTests = { ledger: ledger({ okCurrent: 10 }), runs: [], campaigns: [], answered: 3 };

function assess(given: {
  issues?: BoardIssue[];
  workflow?: Parameters<typeof workflowControlStatus>[0];
  health?: OperationalHealth | null;
  tests?: TestReadings;
}) {
  // Left out means a healthy project; null means that its state could not be read. A default value
  // with `??` would merge the two.
  const operations = given.health === undefined ? health() : given.health;
  const workflow = summarizeWorkflow(workflowControlStatus(given.workflow ?? { mode: 'running' }));
  // `issues` left out becomes a null board, so tickets count as not fetched, which differs from an
  // empty list. Automation is told whether the workflow is stopped, so the workflow has to be
  // summarized first.
  const readings = {
    workflow,
    tests: summarizeTests(given.tests ?? calmTests),
    automation: summarizeAutomation(operations, null, workflow.tone === 'stopped'),
    tickets: summarizeTicketProgress(given.issues ? board(given.issues) : null, NOW),
    git: summarizeGitDelivery(operations),
  };
  return assessProjectDelivery(readings, NOW);
}

test('everything wrong at once: the first three things to do, unless the project is paused', () => {
  // Together with the workflow error below there are four troubles: a blocked ticket, an incident,
  // the workflow and a timed-out test run. The list holds three actions, and the test run is not
  // among them.
  const troubles = {
    issues: [open(1, { labels: [label('要対応:確認')] })],
    health: health({ status: 'danger', incidents: [incident] }),
    tests: { ...calmTests, runs: [run('timed_out')] },
  };
  const broken = assess({ ...troubles, workflow: { mode: 'error', message: 'VMを作れません' } });
  expect(broken).toMatchObject({ status: 'at_risk', headline: '対応が必要なことが3件あります' });
  expect(broken.actions.map(({ title }) => title)).toEqual([
    '人の判断待ちのチケット1件に答える',
    '自動実行の異常「デプロイが止まっています」を解消する',
    'ワークフローのエラーを解消する',
  ]);
  // The same troubles in a paused project ask for nothing: pausing outranks them all and empties
  // the list.
  const paused = assess({ ...troubles, workflow: { mode: 'paused' } });
  expect(paused).toMatchObject({ status: 'paused', tone: 'stopped', actions: [] });
  expect(paused.comment).toMatch(/テストやデプロイの停滞を異常として扱いません。$/);
});

/**
 * The opening shared by three comments below, worked out from `working` and `calmTests`: 1 of 2
 * tickets completed is 50%, the other is in progress, and 10 of 10 cases are 100%.
 */
const progress = 'チケット進捗50%（1/2件完了・進行中1件）、テスト100%。';

// The last progress 71 hours ago still counts as moving. At 80 hours the comment gives the age in
// whole days, and 80 / 24 becomes 3. In the last row tickets, automation and tests are all
// unknown, and a running workflow alone is not enough for a verdict.
test.each<[string, Parameters<typeof assess>[0], object]>([
  [
    'on its way',
    { issues: working, health: health({ activeRuns: 1 }) },
    { status: 'on_track', comment: `${progress}自動実行は1件実行中です。` },
  ],
  [
    'moved less than three days ago',
    { issues: working, health: health({ lastProgressAt: hoursAgo(71) }) },
    { comment: `${progress}自動実行は前進しています。` },
  ],
  [
    'stalled',
    { issues: working, health: health({ lastProgressAt: hoursAgo(80) }) },
    { comment: `${progress}自動実行の最終前進は3日前です。` },
  ],
  [
    'a change to bring to production',
    {
      issues: working,
      health: health({ deployment: { ...health().deployment, pendingChanges: true } }),
    },
    { status: 'watch', headline: '確認しておきたいことが1件あります', actions: [{ kind: 'pending_deploy' }] },
  ],
  ['nothing to do', { issues: [open(1)] }, { status: 'idle', headline: '待機中です。対応が必要なものはありません' }],
  [
    'hardly anything known',
    { health: null, tests: { ...calmTests, ledger: null, answered: 0 } },
    {
      status: 'insufficient',
      comment:
        'チケット進捗は未取得、テストは取得できません。自動実行の状況は未取得です。チケット管理と参照リポジトリの接続を設定すると判定できます。',
    },
  ],
])('delivery: %s', (_name, given, expected) => {
  // Compares only the fields a row names, so a row that checks the comment says nothing about the
  // status.
  expect(assess(given)).toMatchObject(expected);
});
