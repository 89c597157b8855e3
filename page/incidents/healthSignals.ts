/*
 * Reduces raw readings of the workflow, the automation loop and the tests to a tone, a label and a
 * detail, with the figures that belong to them. Each summary leaves the wording to a judging
 * function that goes through its cases in order and returns at the first match, so the order of
 * the checks is the ranking of the causes. A missing reading yields unknown and does not fail. One
 * more function picks a single tone out of several.
 */
import type { OperationalHealth } from '#shared/incidents/operationalHealth';
import type { AutomationHealth, HealthTone, TestHealth, WorkflowHealth } from '#shared/incidents/projectHealth';
import type { WorkflowControlStatus } from '#shared/operations/workflowControl';
import type { IntegrationCampaign } from '#shared/tests/campaigns';
import type { Itv2Progress } from '#shared/tests/ledger';
import type { IntegrationRunSummary } from '#shared/tests/records';
import { buildItv2View } from '../tests';

/** What each reading of a project says about its health. Null stands for a reading that could not be had. */

/** So many interruptions are worth a warning, even if every run came through in the end. */
const RECOVERED_INTERRUPTION_WARNING_THRESHOLD = 3;

/** From the least to the most telling. */
const HEALTH_TONE_PRIORITY: readonly HealthTone[] = ['unknown', 'healthy', 'running', 'warning', 'stopped', 'danger'];

/**
 * The highest tone present wins: healthy, running and warning give warning. Unknown ranks lowest,
 * so it shows only when nothing else is known, or for an empty list.
 */
export const overallHealth = (tones: readonly HealthTone[]): HealthTone =>
  HEALTH_TONE_PRIORITY.findLast((tone) => tones.includes(tone)) ?? 'unknown';

/**
 * A tuple keeps each case of the judging functions on one line; signal gives the parts their
 * names.
 */
type Verdict = readonly [tone: HealthTone, label: string, detail: string];

const signal = ([tone, label, detail]: Verdict) => ({ tone, label, detail });

export function summarizeWorkflow(status: WorkflowControlStatus | null): WorkflowHealth {
  return {
    ...signal(judgeWorkflow(status)),
    runnerCount: status?.runnerCount ?? null,
    vmCount: status?.vmCount ?? null,
  };
}

function judgeWorkflow(status: WorkflowControlStatus | null): Verdict {
  if (!status) return ['unknown', '取得できません', 'ワークフロー状態を確認できません'];
  if (!status.supported) return ['unknown', '未対応', 'ワークフロー制御は未設定です'];
  // The mode is judged before the runners, so having none is no warning while the workflow is
  // paused or changing over. A count that is not known is no warning either, as only an exact 0
  // matches.
  const { mode, message, runnerCount } = status;
  if (mode === 'error') return ['danger', 'エラー', message || 'ワークフローを復旧できませんでした'];
  if (mode === 'paused') return ['stopped', '停止中', message || 'ワークフローは停止しています'];
  if (mode === 'pausing') return ['running', '停止処理中', message || '安全に停止しています'];
  if (mode === 'resuming') return ['running', '再開中', message || '実行環境を再構築しています'];
  if (runnerCount === 0) return ['warning', 'Runnerなし', '稼働設定ですがRunnerが見つかりません'];
  return ['healthy', '稼働中', message || 'ワークフローは正常です'];
}

export function summarizeAutomation(
  health: OperationalHealth | null,
  ledger: Itv2Progress | null,
  isPaused: boolean,
): AutomationHealth {
  const [incident] = health?.incidents ?? [];
  // A pause keeps an incident from being reported as danger. The test also assures the compiler
  // that health and the incident exist where they are used below.
  const isBroken = !isPaused && health?.status === 'danger' && incident !== undefined;
  // The first incident gives the label and the link, while the count covers them all.
  return {
    ...signal(isBroken ? ['danger', incident.title, health.detail] : judgeAutomation(health, ledger, isPaused)),
    incidentCount: isBroken ? health.incidents.length : 0,
    runUrl: isBroken ? incident.runUrl : null,
    lastProgressAt: health?.lastProgressAt ?? null,
  };
}

/** For a loop without an incident. */
function judgeAutomation(health: OperationalHealth | null, ledger: Itv2Progress | null, isPaused: boolean): Verdict {
  if (isPaused) {
    return ['stopped', '意図的に停止中', 'ワークフローの停止中は、テストやデプロイの停滞を異常として扱いません'];
  }
  if (!health) return ['unknown', '取得できません', '自動化ループを確認できません'];
  const { status, detail, recoveredInterruptions } = health;
  const recovered = recoveredInterruptions?.count ?? 0;
  // Stands before the check for running, so three recovered interruptions warn even while work
  // goes on; two do not.
  if (recovered >= RECOVERED_INTERRUPTION_WARNING_THRESHOLD) {
    return ['warning', `中断${recovered}件・回復済み`, detail];
  }
  if (status === 'running') return ['running', '実行中・前進監視', detail];
  if (status !== 'healthy') return ['unknown', '監視対象なし', detail];
  // Only an explicit false counts. Without a ledger, nothing is said about the dispatching of
  // tests.
  if (ledger?.dispatching === false) {
    const explanation = 'テストの自動配信は停止中です。停止による対応は不要です';
    return ['healthy', 'テスト配信は停止中', `${detail}。${explanation}`];
  }
  return ['healthy', '自動化は正常', detail];
}

export interface TestReadings {
  ledger: Itv2Progress | null;
  runs: readonly IntegrationRunSummary[];
  campaigns: readonly IntegrationCampaign[];
  /** How many of the three were answered. */
  answered: number;
}

/** Among equals the first one. */
function latestBy<Entry>(entries: readonly Entry[], timeOf: (entry: Entry) => string): Entry | undefined {
  // Times are compared as strings, which gives the right order only if they share one sortable
  // format, as ISO times in UTC do. The strict comparison keeps the first of two equal ones.
  return entries.reduce<Entry | undefined>(
    (latest, entry) => (latest === undefined || timeOf(entry) > timeOf(latest) ? entry : latest),
    undefined,
  );
}

/**
 * Typed as unknown so that any conclusion can be looked up, even the undefined one of a run that
 * does not exist.
 */
const INFRASTRUCTURE_FAILURES: readonly unknown[] = ['startup_failure', 'timed_out', 'action_required'];
const SUCCESSES: readonly unknown[] = ['success', 'neutral', 'skipped'];

export function summarizeTests({ ledger, runs, campaigns, answered }: TestReadings): TestHealth {
  const view = ledger && buildItv2View(ledger.totals);
  const activeRuns = runs.filter(({ status }) => status !== 'completed').length;
  const updatedAt = (campaign: IntegrationCampaign) => campaign.updatedAt;
  const running = latestBy(
    campaigns.filter(({ status }) => status === 'active'),
    updatedAt,
  );
  // An active campaign is preferred even if another was updated later; without one, the latest
  // speaks for the tests.
  const campaign = running ?? latestBy(campaigns, updatedAt);
  const active = activeRuns > 0 || running !== undefined;
  // The ledger replaces the campaign's figures and is not added to them. Two NG, one unknown and
  // one stale case give 4.
  const attention = view
    ? view.ng + view.unknown + view.stale
    : (campaign?.ngCases ?? 0) + (campaign?.unknownCases ?? 0);

  function judge(): Verdict {
    // No answer at all is told apart from answers that hold no tests yet.
    if (answered === 0) return ['unknown', '取得できません', 'テスト状態を確認できません'];
    if (!view && runs.length === 0 && !campaign) return ['unknown', '履歴なし', 'テストデータはまだありません'];
    // Runs still under way are left out, so a rerun does not hide how the last finished one ended.
    const ended = latestBy(
      runs.filter(({ status }) => status === 'completed'),
      ({ createdAt }) => createdAt,
    );
    const isInfrastructure = INFRASTRUCTURE_FAILURES.includes(ended?.conclusion);
    const isCancelled = ended?.conclusion === 'cancelled';
    // Comes before the results, because a run that broke down says little about the cases
    // themselves. It stays a danger even while a new run is active.
    if (isInfrastructure) {
      const detail = active
        ? '復旧実行中ですが、自動化基盤の確認が必要です'
        : 'テスト自動化基盤で実行異常が発生しました';
      return ['danger', '実行異常', detail];
    }
    if (attention > 0) return ['warning', '要確認', `${active ? '実行中・' : ''}${attention}件の確認が必要です`];
    if (ended && !isCancelled && !SUCCESSES.includes(ended.conclusion)) {
      const detail = active ? '再実行中・直前のテスト結果を確認してください' : '直近のテスト結果を確認してください';
      return ['warning', 'テスト失敗', detail];
    }
    // Once something is running again, a cancelled run no longer matters and the later cases
    // decide.
    if (isCancelled && !active) return ['stopped', 'キャンセル', '直近のテストはキャンセルされています'];
    const left = campaign?.remainingCases ?? 0;
    if (campaign?.status === 'aborted') return ['stopped', '中断', `${left}件を残して停止しています`];
    // A stopped campaign with nothing left is finished and goes on to the later checks; an aborted
    // one is reported even with 0 left.
    if (campaign?.status === 'stopped' && left > 0) return ['stopped', '停止中', `${left}件を残して停止しています`];
    if (activeRuns > 0) return ['running', '実行中', `${activeRuns}件のテストを実行しています`];
    // Reached when a campaign is active but none of its runs is under way.
    if (active) return ['running', '実行中', 'テストキャンペーンを実行しています'];
    if (view && view.remaining > 0) return ['warning', '実行待ち', `${view.remaining}件がまだ確定していません`];
    return ['healthy', '正常', runs.length > 0 ? '直近のテスト実行は成功です' : 'テストは完了しています'];
  }

  // Each figure falls back from the ledger to the campaign by itself. A 0 from the ledger is kept,
  // since only a missing value gives way.
  return {
    ...signal(judge()),
    progress: view?.percent ?? campaign?.progressPercent ?? null,
    completed: view?.executed ?? campaign?.processedCases ?? null,
    total: view?.total ?? campaign?.totalCases ?? null,
    attention,
    active,
  };
}
