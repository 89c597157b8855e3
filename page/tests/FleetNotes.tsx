import { TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import type { IntegrationVmFleet } from '#shared/tests/fleet';
import { Spinner } from '../kit';
import { relativeTime, useNow } from '../shell';

/** Where the machines would stand: why there are none. */
export const NoMachines = ({ children }: { children: ReactNode }) => (
  <p className="flex items-center justify-center gap-2 rounded-lg border border-dashed border-line px-4 py-5 text-sm text-mute">
    {children}
  </p>
);

interface UnknownMachinesProps {
  loading: boolean;
  error: string | null;
  /** Said while the machines are asked for the first time. */
  asking: string;
  /** Said when nothing came of it. */
  unknown: string;
}

/** Before any machines are known. A reason stays in sight while they are asked for again and again. */
export const UnknownMachines = ({ loading, error, asking, unknown }: UnknownMachinesProps) => (
  <NoMachines>
    {loading && error === null ? (
      <>
        <Spinner className="size-3.5" /> {asking}
      </>
    ) : (
      <span className="text-center">
        {unknown}
        {error !== null && <small className="block text-xs">{error}</small>}
      </span>
    )}
  </NoMachines>
);

/** How old the news of the machines is, or that newer is on its way. */
export function FleetAge({ fleet, loading }: { fleet: IntegrationVmFleet; loading: boolean }) {
  const now = useNow();
  return (
    <span className="flex min-w-16 items-center justify-end text-xs text-mute tabular-nums">
      {loading ? <Spinner className="size-3.5" /> : `${relativeTime(fleet.fetchedAt, now)}更新`}
    </span>
  );
}

/** What is amiss with the machines, or with what is known of them. */
export const FleetWarning = ({ tone = 'text-warning', children }: { tone?: string; children: ReactNode }) => (
  <p role="status" className={`flex items-start gap-1.5 text-xs wrap-anywhere ${tone}`}>
    <TriangleAlert aria-hidden className="mt-0.5 size-3.5 shrink-0" />
    {children}
  </p>
);
