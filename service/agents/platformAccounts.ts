import { type CodexSlot, cloudflareAccountUsageSchema } from '#shared/agents/accounts';
import {
  CODEX_ORDER_CONFLICT,
  type CodexAccountOrder,
  type CodexOrderSaveInput,
  codexAccountOrderSchema,
} from '#shared/agents/codexOrder';
import { PLATFORM_ORIGIN } from '#shared/core/platform';
import { Failure } from '#shared/lib/failure';
import { parseJson } from '#shared/lib/json';
import { failedResultSchema, z } from '#shared/lib/schema';
import { fetchOutside, noReply, type Response, requestCloudflareSharedState } from '../core';

/** The platform's service for the accounts of the automation, asked with the user's login token. */

const ACCOUNTS = '/api/accounts';
const ORDER_PATH = `${ACCOUNTS}/order`;

/** The platform is silent while it measures, account after account. */
const MEASURE_SILENCE_MS = 120_000;

interface Call {
  method: 'GET' | 'POST' | 'PUT';
  path: string;
  body?: object;
  silence?: number;
}

const call = (token: string, { method, path, body, silence }: Call): Promise<Response> =>
  fetchOutside(`${PLATFORM_ORIGIN}${path}`, {
    method,
    headers: { authorization: token, ...(body && { 'content-type': 'application/json' }) },
    body: body && JSON.stringify(body),
    silence,
    // What is sent may be a credential, which must not travel on to wherever a redirect points.
    redirect: 'manual',
  }).catch(noReply);

const readBody = async (reply: Response): Promise<unknown> => parseJson(await reply.text().catch(noReply));

/** The reply as its record, or a failure in the platform's own words. `service` names what was asked. */
async function request<Schema extends z.ZodType>(
  token: string,
  given: Call,
  service: string,
  schema: Schema,
): Promise<z.output<Schema>> {
  const reply = await call(token, given);
  const body = await readBody(reply);
  if (body === undefined) throw new Failure(`${service}エラー（HTTP ${reply.status}）`);
  const refusal = failedResultSchema.safeParse(body);
  if (refusal.success) throw new Failure(refusal.data.error);
  const answer = schema.safeParse(body);
  if (!answer.success) throw new Failure(`${service}の応答が不正です（HTTP ${reply.status}）`);
  return answer.data;
}

const usageReplySchema = z.object({
  ok: z.literal(true),
  data: z.array(cloudflareAccountUsageSchema),
  /** Older platforms always answer what they have. */
  refreshed: z.boolean().default(false),
  nextRefreshAt: z.string().nullable().default(null),
});

function requestAccountUsage(token: string, method: 'GET' | 'POST') {
  const given: Call = { method, path: `${ACCOUNTS}/usage`, silence: MEASURE_SILENCE_MS };
  return request(token, given, 'Cloudflare使用率API', usageReplySchema);
}

/** The accounts as the platform measured them last. */
export async function fetchCloudflareAccountUsage(token: string) {
  return (await requestAccountUsage(token, 'GET')).data;
}

/** Measures them anew, unless the platform has only just done so. */
export async function refreshCloudflareAccountUsage(token: string) {
  const { data, refreshed, nextRefreshAt } = await requestAccountUsage(token, 'POST');
  return { accounts: data, refreshed, nextRefreshAt };
}

const registerResponseSchema = z.object({
  ok: z.literal(true),
  data: z.object({
    slot: z.string(),
    email: z.string().nullable(),
    accountId: z.string().nullable(),
    usage: cloudflareAccountUsageSchema.nullable(),
  }),
});

/** Gives a slot its credential. The platform measures the account right after. */
export async function registerCloudflareCodexCredential(token: string, slot: CodexSlot, credential: string) {
  const path = `${ACCOUNTS}/${slot}/credential`;
  const given: Call = { method: 'PUT', path, body: { credential }, silence: MEASURE_SILENCE_MS };
  return (await request(token, given, 'Cloudflare認証登録API', registerResponseSchema)).data;
}

const accountOrderDataSchema = z.object({ codex: codexAccountOrderSchema.nullable().default(null) });

export async function fetchCloudflareCodexOrder(token: string): Promise<CodexAccountOrder | null> {
  return (await requestCloudflareSharedState(token, ORDER_PATH, accountOrderDataSchema)).codex;
}

const orderReplySchema = z.discriminatedUnion('ok', [
  z.object({ ok: z.literal(true), data: accountOrderDataSchema }),
  failedResultSchema,
]);

/** Fails when somebody else has saved an order since the one that this change was made from. */
export async function saveCloudflareCodexOrder(
  token: string,
  { slots, updatedBy, expectedUpdatedAt }: CodexOrderSaveInput & { updatedBy: string },
): Promise<CodexAccountOrder | null> {
  const body = { provider: 'codex', slots, updatedBy, ...(expectedUpdatedAt && { expectedUpdatedAt }) };
  const reply = await call(token, { method: 'PUT', path: ORDER_PATH, body });
  if (reply.status === 409) throw new Failure(CODEX_ORDER_CONFLICT);
  const answer = orderReplySchema.safeParse(await readBody(reply));
  if (!answer.success) throw new Failure(`Codex枠の順序を保存できませんでした（HTTP ${reply.status}）`);
  if (!answer.data.ok) throw new Failure(answer.data.error);
  return answer.data.data.codex;
}
