import { resultOf, trimmedText, z } from '../lib/schema';
import { qaEnvironmentSchema } from '../voice/environments';

/** What a project's services have logged as errors, as the platform groups it. */

export const CLOUD_RUN_ERROR_HOURS = [1, 6, 24, 72, 168] as const;
export const cloudRunErrorHoursSchema = z.literal(CLOUD_RUN_ERROR_HOURS);
export type CloudRunErrorHours = z.infer<typeof cloudRunErrorHoursSchema>;

const count = z.int().min(0);

const sampleSchema = z.object({
  timestamp: z.string(),
  severity: z.string(),
  revision: z.string().nullable(),
  text: z.string(),
  httpStatus: z.int().nullable(),
});

export const cloudRunErrorGroupSchema = z.object({
  /** Names the group within its report. */
  key: z.string(),
  service: z.string(),
  title: z.string(),
  /** ERROR, CRITICAL, ALERT or EMERGENCY; others are accepted. */
  severity: z.string(),
  count,
  firstSeen: z.string(),
  lastSeen: z.string(),
  httpStatuses: z.array(z.int()),
  paths: z.array(z.string()),
  revisions: z.array(z.string()),
  samples: z.array(sampleSchema),
  /** The group's logs in the Google Cloud console. */
  consoleUrl: z.url(),
});
export type CloudRunErrorGroup = z.infer<typeof cloudRunErrorGroupSchema>;

export const cloudRunErrorReportSchema = z.object({
  gcpProjectId: z.string(),
  hours: cloudRunErrorHoursSchema,
  startTime: z.string(),
  endTime: z.string(),
  checkedAt: z.string(),
  total: count,
  /** There were more than could be counted: only the newest are in here. */
  truncated: z.boolean(),
  services: z.array(z.object({ service: z.string(), count })),
  /** In the order of time. */
  buckets: z.array(z.object({ start: z.string(), count })),
  groups: z.array(cloudRunErrorGroupSchema),
  consoleUrl: z.url(),
});
export type CloudRunErrorReport = z.infer<typeof cloudRunErrorReportSchema>;

export const cloudRunErrorsViewSchema = z.object({
  projectKey: z.string(),
  environment: qaEnvironmentSchema.nullable(),
  hours: cloudRunErrorHoursSchema,
  environments: z.array(z.object({ environment: qaEnvironmentSchema, connected: z.boolean() })),
  /** "unsupported": nobody watches the environment. The next two wait for an administrator, who follows `setup`. */
  state: z.enum(['ok', 'unsupported', 'not_connected', 'forbidden']),
  setup: z.object({ gcpProjectId: z.string(), secretName: z.string(), serviceAccountEmail: z.string() }).nullable(),
  report: cloudRunErrorReportSchema.nullable(),
});
export type CloudRunErrorsView = z.infer<typeof cloudRunErrorsViewSchema>;

export const cloudRunErrorsRequestSchema = z.object({
  teamName: trimmedText(1, 50),
  /** Null: the platform chooses, and says which. */
  environment: qaEnvironmentSchema.nullable(),
  hours: cloudRunErrorHoursSchema,
  /** Asks the platform again, however new the last answer is. */
  force: z.boolean().optional(),
});
export type CloudRunErrorsRequest = z.infer<typeof cloudRunErrorsRequestSchema>;

export const cloudRunErrorsResultSchema = resultOf({ view: cloudRunErrorsViewSchema });
