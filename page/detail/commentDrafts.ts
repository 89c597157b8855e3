import { createStore } from 'zustand';
import { quillmark } from '#bridge/page';
import { z } from '#shared/lib/schema';
import { type ChangeText, createAttachments, storedAttachmentSchema, writeDraft } from '../compose';
import { readStoredRecord } from '../shell';

const storedSchema = z.object({
  text: z.string(),
  attachments: z.array(storedAttachmentSchema),
});

interface CommentDraft {
  text: string;
  sending: boolean;
  /** Why it was not sent. */
  error: string | null;
}

function createCommentDraft(issueId: string) {
  const key = `quillmark.comment-draft.v1.${issueId}`;
  const stored = readStoredRecord(key, storedSchema);
  const store = createStore<CommentDraft>()(() => ({ text: stored?.text ?? '', sending: false, error: null }));
  const files = createAttachments(stored?.attachments);

  function keep(): void {
    const { text } = store.getState();
    const { attachments } = files.store.getState();
    const isEmpty = text === '' && attachments.length === 0;
    writeDraft(key, isEmpty ? null : JSON.stringify(storedSchema.parse({ text, attachments })));
  }
  store.subscribe(({ text }, before) => text !== before.text && keep());
  files.store.subscribe(({ attachments }, before) => attachments !== before.attachments && keep());
  // Of a refused comment and a refused file people are told the later.
  files.store.subscribe(
    ({ uploadError }, before) => uploadError !== before.uploadError && store.setState({ error: null }),
  );

  const isSendable = () =>
    !store.getState().sending && files.store.getState().uploadCount === 0 && store.getState().text.trim() !== '';
  const changeText: ChangeText = (change) => store.setState(({ text }) => ({ text: change(text) }));

  return {
    store,
    files,
    changeText,
    /** Posts the comment and forgets it. False: it stays, and `error` says why. */
    async send(): Promise<boolean> {
      if (!isSendable()) return false;
      store.setState({ sending: true, error: null });
      const reply = await quillmark
        .addComment({ issueId, body: store.getState().text.trim() })
        .catch(() => ({ ok: false as const, error: 'コメントの投稿に失敗しました' }));
      store.setState(reply.ok ? { sending: false, text: '' } : { sending: false, error: reply.error });
      if (reply.ok) files.clear();
      return reply.ok;
    },
  };
}

const drafts = new Map<string, ReturnType<typeof createCommentDraft>>();

/**
 * The comment that somebody is writing to a ticket. It waits there, whatever becomes of its drawer or of the
 * whole console, until it is sent or deleted.
 */
export function commentDraftOf(issueId: string) {
  const draft = drafts.get(issueId) ?? createCommentDraft(issueId);
  drafts.set(issueId, draft);
  return draft;
}
