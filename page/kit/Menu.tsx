import clsx from 'clsx';
import { Check, ChevronRight } from 'lucide-react';
import { DropdownMenu as Radix } from 'radix-ui';
import { createContext, type ReactElement, type ReactNode, type RefObject, use, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { useLayer } from './layers';
import { floatingLook } from './looks';

/** What the chosen item does. It waits until the focus is back, so that a dialog it opens can return it there. */
const Choice = createContext<RefObject<(() => void) | undefined> | undefined>(undefined);

const menuLook = clsx(
  floatingLook,
  'overflow-y-auto animate-menu-in max-h-(--radix-dropdown-menu-content-available-height) max-w-80 min-w-44 p-1',
);

const itemLook = clsx(
  'flex min-h-8 cursor-default items-center gap-2 rounded-md px-2.5 text-sm outline-none select-none',
  'data-highlighted:bg-hover data-disabled:opacity-40 [&>svg]:size-4 [&>svg]:shrink-0',
);

interface MenuProps {
  /** The button that opens it. */
  trigger: ReactElement;
  side?: 'top' | 'right' | 'bottom' | 'left';
  align?: 'start' | 'center' | 'end';
  className?: string;
  children: ReactNode;
}

export function Menu({ trigger, side, align = 'start', className, children }: MenuProps) {
  const [open, setOpen] = useState(false);
  return (
    <Radix.Root open={open} onOpenChange={setOpen} modal={false}>
      <Radix.Trigger asChild>{trigger}</Radix.Trigger>
      {open && (
        <MenuSurface side={side} align={align} className={className} onEscape={() => setOpen(false)}>
          {children}
        </MenuSurface>
      )}
    </Radix.Root>
  );
}

/** Known beforehand, so that the menu can open beside the window's edge without turning over. */
const CONTEXT_MENU_WIDTH = 248;
const WINDOW_MARGIN = 8;

interface ContextMenuProps {
  /** Where the pointer was, in window pixels. */
  at: { x: number; y: number };
  label: string;
  onClose(): void;
  children: ReactNode;
}

/** The menu of whatever was clicked, for as long as it is mounted. One serves a whole list. */
export function ContextMenu({ at, label, onClose, children }: ContextMenuProps) {
  const [opener] = useState(() => document.activeElement);
  return (
    <Radix.Root open onOpenChange={(open) => !open && onClose()}>
      {createPortal(
        <Radix.Trigger asChild>
          <span
            className="fixed size-0"
            style={{ left: `min(${at.x}px, 100vw - ${CONTEXT_MENU_WIDTH + WINDOW_MARGIN}px)`, top: at.y }}
          />
        </Radix.Trigger>,
        document.body,
      )}
      {/* To the right of the pointer's place it moves up only as far as it must, also when a section unfolds. */}
      <MenuSurface
        label={label}
        side="right"
        align="start"
        sideOffset={0}
        width={CONTEXT_MENU_WIDTH}
        onEscape={onClose}
        // A second click of the kind that opened it neither closes it nor asks for another menu.
        onPointerDownOutside={(event) => event.detail.originalEvent.button === 2 && event.preventDefault()}
        returnFocusTo={opener}
      >
        {children}
      </MenuSurface>
    </Radix.Root>
  );
}

interface MenuSurfaceProps {
  label?: string;
  side?: 'top' | 'right' | 'bottom' | 'left';
  align: 'start' | 'center' | 'end';
  sideOffset?: number;
  /** In pixels; as wide as its items unless given. */
  width?: number;
  className?: string;
  onEscape(): void;
  onPointerDownOutside?: Radix.DropdownMenuContentProps['onPointerDownOutside'];
  returnFocusTo?: Element | null;
  children: ReactNode;
}

function MenuSurface(props: MenuSurfaceProps) {
  const { label, side, align, sideOffset = 4, width, className, returnFocusTo, children } = props;
  const choice = useRef<() => void>(undefined);
  const zIndex = useLayer({ onEscape: props.onEscape });

  function finish(event: Event) {
    if (returnFocusTo instanceof HTMLElement) {
      event.preventDefault();
      returnFocusTo.focus();
    }
    queueMicrotask(() => choice.current?.());
  }

  return (
    <Radix.Portal>
      <Radix.Content
        aria-label={label}
        side={side}
        align={align}
        sideOffset={sideOffset}
        collisionPadding={WINDOW_MARGIN}
        loop
        style={{ zIndex, width }}
        onPointerDownOutside={props.onPointerDownOutside}
        onCloseAutoFocus={finish}
        className={clsx(menuLook, className)}
      >
        <Choice value={choice}>{children}</Choice>
      </Radix.Content>
    </Radix.Portal>
  );
}

interface MenuItemProps {
  icon?: ReactNode;
  /** The key that does the same. */
  shortcut?: string;
  /** Given: the item is one of several choices, and marked when it is the one. */
  checked?: boolean;
  danger?: boolean;
  disabled?: boolean;
  onSelect(): void;
  children: ReactNode;
}

export function MenuItem({ icon, shortcut, checked, danger, disabled, onSelect, children }: MenuItemProps) {
  const choice = use(Choice);
  const select = () => {
    if (choice) choice.current = onSelect;
  };
  const content = (
    <>
      {icon}
      <span className="min-w-0 flex-1 truncate">{children}</span>
      {shortcut && <kbd className="pl-4 text-xs text-mute">{shortcut}</kbd>}
    </>
  );
  const look = clsx(itemLook, danger && 'text-danger');
  if (checked === undefined) {
    return (
      <Radix.Item disabled={disabled} onSelect={select} className={look}>
        {content}
      </Radix.Item>
    );
  }
  return (
    <Radix.CheckboxItem checked={checked} disabled={disabled} onSelect={select} className={look}>
      {content}
      <Check aria-hidden className={clsx('size-3.5 text-accent', !checked && 'invisible')} />
    </Radix.CheckboxItem>
  );
}

interface MenuSectionProps {
  icon?: ReactNode;
  label: ReactNode;
  open: boolean;
  onToggle(): void;
  children: ReactNode;
}

/** An item that unfolds further ones under it. */
export function MenuSection({ icon, label, open, onToggle, children }: MenuSectionProps) {
  return (
    <>
      <Radix.Item
        aria-expanded={open}
        className={itemLook}
        onSelect={(event) => {
          event.preventDefault();
          onToggle();
        }}
      >
        {icon}
        <span className="min-w-0 flex-1 truncate">{label}</span>
        <ChevronRight
          aria-hidden
          className={clsx('size-3.5 text-mute transition-transform duration-150', open && 'rotate-90')}
        />
      </Radix.Item>
      {open && <Radix.Group className="scroll-area max-h-56 pl-4">{children}</Radix.Group>}
    </>
  );
}

export const MenuSeparator = () => <Radix.Separator className="my-1 h-px bg-line" />;

export const MenuLabel = ({ children }: { children: ReactNode }) => (
  <Radix.Label className="px-2.5 pt-1.5 pb-1 text-xs font-semibold text-mute">{children}</Radix.Label>
);
