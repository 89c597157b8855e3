import { type CostSnapshot, snapshotCloudflareFixedDollars, snapshotVariableDollars } from '#shared/costs/costSnapshot';
import { sumArtifactDollars } from '#shared/costs/gcpCosts';
import { utcMonthStart } from '#shared/costs/month';

const MS_PER_DAY = 86_400_000;
/** Before, single days weigh too much. */
const CONFIDENT_AFTER_DAYS = 3;

/** What an amount that grows with the days will be at the end of its month. */
export function forecastMonthEnd(spentDollars: number, now: Date) {
  const start = utcMonthStart(now).getTime();
  const daysInMonth = (Date.UTC(now.getUTCFullYear(), now.getUTCMonth() + 1, 1) - start) / MS_PER_DAY;
  const elapsed = (now.getTime() - start) / MS_PER_DAY;
  const elapsedDays = Math.max(elapsed, 1);
  return {
    projectedDollars: (spentDollars * daysInMonth) / elapsedDays,
    elapsedDays,
    daysInMonth,
    lowConfidence: elapsed < CONFIDENT_AFTER_DAYS,
  };
}

/**
 * The whole month's costs as a snapshot lets expect them. Only use grows with the days: storage and fixed
 * costs count once, in full.
 */
export function monthEndCosts(snapshot: CostSnapshot, fixedMonthlyDollars: number) {
  const storageDollars = sumArtifactDollars(snapshot.gcpProjects);
  const fixedDollars = fixedMonthlyDollars + snapshotCloudflareFixedDollars(snapshot);
  const { projectedDollars, lowConfidence } = forecastMonthEnd(
    Math.max(snapshotVariableDollars(snapshot) - storageDollars, 0),
    new Date(snapshot.capturedAt),
  );
  return {
    projectedDollars,
    storageDollars,
    fixedDollars,
    totalDollars: projectedDollars + storageDollars + fixedDollars,
    lowConfidence,
  };
}
