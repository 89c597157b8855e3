import clsx from 'clsx';
import { X } from 'lucide-react';
import { Dialog as Radix } from 'radix-ui';
import { type ReactNode, type RefObject, useState } from 'react';
import { IconButton } from './IconButton';
import { type LayerLevel, useLayer } from './layers';
import { floatingLook } from './looks';

interface ModalProps {
  /** What Escape and a click beside the dialog do. */
  onClose(): void;
  /** False while the dialog must stay, for example during a request that cannot be called back. */
  closable?: boolean;
  closeOnEscape?: boolean;
  /** On its way out over the right edge, where it came from. It takes no more input; its caller then unmounts it. */
  leaving?: boolean;
  /** What takes the focus in place of the first field. */
  firstFocus?: RefObject<HTMLElement | null>;
  level?: LayerLevel;
  /** No surface of its own: the content stands on a darkened page. */
  bare?: boolean;
  /** The content holds a `Radix.Description`. */
  described?: boolean;
  /** A size that people give the dialog. */
  size?: { width: number; height: number };
  className?: string;
  children: ReactNode;
}

/** The bare frame of everything modal. It is open for as long as it is mounted, and returns the focus. */
export function Modal(props: ModalProps) {
  const { onClose, closeOnEscape = true, leaving, firstFocus, level, bare, described, size, className } = props;
  const closable = !leaving && (props.closable ?? true);
  const [opener] = useState(() => document.activeElement);
  const zIndex = useLayer({ level, onEscape: closable && closeOnEscape ? onClose : undefined });

  function focusFirst(event: Event) {
    event.preventDefault();
    const frame = event.currentTarget as HTMLElement;
    const first = firstFocus?.current ?? frame.querySelector<HTMLElement>(':is(input, textarea, select):enabled');
    (first ?? frame).focus();
  }
  function returnFocus(event: Event) {
    event.preventDefault();
    if (opener instanceof HTMLElement) opener.focus();
  }

  return (
    <Radix.Root open>
      <Radix.Portal>
        <Radix.Overlay
          style={{ zIndex }}
          onClick={closable ? onClose : undefined}
          className={clsx(
            'fixed inset-0 animate-fade-in transition-opacity duration-200',
            bare ? 'bg-black/80' : 'bg-black/50 backdrop-blur-xs',
            leaving && 'opacity-0',
          )}
        />
        <Radix.Content
          {...(described ? {} : { 'aria-describedby': undefined })}
          style={{ zIndex, ...size }}
          inert={leaving}
          onOpenAutoFocus={focusFirst}
          onCloseAutoFocus={returnFocus}
          // The click on the overlay decides, so that a toast above the dialog can be pressed.
          onInteractOutside={(event) => event.preventDefault()}
          className={clsx(
            bare ? 'outline-none' : [floatingLook, 'flex flex-col'],
            'fixed',
            leaving && 'translate-x-full transition-[translate] duration-200 ease-in',
            className,
          )}
        >
          {props.children}
        </Radix.Content>
      </Radix.Portal>
    </Radix.Root>
  );
}

const widths = { small: 'w-110', medium: 'w-160', large: 'w-240' };

interface DialogProps extends Omit<ModalProps, 'className' | 'described' | 'bare'> {
  title: ReactNode;
  /** A line under the title that is no part of the dialog's name. */
  subtitle?: ReactNode;
  /** Beside the title, before the close button. */
  actions?: ReactNode;
  /** The buttons at the bottom right; the accent one comes last. */
  footer?: ReactNode;
  width?: keyof typeof widths;
  /** Hangs at the window's right edge, at its full height. */
  side?: boolean;
  /** False: the content reaches the edges and scrolls by itself. */
  padded?: boolean;
}

export function Dialog({
  title,
  subtitle,
  actions,
  footer,
  width = 'small',
  side,
  padded = true,
  children,
  ...modal
}: DialogProps) {
  return (
    <Modal
      {...modal}
      className={clsx(
        widths[width],
        side
          ? 'inset-y-0 right-0 max-w-[92%] animate-slide-in rounded-none! border-y-0! border-r-0!'
          : 'inset-0 m-auto h-fit max-h-[calc(100%-48px)] max-w-[calc(100%-48px)] animate-pop-in',
      )}
    >
      <header className="flex shrink-0 items-start gap-2 px-5 pt-4 pb-3">
        <div className="min-w-0 flex-1 py-1">
          <Radix.Title className="text-base leading-normal wrap-anywhere">{title}</Radix.Title>
          {subtitle && <p className="truncate text-xs text-mute">{subtitle}</p>}
        </div>
        {actions}
        <IconButton label="閉じる" disabled={modal.closable === false} onClick={modal.onClose} className="-mr-1.5">
          <X className="size-4" />
        </IconButton>
      </header>
      <div className={clsx('flex min-h-0 flex-1 flex-col', padded && 'scroll-area px-5 pb-5')}>{children}</div>
      {footer && (
        <footer className="flex shrink-0 flex-wrap items-center justify-end gap-2 border-t border-line px-5 py-3">
          {footer}
        </footer>
      )}
    </Modal>
  );
}
