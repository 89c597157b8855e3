import clsx from 'clsx';
import { Check, ChevronRight } from 'lucide-react';
import { DropdownMenu as Radix } from 'radix-ui';
import { createContext, type ReactElement, type ReactNode, type RefObject, use, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { useLayer } from './layers';
import { floatingLook } from './looks';

interface OpenMenu {
  /** What the chosen item does. It waits until the focus is back, so that a dialog it opens can return it there. */
  choice: RefObject<(() => void) | undefined>;
  zIndex: number;
}
const OpenMenu = createContext<OpenMenu | undefined>(undefined);

const menuLook = clsx(
  floatingLook,
  'overflow-y-auto animate-menu-in max-h-(--radix-dropdown-menu-content-available-height) max-w-80 min-w-44 p-1',
);

const itemLook = clsx(
  'flex min-h-8 cursor-default items-center gap-2 rounded-md px-2.5 text-sm outline-none select-none',
  'data-highlighted:bg-hover data-[state=open]:bg-hover data-disabled:opacity-40 [&>svg]:size-4 [&>svg]:shrink-0',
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
          <span className="fixed size-0" style={{ left: at.x, top: at.y }} />
        </Radix.Trigger>,
        document.body,
      )}
      <MenuSurface label={label} align="start" onEscape={onClose} returnFocusTo={opener}>
        {children}
      </MenuSurface>
    </Radix.Root>
  );
}

interface MenuSurfaceProps {
  label?: string;
  side?: 'top' | 'right' | 'bottom' | 'left';
  align: 'start' | 'center' | 'end';
  className?: string;
  onEscape(): void;
  returnFocusTo?: Element | null;
  children: ReactNode;
}

function MenuSurface({ label, side, align, className, onEscape, returnFocusTo, children }: MenuSurfaceProps) {
  const choice = useRef<() => void>(undefined);
  const zIndex = useLayer({ onEscape });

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
        sideOffset={4}
        collisionPadding={8}
        loop
        style={{ zIndex }}
        onCloseAutoFocus={finish}
        className={clsx(menuLook, className)}
      >
        <OpenMenu value={{ choice, zIndex }}>{children}</OpenMenu>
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
  const menu = use(OpenMenu);
  const select = () => {
    if (menu) menu.choice.current = onSelect;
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

interface SubMenuProps {
  icon?: ReactNode;
  label: ReactNode;
  disabled?: boolean;
  children: ReactNode;
}

export function SubMenu({ icon, label, disabled, children }: SubMenuProps) {
  const menu = use(OpenMenu);
  return (
    <Radix.Sub>
      <Radix.SubTrigger disabled={disabled} className={itemLook}>
        {icon}
        <span className="min-w-0 flex-1 truncate">{label}</span>
        <ChevronRight aria-hidden className="size-3.5 text-mute" />
      </Radix.SubTrigger>
      <Radix.Portal>
        <Radix.SubContent sideOffset={2} collisionPadding={8} style={{ zIndex: menu?.zIndex }} className={menuLook}>
          {children}
        </Radix.SubContent>
      </Radix.Portal>
    </Radix.Sub>
  );
}

export const MenuSeparator = () => <Radix.Separator className="my-1 h-px bg-line" />;

export const MenuLabel = ({ children }: { children: ReactNode }) => (
  <Radix.Label className="px-2.5 pt-1.5 pb-1 text-xs font-semibold text-mute">{children}</Radix.Label>
);
