import type { ReactNode } from 'react';
import type { BoardIssue, WorkflowState } from '#shared/board/board';
import type { IssueDetail } from '#shared/board/issue';
import { Badge } from '../kit';
import { CommentsTab } from './CommentsTab';
import { visibleComments } from './comments';
import { DetailTab } from './DetailTab';
import { SubIssuesSection } from './SubIssuesSection';

/** The open ticket, as its drawer knows it. */
export interface OpenTicket {
  issue: BoardIssue;
  detail: IssueDetail;
  /** The board's tickets. */
  issues: readonly BoardIssue[];
  states: readonly WorkflowState[];
  /** The drawer's clock. */
  now: number;
  onOpenIssue?: (issue: BoardIssue) => void;
  /** After a change of the ticket. */
  readAgain(): void;
}

interface DetailTabRow {
  id: string;
  label: string;
  /** Beside the label, once the ticket has been read. */
  badge?: (detail: IssueDetail) => ReactNode;
  /** Drawn afresh each time that the tab is chosen. It fills the drawer and scrolls by itself. */
  render(ticket: OpenTicket): ReactNode;
}

/** The tabs of the ticket drawer, in their order. It opens on the first. */
export const DETAIL_TABS: readonly DetailTabRow[] = [
  {
    id: 'detail',
    label: '詳細',
    render: ({ issue, detail, issues, states, onOpenIssue }) => (
      <div className="scroll-area flex h-full flex-col gap-6 px-5 py-4">
        <SubIssuesSection issue={issue} issues={issues} states={states} onOpenIssue={onOpenIssue} />
        <DetailTab detail={detail} identifier={issue.identifier} issue={issue} />
      </div>
    ),
  },
  {
    id: 'comments',
    label: 'コメント',
    badge: ({ comments }) => {
      const count = visibleComments(comments).length;
      return count > 0 && <Badge>{count}</Badge>;
    },
    render: ({ issue, detail, now, readAgain }) => (
      <CommentsTab detail={detail} identifier={issue.identifier} now={now} onPosted={readAgain} />
    ),
  },
];
