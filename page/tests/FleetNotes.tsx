import { TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';

/** Where the machines would stand: why there are none. */
export const NoMachines = ({ children }: { children: ReactNode }) => (
  <p className="flex items-center justify-center gap-2 rounded-lg border border-dashed border-line px-4 py-5 text-sm text-mute">
    {children}
  </p>
);

/** What is amiss with the machines, or with what is known of them. */
export const FleetWarning = ({ tone = 'text-warning', children }: { tone?: string; children: ReactNode }) => (
  <p role="status" className={`flex items-start gap-1.5 text-xs wrap-anywhere ${tone}`}>
    <TriangleAlert aria-hidden className="mt-0.5 size-3.5 shrink-0" />
    {children}
  </p>
);
