import { resultOf, z } from '../lib/schema';

/** The machines that run tests, agents and deployments. */

const count = z.int().min(0);

export const integrationVmJobSchema = z.object({
  id: count,
  name: z.string().min(1),
  runId: count,
  runName: z.string().min(1),
  runTitle: z.string().min(1),
  runUrl: z.url(),
  jobUrl: z.url(),
  startedAt: z.string().nullable(),
});

export const integrationVmSchema = z.object({
  id: count,
  name: z.string().min(1),
  /** The serial number at the end of the name. */
  number: z.int().positive().nullable(),
  /** A pool that this console does not know must not hide the whole fleet. */
  pool: z.enum(['integration', 'agent', 'deploy']).catch('integration'),
  os: z.string().min(1),
  state: z.enum(['busy', 'idle', 'offline']),
  labels: z.array(z.string()),
  job: integrationVmJobSchema.nullable(),
});
export type IntegrationVm = z.infer<typeof integrationVmSchema>;

export const integrationVmPoolsSchema = z.object({
  integration: z.object({ capacity: count, busy: count }),
  agent: z.object({ capacity: count, busy: count }),
  deploy: z.object({ busy: count }),
});

export const integrationVmFleetSchema = z.object({
  fetchedAt: z.string().min(1),
  /** False: the states are right, but the names of some running jobs could not be read. */
  jobDetailsComplete: z.boolean(),
  summary: z.object({ total: count, busy: count, idle: count, offline: count }),
  pools: integrationVmPoolsSchema.nullable().default(null),
  vms: z.array(integrationVmSchema),
});
export type IntegrationVmFleet = z.infer<typeof integrationVmFleetSchema>;
export const integrationVmFleetResultSchema = resultOf({ fleet: integrationVmFleetSchema });
