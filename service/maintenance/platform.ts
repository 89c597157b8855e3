import { PLATFORM_ORIGIN } from '#shared/core/platform';
import { Failure } from '#shared/lib/failure';
import { parseJson } from '#shared/lib/json';
import type { z } from '#shared/lib/schema';
import { fetchOutside, noReply, wasNeverSent } from '../core';

/** What the platform's data-maintenance service refused, or answered in a form that nobody can read. */
class DataMaintenanceApiError extends Failure {
  override name = 'DataMaintenanceApiError';
  constructor(
    message: string,
    readonly status: number,
  ) {
    super(message);
  }
}

/** One side of the service: documents are changed within seconds, copies read whole databases. */
export interface Side {
  timeout: number;
  /** What to say of a reply in another form than expected. */
  malformed(status: number): string;
}

export interface Call {
  method: 'GET' | 'POST' | 'DELETE';
  path: string;
  body?: object;
}

/** The address of something that belongs to a project. */
export function projectPath(projectKey: string, rest: string): string {
  if (!/^[a-z0-9-]{1,32}$/.test(projectKey)) throw new Failure('データ保守の対象プロジェクトが不正です');
  return `/projects/${projectKey}/${rest}`;
}

/** A write whose answer got lost may have been done. */
function lostReply(error: unknown, method: Call['method']): never {
  if (method !== 'POST' || wasNeverSent(error)) noReply(error);
  throw new Failure('応答がなく、処理が終わったか確認できません。履歴を更新して状態を確認してください', {
    cause: error,
  });
}

/** Asks the service. It says in the reply's body whether it did what it was asked; the HTTP status says nothing. */
export async function callDataMaintenance<Reply extends { ok: true } | { ok: false; error: string }>(
  { timeout, malformed }: Side,
  token: string,
  { method, path, body }: Call,
  schema: z.ZodType<Reply>,
): Promise<Extract<Reply, { ok: true }>> {
  const lost = (error: unknown) => lostReply(error, method);
  const reply = await fetchOutside(`${PLATFORM_ORIGIN}/api/data-maintenance${path}`, {
    method,
    headers: { authorization: token, 'content-type': 'application/json' },
    body: body && JSON.stringify(body),
    redirect: 'error',
    silence: timeout,
    signal: AbortSignal.timeout(timeout),
  }).catch(lost);
  const text = await reply.text().catch(lost);
  const read = schema.safeParse(parseJson(text));
  if (!read.success) throw new DataMaintenanceApiError(malformed(reply.status), reply.status);
  if (!read.data.ok) throw new DataMaintenanceApiError(read.data.error, reply.status);
  return read.data as Extract<Reply, { ok: true }>;
}
