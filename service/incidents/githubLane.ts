import { setTimeout as sleep } from 'node:timers/promises';
import type { IncidentStartInput } from '#shared/incidents/lane';
import { Failure } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import { api, githubApiError, type Response, wasNeverSent } from '../core';
import { UncertainStart } from './uncertainStart';

/** The incident lane of projects whose agents run as workflows of their repository. */

const INCIDENT_WORKFLOW = 'linear-agent-incident.yml';
const BRANCH = 'dev';
/** With these GitHub says that it has not taken the request up. */
const RETRYABLE_STATUSES: ReadonlySet<number> = new Set([408, 425, 503]);
/** With these the workflow may run all the same. */
const UNCERTAIN_STATUSES: ReadonlySet<number> = new Set([500, 502, 504]);
const RETRY_DELAYS_MS = [400, 1200];

export interface GithubLane {
  token: string;
  /** Owner and name joined by a slash. */
  repository: string;
}

const workflowPath = ({ repository }: GithubLane) => {
  if (!/^[\w.-]+\/[\w.-]+$/.test(repository)) throw new Failure('参照リポジトリの形式が不正です');
  return `/repos/${repository}/actions/workflows/${INCIDENT_WORKFLOW}`;
};

async function refusal(reply: Response, action: string): Promise<Failure> {
  if (reply.status === 403) {
    // Also a limit or a missing approval reads as 403, and asks for something else.
    const reason = await githubApiError(reply, action);
    return reason.kind === 'permission'
      ? new Failure('GitHubトークンにActions「Read and write」権限がありません。設定ページで権限を追加してください')
      : reason;
  }
  if (reply.status === 404) {
    return new Failure('障害対応ワークフローが見つかりません。リリース完了後にもう一度起票してください');
  }
  return githubApiError(reply, action);
}

export async function assertIncidentWorkflowReady(lane: GithubLane): Promise<void> {
  const reply = await api(lane.token, workflowPath(lane));
  if (!reply.ok) throw await refusal(reply, '障害対応の事前確認');
  const active = z.object({ state: z.literal('active') });
  if (!active.safeParse(await reply.json().catch(() => undefined)).success) {
    throw new Failure('障害対応ワークフローが無効です。GitHub Actionsで有効化してください');
  }
}

/** Starts the workflow. It is asked again only where the request before has certainly done nothing. */
export async function dispatchIncidentResponse(
  lane: GithubLane,
  { issueId, identifier, title, description, severity }: IncidentStartInput,
  { retryDelaysMs = RETRY_DELAYS_MS }: { retryDelaysMs?: readonly number[] } = {},
): Promise<void> {
  await assertIncidentWorkflowReady(lane);
  const inputs = { issue_id: issueId, identifier, title, description, severity };
  const request = { method: 'POST', body: JSON.stringify({ ref: BRANCH, inputs }) };
  for (let attempt = 0; ; attempt += 1) {
    const delay = retryDelaysMs[attempt];
    const reply = await api(lane.token, `${workflowPath(lane)}/dispatches`, request).catch((error) => {
      if (!wasNeverSent(error)) throw new UncertainStart();
      if (delay === undefined) throw error;
    });
    if (reply?.status === 204) return;
    if (reply && UNCERTAIN_STATUSES.has(reply.status)) throw new UncertainStart();
    if (reply && (delay === undefined || !RETRYABLE_STATUSES.has(reply.status))) {
      throw await refusal(reply, '障害対応の開始');
    }
    await sleep(delay);
  }
}
