/*
 * Answers the requests for the status and the start of a team's deployments and picks one of two
 * ways for each. A team with a project key in the registry goes to the platform with the API key;
 * any other goes to GitHub with the repository and token from the settings. What a way needs is
 * fetched first, so a missing key or token fails before anything is deployed. The handlers check
 * the input and turn errors into texts.
 */
import { answer, handle } from '#bridge/service';
import { cloudflareDeploymentProjectKeyFor, configuredRepositoryForTeam } from '#shared/core/registry';
import type { AppSettings } from '#shared/core/settings';
import { Failure, failureText, parseInput } from '#shared/lib/failure';
import { ownEntry } from '#shared/lib/lookup';
import {
  type DeploymentActionId,
  type DeploymentStartResult,
  type DeploymentStatus,
  deploymentStartInputSchema,
  deploymentStatusInputSchema,
} from '#shared/operations/deployment';
import { loadGhToken, loadSettings, requireApiKey } from '../core';
import { fetchGithubStatus, type GithubProject, startOnGithub } from './githubDeploys';
import { DeploymentStartFailure, startOnPlatform } from './platformDeployStart';
import { fetchPlatformStatus } from './platformDeploys';

const FAILED = 'デプロイ操作に失敗しました';

/**
 * The successful result without its flag, which the handler adds.
 */
type DeploymentStart = Omit<Extract<DeploymentStartResult, { ok: true }>, 'ok'>;

/**
 * Full-width blanks count too: they become one plain space inside a name and vanish at its ends.
 */
const withoutDoubledBlanks = (text: string) => text.replace(/\s+/gu, ' ').trim();

function deploymentRepositoryFor(settings: AppSettings | null, teamName: string): string | null {
  const repositories = settings?.teamRepos ?? {};
  const name = withoutDoubledBlanks(teamName);
  // The registry comes first, then the exact name in the settings, then a name that differs only
  // in blanks. A saved " A  B" is thus found for "A B".
  return (
    configuredRepositoryForTeam(teamName) ??
    ownEntry(repositories, teamName) ??
    Object.entries(repositories).find(([key]) => withoutDoubledBlanks(key) === name)?.[1] ??
    null
  );
}

async function githubProject(teamName: string): Promise<GithubProject> {
  const settings = await loadSettings();
  const repository = deploymentRepositoryFor(settings, teamName);
  // Checked before the token, so when both are missing the repository is the one named.
  if (!repository) throw new Failure('このプロジェクトの参照リポジトリが未設定です。設定ページで指定してください');
  const token = await loadGhToken();
  if (!token) throw new Failure('GitHubトークンが未設定です。設定ページで指定してください');
  return { token, teamName, repository, overrides: ownEntry(settings?.deployBranches ?? {}, teamName) };
}

/** Where the project's environments stand. Nothing of it is kept here. */
export async function deploymentStatusForTeam(teamName: string): Promise<DeploymentStatus> {
  const projectKey = cloudflareDeploymentProjectKeyFor(teamName);
  if (projectKey === null) return fetchGithubStatus(await githubProject(teamName));
  return fetchPlatformStatus(await requireApiKey(), projectKey, teamName);
}

/** Starts an action at once: whoever calls has had people confirm it, above all for production. */
export async function startDeploymentForTeam(teamName: string, action: DeploymentActionId): Promise<DeploymentStart> {
  const common = { identifier: null, action, label: null };
  const projectKey = cloudflareDeploymentProjectKeyFor(teamName);
  if (projectKey === null) {
    const project = await githubProject(teamName);
    await startOnGithub(project, action);
    // The start on GitHub returns no deployments, so the list stays empty and progress shows only
    // in the status.
    return { ...common, repository: project.repository, notice: null, startedDeployments: [] };
  }
  const token = await requireApiKey();
  const actor = (await loadSettings())?.userName ?? '';
  return { ...common, repository: null, ...(await startOnPlatform({ token, projectKey, action, actor })) };
}

export function registerDeployHandlers(): void {
  answer('deploy:status', FAILED, async (input) => {
    const teamName = parseInput(deploymentStatusInputSchema, input, 'プロジェクトの指定が不正です');
    return { status: await deploymentStatusForTeam(teamName) };
  });

  // Catches errors itself, because a failed start must also tell what had started before it
  // failed.
  handle('deploy:start', async (input) => {
    try {
      const { teamName, action } = parseInput(deploymentStartInputSchema, input, 'デプロイ操作の指定が不正です');
      return { ok: true, ...(await startDeploymentForTeam(teamName, action)) };
    } catch (error) {
      const startedDeployments = error instanceof DeploymentStartFailure ? error.startedDeployments : [];
      return { ok: false, error: failureText(error, FAILED), startedDeployments };
    }
  });
}
