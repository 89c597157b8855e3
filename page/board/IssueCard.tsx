/*
 * Draws one ticket as a card, from its marks and title down to assignee and age. The issue is
 * first turned into a view, the view together with the column's state type into flags, and the
 * markup then reads these two instead of deciding anything from the raw ticket. The one thing the
 * card remembers is whether the user opened or closed its list of sub-tickets. Clicks on the card
 * itself are otherwise left to the element around it, such as the one in DraggableCard, which also
 * carries the drag listeners.
 */
import clsx from 'clsx';
import {
  Check,
  CornerDownRight,
  ListTree,
  type LucideIcon,
  ShieldAlert,
  TicketCheck,
  TriangleAlert,
} from 'lucide-react';
import { type CSSProperties, memo, useState } from 'react';
import type { BoardIssue } from '#shared/board/board';
import { UserAvatar } from '../shell';
import {
  AgentMark,
  AgentMissingMark,
  ChangeFlash,
  FableMark,
  IncidentMark,
  IssueAge,
  LabelChips,
  PriorityMark,
  SplitMark,
  SubIssueCount,
  SubMark,
  UnassignedMark,
} from './CardMarks';
import type { CardHandlers } from './cardEvents';
import {
  buildIssueCardView,
  type CardFlags,
  cardFlags,
  cardMarkers,
  cutOff,
  parentTooltip,
  surfaceOf,
} from './cardView';
import type { SubIssue } from './columns';
import { isFamilyOpen, SubIssueInlineList, SubIssuesDisclosure } from './SubIssues';

/** So many full-width characters fill three lines of the narrowest card. */
const THREE_LINES = 45;
/**
 * One shared array for cards without sub-tickets: a literal as the default value would be a new
 * array at each render.
 */
const NO_SUB_ISSUES: readonly SubIssue[] = [];

export interface IssueCardProps {
  issue: BoardIssue;
  /** The board's clock. */
  now: number;
  /** Absent: the card shows no strip. */
  stateColor?: string;
  /**
   * Goes into cardFlags together with requiredAgentName, so the same ticket can carry different
   * warnings depending on the column it is drawn in.
   */
  stateType?: string;
  /** Open in the active drawer. */
  selected?: boolean;
  /**
   * Part of a multiple selection, as opposed to being open in the drawer. The tick lies over the
   * top right corner, and the row of marks gets extra padding so that nothing runs beneath it.
   */
  checked?: boolean;
  /**
   * Independent of subIssues: a card may be given a count without the tickets themselves. The
   * count then shows with null for expanded, as there is no list to open.
   */
  subCount?: number;
  subIssues?: readonly SubIssue[];
  /** The ticket in the active drawer, for the list of sub-tickets. */
  selectedIssueId?: string | null;
  requiredAgentName?: string | null;
  /**
   * Used only for clicks in the list of sub-tickets. The card's own click is reported by the
   * element that wraps it.
   */
  onCardClick?: CardHandlers['onCardClick'];
}

/** The board's picture of one ticket. */
export const IssueCard = memo(function IssueCard(props: IssueCardProps) {
  const { issue, now, stateColor, stateType, selected = false, checked = false, onCardClick } = props;
  const { subCount = 0, subIssues = NO_SUB_ISSUES, selectedIssueId = null, requiredAgentName = null } = props;
  // Undefined until the user has opened or closed the list, which lets isFamilyOpen tell "no
  // choice yet" from a deliberate close. It belongs to this mounted card and is gone when the card
  // is.
  const [choice, setChoice] = useState<boolean>();
  const view = buildIssueCardView(issue);
  const flags = cardFlags(view, { stateType, requiredAgentName });
  const open = isFamilyOpen(subIssues, { choice, selected, selectedIssueId });
  const hasList = subIssues.length > 0;
  // Turns round what is on screen, not the stored choice. If the list stands open without a choice
  // having been made, the first click stores false and closes it.
  const toggle = () => setChoice(!open);

  // The list of sub-tickets sits inside the draggable element, so pointer and mouse presses are
  // stopped there: a press on a sub-ticket must not start dragging its parent. Double clicks are
  // stopped for the same reason, to keep them from counting as one on the parent card.
  return (
    // The keyboard reaches the same list through its count.
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: see above
    <div
      {...cardMarkers(issue, view, flags, checked)}
      data-selected={selected || undefined}
      data-mark={surfaceOf(view, flags)}
      className="issue-card theme-card theme-card-idle"
      style={stateColor ? ({ '--state': stateColor } as CSSProperties) : undefined}
      onClick={({ shiftKey, metaKey, ctrlKey }) => {
        // With Shift, Cmd or Ctrl held, the click is meant for selecting cards, so the list stays
        // as it is. The event is not stopped here and goes on to the wrapper in either case.
        if (hasList && !shiftKey && !metaKey && !ctrlKey) toggle();
      }}
    >
      <ChangeFlash updatedAt={issue.updatedAt} />
      {checked && (
        <span className="absolute top-2 right-2 flex size-5 items-center justify-center rounded-full bg-accent text-on-accent">
          <Check aria-hidden className="size-3.5" strokeWidth={3} />
        </span>
      )}
      <div className={clsx('flex min-h-6 flex-wrap items-center gap-1', checked && 'pr-6')}>
        <KindIcon flags={flags} isSub={view.isSub} />
        <span className="mr-0.5 ml-0.5 font-mono text-xs text-mute wrap-anywhere">{issue.identifier}</span>
        {flags.incidentActive && <IncidentMark severity={view.incidentSeverity} />}
        {view.isSub && <SubMark />}
        {view.fable && <FableMark />}
        {view.splitParent && <SplitMark />}
        {subCount > 0 && <SubIssueCount count={subCount} expanded={hasList ? open : null} onToggle={toggle} />}
        {view.priorityLabel && (
          <span className="ml-auto">
            <PriorityMark label={view.priorityLabel} />
          </span>
        )}
      </div>
      <p
        data-card-title
        className={clsx(
          'mt-1.5 text-sm leading-snug font-semibold wrap-anywhere',
          issue.title.length > THREE_LINES && 'line-clamp-3',
        )}
      >
        {issue.title}
      </p>
      {view.isSub && (
        <p title={parentTooltip(issue)} className="mt-1 flex items-center gap-1 text-xs text-mute">
          <ListTree aria-hidden className="size-3 shrink-0" />
          <span className="truncate">
            {issue.parentIdentifier} {issue.parentTitle}
          </span>
        </p>
      )}
      <SubIssuesDisclosure
        open={open}
        onPointerDown={(event) => event.stopPropagation()}
        onMouseDown={(event) => event.stopPropagation()}
        onDoubleClick={(event) => event.stopPropagation()}
      >
        <div className="pt-2">
          <SubIssueInlineList entries={subIssues} selectedIssueId={selectedIssueId} onCardClick={onCardClick} />
        </div>
      </SubIssuesDisclosure>
      {view.labels.length > 0 && (
        <div className="mt-2 flex flex-wrap gap-1">
          <LabelChips labels={view.labels} />
        </div>
      )}
      <div className="mt-2.5 flex items-end justify-between gap-2 border-t border-line pt-2">
        <div className="flex min-h-5 min-w-0 flex-wrap items-center gap-x-2 gap-y-1">
          {view.assignees.map((name) => (
            <span key={name} className="inline-flex min-w-0 items-center gap-1.5 text-xs">
              <UserAvatar name={name} memberId={issue.assigneeId ?? undefined} size={18} />
              <span className={cutOff(name, 12)}>{name}</span>
            </span>
          ))}
          {view.agentName !== null && <AgentMark name={view.agentName} />}
          {flags.unassigned && <UnassignedMark />}
          {flags.agentMissing && <AgentMissingMark />}
        </div>
        <IssueAge updatedAt={issue.updatedAt} now={now} className="min-h-5" />
      </div>
    </div>
  );
});

/**
 * The order is the ranking: an active incident wins over an alert, and either wins over the plain
 * icon. A sub-ticket with an alert thus shows the triangle; that it is a sub-ticket is still told
 * by its own mark.
 */
function kindIcon({ incidentActive, alert }: CardFlags, isSub: boolean): LucideIcon {
  if (incidentActive) return ShieldAlert;
  if (alert) return TriangleAlert;
  return isSub ? CornerDownRight : TicketCheck;
}

function KindIcon({ flags, isSub }: { flags: CardFlags; isSub: boolean }) {
  const Icon = kindIcon(flags, isSub);
  return (
    <span className="issue-card-tile">
      <Icon aria-hidden className="size-3.5" />
    </span>
  );
}
