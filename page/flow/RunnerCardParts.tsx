import clsx from 'clsx';
import { ChevronRight, Clock } from 'lucide-react';
import type { ReactNode } from 'react';
import type { IntegrationVm } from '#shared/tests/fleet';
import { Badge, type Tone } from '../kit';
import { elapsedLabel, vmDisplayName } from '../tests';

/** What the cards of machines have in common, whatever the work. */

interface RunnerIdentityProps {
  vm: IntegrationVm;
  /** How the state looks and is called. */
  state: { label: string; tone: Tone; dot: string };
  /** The name that people know the machine by. */
  children: ReactNode;
}

export const RunnerIdentity = ({ vm, state: { label, tone, dot }, children }: RunnerIdentityProps) => (
  <span className="block">
    <span className="flex items-center gap-2 pl-1">
      <span aria-hidden className={clsx('size-1.5 shrink-0 rounded-full', dot)} />
      {children}
    </span>
    <span className="flex items-center justify-between gap-1.5">
      {/* Cut at its beginning, which all machines share. */}
      <span title={vm.name} className="min-w-0 truncate font-mono text-[10px] text-mute [direction:rtl]">
        {vm.name !== vmDisplayName(vm) && <bdi>{vm.name}</bdi>}
      </span>
      <Badge tone={tone} className="h-4.5! px-1.5!">
        {label}
      </Badge>
    </span>
  </span>
);

interface RunnerFootProps {
  startedAt: string | null;
  now: number;
  /** Where the work comes from. */
  children: ReactNode;
}

export function RunnerFoot({ startedAt, now, children }: RunnerFootProps) {
  const elapsed = elapsedLabel(startedAt, now);
  return (
    <span className="mt-auto flex w-full items-center gap-1 text-[10px] text-mute">
      <span className="min-w-0 flex-1 truncate">{children}</span>
      {elapsed !== null && (
        <span className="flex shrink-0 items-center gap-0.5 tabular-nums">
          <Clock aria-hidden className="size-3" />
          {elapsed}
        </span>
      )}
      <ChevronRight aria-hidden className="size-3 shrink-0" />
    </span>
  );
}
