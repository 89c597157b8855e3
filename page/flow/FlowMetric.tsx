/*
 * Renders one labelled figure as a small tile, with the tone choosing its border, fill and label
 * colour together.
 */
import clsx from 'clsx';
import type { LucideIcon } from 'lucide-react';

/**
 * Each class is written out in full because Tailwind finds class names by scanning the source;
 * names put together at run time would get no styles.
 */
const TONES = {
  accent: 'border-accent/40 bg-[color-mix(in_srgb,var(--accent)_8%,var(--surface))] text-accent',
  danger: 'border-danger/45 bg-[color-mix(in_srgb,var(--danger)_8%,var(--surface))] text-danger',
  neutral: 'border-line bg-surface text-mute',
};

interface FlowMetricProps {
  icon: LucideIcon;
  label: string;
  value: number | string;
  tone: keyof typeof TONES;
}

/** One figure of the flow page, large enough to be read in passing. */
export const FlowMetric = ({ icon: Icon, label, value, tone }: FlowMetricProps) => (
  <div className={clsx('flow-pop min-w-0 rounded-card border px-3 py-1.5', TONES[tone])}>
    <p className="flex items-center gap-1.5 text-xs font-semibold whitespace-nowrap">
      <Icon aria-hidden className="size-3.5 shrink-0" />
      {label}
    </p>
    <p className="text-xl leading-tight font-bold text-ink tabular-nums">{value}</p>
  </div>
);
