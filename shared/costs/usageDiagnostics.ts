import { z } from '../lib/schema';

/** Where this computer's calls of GitHub and the month's money go, summed up from the log of outside calls. */

export const costItemSchema = z.object({
  key: z.string(),
  label: z.string(),
  /** Repositories divide the costs of GitHub Actions once more: they add nothing to the services. */
  scope: z.enum(['service', 'repository']),
  dollars: z.number(),
});
export type CostItem = z.infer<typeof costItemSchema>;

const count = z.number();
const countOrNull = count.nullable();

/** Calls within GitHub's current rate limit. */
const githubUsageSchema = z.object({
  localRequests: count,
  /** How far GitHub's own counter rose meanwhile. */
  rateObservedConsumed: countOrNull,
  /** The part of it that came from elsewhere. */
  unobservedRequests: countOrNull,
  latestRemaining: countOrNull,
  latestLimit: countOrNull,
  /** Seconds since 1970. */
  latestResetAt: countOrNull,
  endpoints: z.array(
    z.object({
      method: z.string(),
      path: z.string(),
      count,
      errors: count,
      totalDurationMs: count,
      averageDurationMs: count,
    }),
  ),
});

const appRateLimitSchema = z.object({
  app: z.string(),
  repo: z.string(),
  limit: count,
  used: count,
  remaining: count,
  resetAt: count,
  observedAt: z.string(),
});

const costTrendSchema = z.object({
  latestCapturedAt: z.string().nullable(),
  previousCapturedAt: z.string().nullable(),
  current: z.array(costItemSchema),
  /** Since the snapshot before, or since the month began. */
  increases: z.array(costItemSchema),
});

export const usageDiagnosticsSchema = z.object({
  generatedAt: z.string(),
  github: githubUsageSchema,
  apps: z.array(appRateLimitSchema),
  cost: costTrendSchema,
  logPath: z.string(),
});
export type UsageDiagnostics = z.infer<typeof usageDiagnosticsSchema>;
