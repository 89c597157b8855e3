/*
 * Replaces the drawer's content with the edit form and passes a finished save on to the rest of
 * the page. The form calls back with the saved ticket and its text; `finish` then tells the board,
 * leaves edit mode, updates the reading view and asks for a refresh. Giving up goes straight to
 * `onEnd`, and a failed save reads the ticket again.
 */
import type { BoardIssue } from '#shared/board/board';
import type { IssueDetail } from '#shared/board/issue';
import { boardEvents, type DetailPanelProps, useBoardStore } from '../board';
import { IssueEditForm } from '../compose';
import type { useTicketDetail } from './ticketDetail';

interface EditViewProps extends DetailPanelProps {
  detail: IssueDetail;
  reading: ReturnType<typeof useTicketDetail>;
  /** The edit was saved or given up. */
  onEnd(): void;
}

/** The keyboard stays in the drawer when the form that it was in gives way to the ticket. */
function keepFocusInDrawer(form: HTMLElement | null) {
  // React runs a function returned from a ref callback when the element goes away, so this acts at
  // the end of editing.
  return () => {
    const { activeElement, body } = document;
    // Removing a focused element drops the focus to the body, so both that and a focus still
    // inside the form count as lost. Focus that has moved elsewhere on the page is left alone.
    if (activeElement === body || form?.contains(activeElement)) form?.closest<HTMLElement>('[role=dialog]')?.focus();
  };
}

/** The ticket as a form, in the place of everything else in the drawer. */
export function EditView(props: EditViewProps) {
  const { issue: known, detail, states, members, labels, teamId, teamName, onIssueUpdated, reading, onEnd } = props;
  // The ticket that came with the detail is preferred; the one from the board fills in when there
  // is none.
  const issue = detail.issue ?? known;

  function finish(saved: BoardIssue, text: string) {
    const { snapshot: before, setNotice, refreshAnew } = useBoardStore.getState();
    // The event carries the board as it was before the save, next to the saved ticket. With no
    // snapshot loaded there is nothing to compare, and no event is sent.
    if (before) boardEvents.moveConfirmed.emit({ before, issueId: saved.id, stateId: saved.stateId, changed: saved });
    onEnd();
    onIssueUpdated?.(saved);
    setNotice(`${saved.identifier} を更新しました`);
    const { assigneeName, delegateName, updatedAt } = saved;
    // Puts the saved values into the open ticket directly, so it need not wait for the refresh
    // requested next.
    reading.showSaved({ issue: saved, description: text, assigneeName, delegateName, updatedAt });
    refreshAnew();
  }

  // Before the board has a snapshot, the form gets a list with just this ticket.
  return (
    <div ref={keepFocusInDrawer} className="flex min-h-0 flex-1 flex-col">
      <h2 className="shrink-0 px-5 pt-4 text-base">Issueを編集</h2>
      <IssueEditForm
        issue={issue}
        version={detail.version}
        description={detail.description ?? ''}
        issues={useBoardStore((store) => store.snapshot?.issues) ?? [issue]}
        delegateId={detail.delegateId}
        members={members}
        states={states}
        teamId={teamId}
        teamName={teamName}
        teamLabels={labels}
        initialLabelIds={detail.labels.map(({ id }) => id)}
        onSaved={finish}
        onFailed={reading.read}
        onCancel={onEnd}
      />
    </div>
  );
}
