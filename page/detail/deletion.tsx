/*
 * Holds the state of deleting one ticket and hands the caller a button action, a dialog to render
 * and an error to show. Asking opens the dialog, and only its confirmation calls the bridge. After
 * success the board gets a notice and a refresh before the caller hears of it.
 */
import { useState } from 'react';
import { quillmark } from '#bridge/page';
import type { BoardIssue } from '#shared/board/board';
import { useBoardStore } from '../board';
import { ConfirmDialog } from '../kit';

/** Deletes the ticket after a question. `onDeleted` is told when it is gone. */
export function useDeletion({ id, identifier, title }: BoardIssue, onDeleted: () => void) {
  const [asking, setAsking] = useState(false);
  const [deleting, setDeleting] = useState(false);
  const [error, setError] = useState<string | null>(null);

  async function remove() {
    setDeleting(true);
    setError(null);
    const reply = await quillmark
      .deleteIssue(id)
      .catch(() => ({ ok: false as const, error: 'Issueの削除に失敗しました' }));
    setDeleting(false);
    // The question closes after a refusal too, so the caller has to show `error` outside the
    // dialog.
    setAsking(false);
    if (!reply.ok) {
      setError(reply.error);
      return;
    }
    useBoardStore.getState().setNotice(`${identifier} を削除しました`);
    useBoardStore.getState().refreshAnew();
    onDeleted();
  }

  return {
    deleting,
    error,
    ask: () => setAsking(true),
    question: asking && (
      <ConfirmDialog
        title={`${identifier} を削除しますか?`}
        message={`「${title}」を削除します。ゴミ箱へ移動され、あとから復元できます。`}
        confirmLabel="削除する"
        tone="danger"
        busy={deleting}
        onConfirm={remove}
        onCancel={() => setAsking(false)}
      />
    ),
  };
}
