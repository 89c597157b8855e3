import type { IntegrationVm, IntegrationVmFleet } from '#shared/tests/fleet';
import type { Itv2Totals } from '#shared/tests/ledger';
import type { IntegrationLiveProgress } from '#shared/tests/records';

/** The figures that pages show of the ledger, of the machines and of runs under way. */

export type Itv2View = ReturnType<typeof buildItv2View>;

export function buildItv2View(totals: Itv2Totals) {
  const { total, okStale, needsTriage, deferred } = totals;
  const ng = totals.ngFiled + totals.ngUnfiled;
  const okConfirmed = Math.max(0, totals.okCurrent - okStale);
  const executed = Math.min(total, okConfirmed + ng + needsTriage + deferred);
  const remaining = total - executed;
  // Never "100%" while a case is left.
  const percent = remaining === 0 ? 100 : Math.min(99, Math.round((executed / total) * 100));
  return {
    ok: totals.okEver,
    okConfirmed,
    ng,
    unknown: needsTriage,
    deferred,
    stale: okStale,
    retrying: totals.retryable,
    unexecuted: totals.unexecuted,
    total,
    executed,
    remaining,
    percent: total === 0 ? 0 : percent,
  };
}

/** Older test centres count machines for other work among those for tests. */
export const isTestVm = ({ pool, name }: Pick<IntegrationVm, 'pool' | 'name'>): boolean =>
  pool === 'integration' && !name.includes('-deploy-') && !name.includes('-agent-');

/** The places for tests; free ones may have no machine yet. */
export function testPoolCounts(fleet: IntegrationVmFleet | null): { capacity: number; busy: number; idle: number } {
  const machines = fleet?.vms.filter(isTestVm) ?? [];
  const count = (state: IntegrationVm['state']) => machines.filter((machine) => machine.state === state).length;
  const [busy, offline] = [count('busy'), count('offline')];
  const capacity = Math.max(fleet?.pools?.integration.capacity ?? machines.length, busy + offline);
  return { capacity, busy, idle: capacity - busy - offline };
}

/** Null while nobody knows how many cases there are, or how many are done. */
export function livePercent(live: Pick<IntegrationLiveProgress, 'completed' | 'total'> | null): number | null {
  if (!live?.total || live.total < 0 || live.completed === null) return null;
  return Math.min(100, Math.round((live.completed / live.total) * 100));
}
