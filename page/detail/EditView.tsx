import type { BoardIssue } from '#shared/board/board';
import type { IssueDetail } from '#shared/board/issue';
import { boardEvents, type DetailPanelProps, useBoardStore } from '../board';
import { IssueEditForm } from '../compose';

interface EditViewProps extends DetailPanelProps {
  detail: IssueDetail;
  readAgain(): void;
  /** The edit was saved or given up. */
  onEnd(): void;
}

/** The ticket as a form, in the place of everything else in the drawer. */
export function EditView(props: EditViewProps) {
  const { issue: known, detail, states, members, labels, teamId, teamName, onIssueUpdated, readAgain, onEnd } = props;
  const issue = detail.issue ?? known;

  function finish(saved: BoardIssue) {
    const { snapshot: before, setNotice, refresh } = useBoardStore.getState();
    if (before) boardEvents.moveConfirmed.emit({ before, issueId: saved.id, stateId: saved.stateId, changed: saved });
    onEnd();
    onIssueUpdated?.(saved);
    setNotice(`${saved.identifier} を更新しました`);
    readAgain();
    refresh();
  }

  return (
    <div className="flex min-h-0 flex-1 flex-col">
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
        onCancel={onEnd}
      />
    </div>
  );
}
