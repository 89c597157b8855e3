import { PLATFORM_HOST } from '../core/platform';
import { resultOf, z } from '../lib/schema';

/** One step of an agent's work or of a GitHub job. Only the platform tells its times and its outcome in words. */
export const runStepSchema = z.object({
  name: z.string(),
  /** queued, in_progress or completed. */
  status: z.string(),
  conclusion: z.string().nullable(),
  startedAt: z.string().nullish(),
  finishedAt: z.string().nullish(),
  summary: z.string().nullish(),
});
export type RunStep = z.infer<typeof runStepSchema>;

export const actionsRunStatusSchema = z.object({
  status: z.string(),
  /** Null while it runs. */
  conclusion: z.string().nullable(),
  /** Where a person can look at the run. */
  htmlUrl: z.string(),
  /** The job whose steps are listed. */
  jobName: z.string().nullable(),
  steps: z.array(runStepSchema),
});
export type ActionsRunStatus = z.infer<typeof actionsRunStatusSchema>;

/** What the platform answers at the signed address of a ticket's execution log. */
export const cloudflareExecutionLogSchema = actionsRunStatusSchema.extend({
  executionId: z.string(),
  log: z.string(),
  truncated: z.boolean(),
});

export const runLogSchema = z.object({
  log: z.string(),
  jobName: z.string().nullable(),
  /** The beginning was left out. */
  truncated: z.boolean(),
});
export type RunLog = z.infer<typeof runLogSchema>;

export const runStatusResultSchema = resultOf({ run: actionsRunStatusSchema });
export const runLogResultSchema = resultOf(runLogSchema.shape);

function platformAddress(text: string): URL | null {
  const url = URL.canParse(text) ? new URL(text) : null;
  return url?.protocol === 'https:' && url.hostname === PLATFORM_HOST ? url : null;
}

/** The address is its own key: whoever has it may read the log. */
export function isCloudflareExecutionLogUrl(text: string): boolean {
  const url = platformAddress(text);
  return (
    url !== null &&
    /^\/api\/issues\/[a-zA-Z0-9-]{1,100}\/execution-log$/.test(url.pathname) &&
    url.searchParams.has('signature')
  );
}

const TEST_RUN_PATH = /^\/api\/test\/projects\/([a-z0-9][a-z0-9-]{0,39})\/runs\/([^/]{1,160})$/;

/** The run of the platform's test centre that an address names. */
export function parseCloudflareTestRunUrl(text: string): { projectKey: string; requestId: string } | null {
  const [, projectKey, requestId] = platformAddress(text)?.pathname.match(TEST_RUN_PATH) ?? [];
  if (!projectKey || !requestId) return null;
  try {
    return { projectKey, requestId: decodeURIComponent(requestId) };
  } catch {
    return null;
  }
}
