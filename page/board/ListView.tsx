/*
 * Draws the board as a list: one group per column, with a header that opens and closes it, and a
 * row per ticket under which its sub-tickets can unfold. IssueList holds what the user has opened
 * or closed, GroupRows decides how many rows of a group are drawn, and IssueFamily joins a row to
 * its sub-tickets. A click in a row travels back up as an issue id and the wanted state, is stored
 * in IssueList, and comes down again as that row's choice. Rows of a group that was just opened
 * fade in one after another.
 */
import clsx from 'clsx';
import { Check, ChevronRight, ListTree, ShieldAlert, TriangleAlert } from 'lucide-react';
import { memo, useCallback, useEffect, useRef, useState } from 'react';
import type { BoardIssue } from '#shared/board/board';
import { Button } from '../kit';
import { UserAvatar } from '../shell';
import { StateDot } from './BulkActionMenu';
import type { BoardColumn } from './boardView';
import {
  AgentMark,
  AgentMissingMark,
  ChangeFlash,
  FableMark,
  IssueAge,
  LabelChips,
  PriorityMark,
  SplitMark,
  SubIssueCount,
  UnassignedMark,
} from './CardMarks';
import { VisiblePeriod } from './Column';
import { type CardHandlers, cardEvents } from './cardEvents';
import { buildIssueCardView, cardFlags, cardMarkers, parentTooltip, surfaceOf } from './cardView';
import { isRecentOnlyState, type SubIssue } from './columns';
import { useGrowingList } from './growingList';
import { isFamilyOpen, SubIssueInlineList, SubIssuesDisclosure } from './SubIssues';

/**
 * Each row of a freshly opened group starts this much later than the one above it.
 */
const REVEAL_STEP_MS = 28;
/**
 * The delay stops growing at this place: row 3 waits 84 ms, while row 12 and those after it all
 * wait 336 ms. Without the limit a group of 200 rows would take more than five seconds to appear.
 */
const REVEAL_STEPS = 12;
/** For how long a group counts as just opened: the last row's delay and its fading in. */
const GROUP_REVEAL_MS = REVEAL_STEPS * REVEAL_STEP_MS + 300;
/** As in board.css. */
const ROW_HEIGHT = 36;
/**
 * Shared by the tickets that have no entry in the map, so that they get the same empty array at
 * each render.
 */
const NO_SUB_ISSUES: readonly SubIssue[] = [];

interface IssueListProps extends CardHandlers {
  columns: readonly BoardColumn[];
  /** The board's clock. */
  now: number;
  selectedIssueId: string | null;
  checkedIds: ReadonlySet<string>;
  /**
   * By the id of the parent ticket. A ticket without sub-tickets may simply be absent.
   */
  subIssues: ReadonlyMap<string, readonly SubIssue[]>;
  requiredAgentName: string | null;
}

/** The board's tickets as one-line rows, grouped by state. */
export function IssueList({ columns, ...rows }: IssueListProps) {
  // Only the ids of the columns now given are passed on, while the groups remember closed ids
  // beyond these.
  const { collapsed, revealed, toggle, openAll, closeAll } = useGroups(columns.map(({ state }) => state.id));
  // Kept here and not in the row, so that a choice outlasts the row: when a ticket moves to
  // another group its row is mounted anew, but the list under it stays as the user left it. A
  // ticket without an entry has had no choice made.
  const [choices, setChoices] = useState<ReadonlyMap<string, boolean>>(new Map());
  // Also true when there are no columns, but the button that reads it is not drawn then.
  const allCollapsed = columns.every(({ state }) => collapsed.has(state.id));
  // Keeps one identity for the life of the list, because it reaches the memoized IssueRow as a
  // prop and a new function would redraw each row. It copies the map, since React would take the
  // same map, changed in place, for no change.
  const choose = useCallback(
    (issueId: string, open: boolean) => setChoices((before) => new Map(before).set(issueId, open)),
    [],
  );

  // The rows that the window has room for are drawn at once, whichever groups they are in.
  let room = Math.ceil(window.innerHeight / ROW_HEIGHT);
  return (
    <div className="theme-panel issue-list">
      {columns.length > 0 && (
        <div className="flex justify-end p-1.5">
          <Button tone="quiet" size="small" onClick={allCollapsed ? openAll : closeAll}>
            {allCollapsed ? 'すべて開く' : 'すべて閉じる'}
          </Button>
        </div>
      )}
      {columns.map(({ state, issues }) => {
        // Closed ids are what is stored, so a column that turns up later starts open.
        const open = !collapsed.has(state.id);
        // With a window 900 pixels high there is room for 25 rows. Three open groups of 10, 20 and
        // 30 tickets then get 10, 15 and 0 at once, and useGrowingList deals with the remainder of
        // each.
        const first = Math.min(room, issues.length);
        // A closed group takes nothing from the room, which leaves it to the open groups further
        // down. The sum depends on the groups being walked from top to bottom, and begins afresh
        // at each render.
        if (open) room -= first;
        return (
          <section key={state.id} aria-label={state.name}>
            <button type="button" aria-expanded={open} onClick={() => toggle(state.id)} className="issue-list-header">
              <ChevronRight
                aria-hidden
                className={clsx('size-3.5 text-mute transition-transform duration-150', open && 'rotate-90')}
              />
              <StateDot color={state.color} />
              {state.name}
              {isRecentOnlyState(state) && <VisiblePeriod stateName={state.name} />}
              <span className="text-xs font-normal text-mute tabular-nums">{issues.length}</span>
            </button>
            <SubIssuesDisclosure open={open}>
              <GroupRows
                {...rows}
                state={state}
                issues={issues}
                first={first}
                choices={choices}
                onChoose={choose}
                revealed={revealed.has(state.id)}
              />
            </SubIssuesDisclosure>
          </section>
        );
      })}
    </div>
  );
}

/** Which groups are closed, and which have just been opened, whose rows come in one after another. */
function useGroups(ids: readonly string[]) {
  const [collapsed, setCollapsed] = useState<ReadonlySet<string>>(new Set());
  // Holds ids only for a short while after opening. It is separate from collapsed because a group
  // that was open from the start must show its rows without the fade.
  const [revealed, setRevealed] = useState<ReadonlySet<string>>(new Set());
  // Clears all marks together after 636 ms. Opening a second group in the meantime replaces the
  // set, which cancels the running timer and starts a full one, so the later group is not cut
  // short.
  useEffect(() => {
    if (revealed.size === 0) return;
    const timer = setTimeout(() => setRevealed(new Set()), GROUP_REVEAL_MS);
    return () => clearTimeout(timer);
  }, [revealed]);

  return {
    collapsed,
    revealed,
    // With a and b closed, toggling a leaves only b in the closed set and marks a as revealed.
    // Toggling c instead closes it as well and marks nothing, as closing has no fade. Earlier
    // marks are kept, so a group still fading in is not interrupted.
    toggle: (id: string) => {
      const others = [...collapsed].filter((other) => other !== id);
      if (collapsed.has(id)) setRevealed(new Set([...revealed, id]));
      setCollapsed(new Set(collapsed.has(id) ? others : [...others, id]));
    },
    openAll: () => {
      // Only the groups that were closed get the fade; rows already on screen would otherwise
      // blink out and come in again. Both calls read the collapsed set of this render, so the
      // second does not disturb the first.
      setRevealed(new Set(ids.filter((id) => collapsed.has(id))));
      setCollapsed(new Set());
    },
    // Adds to the closed ids instead of replacing them. If a is closed but not among the columns
    // at the moment, closing b and c gives a, b and c, and a is still closed when its column
    // returns.
    closeAll: () => setCollapsed(new Set([...collapsed, ...ids])),
  };
}

interface GroupRowsProps extends Omit<IssueListProps, 'columns'>, BoardColumn {
  /** How many are drawn at once. */
  first: number;
  /** By ticket, whether the user has opened or closed the list of sub-tickets. */
  choices: ReadonlyMap<string, boolean>;
  onChoose(issueId: string, open: boolean): void;
  /** The group has just been opened. */
  revealed: boolean;
}

function GroupRows({ issues, first, choices, revealed, ...family }: GroupRowsProps) {
  // Points at the empty block below the drawn rows. It has the height of the rows still to come,
  // so the scrollbar does not jump as they are added, and it goes away when nothing is left.
  const rest = useRef<HTMLDivElement>(null);
  // The height handed over must agree with the stylesheet's row height, as the space for undrawn
  // rows is reckoned from it.
  const { drawn, restHeight } = useGrowingList(issues, rest, { itemHeight: ROW_HEIGHT, first });
  // Each row gets just its own entry from the choices. Once the reveal is over the delay falls
  // back to null, and the row loses its animation class.
  return (
    <>
      {drawn.map((issue, place) => (
        <IssueFamily
          {...family}
          key={issue.id}
          issue={issue}
          choice={choices.get(issue.id)}
          delay={revealed ? Math.min(place, REVEAL_STEPS) * REVEAL_STEP_MS : null}
        />
      ))}
      {restHeight > 0 && <div ref={rest} style={{ height: restHeight }} />}
    </>
  );
}

interface IssueFamilyProps extends Omit<IssueListProps, 'columns'> {
  issue: BoardIssue;
  state: BoardColumn['state'];
  /** Whether the user has opened or closed the list of sub-tickets. */
  choice?: boolean;
  onChoose(issueId: string, open: boolean): void;
  /** Milliseconds until the row fades in; null: it stands there at once. */
  delay: number | null;
}

/** A ticket's row, with its sub-tickets under it. */
function IssueFamily({ issue, state, choice, onChoose, delay, ...list }: IssueFamilyProps) {
  const { selectedIssueId, checkedIds, subIssues, onCardClick } = list;
  // These entries drive everything about the family: the count, whether there is a list to open,
  // and the list itself.
  const entries = subIssues.get(issue.id) ?? NO_SUB_ISSUES;
  const selected = issue.id === selectedIssueId;
  const open = isFamilyOpen(entries, { choice, selected, selectedIssueId });
  // The fade is put on the element around both row and sub-tickets, so a list that is already
  // unfolded comes in together with its parent.
  return (
    <div
      className={clsx(delay !== null && 'issue-row-entering')}
      style={delay === null ? undefined : { animationDelay: `${delay}ms` }}
    >
      <IssueRow
        issue={issue}
        now={list.now}
        stateColor={state.color}
        stateType={state.type}
        selected={selected}
        checked={checkedIds.has(issue.id)}
        subCount={entries.length}
        subIssuesExpanded={entries.length > 0 ? open : null}
        onToggleSubIssues={onChoose}
        requiredAgentName={list.requiredAgentName}
        onCardClick={onCardClick}
        onCardDoubleClick={list.onCardDoubleClick}
        onContextMenu={list.onContextMenu}
      />
      <SubIssuesDisclosure open={open}>
        <div className="py-1.5 pr-3 pl-10">
          <SubIssueInlineList entries={entries} selectedIssueId={selectedIssueId} onCardClick={onCardClick} />
        </div>
      </SubIssuesDisclosure>
    </div>
  );
}

/**
 * IssueFamily reduces the sets and maps to plain values before they get here. Ticking one ticket
 * yields a new checkedIds, but checked changes only for that row, and the memo can spare the
 * others.
 */
interface IssueRowProps extends CardHandlers {
  issue: BoardIssue;
  now: number;
  stateColor: string;
  stateType: string;
  selected: boolean;
  checked: boolean;
  subCount: number;
  /** Null: there is no list of sub-tickets to open. */
  subIssuesExpanded: boolean | null;
  onToggleSubIssues(issueId: string, open: boolean): void;
  requiredAgentName: string | null;
}

const IssueRow = memo(function IssueRow(props: IssueRowProps) {
  const { issue, now, stateColor, stateType, selected, checked, subCount, subIssuesExpanded } = props;
  const view = buildIssueCardView(issue);
  const flags = cardFlags(view, { stateType, requiredAgentName: props.requiredAgentName });
  // Sends the wanted state along with the id, so the receiver need not know whether the list was
  // open by default or by choice. Both ways to get here require sub-tickets, in which case
  // subIssuesExpanded is not null.
  const toggle = () => props.onToggleSubIssues(issue.id, !subIssuesExpanded);
  // The row's own onCardClick has to come after the spread, or the one from the props would
  // replace it and a click would no longer unfold the list.
  const events = cardEvents(issue, {
    ...props,
    onCardClick: (clicked, modifiers) => {
      // A plain click unfolds the sub-tickets and is then reported like any other. Clicks that
      // extend or change the selection are only reported, so picking several rows does not make
      // the list jump.
      if (subIssuesExpanded !== null && !modifiers.range && !modifiers.toggle) toggle();
      props.onCardClick(clicked, modifiers);
    },
  });
  // An active incident takes the place of the alert triangle, so a row shows one of the two at
  // most. The dot in front still turns red for an alert, unless the row is checked and the tick
  // stands there instead.
  return (
    <div
      {...cardMarkers(issue, view, flags, checked)}
      {...events}
      data-mark={surfaceOf(view, flags)}
      data-selected={selected || undefined}
      className="issue-row"
    >
      <ChangeFlash updatedAt={issue.updatedAt} />
      <span className="flex w-4 shrink-0 justify-center">
        {checked ? (
          <span className="flex size-4 items-center justify-center rounded-full bg-accent text-on-accent">
            <Check aria-hidden className="size-3" strokeWidth={3} />
          </span>
        ) : (
          <StateDot color={flags.alert ? '#f87171' : stateColor} />
        )}
      </span>
      <span className="w-21 shrink-0 truncate font-mono text-xs text-mute">{issue.identifier}</span>
      {flags.incidentActive ? (
        <span data-mark="incident" className="card-mark">
          <ShieldAlert aria-hidden className="size-3" />
          {view.incidentSeverity ?? 'INC'}
        </span>
      ) : (
        flags.alert && <TriangleAlert aria-label="要対応" className="size-3.5 shrink-0 text-danger" />
      )}
      <span data-card-title className="min-w-24 flex-1 truncate text-sm">
        {issue.title}
      </span>
      {view.isSub && (
        <span
          title={parentTooltip(issue)}
          className="hidden shrink-0 items-center gap-1 font-mono text-xs text-mute min-[1024px]:flex"
        >
          <ListTree aria-hidden className="size-3" />
          {issue.parentIdentifier}
        </span>
      )}
      {view.fable && <FableMark />}
      {view.splitParent && <SplitMark />}
      {subCount > 0 && <SubIssueCount count={subCount} expanded={subIssuesExpanded} onToggle={toggle} />}
      {view.priorityLabel && <PriorityMark label={view.priorityLabel} />}
      {view.labels.length > 0 && (
        <span className="hidden min-w-0 shrink items-center gap-1 overflow-hidden min-[768px]:flex">
          <LabelChips labels={view.labels} />
        </span>
      )}
      {view.assignees.map((name) => (
        <UserAvatar key={name} name={name} memberId={issue.assigneeId ?? undefined} size={20} />
      ))}
      {view.agentName !== null && <AgentMark name={view.agentName} />}
      {flags.agentMissing && <AgentMissingMark />}
      {flags.unassigned && <UnassignedMark />}
      <IssueAge updatedAt={issue.updatedAt} now={now} className="w-20 justify-end" />
    </div>
  );
});
