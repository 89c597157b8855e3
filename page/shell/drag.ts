import { type PointerEvent as PressEvent, useEffect, useRef, useState } from 'react';

interface Drag {
  /** Told how far the pointer is from where it was pressed. */
  move(right: number, down: number): void;
  /** The pointer was let go. Not told when the dragged thing goes away before. */
  drop(): void;
}

/** Follows the pointer from the press on a grip until it is let go, wherever in the window it goes. */
export function useDrag(cursor: string) {
  const [dragging, setDragging] = useState(false);
  const endDrag = useRef<() => void>(undefined);
  useEffect(() => () => endDrag.current?.(), []);

  function startDrag(press: PressEvent, { move, drop }: Drag): void {
    press.preventDefault();
    press.stopPropagation();
    endDrag.current?.();
    setDragging(true);
    const listening = new AbortController();
    const { style } = document.body;
    const before = { userSelect: style.userSelect, cursor: style.cursor };
    Object.assign(style, { userSelect: 'none', cursor });
    endDrag.current = () => {
      listening.abort();
      Object.assign(style, before);
      endDrag.current = undefined;
    };

    function release(): void {
      endDrag.current?.();
      setDragging(false);
      drop();
    }
    window.addEventListener(
      'pointermove',
      ({ clientX, clientY }) => move(clientX - press.clientX, clientY - press.clientY),
      listening,
    );
    window.addEventListener('pointerup', release, listening);
    window.addEventListener('pointercancel', release, listening);
  }

  return { dragging, startDrag };
}
