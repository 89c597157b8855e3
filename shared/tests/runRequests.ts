import { resultOf, z } from '../lib/schema';
import { testProjectSchema } from './records';

/** What the page asks about runs that exist. */

export const listRunsInputSchema = z.object({
  teamName: testProjectSchema,
  /** The units whose latest runs the page wants to see. */
  unitIds: z.array(z.string().trim().min(1).max(100)).max(100).default([]),
});
export type ListRunsInput = z.input<typeof listRunsInputSchema>;

export const integrationRunRefSchema = z.object({
  runId: z.int(),
  requestId: z.string().min(1),
  teamName: testProjectSchema,
});
export type IntegrationRunRef = z.input<typeof integrationRunRefSchema>;

export const cancelIntegrationRunInputSchema = z.object({
  teamName: testProjectSchema,
  runId: z.int().positive(),
  requestId: z.string().regex(/^\S{1,160}$/, 'requestIdが不正です'),
});
export type CancelIntegrationRunInput = z.input<typeof cancelIntegrationRunInputSchema>;
export const cancelIntegrationRunResultSchema = resultOf({ alreadyCompleted: z.boolean().default(false) });

export const cancelAllIntegrationRunsInputSchema = z.object({ teamName: testProjectSchema });
export type CancelAllIntegrationRunsInput = z.input<typeof cancelAllIntegrationRunsInputSchema>;
/** How many runs were stopped, and whether the ledger's automatic dispatch was stopped with them. */
export const cancelledRunsSchema = z.object({
  cancelled: z.int().min(0),
  dispatchingStopped: z.boolean().default(false),
});
export type CancelledRuns = z.infer<typeof cancelledRunsSchema>;
export const cancelAllIntegrationRunsResultSchema = resultOf(cancelledRunsSchema.shape);
