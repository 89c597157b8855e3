/*
 * Draws what `dailyCostBreakdown` makes of the history and the daily Cloudflare amounts, or a
 * waiting text while that yields no day.
 */
import type { CostHistoryEntry } from '#shared/costs/costHistory';
import type { CloudflareDailyCost } from '#shared/costs/costSnapshot';
import { DailyCostBarChart } from './DailyCostBarChart';
import { dailyCostBreakdown } from './dailyCosts';

interface CostHistoryChartProps {
  entries: readonly CostHistoryEntry[];
  cloudflareDaily?: readonly CloudflareDailyCost[];
}

/** What each day has added, by service. */
export function CostHistoryChart({ entries, cloudflareDaily = [] }: CostHistoryChartProps) {
  const days = dailyCostBreakdown(entries, cloudflareDaily);
  if (days.length === 0) {
    return (
      <p className="py-10 text-center text-xs text-mute">
        記録が2日分たまると表示されます(1日1回、費用取得時に記録されます)
      </p>
    );
  }
  // `segments` takes all that is left of a day besides its date and total, so a new field there
  // would travel along.
  return <DailyCostBarChart bars={days.map(({ date, total, ...segments }) => ({ date, dollars: total, segments }))} />;
}
