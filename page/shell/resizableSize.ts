import { type PointerEvent, useState } from 'react';
import { z } from '#shared/lib/schema';
import { useDrag } from './drag';
import { readStoredRecord, writeStorage } from './pageStorage';

interface Size {
  width: number;
  height: number;
}

export interface ResizableSize {
  storageKey: string;
  /** Asked when the dialog opens, as it may depend on the window. */
  defaultSize(): Size;
  minWidth: number;
  minHeight: number;
}

/** What the largest dialog leaves free of the window. */
const EDGE_MARGIN = 24;

const storedNumber = z.number().optional().catch(undefined);
const storedSizeSchema = z.object({ width: storedNumber, height: storedNumber });

const within = (value: number, min: number, room: number) =>
  Math.min(Math.max(value, min), Math.max(min, room - EDGE_MARGIN));

/** The minimum wins where the window is too small for it. */
const clampToWindow = ({ width, height }: Size, minWidth: number, minHeight: number): Size => ({
  width: within(width, minWidth, window.innerWidth),
  height: within(height, minHeight, window.innerHeight),
});

export function loadStoredSize({ storageKey, defaultSize, minWidth, minHeight }: ResizableSize): Size {
  const usual = defaultSize();
  const stored = readStoredRecord(storageKey, storedSizeSchema);
  return clampToWindow(
    { width: stored?.width ?? usual.width, height: stored?.height ?? usual.height },
    minWidth,
    minHeight,
  );
}

/** The size of a dialog in the middle of the window that people drag at its lower right corner, kept for the next time. */
export function useResizableModalSize(options: ResizableSize) {
  const { storageKey, minWidth, minHeight } = options;
  const [size, setSize] = useState(() => loadStoredSize(options));
  const { dragging, startDrag } = useDrag('nwse-resize');

  function startResize(press: PointerEvent): void {
    let dragged = size;
    startDrag(press, {
      move: (right, down) => {
        // The dialog grows on both sides, so twice the way keeps its corner under the pointer.
        dragged = clampToWindow({ width: size.width + 2 * right, height: size.height + 2 * down }, minWidth, minHeight);
        setSize(dragged);
      },
      drop: () => writeStorage(storageKey, JSON.stringify(dragged)),
    });
  }

  return { size, resizing: dragging, startResize };
}
