import { resultOf, z } from '../lib/schema';

/** How a project's automation loop is doing (implementation, tests, deployment), as the platform judges it. */

const count = z.int().min(0);
const text = z.string().min(1);

export const operationalIncidentKindSchema = z.enum([
  'agent_limit',
  'deployment_stalled',
  'tests_stalled',
  'workflow_failure',
]);

export const operationalIncidentSchema = z.object({
  kind: operationalIncidentKindSchema,
  title: text,
  detail: text,
  runUrl: z.url().nullable(),
  occurredAt: z.string().nullable(),
});
export type OperationalIncident = z.infer<typeof operationalIncidentSchema>;

/** What the platform answers; it does not know the name by which the console asked. */
export const cloudflareOperationalHealthSchema = z.object({
  repository: text,
  status: z.enum(['healthy', 'running', 'danger', 'unknown']),
  label: text,
  detail: text,
  /** The leading one first. */
  incidents: z.array(operationalIncidentSchema),
  checkedAt: z.iso.datetime(),
  activeRuns: count,
  lastProgressAt: z.string().nullable(),
  deployment: z.object({
    supported: z.boolean(),
    /** Merged changes that are not deployed yet. */
    pendingChanges: z.boolean().nullable(),
    lastSuccessAt: z.string().nullable(),
    failuresAfterSuccess: count,
  }),
  tests: z.object({ lastRunAt: z.string().nullable(), activeRuns: count, consecutiveFailures: count }),
  /** Runs that the platform interrupted and that succeeded when run again: nobody need look at them. */
  recoveredInterruptions: z.object({ count, latestAt: z.string().nullable() }).optional(),
});

export const operationalHealthSchema = cloudflareOperationalHealthSchema.extend({ teamName: text });
export type OperationalHealth = z.infer<typeof operationalHealthSchema>;

export const operationalHealthResultSchema = resultOf({ health: operationalHealthSchema });
