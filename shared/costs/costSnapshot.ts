import { resultOf, z } from '../lib/schema';
import { gcpProjectCostSchema } from './gcpCosts';

/** What the month has cost so far. Dollars, never rounded; months and dates are those of UTC. */

const text = z.string().min(1);
const amount = z.number().min(0);

export const githubCostDetailSchema = z.object({
  org: text,
  totalDollars: z.number(),
  /** The part of GitHub Actions, which alone has a budget. */
  actionsDollars: z.number(),
  budgetDollars: z.number().nullable(),
  /** Both lists begin with the largest amount. */
  byProduct: z.array(z.object({ product: z.string(), dollars: z.number() })),
  actionsByRepo: z.array(z.object({ repositoryName: z.string(), dollars: z.number() })),
});
export type GithubCostDetail = z.infer<typeof githubCostDetailSchema>;

/** The real charge for containers, divided among the projects by what they used. */
const cloudflareContainerProjectCostSchema = z.object({
  projectKey: text,
  dollars: amount,
  cpuTimeSeconds: amount,
  memoryGibSeconds: amount,
  diskGbSeconds: amount,
  egressGb: amount,
});

export const costDateSchema = z.string().regex(/^\d{4}-\d{2}-\d{2}$/);

/** The same charge, divided among the days. */
const cloudflareDailyCostSchema = z.object({ date: costDateSchema, dollars: amount });
export type CloudflareDailyCost = z.infer<typeof cloudflareDailyCostSchema>;

export const cloudflareCostDetailSchema = z.object({
  accountId: text,
  accountName: text,
  currency: z.string().length(3),
  /** Grows with the days. */
  usageDollars: amount,
  /** Plans, as a monthly amount. */
  subscriptionDollars: amount,
  totalDollars: amount,
  byProduct: z.array(z.object({ product: text, dollars: amount })),
  subscriptions: z.array(z.object({ name: text, dollars: amount })),
  containerProjects: z.array(cloudflareContainerProjectCostSchema).default([]),
  containerProjectError: z.string().nullable().default(null),
  dailyUsage: z.array(cloudflareDailyCostSchema).default([]),
  capturedAt: z.iso.datetime({ offset: true }),
});
export type CloudflareCostDetail = z.infer<typeof cloudflareCostDetailSchema>;

export const costSnapshotSchema = z.object({
  capturedAt: z.string(),
  year: z.int(),
  month: z.int().min(1).max(12),
  github: githubCostDetailSchema.nullable(),
  /** Why the part is missing. */
  githubError: z.string().nullable(),
  cloudflare: cloudflareCostDetailSchema.nullable().default(null),
  cloudflareError: z.string().nullable().default(null),
  gcpProjects: z.array(gcpProjectCostSchema),
  /** Who took it: once the automation did too. */
  via: z.enum(['pipeline', 'local']).default('local'),
});
export type CostSnapshot = z.infer<typeof costSnapshotSchema>;

export const costSnapshotResultSchema = resultOf({ snapshot: costSnapshotSchema });

export const snapshotGcpDollars = ({ gcpProjects }: CostSnapshot): number =>
  gcpProjects.reduce((sum, { estimatedDollars }) => sum + (estimatedDollars ?? 0), 0);

/** What grows with use. */
export const snapshotVariableDollars = (snapshot: CostSnapshot): number =>
  (snapshot.github?.totalDollars ?? 0) + snapshotGcpDollars(snapshot) + (snapshot.cloudflare?.usageDollars ?? 0);

export const snapshotCloudflareFixedDollars = ({ cloudflare }: CostSnapshot): number =>
  cloudflare?.subscriptionDollars ?? 0;
