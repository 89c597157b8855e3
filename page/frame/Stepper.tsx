/*
 * Shows the wizard's steps as numbered circles joined by lines, and supplies the type that names
 * them. The list of steps is the single source for the order, the labels, the total and `StepId`,
 * so the wizard's state can hold only a step listed here.
 */
import clsx from 'clsx';
import { Check } from 'lucide-react';
import { Fragment } from 'react';

/**
 * `as const` keeps the ids as literals; without it `StepId` would widen to plain string and
 * misspelt steps would compile.
 */
const STEP_META = [
  { id: 'name', label: '名前' },
  { id: 'theme', label: 'テーマ' },
  { id: 'voice', label: '音声' },
] as const;
export type StepId = (typeof STEP_META)[number]['id'];

/** How far the wizard has come. */
export function Stepper({ current }: { current: StepId }) {
  // Found in the list by construction, since `StepId` comes from the same entries. For 'theme' it
  // is 1: the first circle gets a check, the second a filled 2, the third an outlined 3. The line
  // into the second circle is coloured, the one into the third is not, and the counter reads 2 /
  // 3.
  const position = STEP_META.findIndex((step) => step.id === current);
  return (
    <div className="setup-sheet mx-auto flex max-w-5xl items-center gap-3 px-6 py-2 text-sm">
      {STEP_META.map((step, index) => (
        <Fragment key={step.id}>
          {index > 0 && <span aria-hidden className={clsx('h-px w-8', index <= position ? 'bg-accent' : 'bg-line')} />}
          <span
            className={clsx(
              'flex size-7 items-center justify-center rounded-full text-xs font-bold',
              index < position && 'bg-accent/15 text-accent',
              index === position && 'bg-accent text-on-accent shadow-[0_0_16px_var(--glow)]',
              index > position && 'border border-line text-mute',
            )}
          >
            {index < position ? <Check className="size-3.5" aria-hidden /> : index + 1}
          </span>
          <span className={index === position ? 'font-semibold' : 'text-mute'}>{step.label}</span>
        </Fragment>
      ))}
      <span className="ml-auto text-xs text-mute tabular-nums">
        ステップ {position + 1} / {STEP_META.length}
      </span>
    </div>
  );
}
