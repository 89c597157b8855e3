/*
 * Reads the platform's Cloudflare cost and shares a finished snapshot with the platform. The read
 * checks its reply against an envelope that holds either data or an error text; the upload hands
 * its schema to requestCloudflareSharedState.
 */
import { PLATFORM_ORIGIN } from '#shared/core/platform';
import {
  type CloudflareCostDetail,
  type CostSnapshot,
  cloudflareCostDetailSchema,
  costSnapshotSchema,
} from '#shared/costs/costSnapshot';
import { Failure } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import { fetchOutside, noReply, requestCloudflareSharedState } from '../core';

const envelopeSchema = z.discriminatedUnion('ok', [
  z.object({ ok: z.literal(true), data: cloudflareCostDetailSchema, error: z.null() }),
  z.object({ ok: z.literal(false), data: z.null(), error: z.string().min(1) }),
]);

/** What the platform's own Cloudflare account costs, as the platform last saw its bill. */
export async function fetchCloudflareCost(token: string): Promise<CloudflareCostDetail> {
  // A rejected fetch is replaced by what noReply returns, so the lines below treat it like any
  // other reply.
  const reply = await fetchOutside(`${PLATFORM_ORIGIN}/api/costs/cloudflare`, {
    headers: { authorization: token },
  }).catch(noReply);
  const envelope = envelopeSchema.safeParse(await reply.json().catch(() => null));
  // The status is not tested first: a 500 with a well-formed refusal still shows the platform's
  // own error text through the next line, and only a body of neither shape is reported by its
  // status.
  if (!envelope.success) throw new Failure(`Cloudflare費用APIの応答が不正です（HTTP ${reply.status}）`);
  if (!envelope.data.ok) throw new Failure(envelope.data.error);
  return envelope.data.data;
}

/** Lets the other members' devices see the snapshot. */
export const publishCloudflareCostSnapshot = (token: string, snapshot: CostSnapshot): Promise<CostSnapshot> =>
  requestCloudflareSharedState(token, '/api/quillmark/cost-snapshot', costSnapshotSchema, {
    method: 'PUT',
    body: snapshot,
  });
