import { type ReactNode, useEffect, useState } from 'react';
import type { BoardIssue } from '#shared/board/board';
import { useBoardStore } from '../board';
import { useNavHistoryStore } from '../shell';
import { DetailPanel } from './DetailPanel';

interface OpenTicket {
  /** The project on whose board people were when they opened it. */
  teamId: string;
  issue: BoardIssue;
}

/** The one ticket that stands open beside a page. It goes with the board of its project. */
export function useTicketDrawer(): { drawer: ReactNode; open: ((issue: BoardIssue) => void) | null } {
  const snapshot = useBoardStore((store) => store.snapshot);
  const [ticket, setTicket] = useState<OpenTicket | null>(null);
  if (snapshot && ticket && ticket.teamId !== snapshot.teamId) setTicket(null);

  // Tickets that were done long ago are not on the board any more.
  const issue = ticket && (snapshot?.issues.find(({ id }) => id === ticket.issue.id) ?? ticket.issue);
  const { id, identifier, title } = issue ?? {};
  useEffect(() => {
    if (id === undefined || identifier === undefined || title === undefined) return;
    useNavHistoryStore.getState().visit({ kind: 'issue', issueId: id, identifier, title });
  }, [id, identifier, title]);

  if (!snapshot) return { drawer: null, open: null };
  const { teamName, teamId, states, members, labels } = snapshot;
  const show = (shown: BoardIssue) => setTicket({ teamId, issue: shown });
  return {
    open: show,
    drawer: issue && (
      <DetailPanel
        issue={issue}
        teamName={teamName}
        teamId={teamId}
        states={states}
        members={members}
        labels={labels}
        onIssueUpdated={show}
        onOpenIssue={show}
        onClose={() => setTicket(null)}
      />
    ),
  };
}
