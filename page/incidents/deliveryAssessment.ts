/*
 * Turns the readings of a project into a verdict: a status with its tone, a headline, a comment in
 * sentences and a short list of next actions. The two summaries first reduce the board and the
 * operational health to plain figures, which the assessment takes together with the test, workflow
 * and automation readings. The actions are worked out before the status, since the status and the
 * headline follow from them. Nothing is stored, and the current time can be passed in, so the same
 * input gives the same result.
 */
import type { BoardIssue, BoardSnapshot, WorkflowState } from '#shared/board/board';
import { needsHumanAction } from '#shared/board/labels';
import type { OperationalHealth } from '#shared/incidents/operationalHealth';
import {
  type AutomationHealth,
  type GitDeliverySummary,
  type HealthTone,
  NEXT_ACTIONS_MAX,
  type ProjectManagerAssessment,
  type ProjectManagerStatus,
  type ProjectNextAction,
  type TestHealth,
  type TicketProgressSummary,
  type WorkflowHealth,
} from '#shared/incidents/projectHealth';

/** Whether a project's delivery needs a person today, and for what. Every text follows from rules. */

const HOUR_MS = 3_600_000;
/** An open ticket that nobody has touched for so long is stale. */
const STALE_TICKET_HOURS = 72;
/** Automation that has not moved for so long has stalled. */
const STALLED_DELIVERY_HOURS = 72;
/**
 * Matched against the state's name, so renaming the state on the board stops its tickets from
 * counting as blocked.
 */
const INTAKE_STATE_NAME = '課題発生';

/** Null for a time that is missing or none. */
function ageHours(time: string | null, now: Date): number | null {
  // An empty string parses to NaN, which becomes null below. Ninety minutes give 1.5, and a time
  // in the future counts as 0.
  const age = now.getTime() - Date.parse(time ?? '');
  return Number.isNaN(age) ? null : Math.max(0, age / HOUR_MS);
}

/**
 * Progress is null and not 0, so that a board that could not be read is not taken for one where
 * nothing is done.
 */
const NO_TICKETS: TicketProgressSummary = {
  available: false,
  progress: null,
  completed: 0,
  total: 0,
  active: 0,
  inProgress: 0,
  blocked: 0,
  stale: 0,
};

export function summarizeTicketProgress(board: BoardSnapshot | null, now = new Date()): TicketProgressSummary {
  if (!board) return NO_TICKETS;
  const states = new Map(board.states.map((state) => [state.id, state]));
  // Canceled and duplicate tickets leave the total as well. A ticket whose state is not on the
  // board stays in and counts as open.
  const scoped = board.issues
    .map((issue) => ({ issue, state: states.get(issue.stateId) }))
    .filter(({ state }) => state?.type !== 'canceled' && state?.type !== 'duplicate');
  const active = scoped.filter(({ state }) => state?.type !== 'completed');
  // Of ten tickets with two canceled and six completed, eight are in scope, two are active and
  // progress is 75. Rounding can show 100 with work left: 299 of 300 is 99.67.
  const completed = scoped.length - active.length;
  return {
    available: true,
    progress: scoped.length === 0 ? null : Math.round((completed / scoped.length) * 100),
    completed,
    total: scoped.length,
    active: active.length,
    inProgress: active.filter(({ state }) => state?.type === 'started').length,
    blocked: active.filter(isBlocked).length,
    stale: active.filter(({ issue }) => (ageHours(issue.updatedAt, now) ?? 0) >= STALE_TICKET_HOURS).length,
  };
}

/**
 * Applied to active tickets only, so a completed one that still carries a label does not wait for
 * anybody.
 */
const isBlocked = ({ issue, state }: { issue: BoardIssue; state?: WorkflowState }) =>
  state?.name === INTAKE_STATE_NAME || needsHumanAction(issue);

export function summarizeGitDelivery(health: OperationalHealth | null): GitDeliverySummary {
  // Without a reading both parts are undefined, and each field below falls to its default.
  const { deployment, tests } = health ?? {};
  const lastDeployAt = deployment?.lastSuccessAt ?? null;
  // Pending changes have three values: null means not known, which is not the same as false. The
  // last activity is the first time at hand, in the order progress, test run, deployment, and not
  // the latest of the three.
  return {
    available: health !== null,
    activeRuns: health?.activeRuns ?? 0,
    pendingDeploy: deployment?.pendingChanges ?? null,
    deployFailures: deployment?.failuresAfterSuccess ?? 0,
    lastActivityAt: health?.lastProgressAt ?? tests?.lastRunAt ?? lastDeployAt,
    lastDeployAt,
  };
}

interface DeliveryReadings {
  tickets: TicketProgressSummary;
  tests: TestHealth;
  workflow: WorkflowHealth;
  automation: AutomationHealth;
  git: GitDeliverySummary;
}

export function assessProjectDelivery(readings: DeliveryReadings, now = new Date()): ProjectManagerAssessment {
  const { tickets, tests, git } = readings;
  // A pause comes before everything else. Even with failed deployments, no actions are listed and
  // the status is paused.
  const isPaused = readings.workflow.tone === 'stopped';
  const actions = isPaused ? [] : actionsFor(readings);
  const status = isPaused ? 'paused' : statusFor(readings, actions);
  // The comment puts the full stops after the facts itself, so the fact functions return their
  // text without one.
  return {
    status,
    tone: STATUS_TONES[status],
    headline: headlineFor(status, actions),
    comment: `${ticketFact(tickets)}、${testFact(tests)}。${gitFact(git, tickets, now)}。${STATUS_CLOSINGS[status]}`,
    actions,
    tickets,
    tests,
    git,
  };
}

/** What is due, the most urgent first. Who reads more than a few does none. */
function actionsFor({ tickets, tests, workflow, automation, git }: DeliveryReadings): ProjectNextAction[] {
  // The order is the ranking, because the cut below takes from the end. Required entries stand
  // before those for review, so a required one is not pushed out by them. Two entries share the
  // kind restore_automation and can both be due, so the kind does not identify an entry.
  const due: readonly (ProjectNextAction | false)[] = [
    tickets.blocked > 0 && {
      kind: 'blocked_tickets',
      level: 'required',
      title: `人の判断待ちのチケット${tickets.blocked}件に答える`,
      reason: '課題発生・要人間対応のチケットは、人が答えるまで自動実行が止まったままです',
      count: tickets.blocked,
    },
    automation.tone === 'danger' && {
      kind: 'restore_automation',
      level: 'required',
      title: `自動実行の異常「${automation.label}」を解消する`,
      reason: automation.detail,
      count: null,
    },
    workflow.tone === 'danger' && {
      kind: 'restore_automation',
      level: 'required',
      title: 'ワークフローのエラーを解消する',
      reason: workflow.detail,
      count: null,
    },
    tests.tone === 'danger' && {
      kind: 'test_infrastructure',
      level: 'required',
      title: 'テスト基盤の実行異常を確認する',
      reason: 'テストが起動できない状態で、結果が出ません',
      count: null,
    },
    git.deployFailures > 0 && {
      kind: 'deploy_failures',
      level: 'required',
      title: `直近${git.deployFailures}回のデプロイ失敗の原因を確認し、再実行する`,
      reason: '失敗が続いている間は、完了した変更が本番に届きません',
      count: git.deployFailures,
    },
    workflow.tone === 'warning' && {
      kind: 'workflow_runner',
      level: 'required',
      title: 'Runnerを起動する',
      reason: workflow.detail,
      count: null,
    },
    tests.attention > 0 && {
      kind: 'test_attention',
      level: 'review',
      title: `テストNG・不明${tests.attention}件の内容を確認する`,
      reason: '自動実行は止まりませんが、不具合か仕様かを人が判断する必要があります',
      count: tests.attention,
    },
    git.pendingDeploy === true &&
      git.activeRuns === 0 && {
        kind: 'pending_deploy',
        level: 'review',
        title: '未デプロイの変更を本番に反映するか決める',
        reason: 'マージ済みなのに本番へ反映されていない変更があります',
        count: null,
      },
  ];
  // The headline counts what is left after this cut, so its number matches the list that is shown.
  return due.filter((action) => action !== false).slice(0, NEXT_ACTIONS_MAX);
}

const isRequired = ({ level }: ProjectNextAction) => level === 'required';

function statusFor(readings: DeliveryReadings, actions: readonly ProjectNextAction[]): ProjectManagerStatus {
  const { tickets, tests, workflow, automation, git } = readings;
  // One required action is enough for at_risk; actions that are all for review give watch.
  if (actions.some(isRequired)) return 'at_risk';
  if (actions.length > 0) return 'watch';
  const known = [tests, workflow, automation].filter(({ tone }) => tone !== 'unknown').length;
  // At least two of the five readings must be known. Tickets and git alone suffice, while a
  // healthy workflow with nothing else does not.
  if (known + Number(tickets.available) + Number(git.available) < 2) return 'insufficient';
  return tickets.inProgress > 0 || git.activeRuns > 0 || tests.active ? 'on_track' : 'idle';
}

/**
 * An idle project is as healthy as a busy one; waiting for work is no fault.
 */
const STATUS_TONES: Readonly<Record<ProjectManagerStatus, HealthTone>> = {
  at_risk: 'danger',
  watch: 'warning',
  on_track: 'healthy',
  idle: 'healthy',
  paused: 'stopped',
  insufficient: 'unknown',
};

function headlineFor(status: ProjectManagerStatus, actions: readonly ProjectNextAction[]): string {
  // Built on each call, because two of the texts carry a count.
  const headlines: Readonly<Record<ProjectManagerStatus, string>> = {
    at_risk: `対応が必要なことが${actions.filter(isRequired).length}件あります`,
    watch: `確認しておきたいことが${actions.length}件あります`,
    on_track: '進行中です。対応が必要なものはありません',
    idle: '待機中です。対応が必要なものはありません',
    paused: '計画停止中です。対応は不要です',
    insufficient: '判断できるデータがありません',
  };
  return headlines[status];
}

const STATUS_CLOSINGS: Readonly<Record<ProjectManagerStatus, string>> = {
  at_risk: '',
  watch: '',
  on_track: '',
  idle: '未着手のチケットは異常ではありません。',
  paused: 'ワークフローの停止中は、テストやデプロイの停滞を異常として扱いません。',
  insufficient: 'チケット管理と参照リポジトリの接続を設定すると判定できます。',
};

function ticketFact({ progress, completed, total, inProgress }: TicketProgressSummary): string {
  if (progress === null) return 'チケット進捗は未取得';
  return `チケット進捗${progress}%（${completed}/${total}件完了・進行中${inProgress}件）`;
}

const testFact = ({ progress, label }: TestHealth) => (progress === null ? `テストは${label}` : `テスト${progress}%`);

/**
 * The first match wins, so active runs are told before undeployed changes, and those before failed
 * deployments.
 */
function gitFact(git: GitDeliverySummary, tickets: TicketProgressSummary, now: Date): string {
  if (!git.available) return '自動実行の状況は未取得です';
  if (git.activeRuns > 0) return `自動実行は${git.activeRuns}件実行中です`;
  if (git.pendingDeploy) return '未デプロイの変更があります';
  if (git.deployFailures > 0) return `デプロイは直近${git.deployFailures}回失敗しています`;
  if (tickets.available && tickets.inProgress === 0) {
    return '進行中のチケットがないため、自動実行は待機中です';
  }
  const idleHours = ageHours(git.lastActivityAt, now) ?? 0;
  // Eighty hours read as three days, since part days are dropped.
  if (idleHours >= STALLED_DELIVERY_HOURS) return `自動実行の最終前進は${Math.floor(idleHours / 24)}日前です`;
  return '自動実行は前進しています';
}
