import clsx from 'clsx';
import type { ReactNode } from 'react';

interface FoldProps {
  open: boolean;
  /** For the button that opens it. */
  id?: string;
  /** How it moves, and what else changes with it. */
  className: string;
  children: ReactNode;
}

/** Content that folds away by its height, whatever that is. Closed, it takes no keys and no focus. */
export const Fold = ({ open, id, className, children }: FoldProps) => (
  <div id={id} inert={!open} className={clsx('grid', open ? 'grid-rows-[1fr]' : 'grid-rows-[0fr]', className)}>
    {/* The padding leaves room for the ring around a field in focus. */}
    <div className="-mx-1 min-h-0 overflow-hidden px-1">{children}</div>
  </div>
);
