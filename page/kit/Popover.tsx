import clsx from 'clsx';
import { Popover as Radix } from 'radix-ui';
import { type ReactElement, type ReactNode, useState } from 'react';
import { useLayer } from './layers';
import { floatingLook } from './looks';

interface PopoverProps {
  /** The button that opens it. */
  trigger: ReactElement;
  /** Its accessible name. */
  label: string;
  side?: 'top' | 'right' | 'bottom' | 'left';
  align?: 'start' | 'center' | 'end';
  /** An element to stand at in place of the trigger. */
  anchor?: ReactElement;
  /** What takes the focus in place of the first control. */
  firstFocus?: string;
  /** False: the content reaches the edges. */
  padded?: boolean;
  /** Given: the caller holds whether it is open. */
  open?: boolean;
  onOpenChange?(open: boolean): void;
  className?: string;
  /** A function gets the way to close. */
  children: ReactNode | ((close: () => void) => ReactNode);
}

export function Popover(props: PopoverProps) {
  const {
    trigger,
    label,
    side = 'bottom',
    align = 'start',
    anchor,
    firstFocus,
    padded = true,
    className,
    children,
  } = props;
  const [ownOpen, setOwnOpen] = useState(false);
  const { open = ownOpen, onOpenChange: setOpen = setOwnOpen } = props;
  const close = () => setOpen(false);
  const zIndex = useLayer({ open, onEscape: close });

  function focusFirst(event: Event) {
    const chosen = firstFocus && (event.target as HTMLElement).querySelector<HTMLElement>(firstFocus);
    if (!chosen) return;
    event.preventDefault();
    chosen.focus();
    // Only now does the popover learn how high it may be, and what has the focus may lie below its end.
    requestAnimationFrame(() => chosen.scrollIntoView({ block: 'nearest' }));
  }

  return (
    <Radix.Root open={open} onOpenChange={setOpen}>
      <Radix.Trigger asChild>{trigger}</Radix.Trigger>
      {anchor && <Radix.Anchor asChild>{anchor}</Radix.Anchor>}
      <Radix.Portal>
        <Radix.Content
          aria-label={label}
          side={side}
          align={align}
          sideOffset={anchor ? 0 : 6}
          collisionPadding={8}
          style={{ zIndex }}
          onOpenAutoFocus={focusFirst}
          className={clsx(
            floatingLook,
            'scroll-area animate-pop-in scroll-py-3 max-h-(--radix-popover-content-available-height)',
            padded && 'p-3',
            className,
          )}
        >
          {typeof children === 'function' ? children(close) : children}
        </Radix.Content>
      </Radix.Portal>
    </Radix.Root>
  );
}
