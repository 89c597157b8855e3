import { resultOf, trimmedText, z } from '../lib/schema';

/** A ticket's finished change that waits for a person before it is merged into the development branch. */
export const humanMergePendingSchema = z.object({
  executionId: z.string().min(1),
  identifier: z.string().min(1),
  /** "merging": somebody has released it, and it is on its way. */
  phase: z.enum(['pending', 'merging']),
  /** False once a new instruction has restarted the ticket: this change can no longer be merged. */
  current: z.boolean(),
  pullRequestUrl: z.url(),
  pullRequestNumber: z.int().positive(),
  headSha: z.string().min(7),
  branch: z.string().min(1),
  baseBranch: z.string().min(1),
  previewUrl: z.url().nullable(),
  /** Set once the preview is known to show the change. */
  previewVersion: z.string().nullable(),
  previewError: z.string().nullable(),
  requestedAt: z.string(),
});
export type HumanMergePending = z.infer<typeof humanMergePendingSchema>;

/** In place of an error: the preview is being delivered anew. */
export const PREVIEW_REDEPLOY_PENDING_ERROR = '配信中(反映確認待ち)';

export const humanMergeStatusInputSchema = z.object({
  teamName: trimmedText(1, 50),
  identifier: z.string().regex(/^[A-Z][A-Z0-9]{0,9}-\d{1,9}$/),
});
export type HumanMergeInput = z.input<typeof humanMergeStatusInputSchema>;

export const humanMergeStatusResultSchema = resultOf({ pending: humanMergePendingSchema.nullable() });

const outcome = z.enum(['started', 'already-running']);
export const humanMergeRunSchema = z.object({ outcome, workflowId: z.string().optional() });
export const humanMergeRunResultSchema = resultOf({ outcome, workflowId: z.string().nullable() });

export const humanMergePreviewSchema = z.object({
  previewUrl: z.url(),
  /** The place that shows it. */
  slotProjectKey: z.string().min(1),
  /** The ticket whose preview had to make room. */
  evictedIdentifier: z.string().nullable(),
});
export const humanMergePreviewRedeployResultSchema = resultOf(humanMergePreviewSchema.shape);
