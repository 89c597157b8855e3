import { setTimeout as sleep } from 'node:timers/promises';
import { PLATFORM_ORIGIN } from '#shared/core/platform';
import {
  type PlanDecision,
  planDecisionResultSchema,
  type SharedPlan,
  sharedPlanResultSchema,
} from '#shared/implementation/plan';
import { type SharedRescue, sharedRescueResultSchema } from '#shared/implementation/rescue';
import { Failure } from '#shared/lib/failure';
import { resultOf, z } from '#shared/lib/schema';
import { pathSegment } from '../board';
import { fetchOutside, noReply } from '../core';

/** What the platform's agents leave for people beside a ticket: plans to approve, and advice where they are stuck. */

interface Question {
  token: string;
  issueId: string;
  subject: '実装計画' | '推奨対応';
  /** Under the ticket's own address. */
  path: string;
  body?: object;
  /** How a failure's status under a body that tells of success is called. */
  contradiction?: string;
}

async function ask<Answer extends { ok: true }>(
  { token, issueId, subject, path, body, contradiction = `Cloudflare${subject}APIエラー` }: Question,
  schema: z.ZodType<Answer | { ok: false; error: string }>,
): Promise<Answer> {
  const reply = await fetchOutside(`${PLATFORM_ORIGIN}/api/issues/${pathSegment(issueId)}${path}`, {
    method: body ? 'POST' : 'GET',
    headers: { authorization: token, ...(body && { 'content-type': 'application/json' }) },
    body: body && JSON.stringify(body),
  }).catch(noReply);
  const status = `（HTTP ${reply.status}）`;
  const json = await reply.json().catch(() => {
    throw new Failure(`Cloudflare${subject}APIエラー${status}`);
  });
  const answer = schema.safeParse(json);
  if (!answer.success) throw new Failure(`Cloudflare${subject}APIの応答が不正です${status}`);
  if (!answer.data.ok) throw new Failure(answer.data.error);
  if (!reply.ok) throw new Failure(`${contradiction}${status}`);
  return answer.data;
}

/** Null while the ticket has no plan. */
export async function fetchCloudflarePlan(token: string, issueId: string): Promise<SharedPlan | null> {
  return (await ask({ token, issueId, subject: '実装計画', path: '/plan' }, sharedPlanResultSchema)).plan;
}

interface DecidedPlan {
  issueId: string;
  decision: PlanDecision;
  decidedBy: string;
  note?: string;
}

/** Gives the plan as it stands after the decision. */
export async function decideCloudflarePlan(
  token: string,
  { issueId, decision, decidedBy, note }: DecidedPlan,
): Promise<SharedPlan> {
  const body = { decision, decidedBy, ...(note && { note }) };
  return (await ask({ token, issueId, subject: '実装計画', path: '/plan/decision', body }, planDecisionResultSchema))
    .plan;
}

const rescue = { subject: '推奨対応', path: '/rescue' } as const;

/** Null while nobody has asked for advice about the ticket. */
export async function fetchCloudflareRescue(token: string, issueId: string): Promise<SharedRescue | null> {
  return (await ask({ ...rescue, token, issueId }, sharedRescueResultSchema)).shared;
}

const RESCUE_READS = 180;
const RESCUE_PAUSE_MS = 5000;
const startedSchema = resultOf({ runId: z.string().min(1) });

/** Has the platform study the ticket anew and waits for what it finds, a quarter of an hour at most. */
export async function generateCloudflareRescue(
  token: string,
  { issueId, ...body }: { issueId: string; laps: number; force: boolean },
  pause: () => Promise<unknown> = () => sleep(RESCUE_PAUSE_MS),
): Promise<SharedRescue> {
  const start = { ...rescue, token, issueId, body, contradiction: 'Cloudflare Workflow起動エラー' };
  const { runId } = await ask(start, startedSchema);
  for (let read = 1; read <= RESCUE_READS; read += 1) {
    if (read > 1) await pause();
    const found = await fetchCloudflareRescue(token, issueId).catch(() => null);
    if (found?.readiness?.generationId === runId) return found;
  }
  throw new Failure('Cloudflareでの推奨対応生成が15分以内に完了しませんでした');
}
