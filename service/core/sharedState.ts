import { PLATFORM_ORIGIN } from '#shared/core/platform';
import { Failure } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import { fetchOutside, type Response } from './outside';
import { noReply } from './ticketsClient';

/** The platform's small records that all members of a team share. */
const sharedStateEnvelopeSchema = z.discriminatedUnion('ok', [
  z.object({ ok: z.literal(true), data: z.unknown(), error: z.null() }),
  z.object({ ok: z.literal(false), data: z.null(), error: z.string().min(1) }),
]);

/** The platform's own words for why it did not do what was asked. */
export class SharedStateRefusal extends Failure {
  override name = 'SharedStateRefusal';
}

async function readEnvelope(reply: Response) {
  const body = await reply.json().catch(() => undefined);
  const envelope = sharedStateEnvelopeSchema.safeParse(body);
  if (!envelope.success) throw new Failure(`Cloudflare共有ストアAPIの応答が不正です（HTTP ${reply.status}）`);
  return envelope.data;
}

/** Reads or writes a shared record. Unlike the ticket server, this service takes the token without a scheme word. */
export async function requestCloudflareSharedState<Data extends z.ZodType>(
  token: string,
  path: string,
  schema: Data,
  { method = 'GET', body }: { method?: 'GET' | 'PUT' | 'POST'; body?: object } = {},
): Promise<z.output<Data>> {
  const reply = await fetchOutside(`${PLATFORM_ORIGIN}${path}`, {
    method,
    headers: { authorization: token, ...(body && { 'content-type': 'application/json' }) },
    body: body && JSON.stringify(body),
  }).catch(noReply);
  const envelope = await readEnvelope(reply);
  if (!envelope.ok) throw new SharedStateRefusal(envelope.error);
  if (!reply.ok) throw new Failure(`Cloudflare共有ストアAPIエラー（HTTP ${reply.status}）`);
  const data = schema.safeParse(envelope.data);
  if (!data.success) throw new Failure('Cloudflare共有ストアのデータ形式が不正です');
  return data.data;
}

export function sharedStateProjectPath(
  projectKey: string,
  kind: string,
  refusal = 'Cloudflare共有ストアのプロジェクト指定が不正です',
): string {
  if (!/^[a-z][a-z0-9-]{0,23}$/.test(projectKey)) throw new Failure(refusal);
  return `/api/quillmark/projects/${projectKey}/${kind}`;
}
