import { normalizedProjectName } from '#shared/core/registry';
import {
  type ActiveDeployment,
  BUILD_PAGES,
  DEPLOYMENT_ACTIONS,
  type DeploymentAction,
  type DeploymentActionId,
  type DeploymentStatus,
  deploymentActionsConflict,
  type Environment,
  type EnvironmentBranches,
} from '#shared/operations/deployment';

/** The name of the branch behind an environment, or the environment's own while nothing is known of it. */
export const branchFor = (environment: Environment, branches: EnvironmentBranches | undefined): string =>
  branches?.[environment] ?? environment;

export const routeOf = ({ steps }: DeploymentAction, branches: EnvironmentBranches | undefined): string =>
  steps.map(({ source, target }) => `${branchFor(source, branches)} → ${branchFor(target, branches)}`).join(' / ');

/** A project's name, short enough to be seen at a glance: "PelorinTeam" is PELORIN. */
export function projectCodeFor(projectName: string): string {
  const [first = ''] = normalizedProjectName(projectName).split(' ');
  return first.replace(/team$/i, '').toUpperCase();
}

/**
 * The running deployments that people should see. While a new deployment of the dev environment is on its
 * way, one that it replaces is not worth a word.
 */
export const shownDeployments = (status: DeploymentStatus | null, acceptedDevId: string | null): ActiveDeployment[] =>
  (status?.activeDeployments ?? []).filter(
    ({ action, deploymentId }) => acceptedDevId === null || action !== 'development' || deploymentId === acceptedDevId,
  );

/** A deployment of the dev environment holds nobody up. */
export const blockingActions = (shown: readonly ActiveDeployment[]): DeploymentActionId[] =>
  shown.map(({ action }) => action).filter((action) => action !== 'development');

export const visibleActions = (status: DeploymentStatus | null): DeploymentAction[] =>
  DEPLOYMENT_ACTIONS.filter(({ id }) => (status ? status.availableActions.includes(id) : id !== 'development'));

interface Situation {
  status: DeploymentStatus | null;
  blocking: readonly DeploymentActionId[];
  /** A start is under way. */
  isStarting: boolean;
}

export function isActionDisabled(action: DeploymentActionId, { status, blocking, isStarting }: Situation): boolean {
  if (!status || isStarting) return true;
  if (blocking.length > 0) return blocking.some((running) => deploymentActionsConflict(action, running));
  return status.activeAction === null && !status.ready;
}

const BUILD_LOG_HEADING = '直近のビルドログ:';

/** What went wrong, and the end of the build's log where the note brings one. */
export function splitNote(note: string): { text: string; log: string | null } {
  const start = note.indexOf(BUILD_LOG_HEADING);
  if (start < 0) return { text: note, log: null };
  return { text: note.slice(0, start).trim(), log: note.slice(start + BUILD_LOG_HEADING.length).trim() };
}

export const historyLink = (url: string) =>
  url.startsWith(BUILD_PAGES)
    ? { label: 'ビルドログ', name: 'Cloudflareビルドログを開く' }
    : { label: 'GitHub Actions', name: 'GitHub Actionsの実行結果を開く' };
