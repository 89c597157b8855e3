import { resultOf, z } from '../lib/schema';

/** What GitHub Actions has cost an organisation this month. Dollars; months are UTC months. */
export const githubBillingSchema = z.object({
  org: z.string().min(1),
  year: z.int(),
  month: z.int().min(1).max(12),
  /** Null when the organisation has set none. */
  budgetDollars: z.number().nullable(),
  /** After free allowances. */
  spentDollars: z.number(),
  capturedAt: z.string(),
});
export type GithubBilling = z.infer<typeof githubBillingSchema>;

export const githubBillingResultSchema = resultOf({ billing: githubBillingSchema });

/** Null without a budget to measure against. */
export function billingRemainingPercent({ budgetDollars, spentDollars }: GithubBilling): number | null {
  if (budgetDollars === null || budgetDollars <= 0) return null;
  return Math.min(Math.max(Math.round(100 - (spentDollars / budgetDollars) * 100), 0), 100);
}

/** The first stays unless the second was read later. */
export function pickNewerBilling(first: GithubBilling | null, second: GithubBilling | null): GithubBilling | null {
  if (!first || !second) return first ?? second;
  return Date.parse(second.capturedAt) > Date.parse(first.capturedAt) ? second : first;
}

/** Whole dollars, rounded down. */
export const formatBillingDollars = (dollars: number): string => `$${Math.floor(dollars)}`;
