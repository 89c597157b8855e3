import type { CostHistoryEntry } from '#shared/costs/costHistory';
import type { CloudflareDailyCost, CostSnapshot } from '#shared/costs/costSnapshot';
import { sumArtifactDollars } from '#shared/costs/gcpCosts';

/** What a day has added, by service. */
interface DailyCosts {
  date: string;
  cloudflare: number;
  gcp: number;
  github: number;
  total: number;
}
type Amounts = Omit<DailyCosts, 'date' | 'total'>;

const NOTHING: Amounts = { cloudflare: 0, gcp: 0, github: 0 };

/** Storage is no part of any day; entries of earlier versions do not tell it, but the snapshot of today does. */
export function enrichCurrentCostHistory(
  entries: readonly CostHistoryEntry[],
  { capturedAt, gcpProjects }: CostSnapshot,
): readonly CostHistoryEntry[] {
  if (!gcpProjects.some(({ usage }) => usage)) return entries;
  const today = new Date(capturedAt).toISOString().slice(0, 10);
  const gcpArtifactDollars = sumArtifactDollars(gcpProjects);
  return entries.map((entry) => (entry.date === today ? { ...entry, gcpArtifactDollars } : entry));
}

/** The month until that day. What neither GitHub nor Google Cloud has cost is the platform's. */
function monthToDate({ githubDollars, gcpDollars, gcpArtifactDollars, totalDollars }: CostHistoryEntry): Amounts {
  const [github, gcp] = [githubDollars ?? 0, gcpDollars ?? 0];
  return {
    github,
    gcp: Math.max(gcp - (gcpArtifactDollars ?? 0), 0),
    cloudflare: Math.max(totalDollars - github - gcp, 0),
  };
}

/** An entry without a source that the one before had would look like a fall and then a jump. */
const lacksSource = (entry: CostHistoryEntry, baseline: CostHistoryEntry): boolean =>
  (entry.gcpDollars === null && baseline.gcpDollars !== null) ||
  (entry.githubDollars === null && baseline.githubDollars !== null);

/**
 * Each day's costs from a history of monthly sums: what an entry has more than the one before. Where the
 * platform itself tells its daily costs, those count instead.
 */
export function dailyCostBreakdown(
  entries: readonly CostHistoryEntry[],
  cloudflareDaily: readonly CloudflareDailyCost[],
): DailyCosts[] {
  const days = new Map<string, Amounts>();
  const add = (date: string, { cloudflare, gcp, github }: Amounts) => {
    const day = days.get(date) ?? NOTHING;
    days.set(date, {
      cloudflare: day.cloudflare + Math.max(cloudflare, 0),
      gcp: day.gcp + Math.max(gcp, 0),
      github: day.github + Math.max(github, 0),
    });
  };

  const [cloudflareStart] = cloudflareDaily.map(({ date }) => date).sort();
  let [baseline] = entries;
  for (const entry of entries.slice(1)) {
    if (!baseline || lacksSource(entry, baseline)) continue;
    const isSameMonth = entry.date.slice(0, 7) === baseline.date.slice(0, 7);
    const before = isSameMonth ? monthToDate(baseline) : NOTHING;
    const now = monthToDate(entry);
    const isTold = cloudflareStart !== undefined && entry.date >= cloudflareStart;
    add(entry.date, {
      cloudflare: isTold ? 0 : now.cloudflare - before.cloudflare,
      gcp: now.gcp - before.gcp,
      github: now.github - before.github,
    });
    baseline = entry;
  }
  for (const { date, dollars } of cloudflareDaily) add(date, { ...NOTHING, cloudflare: dollars });

  return [...days]
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([date, day]) => ({ date, ...day, total: day.cloudflare + day.gcp + day.github }));
}
