import clsx from 'clsx';
import { X } from 'lucide-react';
import { type ReactNode, useEffect } from 'react';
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
    <ToastSurface role="alert" className="border-danger text-danger">
      <p className="min-w-0 flex-1 py-1 wrap-anywhere">{message}</p>
      <IconButton label="閉じる" onClick={onDismiss} className="-mr-1.5">
        <X className="size-4" />
      </IconButton>
    </ToastSurface>
  );
}

/** Tells of a success, over a failure's toast if there is one. Mount it afresh for each new text. */
export function SuccessToast({ message, onDismiss }: ToastProps) {
  useEffect(() => {
    const timer = setTimeout(onDismiss, SUCCESS_DISMISS_MS);
    return () => clearTimeout(timer);
  }, [onDismiss]);
  return (
    <ToastSurface role="status" zIndex={TOAST_Z_INDEX + 1} className="border-line">
      <span className="mt-2.5 size-2 shrink-0 rounded-full bg-success" />
      <p className="min-w-0 py-1 wrap-anywhere">{message}</p>
    </ToastSurface>
  );
}

interface ToastSurfaceProps {
  role: 'alert' | 'status';
  zIndex?: number;
  className: string;
  children: ReactNode;
}

function ToastSurface({ role, zIndex = TOAST_Z_INDEX, className, children }: ToastSurfaceProps) {
  return createPortal(
    <div
      role={role}
      style={{ zIndex }}
      className={clsx(
        'floating pointer-events-auto fixed right-4 bottom-4 flex max-w-96 animate-rise-in items-start gap-2.5 bg-surface px-3.5 py-2 text-sm',
        className,
      )}
    >
      {children}
    </div>,
    document.body,
  );
}
