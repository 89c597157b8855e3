/*
 * Frames a work history as a modal panel along the right edge, with a fixed header above a
 * scrolling body. It holds no open state: the parent mounts it to open it, and onClose, shared by
 * the modal and the close button, asks the parent to take it away.
 */
import { History, X } from 'lucide-react';
import { Dialog as Radix } from 'radix-ui';
import { type ReactNode, useRef } from 'react';
import { IconButton, Modal } from '../kit';

interface MaintenanceHistoryDrawerProps {
  description: string;
  onClose(): void;
  children: ReactNode;
}

/** Lists what was done before, over the page that it was opened from. */
export function MaintenanceHistoryDrawer({ description, onClose, children }: MaintenanceHistoryDrawerProps) {
  // Handed to the modal as firstFocus and attached to the close button, so that focus has a known
  // place to start whatever the children contain.
  const closeButton = useRef<HTMLButtonElement>(null);
  return (
    <Modal
      onClose={onClose}
      firstFocus={closeButton}
      described
      className="inset-y-0 right-0 w-120 max-w-[92%] animate-slide-in rounded-none! border-y-0! border-r-0!"
    >
      <header className="flex shrink-0 items-start gap-3 border-b border-line px-5 py-4">
        <div className="min-w-0 flex-1">
          <Radix.Title className="flex items-center gap-2 text-base">
            <History aria-hidden className="size-4 text-accent" />
            作業履歴
          </Radix.Title>
          <Radix.Description className="text-xs wrap-anywhere text-mute">{description}</Radix.Description>
        </div>
        <IconButton ref={closeButton} label="作業履歴を閉じる" onClick={onClose} className="-mr-1.5">
          <X className="size-4" />
        </IconButton>
      </header>
      <div className="scroll-area min-h-0 flex-1 px-5 py-4">{children}</div>
    </Modal>
  );
}
