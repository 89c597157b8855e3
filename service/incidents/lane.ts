/*
 * Starts the response to an incident ticket on one of two lanes, Cloudflare or a GitHub workflow,
 * chosen by the team's name. The check beforehand and the start make the same choice and resolve
 * their credentials anew. Starts under way are shared by ticket for the whole process.
 */
import { isCloudflareNativeExecutionTeam, workflowControlRepoFor } from '#shared/core/registry';
import type { IncidentSeverity } from '#shared/incidents/incidentLabels';
import type { IncidentStartInput } from '#shared/incidents/lane';
import { Failure } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import {
  loadGhToken,
  loadSettings,
  requestCloudflareSharedState,
  requireApiKey,
  SharedStateRefusal,
  wasNeverSent,
} from '../core';
import { assertIncidentWorkflowReady, dispatchIncidentResponse, type GithubLane } from './githubLane';
import { UncertainStart } from './uncertainStart';

/**
 * Stands in as the actor when there are no settings or the user name is blank after trimming.
 */
const ACTOR = 'tavin-dev-ops';

const startedSchema = z.object({ status: z.literal('started'), executionId: z.string(), identifier: z.string() });

async function cloudflareRuntime(): Promise<{ apiKey: string; actor: string }> {
  const apiKey = await requireApiKey('トークンが未設定です。設定ページで指定してください');
  return { apiKey, actor: (await loadSettings())?.userName.trim() || ACTOR };
}

async function githubRuntime(teamName: string): Promise<GithubLane> {
  const settings = await loadSettings();
  const repository = settings && workflowControlRepoFor(settings, teamName);
  if (!repository) throw new Failure('このプロジェクトの参照リポジトリが未設定です。設定ページで指定してください');
  const token = await loadGhToken();
  if (!token) throw new Failure('GitHubトークンが未設定です。設定ページで指定してください');
  return { repository, token };
}

/** Fails with what is missing when the lane could not start now. Starts nothing. */
export async function prepareIncidentResponse(teamName: string): Promise<void> {
  // For Cloudflare the token is the one prerequisite looked for here. The runtime itself is
  // dropped, because the start builds its own.
  if (isCloudflareNativeExecutionTeam(teamName)) await cloudflareRuntime();
  else await assertIncidentWorkflowReady(await githubRuntime(teamName));
}

/**
 * Takes 1 to 128 characters without a slash: `a.b` passes, `..` and `a/b` fail.
 */
function incidentPath(issueId: string): string {
  // Dots alone survive encoding and would lead to another path.
  if (!/^(?!\.{1,2}$)[^/]{1,128}$/.test(issueId)) throw new Failure('チケットIDの形式が不正です');
  return `/api/issues/${encodeURIComponent(issueId)}/incident`;
}

async function startCloudflareIncident(issueId: string, severity: IncidentSeverity): Promise<void> {
  const path = incidentPath(issueId);
  const { apiKey, actor } = await cloudflareRuntime();
  const body = { severity, actor };
  // A refusal, or a request that never left, keeps its own error because nothing was started.
  // After any other error the start may have happened, which the caller has to be able to tell
  // apart.
  await requestCloudflareSharedState(apiKey, path, startedSchema, { method: 'POST', body }).catch((error) => {
    throw error instanceof SharedStateRefusal || wasNeverSent(error) ? error : new UncertainStart();
  });
}

/** Starts under way, by ticket: whoever asks for the same one meanwhile gets its outcome. */
const starting = new Map<string, Promise<void>>();

/** Has agents mend the ticket at once. An `UncertainStart` may have worked and is not to be repeated unseen. */
export function startIncidentResponse(input: IncidentStartInput): Promise<void> {
  const { issueId, teamName, severity } = input;
  const running = starting.get(issueId);
  // The ticket alone is the key, so a second call with another severity still joins the first.
  if (running) return running;
  const start = async () =>
    isCloudflareNativeExecutionTeam(teamName)
      ? startCloudflareIncident(issueId, severity)
      : dispatchIncidentResponse(await githubRuntime(teamName), input);
  // The entry goes when the start settles, whether it worked or not, so a failed one can be tried
  // again. No await lies between the lookup and `set`, so two callers cannot both begin.
  const started = start().finally(() => starting.delete(issueId));
  starting.set(issueId, started);
  return started;
}
