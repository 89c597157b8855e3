import { z } from '../lib/schema';

/** The console cannot read Google Cloud's bills: it prices what each project has used this month. */

const amount = z.number().min(0);
/** Missing in records of versions that did not count virtual machines. */
const vmAmount = amount.default(0);

export const gcpServiceUsageSchema = z.object({
  firestoreReads: amount,
  firestoreWrites: amount,
  firestoreDeletes: amount,
  runCpuSeconds: amount,
  runMemoryGibSeconds: amount,
  runRequests: amount,
  /** What is stored now, unlike all the others. */
  artifactStorageGib: amount,
  vmCoreHours: vmAmount,
  vmRamGibHours: vmAmount,
  vmDiskGibHours: vmAmount,
});
export type GcpServiceUsage = z.infer<typeof gcpServiceUsageSchema>;

export const gcpProjectCostSchema = z.object({
  projectId: z.string().min(1),
  ok: z.boolean(),
  error: z.string().nullable(),
  usage: gcpServiceUsageSchema.nullable(),
  estimatedDollars: z.number().nullable(),
});
export type GcpProjectCost = z.infer<typeof gcpProjectCostSchema>;

/** List prices in dollars: Firestore Standard and spot machines in Japan, Cloud Run on demand. */
const GCP_PRICING = {
  firestoreReadPer100k: 0.038,
  firestoreWritePer100k: 0.115,
  firestoreDeletePer100k: 0.013,
  runCpuPerVcpuSecond: 0.000024,
  runMemoryPerGibSecond: 0.0000025,
  runRequestsPerMillion: 0.4,
  artifactStoragePerGibMonth: 0.1,
  vmSpotCorePerHour: 0.01682,
  vmSpotRamPerGibHour: 0.002243,
  vmDiskPerGibMonth: 0.13,
};
const GCP_HOURS_PER_MONTH = 730;

/** Without free allowances and discounts. Storage counts for a whole month, whatever the day. */
export function estimateGcpDollars(usage: GcpServiceUsage) {
  const firestoreDollars =
    (usage.firestoreReads / 100_000) * GCP_PRICING.firestoreReadPer100k +
    (usage.firestoreWrites / 100_000) * GCP_PRICING.firestoreWritePer100k +
    (usage.firestoreDeletes / 100_000) * GCP_PRICING.firestoreDeletePer100k;
  const runDollars =
    usage.runCpuSeconds * GCP_PRICING.runCpuPerVcpuSecond +
    usage.runMemoryGibSeconds * GCP_PRICING.runMemoryPerGibSecond +
    (usage.runRequests / 1_000_000) * GCP_PRICING.runRequestsPerMillion;
  const artifactDollars = usage.artifactStorageGib * GCP_PRICING.artifactStoragePerGibMonth;
  const vmDollars =
    usage.vmCoreHours * GCP_PRICING.vmSpotCorePerHour +
    usage.vmRamGibHours * GCP_PRICING.vmSpotRamPerGibHour +
    (usage.vmDiskGibHours / GCP_HOURS_PER_MONTH) * GCP_PRICING.vmDiskPerGibMonth;
  return {
    firestoreDollars,
    runDollars,
    artifactDollars,
    vmDollars,
    totalDollars: firestoreDollars + runDollars + artifactDollars + vmDollars,
  };
}

/** What stored container images cost a month. It does not grow with the days, so forecasts take it out. */
export const sumArtifactDollars = (projects: readonly GcpProjectCost[]): number =>
  projects.reduce((sum, { usage }) => sum + (usage ? estimateGcpDollars(usage).artifactDollars : 0), 0);
