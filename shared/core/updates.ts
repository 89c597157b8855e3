/*
 * Models the update status as a union told apart by `state`, so that version, percent and message
 * can be read only in the states that carry them, and shapes the release notes result.
 */
import { resultOf, z } from '../lib/schema';

export const updateStatusUnionSchema = z.discriminatedUnion('state', [
  z.object({ state: z.literal('idle') }),
  z.object({ state: z.literal('checking') }),
  z.object({ state: z.literal('available'), version: z.string() }),
  z.object({ state: z.literal('downloading'), percent: z.number() }),
  z.object({ state: z.literal('downloaded'), version: z.string() }),
  z.object({ state: z.literal('none') }),
  z.object({ state: z.literal('error'), message: z.string() }),
]);
export type UpdateStatus = z.infer<typeof updateStatusUnionSchema>;

export const releaseNotesSchema = resultOf({
  version: z.string(),
  notes: z.string(),
});
