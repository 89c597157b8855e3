/*
 * Writes and sends a comment on a ticket, with attachments. The text, the sending state and the
 * error live in the draft's store, not in the component, and both typing and uploads change the
 * text through `draft.changeText`. A send may therefore end after the drawer is gone; its outcome
 * then goes to the board.
 */
import { Send } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { useStore } from 'zustand';
import { useBoardStore } from '../board';
import { AttachmentList, MentionField, useAttachmentUpload } from '../compose';
import { Button } from '../kit';
import { commentDraftOf } from './commentDrafts';

interface CommentComposerProps {
  issueId: string;
  /** Told once the comment was accepted. */
  onPosted(): void;
}

export function CommentComposer({ issueId, onPosted }: CommentComposerProps) {
  const draft = commentDraftOf(issueId);
  const { text, sending, error } = useStore(draft.store);
  const files = useAttachmentUpload(draft.changeText, draft.files);
  // Guards the keyboard shortcut and the button alike. Spaces alone are no comment, and a running
  // upload may still change the text.
  const canSend = !sending && !files.uploading && text.trim() !== '';
  const field = useRef<HTMLTextAreaElement>(null);
  // A ref, because `send` looks at it after waiting, when state captured by its render would be
  // out of date.
  const isShown = useRef(false);
  useEffect(() => {
    // Set here and not as the initial value, since Strict Mode runs the cleanup and then the
    // effect again in development.
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  async function send() {
    if (await draft.send()) onPosted();
    // The reason would otherwise stand in a drawer that nobody sees.
    else if (!isShown.current) useBoardStore.setState({ actionError: draft.store.getState().error });
  }

  return (
    <div className="shrink-0 border-t border-line px-5 py-3">
      <MentionField
        ref={field}
        aria-label="コメント"
        placeholder="コメントを追加… (@でメンション・画像はペーストで添付・⌘Enterで送信)"
        rows={2}
        grow
        className="[&>textarea]:max-h-[min(15rem,25vh)] [&>textarea]:read-only:opacity-60"
        value={text}
        onChange={(typed) => draft.changeText(() => typed)}
        onSend={canSend ? send : undefined}
        // Not disabled: the keyboard would lose its place.
        readOnly={sending}
        onPaste={sending ? undefined : files.pasteImage}
      />
      <div className="mt-2 flex items-end justify-between gap-3">
        <AttachmentList
          attachments={files.attachments}
          uploading={files.uploading}
          disabled={sending}
          onPick={files.pickFiles}
          onRemove={files.removeAttachment}
          message={error ?? files.uploadError}
          messageTone="error"
          className="flex-1"
        />
        <Button
          tone="accent"
          icon={<Send className="size-3.5" />}
          busy={sending}
          disabled={!canSend && !sending}
          onClick={() => {
            // Nothing is left to press afterwards, and what comes next is typed here.
            field.current?.focus();
            send();
          }}
        >
          送信
        </Button>
      </div>
    </div>
  );
}
