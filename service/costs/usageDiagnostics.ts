/*
 * Writes cost snapshots to the usage log and condenses the whole log into a summary. Reading
 * parses each line against the known event kinds, splits the events by kind and gives each group
 * to its own aggregator. Cost items are matched between snapshots by key, so the keys written here
 * must stay the same over time for the increases to be right. The aggregators sort for themselves
 * and do not rely on the order of the log.
 */
import type { CostSnapshot } from '#shared/costs/costSnapshot';
import { estimateGcpDollars } from '#shared/costs/gcpCosts';
import { type CostItem, costItemSchema, type UsageDiagnostics } from '#shared/costs/usageDiagnostics';
import { z } from '#shared/lib/schema';
import { loadUsageEvents, recordUsageEvent, usageLogPath } from '../core';

/** What a snapshot says of each service and repository. The platform's own costs are not divided. */
function costSnapshotDiagnosticItems({ github, gcpProjects }: CostSnapshot): CostItem[] {
  // The prefixes keep a product and a repository of the same name apart, as github:product:x and
  // github:repo:x.
  const items: CostItem[] = [
    ...(github?.byProduct ?? []).map(({ product, dollars }) => ({
      key: `github:product:${product}`,
      label: `GitHub / ${product}`,
      scope: 'service' as const,
      dollars,
    })),
    ...(github?.actionsByRepo ?? []).map(({ repositoryName, dollars }) => ({
      key: `github:repo:${repositoryName}`,
      label: `GitHub Actions / ${repositoryName}`,
      scope: 'repository' as const,
      dollars,
    })),
    ...gcpProjects.flatMap(({ projectId, usage }) => {
      // A project without usage figures adds no items, which differs from four items of 0 dollars.
      if (!usage) return [];
      const { firestoreDollars, runDollars, artifactDollars, vmDollars } = estimateGcpDollars(usage);
      const item = (key: string, label: string, dollars: number) => ({
        key: `gcp:${projectId}:${key}`,
        label: `${projectId} / ${label}`,
        scope: 'service' as const,
        dollars,
      });
      return [
        item('firestore', 'Firestore', firestoreDollars),
        item('run', 'Cloud Run', runDollars),
        item('artifact', 'Artifact Registry', artifactDollars),
        item('vm', 'VM (Compute Engine)', vmDollars),
      ];
    }),
  ];
  // NaN, infinite and negative amounts never reach the log. A later comparison treats such a
  // missing item as 0.
  return items.filter(({ dollars }) => Number.isFinite(dollars) && dollars >= 0);
}

/**
 * Stores two times: at is when the line is written, capturedAt when the costs were taken.
 * Recording one snapshot again repeats capturedAt, by which aggregateCostDiagnostics folds the
 * records into one. The field via is written but not read back by the schema below.
 */
export function recordCostSnapshotDiagnostic(snapshot: CostSnapshot): void {
  recordUsageEvent({
    kind: 'cost-snapshot',
    at: new Date().toISOString(),
    capturedAt: snapshot.capturedAt,
    via: snapshot.via,
    items: costSnapshotDiagnosticItems(snapshot),
  });
}

/**
 * An unreadable number becomes null instead of failing the line, so the call itself still counts
 * as a request.
 */
const numberOrNull = z.number().nullable().catch(null);
const githubEventSchema = z.object({
  kind: z.literal('github-api'),
  at: z.string(),
  method: z.string(),
  path: z.string(),
  status: z.number(),
  durationMs: z.number(),
  rate: z
    .object({ limit: numberOrNull, remaining: numberOrNull, used: numberOrNull, resetAt: numberOrNull })
    .nullable()
    .catch(null),
});
type GithubEvent = z.infer<typeof githubEventSchema>;

/**
 * Unlike the rate of a GitHub call, the items have no fallback here: one item that does not fit
 * costs the whole record.
 */
const costEventSchema = z.object({
  kind: z.literal('cost-snapshot'),
  at: z.string(),
  capturedAt: z.string(),
  items: z.array(costItemSchema),
});
type CostEvent = z.infer<typeof costEventSchema>;

/** What an automation app has left of its rate limit. Other tools write these lines. */
const appEventSchema = z.object({
  kind: z.literal('app-rate-limit'),
  at: z.string(),
  app: z.string(),
  repo: z.string(),
  limit: z.number(),
  used: z.number(),
  remaining: z.number(),
  resetAt: z.number(),
  observedAt: z.string(),
});
type AppEvent = z.infer<typeof appEventSchema>;

/**
 * The field kind picks the schema, and a line of another kind fails the parse.
 */
const eventSchema = z.discriminatedUnion('kind', [githubEventSchema, costEventSchema, appEventSchema]);

/** ISO times compare as text. */
const byTime = <Event extends { at: string }>(events: readonly Event[]): Event[] =>
  events.toSorted((a, b) => (a.at < b.at ? -1 : Number(a.at > b.at)));

/** The calls since GitHub last began to count anew; all of them when it never said when that was. */
function latestRateWindow(events: readonly GithubEvent[]): GithubEvent[] {
  const ordered = byTime(events);
  // The newest call that names a reset decides, even if later calls carry no rate at all.
  const resetAt = ordered.findLast(({ rate }) => typeof rate?.resetAt === 'number')?.rate?.resetAt;
  // Calls without a rate, such as those that got no reply, fall out as soon as a reset is known,
  // because nothing ties them to a window.
  return resetAt === undefined ? ordered : ordered.filter(({ rate }) => rate?.resetAt === resetAt);
}

function endpointsOf(events: readonly GithubEvent[]): UsageDiagnostics['github']['endpoints'] {
  const endpoints = new Map<string, UsageDiagnostics['github']['endpoints'][number]>();
  for (const { method, path, status, durationMs } of events) {
    const key = `${method} ${path}`;
    const known = endpoints.get(key) ?? { method, path, count: 0, errors: 0, totalDurationMs: 0, averageDurationMs: 0 };
    const count = known.count + 1;
    const totalDurationMs = known.totalDurationMs + durationMs;
    // The average is taken anew from the unrounded total, so rounding does not build up: 100 and
    // 201 ms give 301 / 2 = 150.5, stored as 151. Status 0 counts as an error like 400 and above.
    endpoints.set(key, {
      ...known,
      count,
      errors: known.errors + Number(status === 0 || status >= 400),
      totalDurationMs,
      averageDurationMs: Math.round(totalDurationMs / count),
    });
  }
  // The endpoints with the most calls come first; on a tie the one that took more time in total
  // leads.
  return [...endpoints.values()].sort((a, b) => b.count - a.count || b.totalDurationMs - a.totalDurationMs);
}

function aggregateGithubApiDiagnostics(events: readonly GithubEvent[]): UsageDiagnostics['github'] {
  const window = latestRateWindow(events);
  // Calls that do not say how much is used stay in localRequests but cannot serve as a reading.
  const rates = window.flatMap(({ rate }) => (typeof rate?.used === 'number' ? { ...rate, used: rate.used } : []));
  const [first, last] = [rates[0], rates.at(-1)];
  // With used at 10, 11 and 15 this is 5, of which the two later calls explain 2, leaving 3
  // unobserved. A single reading is both first and last and gives 0; no reading gives null,
  // meaning unknown. A falling count is held at 0.
  const consumed = first && last ? Math.max(last.used - first.used, 0) : null;
  return {
    localRequests: window.length,
    rateObservedConsumed: consumed,
    // The first call only tells where the count stood.
    unobservedRequests: consumed === null ? null : Math.max(consumed - (rates.length - 1), 0),
    latestRemaining: last?.remaining ?? null,
    latestLimit: last?.limit ?? null,
    latestResetAt: last?.resetAt ?? null,
    endpoints: endpointsOf(window),
  };
}

function aggregateAppRateLimits(events: readonly AppEvent[]): UsageDiagnostics['apps'] {
  const latest = new Map<string, AppEvent>();
  for (const event of events) {
    const known = latest.get(event.app);
    // The comparison is of text and strict, so of two readings with the same observedAt the one
    // that stands first in the log is kept.
    if (!known || event.observedAt > known.observedAt) latest.set(event.app, event);
  }
  // The fields kind and at serve only the log and are taken off before the limits are returned.
  return [...latest.values()].sort((a, b) => a.app.localeCompare(b.app)).map(({ kind: _, at: __, ...limit }) => limit);
}

function aggregateCostDiagnostics(events: readonly CostEvent[]): UsageDiagnostics['cost'] {
  // Of two records of one snapshot the later counts.
  const recorded = new Map(byTime(events).map((event) => [event.capturedAt, event]));
  // The map has made capturedAt unique, so the comparison needs no case for equal values.
  const snapshots = [...recorded.values()].sort((a, b) => (a.capturedAt < b.capturedAt ? -1 : 1));
  const [latest, previous] = [snapshots.at(-1), snapshots.at(-2)];
  // Serves both lists: it drops what is 0 or less, which for the increases means all costs that
  // stayed level or fell, and puts the largest first.
  const rank = (items: readonly CostItem[]) =>
    items.filter(({ dollars }) => dollars > 0).toSorted((a, b) => b.dollars - a.dollars);

  // A new month counts from nothing.
  const isSameMonth = previous?.capturedAt.slice(0, 7) === latest?.capturedAt.slice(0, 7);
  // With a single snapshot previous is undefined, the months differ and the map is empty, so every
  // cost counts in full. The same happens from 2026-03-31 to 2026-04-01: an amount of 1 after 7 is
  // an increase of 1. Within a month 8 after 5 gives 3.
  const before = new Map(isSameMonth ? previous?.items.map(({ key, dollars }) => [key, dollars]) : []);
  const items = latest?.items ?? [];
  return {
    latestCapturedAt: latest?.capturedAt ?? null,
    previousCapturedAt: previous?.capturedAt ?? null,
    current: rank(items),
    increases: rank(items.map((item) => ({ ...item, dollars: item.dollars - (before.get(item.key) ?? 0) }))),
  };
}

/** Sums up what the log says. Lines that are none of the known events are passed over. */
export function aggregateUsageDiagnostics(lines: readonly unknown[]): Omit<UsageDiagnostics, 'logPath'> {
  // A failed parse has no data, and the empty array in its place makes flatMap drop the line.
  const events = lines.flatMap((line) => eventSchema.safeParse(line).data ?? []);
  return {
    generatedAt: new Date().toISOString(),
    github: aggregateGithubApiDiagnostics(events.filter((event) => event.kind === 'github-api')),
    apps: aggregateAppRateLimits(events.filter((event) => event.kind === 'app-rate-limit')),
    cost: aggregateCostDiagnostics(events.filter((event) => event.kind === 'cost-snapshot')),
  };
}

/** Fails when there is a log that cannot be read. */
export async function loadUsageDiagnosticsSummary(): Promise<UsageDiagnostics> {
  // Only the reading can be refused for an unreadable log; the aggregation passes over single bad
  // lines. The path is added here because the aggregation knows nothing of files.
  return { ...aggregateUsageDiagnostics(await loadUsageEvents()), logPath: usageLogPath() };
}
