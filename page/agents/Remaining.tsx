import clsx from 'clsx';
import { meterTone } from './figures';

const tones = { danger: 'text-danger', warning: 'text-warning', accent: 'text-ink' };

/** What is left of a quota, in a word. */
export const Remaining = ({ percent, suffix, className }: { percent: number; suffix?: string; className?: string }) => (
  <span className={clsx('tabular-nums', tones[meterTone(percent)], className)}>
    残{percent}%{suffix && ` ${suffix}`}
  </span>
);
