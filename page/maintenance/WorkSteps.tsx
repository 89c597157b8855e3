/*
 * Draws the steps of the work as a numbered line, with a check on those already passed. The
 * current step is a zero-based index: 1 gives a check, then a filled 2, then an outlined 3.
 */
import clsx from 'clsx';
import { Check } from 'lucide-react';

/**
 * In the order of the work. Each text is also a React key, so no two may be the same.
 */
const STEPS = ['内容を入力', '差分を確認', '確認して適用'];

/** How far a request or a copy has come. */
export const WorkSteps = ({ current }: { current: number }) => (
  <ol aria-label="作業の流れ" className="flex flex-wrap items-center gap-x-2 gap-y-1 text-xs">
    {STEPS.map((step, index) => (
      <li
        key={step}
        aria-current={index === current ? 'step' : undefined}
        className={clsx(
          'flex items-center gap-2 not-first:before:h-px not-first:before:w-5',
          index <= current ? 'font-semibold text-ink before:bg-accent' : 'text-mute before:bg-line',
        )}
      >
        <span
          className={clsx(
            'flex size-5 items-center justify-center rounded-full text-[10px] font-bold tabular-nums',
            index < current && 'bg-accent/15 text-accent',
            index === current && 'bg-accent text-on-accent',
            index > current && 'border border-line',
          )}
        >
          {index < current ? <Check aria-hidden className="size-3" /> : index + 1}
        </span>
        {step}
      </li>
    ))}
  </ol>
);
