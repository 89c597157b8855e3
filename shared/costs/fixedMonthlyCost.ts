import { trimmedText, z } from '../lib/schema';

export const fixedMonthlyCostSchema = z.object({
  label: trimmedText(1, 40),
  dollars: z.number().min(0),
});
export type FixedMonthlyCost = z.infer<typeof fixedMonthlyCostSchema>;
