/*
 * Draws a native radio or checkbox as a card with a title and an explanation, where a press
 * anywhere on the card counts.
 */
import clsx from 'clsx';
import type { ComponentProps, ReactNode } from 'react';

/**
 * Serves two kinds of element: the has- variants read the input inside a label, while aria-pressed
 * and disabled apply to a button that wears the look itself.
 */
export const choiceLook = clsx(
  'flex cursor-pointer items-start gap-2.5 rounded-card border border-line bg-surface px-3 py-2.5 text-left text-sm hover:border-accent',
  'has-checked:border-accent has-checked:bg-accent/10 has-focus-visible:outline-2 has-focus-visible:outline-accent',
  'aria-pressed:border-accent aria-pressed:bg-accent/10',
  'has-disabled:cursor-default has-disabled:opacity-40 disabled:cursor-default disabled:opacity-40',
);

/**
 * The native title is a plain string, so it is left out to make room for a title of any content.
 */
interface ChoiceCardProps extends Omit<ComponentProps<'input'>, 'title'> {
  title: ReactNode;
  children: ReactNode;
}

/** A choice that takes a sentence to explain: of one among several, or for itself. */
export const ChoiceCard = ({ title, children, ...input }: ChoiceCardProps) => (
  <label className={choiceLook}>
    <input className={input.type === 'checkbox' ? 'kit-checkbox' : 'mt-1 outline-none'} {...input} />
    <span className="min-w-0">
      <span className="block font-semibold">{title}</span>
      <span className="block text-xs wrap-anywhere text-mute">{children}</span>
    </span>
  </label>
);
