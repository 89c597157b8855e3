import clsx from 'clsx';
import { type PointerEvent, type ReactNode, useLayoutEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import { type LayerLevel, useLayer } from './layers';
import { ResizeGrip } from './ResizeGrip';

interface DrawerProps {
  /** Its accessible name. */
  label: string;
  width: number;
  /** How far it stands from the window's right edge, for several side by side. */
  offset?: number;
  /** Of several ticket drawers the active one lies above, and hears Escape first. */
  level?: Extract<LayerLevel, 'drawer' | 'activeDrawer' | 'newTicketDrawer'>;
  /** What Escape does. Absent: the drawer refuses the key. */
  onEscape?: () => void;
  /** Given: the left edge can be dragged. */
  startResize?: (press: PointerEvent) => void;
  resizing?: boolean;
  className?: string;
  children: ReactNode;
}

/** The keyboard goes on inside what was opened, and afterwards where it came from. Nobody's typing is interrupted. */
function useFocusWhileOpen() {
  const frame = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    const element = frame.current;
    const opener = document.activeElement;
    if (!opener?.matches('input, textarea, select, [contenteditable]')) element?.focus({ preventScroll: true });
    return () => {
      const { activeElement, body } = document;
      const isElsewhere = activeElement !== body && !element?.contains(activeElement);
      if (isElsewhere || !(opener instanceof HTMLElement)) return;
      queueMicrotask(() => {
        if (document.activeElement === body) opener.focus({ preventScroll: true });
      });
    };
  }, []);
  return frame;
}

/** A panel over the right side of the page, which stays usable beside it. Open for as long as it is mounted. */
export function Drawer(props: DrawerProps) {
  const { label, width, offset = 0, level = 'drawer', onEscape, startResize, resizing, className, children } = props;
  const zIndex = useLayer({ level, onEscape });
  const frame = useFocusWhileOpen();
  return createPortal(
    <aside
      ref={frame}
      role="dialog"
      tabIndex={-1}
      aria-label={label}
      style={{ zIndex, width, right: offset }}
      className={clsx(
        'fixed inset-y-0 flex max-w-full animate-slide-in flex-col outline-none border-l border-line bg-surface shadow-drawer',
        className,
      )}
    >
      {startResize && <ResizeGrip edge="left" resizing={resizing} startResize={startResize} />}
      {children}
    </aside>,
    document.body,
  );
}
