/*
 * Supplies the building blocks of the status bar: a segment with a tooltip, a coloured dot and a
 * thin divider. The segment picks its element by whether it can be clicked, while the look shared
 * by both forms is put together once.
 */
import clsx from 'clsx';
import type { ReactNode } from 'react';
import { Tooltip } from '../kit';

/**
 * The keys double as the allowed `tone` values, so a new tone needs only an entry here. The dots
 * have their own table below, with 'ok' in place of 'default'.
 */
const tones = { default: '', warn: 'text-warning', danger: 'text-danger', accent: 'text-accent' };
const dotTones = { ok: 'bg-success', warn: 'bg-warning', danger: 'bg-danger', accent: 'bg-accent' };

interface SegmentProps {
  tone?: keyof typeof tones;
  /** The tooltip. */
  title: string;
  onClick?: () => void;
  /**
   * Has an effect only together with `onClick`, as the plain form has nothing to disable.
   */
  disabled?: boolean;
  children: ReactNode;
}

/** One piece of the status bar; with `onClick` a shortcut to where the matter is handled. */
export function Segment({ tone = 'default', title, onClick, disabled, children }: SegmentProps) {
  // Full height and no wrapping keep the pieces on one line; hover, focus and disabled styles are
  // added for the button alone.
  const look = clsx('flex h-full shrink-0 items-center gap-1.5 px-2 whitespace-nowrap', tones[tone]);
  return (
    <Tooltip text={title}>
      {onClick ? (
        <button
          type="button"
          disabled={disabled}
          onClick={onClick}
          className={clsx(
            look,
            'cursor-pointer outline-offset-[-2px] hover:bg-hover hover:text-ink disabled:cursor-default disabled:opacity-50',
          )}
        >
          {children}
        </button>
      ) : (
        <div className={look}>{children}</div>
      )}
    </Tooltip>
  );
}

export const Dot = ({ tone, pulse }: { tone: keyof typeof dotTones; pulse?: boolean }) => (
  <span className={clsx('size-1.5 rounded-full', dotTones[tone], pulse && 'animate-pulse')} />
);

export const Divider = () => <span aria-hidden className="h-3 w-px shrink-0 bg-line" />;
