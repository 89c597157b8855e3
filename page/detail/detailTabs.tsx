/*
 * Describes the ticket drawer's tabs as a table, so that a tab is added or moved by editing one
 * row. A row's optional functions decide from the agent's work and the ticket whether the tab
 * appears and what stands beside its label. These may run before the ticket has been read and must
 * cope with a missing detail, whereas `render` gets an open ticket whose detail is there. The
 * content itself comes from the tab components, which receive just the parts of the ticket they
 * need.
 */
import { ClipboardList, Film, Lightbulb } from 'lucide-react';
import type { ReactNode } from 'react';
import type { BoardIssue, WorkflowState } from '#shared/board/board';
import type { IssueDetail } from '#shared/board/issue';
import { holdsTicketTest } from '#shared/compose/ticketTest';
import { Badge } from '../kit';
import type { AgentWork } from './agentWork';
import { CommentsTab } from './CommentsTab';
import { visibleComments } from './comments';
import { DetailTab } from './DetailTab';
import { NgEvidenceTab } from './NgEvidenceTab';
import { ngTicketOf } from './ngTicket';
import { PlanTab } from './PlanTab';
import { PrDiffTab } from './PrDiffTab';
import { RescueTab } from './RescueTab';
import { RunTab } from './RunTab';
import { SubIssuesSection } from './SubIssuesSection';
import { TicketTestEvidenceTab } from './TicketTestEvidenceTab';
import type { TicketSpecFix } from './ticketSpecFix';

/** The open ticket, as its drawer knows it. */
export interface OpenTicket {
  issue: BoardIssue;
  teamName: string;
  detail: IssueDetail;
  agent: AgentWork;
  /** The board's tickets. */
  issues: readonly BoardIssue[];
  states: readonly WorkflowState[];
  /** The drawer's clock. */
  now: number;
  onOpenIssue?: (issue: BoardIssue) => void;
  specFix: TicketSpecFix;
  /** After a change of the ticket. */
  readAgain(): void;
}

interface DetailTabRow {
  id: string;
  label: ReactNode;
  icon?: ReactNode;
  /** Absent: the tab is always there. */
  isShown?(agent: AgentWork, detail: IssueDetail | null, issue: BoardIssue): boolean;
  /** Beside the label. Until the ticket has been read there is no detail. */
  badge?(agent: AgentWork, detail: IssueDetail | null): ReactNode;
  /** Drawn afresh each time that the tab is chosen. It fills the drawer and scrolls by itself. */
  render(ticket: OpenTicket): ReactNode;
}

/** The tabs of the ticket drawer, in their order. It opens on the first. */
export const DETAIL_TABS: readonly DetailTabRow[] = [
  {
    id: 'detail',
    label: '詳細',
    render: ({ issue, detail, issues, states, onOpenIssue, specFix }) => (
      <div className="scroll-area flex h-full flex-col gap-6 px-5 py-4">
        <SubIssuesSection issue={issue} issues={issues} states={states} onOpenIssue={onOpenIssue} />
        <DetailTab detail={detail} identifier={issue.identifier} issue={issue} specFix={specFix} />
      </div>
    ),
  },
  {
    id: 'run',
    label: '実行状況',
    // No dot while the run is unknown: `run` is null until its status has been read. A run in any
    // status but completed counts as going on.
    badge: ({ run }) => run && run.status !== 'completed' && <PulsingDot label="実行中" />,
    render: ({ detail, agent, now }) => <RunTab detail={detail} {...agent} now={now} />,
  },
  { id: 'diff', label: 'ディフ', render: ({ detail }) => <PrDiffTab detail={detail} /> },
  {
    id: 'testVideo',
    label: 'テスト結果',
    icon: <Film className="size-3.5" />,
    isShown: (_agent, detail) => holdsTicketTest(detail?.description ?? ''),
    render: ({ issue, teamName }) => <TicketTestEvidenceTab identifier={issue.identifier} teamName={teamName} />,
  },
  {
    id: 'ngVideo',
    label: 'NG動画',
    icon: <Film className="size-3.5" />,
    // Stays hidden until the ticket has been read, since a null description names no case.
    // Afterwards it needs both a ticket that is marked as a finding and a description with at
    // least one case.
    isShown: (_agent, detail, issue) => ngTicketOf(issue, detail?.description ?? null) !== null,
    render: ({ detail, teamName }) => <NgEvidenceTab description={detail.description} teamName={teamName} />,
  },
  {
    id: 'comments',
    label: 'コメント',
    badge: (_agent, detail) => {
      // Notices that outside systems post are left out: three comments with one such notice give a
      // badge of 2, and a ticket with nothing but notices gets none.
      const count = visibleComments(detail?.comments ?? []).length;
      return count > 0 && <Badge>{count}</Badge>;
    },
    render: ({ issue, detail, now, readAgain }) => (
      <CommentsTab detail={detail} identifier={issue.identifier} now={now} onPosted={readAgain} />
    ),
  },
  {
    id: 'plan',
    label: '計画',
    icon: <ClipboardList className="size-3.5" />,
    // The plan comes from its own store and not from the detail, so this tab can appear or vanish
    // while the drawer is open.
    isShown: ({ plan }) => plan !== null,
    badge: ({ plan }) => plan?.status === 'pending' && <Badge tone="warning">承認待ち</Badge>,
    render: ({ issue, teamName, agent }) => <PlanTab issue={issue} teamName={teamName} isWaiting={agent.isWaiting} />,
  },
  {
    id: 'rescue',
    label: <span className="text-danger">推奨対応</span>,
    icon: <Lightbulb className="size-3.5 text-danger" />,
    isShown: ({ isStuck }) => isStuck,
    badge: ({ isAdviceComing }) => isAdviceComing && <PulsingDot label="生成中" />,
    // Checks again because the ticket can stop being stuck while this tab is the chosen one; then
    // nothing is drawn. The rest of the ticket is passed on without `agent`.
    render: ({ agent, ...ticket }) => agent.isStuck && <RescueTab {...ticket} />,
  },
];

/**
 * Defined below the table that uses it, which works because the badges are called only after the
 * module has loaded. The label is the dot's only text for screen readers.
 */
const PulsingDot = ({ label }: { label: string }) => (
  <span role="img" aria-label={label} className="size-1.5 animate-pulse rounded-full bg-accent" />
);
