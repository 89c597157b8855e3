import { randomUUID } from 'node:crypto';
import { setTimeout as sleep } from 'node:timers/promises';
import { PLATFORM_ORIGIN } from '#shared/core/platform';
import { Failure } from '#shared/lib/failure';
import { failedResultSchema, z } from '#shared/lib/schema';
import type { QaEnvironment } from '#shared/voice/environments';
import { type QaHistoryTurn, type QaProgress, qaAnswerResultSchema } from '#shared/voice/questions';
import { fetchOutside, noReply } from '../core';
import { isEstimateBreakdownRequest } from './estimateBreakdown';
import { buildQaPrompt } from './questionPrompt';

const POLL_INTERVAL_MS = 5000;
const MAX_POLLS = 360;

interface PlatformQuestion {
  /** The login token. */
  token: string;
  /** The project's key at the question service. */
  projectKey: string;
  question: string;
  /** The question as somebody typed it, when `question` says more than that. */
  typedQuestion?: string;
  imageUrls?: readonly string[];
  ticketContext?: string | null;
  environment?: QaEnvironment | null;
  /** The platform can read the real data of the environment. */
  dataConnected?: boolean;
  /** False: an agent answers in any case. */
  deterministicDataAnswer?: boolean;
  /** Oldest first. */
  history?: readonly QaHistoryTurn[];
  /** The model to answer with, where the platform is not to choose. */
  responseModel?: string;
}

interface AskOptions {
  onProgress?(progress: QaProgress): void;
  wait?(milliseconds: number): Promise<unknown>;
  maximumPolls?: number;
}

const envelopeSchema = z.discriminatedUnion('ok', [
  z.object({ ok: z.literal(true), status: z.string(), result: qaAnswerResultSchema.nullish() }),
  failedResultSchema,
]);

function requestBody(asked: PlatformQuestion) {
  const { question, typedQuestion = question, imageUrls = [], ticketContext = null, environment = null } = asked;
  const { dataConnected = false, deterministicDataAnswer = true, history = [], responseModel } = asked;
  const isDataQuery =
    deterministicDataAnswer && dataConnected && environment !== null && isEstimateBreakdownRequest(typedQuestion);
  return {
    prompt: buildQaPrompt({ question, imageCount: imageUrls.length, ticketContext, history }),
    dataLookupText: typedQuestion,
    dataQueryKind: isDataQuery ? 'estimate_breakdown' : null,
    imageUrls,
    environment,
    responseModel,
  };
}

async function call(token: string, url: string, body?: object) {
  const reply = await fetchOutside(url, {
    method: body ? 'POST' : 'GET',
    headers: { authorization: token, 'content-type': 'application/json' },
    body: body && JSON.stringify(body),
    redirect: 'error',
  }).catch(noReply);
  const envelope = envelopeSchema.safeParse(await reply.json().catch(() => undefined));
  if (!envelope.success) throw new Failure(`Cloudflare質問APIの応答が不正です（HTTP ${reply.status}）`);
  if (!envelope.data.ok) throw new Failure(envelope.data.error);
  if (!reply.ok) throw new Failure(`Cloudflare質問APIエラー（HTTP ${reply.status}）`);
  return envelope.data;
}

/**
 * Asks the platform's agent about a project's code, and its real data where that is connected. The answer
 * comes as Markdown, up to half an hour later.
 */
export async function askViaCloudflare(
  asked: PlatformQuestion,
  { onProgress, wait = sleep, maximumPolls = MAX_POLLS }: AskOptions = {},
): Promise<string> {
  const { token, projectKey } = asked;
  if (!/^[a-z0-9-]{1,32}$/.test(projectKey)) throw new Failure('質問対象のプロジェクトが不正です');
  const url = `${PLATFORM_ORIGIN}/api/qa/projects/${projectKey}/requests/${randomUUID()}`;
  const report = (stage: QaProgress['stage']) => onProgress?.({ stage, runUrl: null, backend: 'cloudflare' });

  report('dispatch');
  let reply = await call(token, url, requestBody(asked));
  report('queued');
  for (let polls = 0; ; polls += 1) {
    const { status, result } = reply;
    if (result) {
      if (!result.ok) throw new Failure(result.error);
      if (!result.answer.trim()) throw new Failure('回答が空でした');
      report('download');
      return result.answer;
    }
    if (['errored', 'terminated', 'complete'].includes(status)) {
      throw new Failure('Cloudflareでの質問処理が失敗しました。もう一度お試しください');
    }
    if (status === 'running') report('running');
    if (polls === maximumPolls) throw new Failure('Cloudflareでの回答生成が30分以内に完了しませんでした');
    if (polls > 0) await wait(POLL_INTERVAL_MS);
    reply = await call(token, url);
  }
}
