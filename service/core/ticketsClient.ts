import { PLATFORM_ORIGIN } from '#shared/core/platform';
import { Failure } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import { fetchOutside, type Response } from './outside';

/** A failure of the ticket server. `status` is 0 when no reply was received. */
export class TicketsApiError extends Failure {
  override name = 'TicketsApiError';
  constructor(
    message: string,
    readonly status: number,
    options?: ErrorOptions,
  ) {
    super(message, options);
  }
}

const ticketsApiEnvelopeSchema = z.object({
  ok: z.boolean(),
  data: z.unknown().optional(),
  error: z.string().nullable(),
});

type TicketsBody = { json: unknown } | { bytes: Uint8Array; contentType: string };

const UPLOAD_SILENCE_MS = 10 * 60_000;

/** The path carries its query; callers encode each variable segment themselves. */
const ticketsApiUrl = (path: string) => `${PLATFORM_ORIGIN}${path}`;

function encodeBody(body: TicketsBody) {
  return 'json' in body
    ? { content: JSON.stringify(body.json), contentType: 'application/json' }
    : { content: body.bytes, contentType: body.contentType };
}

async function send(token: string, method: string, path: string, body?: TicketsBody): Promise<Response> {
  const sent = body && encodeBody(body);
  return fetchOutside(ticketsApiUrl(path), {
    method,
    headers: {
      Authorization: `Bearer ${token}`,
      ...(sent && { 'Content-Type': sent.contentType }),
    },
    body: sent?.content,
    // The server is silent for as long as a file is on its way, and a slow line takes its time.
    ...(body && 'bytes' in body && { silence: UPLOAD_SILENCE_MS }),
    // What is sent may be a password, which must not travel on to wherever a redirect points.
    redirect: sent ? 'manual' : 'follow',
  });
}

/** For a request to any service of the platform that no reply came to. */
export function noReply(cause?: unknown): never {
  throw new TicketsApiError('チケットのサーバーに接続できません。ネットワークを確認してください', 0, { cause });
}

function parseEnvelope(text: string) {
  try {
    return ticketsApiEnvelopeSchema.safeParse(JSON.parse(text)).data;
  } catch {
    return undefined;
  }
}

/** One request to the ticket server: its reply's data as the caller's record, or a `TicketsApiError`. */
export async function callTicketsApi<Data extends z.ZodType>(
  token: string,
  method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE',
  path: string,
  schema: Data,
  body?: TicketsBody,
): Promise<z.output<Data>> {
  const reply = await send(token, method, path, body).catch(noReply);
  const { status } = reply;
  // At the login itself a 401 means a wrong password, and the server says so in its own words.
  if (status === 401 && !path.startsWith('/api/auth/')) {
    reply.body?.cancel().catch(() => {});
    throw new TicketsApiError(
      'ログインの有効期限が切れたか、ログイン情報が変更されました。もう一度ログインしてください',
      status,
    );
  }
  const envelope = parseEnvelope(await reply.text().catch(noReply));
  if (!envelope || !reply.ok || !envelope.ok) {
    throw new TicketsApiError(envelope?.error ?? `APIエラー(HTTP ${status})`, status);
  }
  const data = schema.safeParse(envelope.data);
  if (!data.success) throw new TicketsApiError('チケットのサーバーから想定外の応答が返りました', status);
  return data.data;
}
