import { resultOf, trimmedText, z } from '../lib/schema';

export const fixedMonthlyCostSchema = z.object({
  label: trimmedText(1, 40),
  dollars: z.number().min(0),
});
export type FixedMonthlyCost = z.infer<typeof fixedMonthlyCostSchema>;

/** The list that all members share. */
export const sharedFixedMonthlyCostsSchema = z.object({
  version: z.literal(1),
  costs: z.array(fixedMonthlyCostSchema),
  updatedAt: z.iso.datetime({ offset: true }),
  updatedBy: trimmedText(1, 30),
});
export type SharedFixedMonthlyCosts = z.infer<typeof sharedFixedMonthlyCostsSchema>;

export const fixedMonthlyCostsResultSchema = resultOf({
  shared: sharedFixedMonthlyCostsSchema,
  /** "migrated": this computer's own list became the shared one. "local": there is no list anywhere. */
  source: z.enum(['shared', 'migrated', 'saved', 'local']),
});
export type FixedMonthlyCostsResult = z.infer<typeof fixedMonthlyCostsResultSchema>;
