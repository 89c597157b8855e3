import { X } from 'lucide-react';
import { Dialog as Radix } from 'radix-ui';
import { type ReactNode, useEffect, useEffectEvent } from 'react';
import { Eyebrow, IconButton, Modal } from '../kit';

/** How long a drawer takes to slide out. */
const EXIT_MS = 220;

interface ManagementDialogProps {
  title: string;
  /** False: the drawer slides out, and is gone with `onExited`. */
  open: boolean;
  onClose(): void;
  onExited(): void;
  children: ReactNode;
}

/** Tells when a drawer that closes has gone: at once for people who want nothing to move. */
function useExit(open: boolean, onExited: () => void) {
  const exit = useEffectEvent(onExited);
  useEffect(() => {
    if (open) return;
    const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches;
    const timer = setTimeout(exit, isStill ? 0 : EXIT_MS);
    return () => clearTimeout(timer);
  }, [open]);
}

/** The drawer in which users are added and changed. The page behind it waits. */
export function ManagementDialog({ title, open, onClose, onExited, children }: ManagementDialogProps) {
  useExit(open, onExited);
  return (
    <Modal
      onClose={onClose}
      leaving={!open}
      className="inset-y-0 right-0 w-180 max-w-full animate-slide-in rounded-none! border-y-0! border-r-0!"
    >
      <header className="flex shrink-0 items-start gap-3 border-b border-line px-6 py-4">
        <div className="min-w-0 flex-1">
          <Eyebrow>USER MANAGEMENT</Eyebrow>
          <Radix.Title className="text-lg wrap-anywhere">{title}</Radix.Title>
        </div>
        <IconButton label="閉じる" tooltip="閉じる (Esc)" onClick={onClose} className="-mr-1.5">
          <X className="size-4" />
        </IconButton>
      </header>
      <div className="scroll-area min-h-0 flex-1 px-6 py-5">{children}</div>
    </Modal>
  );
}
