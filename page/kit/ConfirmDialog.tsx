import { Dialog as Radix } from 'radix-ui';
import { type ReactNode, useRef } from 'react';
import { Button } from './Button';
import { Modal } from './Dialog';

interface ConfirmDialogProps {
  title: string;
  /** Its line breaks are shown. */
  message: ReactNode;
  confirmLabel: string;
  cancelLabel?: string;
  /** "danger" for what cannot be taken back. */
  tone?: 'default' | 'danger';
  /** The confirmed work is under way: the question stays until its caller takes it away. */
  busy?: boolean;
  onConfirm(): void;
  onCancel(): void;
}

/** The second click of a double click was meant for the question too, not for what comes to light behind it. */
function swallowSecondClick(): void {
  const swallow = (event: MouseEvent) => {
    if (event.detail > 1) {
      event.preventDefault();
      event.stopPropagation();
    }
  };
  window.addEventListener('click', swallow, { capture: true, once: true });
}

/** The one yes-or-no question. Its caller mounts it while it stands; the harmless answer is preselected. */
export function ConfirmDialog(props: ConfirmDialogProps) {
  const { title, message, confirmLabel, cancelLabel = 'キャンセル', tone, busy, onConfirm, onCancel } = props;
  const cancelButton = useRef<HTMLButtonElement>(null);
  return (
    <Modal
      onClose={onCancel}
      closable={!busy}
      firstFocus={cancelButton}
      described
      className="inset-0 m-auto h-fit max-h-[calc(100%-32px)] w-96 max-w-[calc(100%-32px)] animate-pop-in p-5"
    >
      <Radix.Title className="text-base leading-normal wrap-anywhere">{title}</Radix.Title>
      <Radix.Description asChild>
        <div className="scroll-area mt-2 max-h-[55vh] min-h-0 text-sm leading-relaxed wrap-anywhere whitespace-pre-line text-mute">
          {message}
        </div>
      </Radix.Description>
      <div className="mt-5 flex shrink-0 flex-wrap justify-end gap-2">
        <Button ref={cancelButton} disabled={busy} onClick={onCancel}>
          {cancelLabel}
        </Button>
        <Button
          tone={tone === 'danger' ? 'danger' : 'accent'}
          busy={busy}
          onClick={() => {
            swallowSecondClick();
            onConfirm();
          }}
        >
          {confirmLabel}
        </Button>
      </div>
    </Modal>
  );
}
