import clsx from 'clsx';
import type { PointerEvent } from 'react';

interface ResizeGripProps {
  /** The edge of the panel that is dragged. */
  edge: 'left' | 'right';
  resizing?: boolean;
  startResize(press: PointerEvent): void;
}

/** Lies over the edge of a panel that people drag wider or narrower. */
export const ResizeGrip = ({ edge, resizing, startResize }: ResizeGripProps) => (
  <div
    title="ドラッグで幅を変更"
    onPointerDown={(press) => startResize(press)}
    className={clsx(
      'absolute inset-y-0 z-10 w-2 cursor-col-resize touch-none hover:bg-accent/30',
      edge === 'left' ? '-left-1' : '-right-1',
      resizing && 'bg-accent/50',
    )}
  />
);
