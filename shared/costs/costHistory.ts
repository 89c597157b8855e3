import { resultOf, z } from '../lib/schema';
import { costDateSchema } from './costSnapshot';

/** The month so far as it stood on one day. Null: that source could not be read. */
export const costHistoryEntrySchema = z.object({
  date: costDateSchema,
  githubDollars: z.number().nullable(),
  gcpDollars: z.number().nullable(),
  /** The part of `gcpDollars` that is a whole month's storage from the first day on. */
  gcpArtifactDollars: z.number().min(0).optional(),
  /** What grows with use, never fixed costs. */
  totalDollars: z.number(),
});
export type CostHistoryEntry = z.infer<typeof costHistoryEntrySchema>;

/** In the order of the dates. */
export const costHistoryFileSchema = z.object({ version: z.literal(1), entries: z.array(costHistoryEntrySchema) });

export const costHistoryResultSchema = resultOf({ entries: z.array(costHistoryEntrySchema) });
