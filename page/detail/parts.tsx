import type { ReactNode } from 'react';
import { UserAvatar } from '../shell';

/** The small heading of a part of the drawer. */
export function SectionTitle({ icon, title }: { icon?: ReactNode; title: ReactNode }) {
  return (
    <h3 className="flex items-center gap-1.5 text-xs font-bold tracking-wide text-mute uppercase [&>svg]:size-3.5">
      {icon}
      {title}
    </h3>
  );
}

/** One cell of the grid of a ticket's people and dates. */
export function PropertyRow({ label, value }: { label: string; value: ReactNode }) {
  return (
    <div className="min-w-0">
      <dt className="text-xs text-mute">{label}</dt>
      <dd className="mt-0.5 flex min-h-5 min-w-0 items-center gap-2 truncate text-sm tabular-nums">{value}</dd>
    </div>
  );
}

export function PersonChip({ name, memberId }: { name: string; memberId?: string }) {
  return (
    <span className="inline-flex min-w-0 items-center gap-1.5">
      <UserAvatar name={name} memberId={memberId} size={20} />
      <span className="truncate">{name}</span>
    </span>
  );
}
