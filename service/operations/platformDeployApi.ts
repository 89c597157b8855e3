import { PLATFORM_ORIGIN } from '#shared/core/platform';
import { Failure } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import { fetchOutside, type OutsideRequest } from '../core';

/** The platform's answers about deployments all have this form. */
export const envelopeOf = <Data extends z.ZodType>(data: Data) =>
  z.object({ ok: z.boolean(), data: data.nullable(), error: z.string().nullable() });

interface Question<Envelope> extends OutsideRequest {
  token: string;
  projectKey: string;
  path: string;
  within: number;
  envelope: z.ZodType<Envelope>;
  /** What to say when the answer cannot be read, and when it is a refusal without a text. */
  unreadable: string;
  refused: string;
}

/** Whatever the platform refuses, or answers in another form, fails with a text for people. */
export async function askDeployApi<Data>(question: Question<{ ok: boolean; data: Data | null; error: string | null }>) {
  const { token, projectKey, path, within, envelope, unreadable, refused, headers, ...request } = question;
  if (!/^[a-z0-9-]{1,40}$/.test(projectKey)) throw new Failure('デプロイ先のプロジェクト指定が不正です');
  const reply = await fetchOutside(`${PLATFORM_ORIGIN}/api/deploy/${projectKey}/${path}`, {
    ...request,
    silence: within,
    signal: AbortSignal.timeout(within),
    headers: { ...(headers as Record<string, string> | undefined), authorization: token.trim() },
  });
  const status = `(HTTP ${reply.status})`;
  const answer = envelope.safeParse(await reply.json().catch(() => undefined));
  if (!answer.success) throw new Failure(`${unreadable}${status}`);
  const { ok, data, error } = answer.data;
  if (!reply.ok || !ok) throw new Failure(error ?? `${refused}${status}`);
  return { data, status };
}
