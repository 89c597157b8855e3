import { githubBillingSchema } from '../costs/githubBilling';
import { resultOf, z } from '../lib/schema';

/** What people's own computers know about the AI accounts they are logged in to. Percentages are used shares. */

const percent = z.number().nullable();
const text = z.string().nullable();

/** One reading of a Codex account's tightest window. */
export const codexUsageSchema = z.object({
  usedPercent: z.number(),
  /** A week has 10,080; 0 when the reading does not say. */
  windowMinutes: z.number(),
  /** Unix seconds; 0 when the reading does not say. */
  resetsAt: z.number(),
  planType: text,
  limitName: text,
  capturedAt: z.string(),
  email: text.default(null),
  /** Tells that two readings are of the same account. */
  accountId: text.default(null),
  /** Extra credit, apart from the window. */
  creditsBalanceDollars: z.number().nullable().default(null),
});
export type CodexUsage = z.infer<typeof codexUsageSchema>;
export const codexUsageResultSchema = resultOf({ usage: codexUsageSchema.nullable() });

/** The usage of the Claude account of this computer. The resets are in the tool's own words, not times. */
export const claudeUsageSchema = z.object({
  sessionPercent: percent,
  sessionResets: text,
  weekPercent: percent,
  weekResets: text,
});
export type ClaudeUsage = z.infer<typeof claudeUsageSchema>;
export const claudeUsageResultSchema = resultOf({ usage: claudeUsageSchema.nullable() });

/** The separate weekly limit of the model "Fable"; null where the plan has none. */
export const fableLimitShape = {
  fablePercent: percent.default(null),
  fableResetsAt: text.default(null),
};

/** The Claude account that this computer is logged in to. */
export const claudeIdentitySchema = z.object({
  email: z.string(),
  organizationId: z.string(),
  ...fableLimitShape,
});
export type ClaudeIdentity = z.infer<typeof claudeIdentitySchema>;
export const claudeIdentityResultSchema = resultOf({ identity: claudeIdentitySchema.nullable() });

/** A Claude login as its computer published it, kept under the account's organisation. */
export const sharedClaudeIdentitySchema = z.object({
  email: z.string(),
  /** The member whose computer it is. */
  by: z.string(),
  capturedAt: z.string(),
  ...fableLimitShape,
});
export const claudeIdentitiesSchema = z.record(z.string(), sharedClaudeIdentitySchema);
/** By organisation. */
export type ClaudeIdentities = z.infer<typeof claudeIdentitiesSchema>;

/** What the computers of all members publish into one record. Older ones left out some of it. */
export const sharedUsageSchema = z.object({
  claude: claudeUsageSchema.nullable(),
  billing: githubBillingSchema.nullable().default(null),
  /** By Codex account. */
  codexUsages: z.record(z.string(), codexUsageSchema).default({}),
  claudeIdentities: claudeIdentitiesSchema.default({}),
  capturedAt: z.string(),
  /** The member who published last. */
  by: z.string(),
});
export type SharedUsage = z.infer<typeof sharedUsageSchema>;
export const sharedUsageResultSchema = resultOf({ shared: sharedUsageSchema.nullable() });
