/*
 * Builds one health record per project from the answers of the page bridge. The name list comes
 * first, then each project is loaded in turn, while the calls for a single project run in
 * parallel. A refused or failed call about one project turns into null and reaches the summarizers
 * as missing data, whereas a refused project list throws and yields no records at all. The board
 * is fetched and delivery judged only when an assessment is asked for.
 */
import { quillmark } from '#bridge/page';
import type { TeamInfo } from '#shared/board/board';
import { cloudflareDeploymentProjectKeyFor, storedProjectName } from '#shared/core/registry';
import type { AppSettings } from '#shared/core/settings';
import type { OperationalHealth } from '#shared/incidents/operationalHealth';
import type {
  AutomationHealth,
  StoredProjectHealth,
  TestHealth,
  WorkflowHealth,
} from '#shared/incidents/projectHealth';
import { assessProjectDelivery, summarizeGitDelivery, summarizeTicketProgress } from './deliveryAssessment';
import { overallHealth, summarizeAutomation, summarizeTests, summarizeWorkflow } from './healthSignals';

interface Signals {
  workflow: WorkflowHealth;
  tests: TestHealth;
  automation: AutomationHealth;
}

/**
 * Stands in for the answers of a project without a deployment key, so no signal calls are made for
 * it. Counts that were not measured are null rather than 0.
 */
const NOT_REGISTERED: Signals = {
  workflow: {
    tone: 'unknown',
    label: '未登録',
    detail: 'Cloudflare実行基盤に未登録のプロジェクトです',
    runnerCount: null,
    vmCount: null,
  },
  tests: {
    tone: 'unknown',
    label: '未設定',
    detail: '別プロジェクトのテスト結果は流用しません',
    progress: null,
    completed: null,
    total: null,
    attention: 0,
    active: false,
  },
  automation: {
    tone: 'unknown',
    label: '未登録',
    detail: 'Cloudflare実行基盤への登録後に監視を開始します',
    incidentCount: 0,
    runUrl: null,
    lastProgressAt: null,
  },
};

/** Every project that the user has to do with: on the ticket server, in the settings, or chosen. */
export function projectNames(
  settings: Pick<AppSettings, 'teamRepos' | 'teamName'>,
  teams: readonly TeamInfo[],
): string[] {
  // Teams are mapped to their stored names before they enter the set, so a project that is also a
  // key of teamRepos appears once and not again under its display name.
  const names = new Set([...teams.map(storedProjectName), ...Object.keys(settings.teamRepos), settings.teamName]);
  return [...names].filter((name) => name.trim() !== '').sort((a, b) => a.localeCompare(b, 'ja'));
}

/** One project after another, so that the service process has time for people meanwhile. */
export async function loadProjects(settings: AppSettings, withAssessment: boolean): Promise<StoredProjectHealth[]> {
  const reply = await quillmark.listTeams();
  // Without the list there is nothing reliable to iterate over, so the whole check fails here and
  // the caller has to catch it.
  if (!reply.ok) throw new Error(reply.error);
  const projects: StoredProjectHealth[] = [];
  for (const name of projectNames(settings, reply.teams)) {
    projects.push(await loadProjectHealth(name, withAssessment));
  }
  return projects;
}

/** What cannot be read of the project shows in its signals; it never fails the check. */
async function loadProjectHealth(teamName: string, withAssessment: boolean): Promise<StoredProjectHealth> {
  const now = new Date();
  // A null key means the project is unknown to the platform; its health is then null as well,
  // which the git summary has to accept.
  const isRegistered = cloudflareDeploymentProjectKeyFor(teamName) !== null;
  const [{ signals, health }, board] = await Promise.all([
    isRegistered ? readSignals(teamName) : { signals: NOT_REGISTERED, health: null },
    withAssessment ? answerOf(quillmark.fetchBoard(teamName)) : null,
  ]);
  const readings = {
    ...signals,
    tickets: summarizeTicketProgress(board?.snapshot ?? null, now),
    git: summarizeGitDelivery(health),
  };
  return {
    teamName,
    overall: overallHealth([signals.workflow.tone, signals.tests.tone, signals.automation.tone]),
    ...signals,
    management: withAssessment ? assessProjectDelivery(readings, now) : null,
    checkedAt: now.toISOString(),
  };
}

async function readSignals(teamName: string): Promise<{ signals: Signals; health: OperationalHealth | null }> {
  // Promise.all cannot reject here, because answerOf turns every failure into null; one broken
  // call leaves the other four usable.
  const [control, progress, runs, campaigns, operations] = await Promise.all([
    answerOf(quillmark.getWorkflowControl(teamName)),
    answerOf(quillmark.getItv2Progress(teamName)),
    answerOf(quillmark.listTestRuns({ teamName })),
    answerOf(quillmark.listTestCampaigns(teamName)),
    answerOf(quillmark.getOperationalHealth(teamName)),
  ]);
  const health = operations?.health ?? null;
  const ledger = progress?.progress ?? null;
  const workflow = summarizeWorkflow(control?.status ?? null);
  // Empty lists look the same whether a call failed or found nothing, so the number of answers, 0
  // to 3, is passed along to tell the two apart.
  const tests = summarizeTests({
    ledger,
    runs: runs?.runs ?? [],
    campaigns: campaigns?.campaigns ?? [],
    answered: [progress, runs, campaigns].filter((answer) => answer !== null).length,
  });
  // Needs the workflow summary first, since a stopped workflow is an input to the automation
  // signal.
  const automation = summarizeAutomation(health, ledger, workflow.tone === 'stopped');
  return { signals: { workflow, tests, automation }, health };
}

/** Null for a call that was refused or failed. */
async function answerOf<Reply extends { ok: boolean }>(call: Promise<Reply>) {
  const reply = await call.catch(() => null);
  return reply?.ok ? (reply as Extract<Reply, { ok: true }>) : null;
}
