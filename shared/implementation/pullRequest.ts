import { resultOf, z } from '../lib/schema';

export const prDiffFileSchema = z.object({
  filename: z.string(),
  /** added, removed, modified, renamed and others. */
  status: z.string(),
  additions: z.number(),
  deletions: z.number(),
  /** Null where the file is no text, or its change too large. */
  patch: z.string().nullable(),
  previousFilename: z.string().nullable(),
});
export type PrDiffFile = z.infer<typeof prDiffFileSchema>;

/** A pull request and what it changes. The totals are those of all of its files. */
export const prDiffSchema = z.object({
  number: z.number(),
  title: z.string(),
  htmlUrl: z.string(),
  /** open or closed. */
  state: z.string(),
  merged: z.boolean(),
  additions: z.number(),
  deletions: z.number(),
  changedFiles: z.number(),
  files: z.array(prDiffFileSchema),
  /** There are more files than were read. */
  truncated: z.boolean(),
});
export type PrDiff = z.infer<typeof prDiffSchema>;

/** A number alone means a pull request of the chosen project's repository. */
export const prDiffInputSchema = z
  .object({ prUrl: z.url().nullable(), prNumber: z.int().positive().nullable() })
  .refine(({ prUrl, prNumber }) => prUrl !== null || prNumber !== null);
export type PrDiffInput = z.infer<typeof prDiffInputSchema>;

export const prDiffResultSchema = resultOf({ diff: prDiffSchema });
