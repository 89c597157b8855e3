import clsx from 'clsx';
import { X } from 'lucide-react';
import { type ReactNode, type RefObject, useEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { IconButton } from './IconButton';
import { TOAST_Z_INDEX } from './layers';

const AUTO_DISMISS_MS = 6000;
const SUCCESS_DISMISS_MS = 5000;

interface ToastProps {
  message: string;
  /** Takes the text away from where it came from; the toast never hides itself. */
  onDismiss(): void;
}

/** Tells of a failure. A new text gets its full time. */
export function Toast({ message, onDismiss }: ToastProps) {
  useEffect(() => {
    const timer = setTimeout(onDismiss, AUTO_DISMISS_MS);
    return () => clearTimeout(timer);
  }, [message, onDismiss]);
  return (
    <ToastSurface role="alert" className="pointer-events-auto border-danger text-danger">
      <p className="min-w-0 flex-1 py-1 wrap-anywhere">{message}</p>
      <IconButton label="閉じる" onClick={onDismiss} className="-mr-1.5">
        <X className="size-4" />
      </IconButton>
    </ToastSurface>
  );
}

/** Whether the pointer is over something that lets its presses through, and so hears nothing of it. */
function usePointerOver() {
  const element = useRef<HTMLDivElement>(null);
  const [isOver, setOver] = useState(false);
  useEffect(() => {
    function follow({ clientX, clientY }: PointerEvent) {
      const place = element.current?.getBoundingClientRect();
      if (!place) return;
      const { left, right, top, bottom } = place;
      setOver(clientX >= left && clientX <= right && clientY >= top && clientY <= bottom);
    }
    window.addEventListener('pointermove', follow);
    return () => window.removeEventListener('pointermove', follow);
  }, []);
  return { element, isOver };
}

/**
 * Tells of a success, over a failure's toast if there is one. Mount it afresh for each new text. It lies over the
 * buttons of dialogs and drawers and cannot be closed, so it lets the pointer see and press them.
 */
export function SuccessToast({ message, onDismiss }: ToastProps) {
  const { element, isOver } = usePointerOver();
  useEffect(() => {
    const timer = setTimeout(onDismiss, SUCCESS_DISMISS_MS);
    return () => clearTimeout(timer);
  }, [onDismiss]);
  return (
    <ToastSurface
      ref={element}
      role="status"
      className={clsx('pointer-events-none border-line transition-opacity', isOver && 'opacity-15')}
    >
      <span className="mt-2.5 size-2 shrink-0 rounded-full bg-success" />
      <p className="min-w-0 py-1 wrap-anywhere">{message}</p>
    </ToastSurface>
  );
}

/** Tells of a success that nobody should miss: it stays until it is closed. */
export const StandingToast = ({ message, onDismiss }: ToastProps) => (
  <ToastSurface role="status" className="pointer-events-auto border-line">
    <span className="mt-2.5 size-2 shrink-0 rounded-full bg-success" />
    <p className="min-w-0 flex-1 py-1 wrap-anywhere">{message}</p>
    <IconButton label="閉じる" onClick={onDismiss} className="-mr-1.5">
      <X className="size-4" />
    </IconButton>
  </ToastSurface>
);

interface ToastSurfaceProps {
  ref?: RefObject<HTMLDivElement | null>;
  role: 'alert' | 'status';
  className: string;
  children: ReactNode;
}

function ToastSurface({ ref, role, className, children }: ToastSurfaceProps) {
  return createPortal(
    <div
      ref={ref}
      role={role}
      className={clsx(
        'floating flex max-w-96 animate-rise-in items-start gap-2.5 bg-surface px-3.5 py-2 text-sm',
        role === 'alert' && 'order-first',
        className,
      )}
    >
      {children}
    </div>,
    toastCorner(),
  );
}

let corner: HTMLElement | undefined;

/** Where toasts stand, a failure's at the bottom and the others over it: none hides what another says. */
function toastCorner(): HTMLElement {
  if (corner) return corner;
  corner = document.createElement('div');
  corner.className = 'pointer-events-none fixed right-4 bottom-4 flex flex-col-reverse items-end gap-2';
  corner.style.zIndex = String(TOAST_Z_INDEX);
  // Dialogs hide from assistive technology what stood there before them.
  corner.dataset.radixAriaHiddenExclude = '';
  document.body.append(corner);
  return corner;
}
