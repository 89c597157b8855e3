/*
 * Turns what was read about a project, and the cost snapshot of a month, into short labels, tones,
 * concerns and sums. The functions are pure: they fetch nothing and keep no state, so they can be
 * called in any order. Missing data gets a label or a null of its own, so that "not read" is never
 * shown as "fine" or as zero dollars. The answers and the AI context in operationsAnswers are
 * built from these results, so a label also has to read well inside a sentence.
 */
import type { CostSnapshot } from '#shared/costs/costSnapshot';
import {
  snapshotCloudflareFixedDollars,
  snapshotGcpDollars,
  snapshotVariableDollars,
} from '#shared/costs/costSnapshot';
import type { FixedMonthlyCost } from '#shared/costs/fixedMonthlyCost';
import type { CloudRunErrorsView } from '#shared/incidents/cloudRunErrors';
import {
  compareTexts,
  DEV_REDEPLOY_STEP,
  type DeploymentHistory,
  deploymentActionTargets,
  type Environment,
} from '#shared/operations/deployment';
import { monthEndCosts } from '../costs';
import type { ProjectOverview } from './overviewStore';

export const overviewEnvironmentLabel = (environment: Environment): string =>
  environment === 'production' ? '本番' : environment;

/**
 * Muted covers what is unknown, unwatched or skipped, so it says neither good nor bad.
 */
export type SignalTone = 'muted' | 'success' | 'warning' | 'danger' | 'active';

/** How one thing stands, in a word and in a sentence. */
interface OverviewSignal {
  /**
   * Answers put it straight after the project's or environment's name, so it is a phrase without a
   * full stop.
   */
  label: string;
  tone: SignalTone;
  detail: string;
}

interface DeploymentSignal extends OverviewSignal {
  /** When that came about; null while it lasts, or when nothing is known. */
  at: string | null;
}

/**
 * Why there is no report, by state. The ok entry serves a service that was read but brought no
 * report, and also one that could not be read at all.
 */
const NOT_WATCHED: Readonly<Record<CloudRunErrorsView['state'], string>> = {
  ok: '未確認',
  unsupported: '監視未設定',
  not_connected: '監視未接続',
  forbidden: '閲覧権限なし',
};

/** The errors of the last hour, where production is watched. */
export const productionReport = ({ service }: Pick<ProjectOverview, 'service'>) =>
  service?.state === 'ok' ? service.report : null;

/**
 * A missing report is told apart from a report of zero errors: the first is muted, the second a
 * success.
 */
export function serviceSignal(project: Pick<ProjectOverview, 'service'>): OverviewSignal {
  const report = productionReport(project);
  if (!report) {
    const label = NOT_WATCHED[project.service?.state ?? 'ok'];
    return { label, tone: 'muted', detail: '本番のエラーログを取得できていません' };
  }
  if (report.total === 0) {
    return { label: 'エラー検出なし', tone: 'success', detail: '直近1時間の本番ログ。稼働保証ではありません' };
  }
  // A truncated report counted only part of the errors, so its total is a lower limit: 7 becomes
  // エラー 7+件.
  const label = `エラー ${report.total}${report.truncated ? '+' : ''}件`;
  return { label, tone: 'warning', detail: '直近1時間の本番ログ' };
}

function reaches(step: string, environment: Environment): boolean {
  // The text after the last arrow is the target: "staging -> Production" gives "production". A
  // step without an arrow is compared whole.
  const target = step.split(/→|->/).at(-1)?.trim().toLowerCase();
  // The redeploy step has no arrow and is not the bare word dev, so the comparison above would
  // miss it.
  return target === environment || (environment === 'dev' && step === DEV_REDEPLOY_STEP);
}

/** The newest deployment that reached the environment. */
const environmentHistory = (history: readonly DeploymentHistory[], environment: Environment) =>
  history
    .filter(({ steps }) => steps.some((step) => reaches(step, environment)))
    .toSorted((a, b) => compareTexts(b.createdAt, a.createdAt))[0];

/**
 * The three ways to fail share one label; the detail of the signal has to tell them apart.
 */
const OUTCOMES: Readonly<Record<DeploymentHistory['kind'], Pick<OverviewSignal, 'label' | 'tone'>>> = {
  success: { label: '成功', tone: 'success' },
  skipped: { label: 'スキップ', tone: 'muted' },
  timeout: { label: '失敗', tone: 'danger' },
  'deploy-failed': { label: '失敗', tone: 'danger' },
  conflict: { label: '失敗', tone: 'danger' },
};

/**
 * Missing data comes first, then a running deployment, then the newest entry of the history. A
 * running one therefore hides the last outcome until it ends.
 */
export function deploymentSignal(
  { deployment }: Pick<ProjectOverview, 'deployment'>,
  environment: Environment,
): DeploymentSignal {
  if (!deployment) return { label: '未取得', tone: 'muted', at: null, detail: 'デプロイ情報を取得できていません' };
  // Running work is reported in two places, a list and a single action that may be empty; either
  // is enough.
  const running = [...deployment.activeDeployments.map(({ action }) => action), deployment.activeAction];
  if (running.some((action) => action && deploymentActionTargets(action).includes(environment))) {
    return { label: '反映中', tone: 'active', at: null, detail: 'デプロイを実行しています' };
  }
  const newest = environmentHistory(deployment.history, environment);
  if (!newest) return { label: '履歴なし', tone: 'muted', at: null, detail: '反映結果は未確認です' };
  // An empty note falls back to the title, which is why this is || and not ??.
  return { ...OUTCOMES[newest.kind], at: newest.createdAt, detail: newest.note || newest.title };
}

/** Something that somebody should look at. */
export interface OverviewConcern {
  title: string;
  detail: string;
}

/** Fewer failures of the tests in a row are everyday life. */
const WORRYING_TEST_FAILURES = 2;

/**
 * Incidents come first, then the general status, the tests and last the sources that could not be
 * read. The order matters: platformAnswer names only the first two.
 */
export function platformConcerns({
  operations,
  errors,
}: Pick<ProjectOverview, 'operations' | 'errors'>): OverviewConcern[] {
  const concerns: OverviewConcern[] = [];
  if (operations) {
    const { incidents, status, label, detail, tests } = operations;
    concerns.push(...incidents.map((incident) => ({ title: incident.title, detail: incident.detail })));
    // With incidents at hand the general label would only say again that something is wrong.
    // Without them it is the sole sign of danger.
    if (status === 'danger' && incidents.length === 0) concerns.push({ title: label, detail });
    // A tests_stalled incident already tells of the tests, so the count of failures is left out.
    const areTestsTold = incidents.some(({ kind }) => kind === 'tests_stalled');
    if (tests.consecutiveFailures >= WORRYING_TEST_FAILURES && !areTestsTold) {
      const title = `テストが${tests.consecutiveFailures}回連続で失敗`;
      concerns.push({ title, detail: '自動テストの実行状況を確認してください。' });
    }
  }
  // Added even when operations is null, so a project whose automation could not be read still says
  // so.
  const unread = errors.map((source) => ({
    title: `${source}を取得できません`,
    detail: '更新して再試行するか、接続設定を確認してください。',
  }));
  return [...concerns, ...unread];
}

/** Whether the platform could judge the project's automation. */
export const isAutomationKnown = ({ operations }: Pick<ProjectOverview, 'operations'>): boolean =>
  operations !== null && operations.status !== 'unknown';

/** What the month costs, in dollars. Null: nobody knows. */
export interface OverviewCostSummary {
  /** At least one source could be read. */
  hasData: boolean;
  /**
   * Such as 2026年4月. It is set whenever there is a snapshot, even one in which no source could be
   * read.
   */
  period: string | null;
  /** So far, with all fixed costs. */
  total: number | null;
  /** At the end of the month. */
  forecast: number | null;
  /** The month is too young for a good forecast. */
  lowConfidence?: boolean;
  /**
   * A null value is a source that could not be read; 0 is a real amount.
   */
  breakdown: { label: string; value: number | null }[];
  /** Some source could not be read. */
  partial: boolean;
}

/**
 * Without a snapshot nothing is known, not even that something is missing, so partial is false.
 * With one, unread sources make it partial, and total and forecast stay null until at least one
 * source was read.
 */
export function costSummary(
  snapshot: CostSnapshot | null,
  fixedCosts: readonly FixedMonthlyCost[],
): OverviewCostSummary {
  if (!snapshot) {
    return { hasData: false, period: null, total: null, forecast: null, breakdown: [], partial: false };
  }
  const { github, cloudflare, gcpProjects, year, month, capturedAt } = snapshot;
  const fixedDollars = fixedCosts.reduce((sum, { dollars }) => sum + dollars, 0);
  // A project counts as read only with both ok and an estimate. If one of two fails, the other
  // still gives data, but the summary is partial.
  const readProjects = gcpProjects.filter(({ ok, estimatedDollars }) => ok && estimatedDollars !== null);
  const hasData = github !== null || cloudflare !== null || readProjects.length > 0;
  const total = snapshotVariableDollars(snapshot) + fixedDollars + snapshotCloudflareFixedDollars(snapshot);
  // A capture time that cannot be parsed gives no forecast, while the total is still shown.
  const monthEnd = hasData && !Number.isNaN(Date.parse(capturedAt)) ? monthEndCosts(snapshot, fixedDollars) : null;
  return {
    hasData,
    period: `${year}年${month}月`,
    total: hasData ? total : null,
    forecast: monthEnd?.totalDollars ?? null,
    lowConfidence: monthEnd?.lowConfidence,
    breakdown: [
      { label: 'Cloudflare', value: cloudflare?.totalDollars ?? null },
      { label: 'GitHub', value: github?.totalDollars ?? null },
      { label: 'Google Cloud（推計）', value: readProjects.length > 0 ? snapshotGcpDollars(snapshot) : null },
      { label: '月額固定費', value: fixedDollars },
    ],
    partial: github === null || cloudflare === null || readProjects.length < gcpProjects.length,
  };
}
