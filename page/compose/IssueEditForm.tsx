import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { BoardIssue } from '#shared/board/board';
import { useBoardStore } from '../board';
import { Button, ConfirmDialog } from '../kit';
import { IssueEditFields, useEdit } from './IssueEditFields';
import { addedTriggerLabels, type EditableTicket, runningState } from './issueEditRules';
import { endEdit, saveEdit } from './issueEditSaving';
import { restartWithFable } from './restartWithFable';
import { editOf } from './unfinishedEdits';

interface IssueEditFormProps extends EditableTicket {
  /** Told the ticket's new record and text, also when the form has gone meanwhile. */
  onSaved(issue: BoardIssue, description: string): void;
  /** Asks for the ticket as it is now: it may have the edit all the same. */
  onFailed(): void;
  onCancel(): void;
}

/**
 * Changes a ticket. What somebody has changed stays with the ticket until it is saved or cancelled, whatever
 * becomes of the form: the next form for the ticket goes on with it.
 */
export function IssueEditForm({ onSaved, onFailed, onCancel, ...ticket }: IssueEditFormProps) {
  const [edit] = useState(() => editOf(ticket));
  const { busy, error, canSave } = useEdit(edit, (state) => ({
    busy: state.busy,
    error: state.error,
    canSave: !state.uploading && state.title.trim() !== '',
  }));
  const [question, setQuestion] = useState<'restart' | readonly string[] | null>(null);
  const isShown = useRef(false);
  const leave = useEffectEvent(onCancel);

  useEffect(() => {
    isShown.current = true;
    const stop = edit.subscribe(({ ended }, before) => ended && !before.ended && leave());
    return () => {
      isShown.current = false;
      stop();
    };
  }, [edit]);

  async function save({ restarting = false } = {}) {
    setQuestion(null);
    const saved = await saveEdit(edit, ticket, { stopping: restarting });
    if (!saved) onFailed();
    if (saved) {
      onSaved(saved, edit.getState().description);
      if (restarting) restartWithFable(saved, ticket.states);
    } else if (!isShown.current) {
      // The reason would otherwise stand in a form that nobody sees.
      useBoardStore.setState({ actionError: edit.getState().error });
    }
  }
  function confirmAndSave() {
    const triggers = addedTriggerLabels(ticket, edit.getState());
    if (triggers.length > 0) setQuestion(triggers);
    else save();
  }

  const running = runningState(ticket);
  return (
    <div className="flex min-h-0 flex-1 flex-col">
      {/* What somebody wrote while the edit is on its way would be lost. */}
      <div inert={busy} className="scroll-area flex min-h-0 flex-1 flex-col gap-5 px-5 py-4">
        <IssueEditFields edit={edit} ticket={ticket} onFable={() => running && setQuestion('restart')} />
      </div>
      <footer className="flex shrink-0 items-center gap-2 border-t border-line px-5 py-3">
        <p role="alert" className="min-w-0 flex-1 text-sm wrap-anywhere text-danger">
          {error}
        </p>
        <Button disabled={busy} onClick={() => endEdit(edit)}>
          キャンセル
        </Button>
        <Button tone="accent" busy={busy} disabled={!busy && !canSave} onClick={confirmAndSave}>
          {busy ? '保存中…' : '保存'}
        </Button>
      </footer>
      {question === 'restart' && running && (
        <ConfirmDialog
          title="いまの実装を止めてFableで再開しますか?"
          message={[
            `${ticket.issue.identifier} は「${running.name}」で実装が進行中です。Fableへの切り替えは次の実行から有効になります。`,
            '「停止してFableで再開」を選ぶと、この内容で保存したうえで実行中の実装を停止し、停止を確認してから「未対応」へ戻してClaude Fable 5.2で実装をやり直します(進行中の成果は破棄されます)。',
            '「次の実行から」を選ぶと、スイッチだけONにして保存を続けます。',
          ].join('\n\n')}
          confirmLabel="停止してFableで再開"
          cancelLabel="次の実行から"
          onConfirm={() => save({ restarting: true })}
          onCancel={() => setQuestion(null)}
        />
      )}
      {Array.isArray(question) && (
        <ConfirmDialog
          title="環境反映が実行されます"
          message={`ラベル「${question.join('」「')}」を付けると、保存した時点でマージ・デプロイが自動実行されます。よろしいですか?`}
          confirmLabel="付けて保存する"
          onConfirm={() => save()}
          onCancel={() => setQuestion(null)}
        />
      )}
    </div>
  );
}
