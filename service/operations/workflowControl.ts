/*
 * Answers the two channels that read and set whether a project's automation runs. Both parse their
 * input first and then take one of two ways, depending on the project: the platform's shared
 * state, asked with the API key, or the project's GitHub repository, asked with the GitHub token.
 * Either way ends in the same kind of status, so the caller need not know which side holds the
 * switch. A missing key or token ends the request before anything is sent.
 */
import { answer } from '#bridge/service';
import {
  cloudflareDeploymentProjectKeyFor,
  isCloudflareNativeExecutionTeam,
  workflowControlRepoFor,
} from '#shared/core/registry';
import { Failure, parseInput } from '#shared/lib/failure';
import { trimmedText, type z } from '#shared/lib/schema';
import {
  cloudflareWorkflowControlSchema,
  toWorkflowControlStatus,
  type WorkflowControlStatus,
  workflowControlActionInputSchema,
} from '#shared/operations/workflowControl';
import {
  loadGhToken,
  loadSettings,
  requestCloudflareSharedState,
  requireApiKey,
  sharedStateProjectPath,
} from '../core';
import { fetchGithubWorkflowStatus, type GithubRepository, switchOnGithub } from './githubWorkflow';

const FAILED = 'ワークフローの制御に失敗しました';

async function configuredRepoFor(teamName: string): Promise<string | null> {
  const settings = await loadSettings();
  // Null without saved settings. The platform way passes that on into the status, while the GitHub
  // way refuses.
  return settings && workflowControlRepoFor(settings, teamName);
}

/** Asks the platform for the project's record, which is the new one after a change. */
async function onPlatform(
  teamName: string,
  change?: { action: string; actor: string },
): Promise<WorkflowControlStatus> {
  const projectKey = cloudflareDeploymentProjectKeyFor(teamName);
  if (projectKey === null) throw new Failure('このプロジェクトはCloudflare実行基盤の識別子が未登録です');
  const token = await requireApiKey('トークンが未設定です。設定ページで指定してください');
  const path = sharedStateProjectPath(projectKey, 'workflow-control', 'Cloudflare実行基盤のプロジェクト指定が不正です');
  // Stays undefined without a change, which makes the call below a plain reading.
  const request = change && ({ method: 'PUT', body: change } as const);
  const record = await requestCloudflareSharedState(token, path, cloudflareWorkflowControlSchema, request);
  return toWorkflowControlStatus(record, await configuredRepoFor(teamName));
}

async function githubRepositoryOf(teamName: string): Promise<GithubRepository> {
  const repo = await configuredRepoFor(teamName);
  if (!repo) throw new Failure('このプロジェクトの参照リポジトリが未設定です。設定ページで指定してください');
  const token = await loadGhToken();
  if (!token) throw new Failure('GitHubトークンが未設定です。設定ページで指定してください');
  return { token, repo };
}

async function statusFor(teamName: string): Promise<WorkflowControlStatus> {
  if (isCloudflareNativeExecutionTeam(teamName)) return onPlatform(teamName);
  return fetchGithubWorkflowStatus(await githubRepositoryOf(teamName));
}

/**
 * The team name only picks the way; action and actor are what is sent on.
 */
async function applyAction({
  teamName,
  ...change
}: z.output<typeof workflowControlActionInputSchema>): Promise<WorkflowControlStatus> {
  if (isCloudflareNativeExecutionTeam(teamName)) return onPlatform(teamName, change);
  return switchOnGithub(await githubRepositoryOf(teamName), change);
}

/** The switch of a project's automation: whether agents take up new tickets. */
export function registerWorkflowControlHandlers(): void {
  // Trimming comes before the length check, so a name of blanks is refused like an empty one.
  answer('workflowControl:get', FAILED, async (input) => ({
    status: await statusFor(parseInput(trimmedText(1, Infinity), input, 'プロジェクトの指定が不正です')),
  }));
  answer('workflowControl:set', FAILED, async (input) => ({
    status: await applyAction(parseInput(workflowControlActionInputSchema, input, '停止・開始の指定が不正です')),
  }));
}
