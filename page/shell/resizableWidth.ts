import { type PointerEvent, useState, useSyncExternalStore } from 'react';
import { useDrag } from './drag';
import { readStorage, writeStorage } from './pageStorage';

interface ResizableWidth {
  storageKey: string;
  defaultWidth: number;
  minWidth: number;
  /** The largest share of the window. It wins over the minimum in a narrow window. */
  maxRatio: number;
  /** The window's edge that the panel hangs on: the right one, unless told otherwise. */
  anchor?: 'left' | 'right';
}

export function loadStoredWidth(storageKey: string, fallback: number): number {
  const width = Number(readStorage(storageKey));
  return Number.isFinite(width) && width > 0 ? width : fallback;
}

/** The width after the pointer has moved `delta` pixels to the right. */
export function draggedWidth(
  start: number,
  delta: number,
  { minWidth, maxRatio, anchor }: Pick<ResizableWidth, 'minWidth' | 'maxRatio' | 'anchor'>,
  windowWidth: number,
): number {
  const proposed = anchor === 'left' ? start + delta : start - delta;
  return Math.min(Math.max(proposed, minWidth), windowWidth * maxRatio);
}

/** The width of a panel that people drag wider or narrower, kept for the next time. */
export function useResizableWidth({ storageKey, defaultWidth, ...limits }: ResizableWidth) {
  const [width, setWidth] = useState(() => loadStoredWidth(storageKey, defaultWidth));
  const { dragging, startDrag } = useDrag('col-resize');

  /** For the press on the panel's grip. Give the width on screen where there is less room than the panel wants. */
  function startResize(press: PointerEvent, start = width): void {
    let dragged = width;
    startDrag(press, {
      move: (right) => {
        dragged = draggedWidth(start, right, limits, window.innerWidth);
        setWidth(dragged);
      },
      drop: () => writeStorage(storageKey, String(Math.round(dragged))),
    });
  }

  return { width, resizing: dragging, startResize };
}

function onWindowResize(listener: () => void) {
  window.addEventListener('resize', listener);
  return () => window.removeEventListener('resize', listener);
}

export const useWindowWidth = (): number => useSyncExternalStore(onWindowResize, () => window.innerWidth);
