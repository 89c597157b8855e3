/*
 * Shows attached files with a way to preview and remove them, and a button that picks more. The
 * files and the upload state belong to the caller, and picks and removals are reported through
 * callbacks. Files with a preview open in the shared lightbox, while the others show only a name.
 */
import clsx from 'clsx';
import { FileText, Paperclip, X } from 'lucide-react';
import { type ChangeEvent, useRef } from 'react';
import { Button, Tooltip } from '../kit';
import { useLightboxStore } from '../shell';
import type { Attachment } from './attachmentUpload';

interface AttachmentListProps {
  /**
   * `assetUrl` is the key of a row, so it has to be unique within the list.
   */
  attachments: readonly Attachment[];
  /**
   * Makes the button busy and disables the file input until the upload ends.
   */
  uploading: boolean;
  /**
   * Concerns adding alone; previews and remove badges still respond.
   */
  disabled?: boolean;
  /** The file picker's change. */
  onPick(event: ChangeEvent<HTMLInputElement>): void;
  /**
   * Has to take the file out of `attachments`, since a row goes only when a new list comes in.
   */
  onRemove(attachment: Attachment): void;
  /** On the button. */
  label?: string;
  /** Beside the button. */
  message?: string | null;
  /**
   * Left out, it looks like 'muted'. With 'error' the message is also announced to screen readers
   * as an alert.
   */
  messageTone?: 'error' | 'muted';
  className?: string;
}

/** The files of a text, and the button that adds more. */
export function AttachmentList(props: AttachmentListProps) {
  const { attachments, uploading, disabled, onPick, onRemove, label = '添付', message, messageTone, className } = props;
  // The real file input is hidden, so the visible button opens the picker by clicking it through
  // this ref.
  const picker = useRef<HTMLInputElement>(null);
  const addButton = useRef<HTMLButtonElement>(null);

  function remove(attachment: Attachment) {
    onRemove(attachment);
    // The button that was pressed goes with the file.
    addButton.current?.focus();
  }
  return (
    <div className={clsx('flex min-w-0 flex-col gap-2', className)}>
      {attachments.length > 0 && (
        <ul className="flex flex-wrap items-center gap-2">
          {attachments.map((attachment) => (
            <li key={attachment.assetUrl} className="group relative max-w-full">
              <AttachedFile attachment={attachment} />
              <RemoveAttachmentBadge onRemove={() => remove(attachment)} />
            </li>
          ))}
        </ul>
      )}
      <div className="flex min-w-0 items-center gap-2.5">
        <Tooltip text="画像やファイルを添付">
          <Button
            ref={addButton}
            size="small"
            aria-label="ファイルを添付"
            icon={<Paperclip className="size-3.5" />}
            busy={uploading}
            disabled={disabled}
            onClick={() => picker.current?.click()}
          >
            {uploading ? 'アップロード中…' : label}
          </Button>
        </Tooltip>
        <input
          ref={picker}
          type="file"
          multiple
          hidden
          aria-label="添付するファイルを選択"
          disabled={disabled || uploading}
          onChange={onPick}
        />
        {message && (
          <span
            role={messageTone === 'error' ? 'alert' : undefined}
            title={message}
            className={clsx('min-w-0 truncate text-xs', messageTone === 'error' ? 'text-danger' : 'text-mute')}
          >
            {message}
          </span>
        )}
      </div>
    </div>
  );
}

/**
 * Draws one file without its remove badge. The badge is a sibling in the row because a button must
 * not contain another button.
 */
function AttachedFile({ attachment: { name, previewUrl } }: { attachment: Attachment }) {
  // Null means that there is no picture to show, so an icon and the name stand in for it and
  // nothing can be opened.
  if (previewUrl === null) {
    return (
      <span className="flex h-8 items-center gap-1.5 rounded-lg border border-line bg-raised/50 px-2.5 text-xs">
        <FileText aria-hidden className="size-3.5 shrink-0 text-mute" />
        <span title={name} className="max-w-45 truncate">
          {name}
        </span>
      </span>
    );
  }
  // Reads the lightbox store at the click through `getState`, so changes in that store don't draw
  // the file again.
  return (
    <button
      type="button"
      title={name}
      onClick={() => useLightboxStore.getState().open(previewUrl, name)}
      className="block cursor-zoom-in rounded-lg"
    >
      <img
        src={previewUrl}
        alt={name}
        className="h-20 max-w-50 min-w-12 rounded-lg border border-line bg-raised object-cover text-xs text-mute"
      />
    </button>
  );
}

/** At the corner of what it removes, which has to be a `group` for the pointer. */
export function RemoveAttachmentBadge({ label = '添付を削除', onRemove }: { label?: string; onRemove(): void }) {
  return (
    <button
      type="button"
      aria-label={label}
      onClick={onRemove}
      className="absolute -top-2 -right-2 flex size-6 cursor-pointer items-center justify-center rounded-full border border-line bg-surface text-ink opacity-0 shadow-control transition-opacity duration-150 group-hover:opacity-100 hover:text-danger focus-visible:opacity-100"
    >
      <X aria-hidden className="size-3.5" />
    </button>
  );
}
