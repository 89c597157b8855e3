/*
 * Computes invented costs and usage for the current month from a given time, with no randomness,
 * so the same moment gives the same figures. Most amounts are a daily rate times the days elapsed
 * since the month began in UTC; subscriptions and other fixed costs do not grow. The platform's
 * container costs are instead built day by day, then summed and divided among projects, so the
 * daily list, the product row and the project shares agree.
 */
import type { SharedFixedMonthlyCosts } from '#shared/costs/fixedMonthlyCost';

/** What the sample projects cost: it grows with the days of the month. */

const DAY_MS = 86_400_000;
/**
 * UTC on both sides keeps the month's boundary independent of the machine's time zone.
 */
const monthStart = (now: Date) => Date.UTC(now.getUTCFullYear(), now.getUTCMonth(), 1);
/**
 * A fraction, not a whole number: noon on the 16th gives 15.5, and the first instant of a month
 * gives 0.
 */
const daysSoFar = (now: Date) => (now.getTime() - monthStart(now)) / DAY_MS;

/** GitHub Actions by repository, in dollars a day. */
const ACTIONS = { pelorin: 4.9, fendral: 2.6, 'tavin-erp': 1.1, 'tavin-hr': 0.4, morva: 0.2 };

export function sampleGithubCosts(now: Date) {
  const days = daysSoFar(now);
  // At 15.5 days pelorin's Actions cost 75.95 dollars, and 125 units per dollar round to 9,494.
  // The last two products stay flat all month.
  return [
    ...Object.entries(ACTIONS).map(([repositoryName, dollars]) => ({
      product: 'actions',
      netAmount: dollars * days,
      quantity: Math.round(dollars * days * 125),
      repositoryName,
    })),
    { product: 'copilot', netAmount: 95, quantity: 5 },
    { product: 'git_lfs', netAmount: 5, quantity: 1 },
  ];
}

/** How busy an environment is, beside production. */
const SHARES: Record<string, number> = { dev: 0.12, test: 0.2, staging: 0.08, production: 1 };
/**
 * Relative to pelorin, as the environments are to production, so the daily figures describe
 * pelorin's production.
 */
const SIZES: Record<string, number> = { pelorin: 1, fendral: 0.55, qtm: 0.3 };

/** What a product uses in a day, by the measure's name. */
const DAILY_USAGE: Record<string, number> = {
  'firestore.googleapis.com/document/read_count': 6_400_000,
  'firestore.googleapis.com/document/write_count': 820_000,
  'firestore.googleapis.com/document/delete_count': 41_000,
  'run.googleapis.com/container/cpu/allocation_time': 92_000,
  'run.googleapis.com/container/memory/allocation_time': 184_000,
  'run.googleapis.com/request_count': 310_000,
  'compute.googleapis.com/instance/cpu/reserved_cores': 96,
  'compute.googleapis.com/instance/memory/balloon/ram_size': 384 * 1024 ** 3,
  'compute.googleapis.com/instance/disk/provisioning/size': 2400 * 1024 ** 3,
};

/** Null for a measure that nobody knows. Only the test environments have virtual machines. */
export function sampleUsageOf(projectId: string, metric: string, now: Date): number | null {
  // Checked before the project is looked at, so an unknown measure is null everywhere, while a
  // known one that is not in use is 0.
  const daily = DAILY_USAGE[metric];
  if (daily === undefined) return null;
  const [product = '', environment = ''] = projectId.split('-');
  if (metric.startsWith('compute') && environment !== 'test') return 0;
  // Writes of "fendral-dev" after 10 days: 820,000 × 10 × 0.55 × 0.12 = 541,200. An unlisted
  // product or environment counts as a tenth.
  return daily * daysSoFar(now) * (SIZES[product] ?? 0.1) * (SHARES[environment] ?? 0.1);
}

/** What the platform's containers cost on a day: less on weekends. */
function containerDollarsOn(day: Date): number {
  const isWeekend = [0, 6].includes(day.getUTCDay());
  // The date's remainder adds 0 to 1.40 dollars, so that days differ yet stay repeatable. On the
  // 16th, 112 % 5 is 2, which adds 0.70: 4.10 on a weekday, 1.60 on a weekend.
  return (isWeekend ? 0.9 : 3.4) + ((day.getUTCDate() * 7) % 5) * 0.35;
}

/**
 * The shares add up to 1, so the projects together account for the whole container cost. Keep that
 * sum when adding one.
 */
const CONTAINER_SHARES = { pelorin: 0.46, fendral: 0.27, qtm: 0.13, 'tavin-hr': 0.07, morva: 0.04, unclassified: 0.03 };

export function samplePlatformCosts(now: Date) {
  // Rounding up includes the day in progress with its full amount: 15.5 days give 16 entries. At
  // the month's first instant the list is empty and the container cost is 0.
  const dailyUsage = Array.from({ length: Math.ceil(daysSoFar(now)) }, (_, index) => {
    const day = new Date(monthStart(now) + index * DAY_MS);
    return { date: day.toISOString().slice(0, 10), dollars: containerDollarsOn(day) };
  });
  const containers = dailyUsage.reduce((sum, { dollars }) => sum + dollars, 0);
  const byProduct = [
    { product: 'Containers', dollars: containers },
    { product: 'Workers', dollars: daysSoFar(now) * 0.42 },
    { product: 'D1', dollars: daysSoFar(now) * 0.11 },
    { product: 'R2', dollars: daysSoFar(now) * 0.06 },
  ];
  const usageDollars = byProduct.reduce((sum, { dollars }) => sum + dollars, 0);
  const subscriptions = [
    { name: 'Workers Paid', dollars: 5 },
    { name: 'Pro（tavinlab.example）', dollars: 25 },
  ];
  // The two literal 30s are the sum of the subscriptions above, 5 and 25, and have to change with
  // them.
  return {
    accountId: 'practice',
    accountName: 'タヴィン開発基盤',
    currency: 'USD',
    usageDollars,
    subscriptionDollars: 30,
    totalDollars: usageDollars + 30,
    byProduct,
    subscriptions,
    containerProjects: Object.entries(CONTAINER_SHARES).map(([projectKey, share]) => ({
      projectKey,
      dollars: containers * share,
      cpuTimeSeconds: containers * share * 21_000,
      memoryGibSeconds: containers * share * 64_000,
      diskGbSeconds: containers * share * 180_000,
      egressGb: containers * share * 0.31,
    })),
    dailyUsage,
    capturedAt: new Date(now.getTime() - 25 * 60_000).toISOString(),
  };
}

export const sampleFixedCosts = (now: Date): SharedFixedMonthlyCosts => ({
  version: 1,
  costs: [
    { label: 'Claude Max ×5', dollars: 500 },
    { label: 'ChatGPT Pro ×4', dollars: 800 },
    { label: '監視サービス', dollars: 26 },
  ],
  updatedAt: new Date(now.getTime() - 50 * 60_000).toISOString(),
  updatedBy: '若林楓',
});
