/*
 * Asks a person to approve or reject a plan, with a confirmation before either decision is sent.
 * The reason for a rejection lives in a draft store keyed by the issue, while sending and error
 * come from the shared plan store under the same id. Both buttons only set which decision is being
 * asked about; the dialog's confirmation calls decide, which sends it and, on success, updates the
 * board's notice.
 */
import { Check, Undo2 } from 'lucide-react';
import { useState } from 'react';
import { useStore } from 'zustand';
import type { BoardIssue } from '#shared/board/board';
import { PLAN_NOTE_MAX, type PlanDecision } from '#shared/implementation/plan';
import { z } from '#shared/lib/schema';
import { useBoardStore } from '../board';
import { Button, ConfirmDialog, Field, Notice, TextArea } from '../kit';
import { createDraft } from './drafts';
import { usePlanStore } from './planStore';

interface PlanDecisionsProps {
  issue: BoardIssue;
  teamName: string;
}

/** Lets the agent do what it has planned, or sends the plan back with a reason. */
export function PlanDecisions({ issue: { id, identifier }, teamName }: PlanDecisionsProps) {
  // The initialiser form creates the store once per mount. Calling createDraft directly in the
  // body would make a new store on every render.
  const [draft] = useState(() => createDraft(`quillmark.plan-rejection.v1.${id}`, z.string(), ''));
  const reason = useStore(draft);
  // A reason of spaces alone trims to nothing and keeps the reject button disabled.
  const note = reason.trim();
  // Starts open when the draft already holds text, so a reason begun earlier is in view again.
  const [isRejecting, setRejecting] = useState(reason !== '');
  // The decision awaiting confirmation, or null for no dialog. One value for both means the two
  // dialogs can't be open together.
  const [asking, setAsking] = useState<PlanDecision | null>(null);
  // An issue for which nothing was decided has no entry; the empty object then yields the
  // defaults.
  const { sending = false, error = null } = usePlanStore(({ deciding }) => deciding[id]) ?? {};

  async function decide(decision: PlanDecision) {
    setAsking(null);
    // Spreading false adds nothing, so an approval carries no note, even if a reason was typed
    // before.
    const isTaken = await usePlanStore
      .getState()
      .decide({ issueId: id, teamName, decision, ...(decision === 'reject' && { note }) });
    // A decision that was not taken leaves the draft and the open field as they are, so the reason
    // can be sent again without retyping.
    if (!isTaken) return;
    const { setNotice, refreshAnew } = useBoardStore.getState();
    if (decision === 'approve') {
      setNotice(`${identifier} の計画を承認しました。実装をすぐに再開します`);
      refreshAnew();
    } else {
      // The draft is a plain string, so true asks for it to be replaced, not merged. It is cleared
      // only here, after the rejection was taken.
      draft.setState('', true);
      setRejecting(false);
      setNotice(`${identifier} の計画を差し戻しました(要人間対応のままです)`);
    }
  }

  return (
    <div className="flex shrink-0 flex-col gap-3 border-t border-line px-5 py-3">
      {isRejecting && (
        <>
          <Field label="差し戻しの理由">
            <TextArea
              autoFocus
              value={reason}
              maxLength={PLAN_NOTE_MAX}
              disabled={sending}
              placeholder="差し戻す理由を入力(例: 〜の削除は行わず、〜だけを対象にしてください)"
              onChange={(event) => draft.setState(event.target.value, true)}
            />
          </Field>
          <div className="flex items-center gap-3">
            <Button size="small" disabled={sending || note === ''} onClick={() => setAsking('reject')}>
              この理由で差し戻す
            </Button>
            {note === '' && <span className="text-xs text-mute">理由を入力すると差し戻せます</span>}
          </div>
        </>
      )}
      {error !== null && <Notice tone="danger">{error}</Notice>}
      <div className="flex flex-wrap gap-2">
        <Button tone="accent" icon={<Check className="size-3.5" />} busy={sending} onClick={() => setAsking('approve')}>
          承認して実装を再開
        </Button>
        <Button
          icon={<Undo2 className="size-3.5" />}
          disabled={sending}
          aria-expanded={isRejecting}
          onClick={() => setRejecting(!isRejecting)}
        >
          差し戻し
        </Button>
      </div>
      {asking === 'approve' && (
        <ConfirmDialog
          title={`${identifier} の計画を承認しますか?`}
          message="計画を承認し、承認コメントを投稿して「未対応」へ戻します。実装が自動で再開されます。"
          confirmLabel="承認する"
          onConfirm={() => decide('approve')}
          onCancel={() => setAsking(null)}
        />
      )}
      {asking === 'reject' && (
        <ConfirmDialog
          title={`${identifier} の計画を差し戻しますか?`}
          message={`計画を差し戻します。チケットは「要人間対応」のままで、入力した理由がコメントとして投稿されます。\n\n理由: ${note}`}
          confirmLabel="差し戻す"
          tone="danger"
          onConfirm={() => decide('reject')}
          onCancel={() => setAsking(null)}
        />
      )}
    </div>
  );
}
