import clsx from 'clsx';
import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { type Tone, toneFill, toneTint } from './looks';

interface BadgeProps {
  tone?: Tone;
  icon?: ReactNode;
  className?: string;
  children: ReactNode;
}

/** A state or a count, in a word. In a heading it keeps the type of the interface. */
export function Badge({ tone = 'neutral', icon, className, children }: BadgeProps) {
  return (
    <span
      className={clsx(
        'inline-flex h-5 shrink-0 items-center gap-1 rounded-full border px-2 font-sans text-xs leading-none font-semibold tracking-normal whitespace-nowrap tabular-nums',
        toneTint[tone],
        className,
      )}
    >
      {icon}
      {children}
    </span>
  );
}

interface ChipProps {
  /** A colour from the data, such as a label's own, shown as a dot. */
  color?: string;
  icon?: ReactNode;
  /** Shows a small X; `removeLabel` names it. */
  onRemove?: () => void;
  removeLabel?: string;
  className?: string;
  children: ReactNode;
}

/** A label, a person, a file: something that belongs to something. */
export function Chip({ color, icon, onRemove, removeLabel = '外す', className, children }: ChipProps) {
  return (
    <span
      className={clsx(
        'inline-flex h-6 max-w-full min-w-0 items-center gap-1.5 rounded-full border border-line bg-surface pr-2.5 pl-2 text-xs text-ink',
        className,
      )}
    >
      {color && <span className="size-2 shrink-0 rounded-full" style={{ background: color }} />}
      {icon}
      <span className="truncate">{children}</span>
      {onRemove && (
        <button
          type="button"
          aria-label={removeLabel}
          onClick={onRemove}
          className="-mr-2 flex size-6 shrink-0 cursor-pointer items-center justify-center rounded-full text-mute hover:text-danger"
        >
          <X className="size-3" />
        </button>
      )}
    </span>
  );
}

interface MeterProps {
  /** What is measured, for assistive technology. */
  label: string;
  value: number;
  max?: number;
  tone?: Tone;
  /** A ground of its own in place of the tone's, for things that have a colour of their own. */
  fill?: string;
  /** The share that is drawn at least, so that the tone shows when nothing is left. */
  least?: number;
  className?: string;
}

export function Meter({
  label,
  value,
  max = 100,
  tone = 'accent',
  fill = toneFill[tone],
  least = 0,
  className,
}: MeterProps) {
  const share = max > 0 ? Math.min(Math.max(value / max, least), 1) : 0;
  return (
    <div className={clsx('relative h-1.5 overflow-hidden rounded-full bg-track', className)}>
      <meter aria-label={label} value={value} max={max} className="sr-only" />
      <div
        className={clsx('h-full origin-left rounded-full transition-transform duration-200 ease-out', fill)}
        style={{ transform: `scaleX(${share})` }}
      />
    </div>
  );
}
