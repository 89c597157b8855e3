import { useDraggable, useDroppable } from '@dnd-kit/core';
import clsx from 'clsx';
import { ChevronDown, ChevronUp, GripVertical } from 'lucide-react';
import { memo, type ReactNode, useLayoutEffect, useMemo, useRef, useState } from 'react';
import type { BoardIssue, WorkflowState } from '#shared/board/board';
import { useCompletedVisibleDays } from '../shell';
import type { CardHandlers } from './cardEvents';
import { isRecentOnlyState, type SubIssue } from './columns';
import { DraggableCard } from './DraggableCard';
import { EXIT_MS, useExitingItems } from './exitingItems';
import { scrollerMark, useGrowingList } from './growingList';

/** How many cards a collapsed column shows. */
const COLLAPSED_COUNT = 3;
/** An average card with the gap under it, in pixels. */
const CARD_HEIGHT = 140;
const NOTHING_CHECKED: ReadonlySet<string> = new Set();
const NO_SUB_ISSUES: readonly SubIssue[] = [];

/** Dragging a column reports this in place of a ticket's id. */
const COLUMN_DRAG_PREFIX = 'column:';
const columnDragId = (stateId: string) => `${COLUMN_DRAG_PREFIX}${stateId}`;
export const stateIdFromColumnDragId = (dragId: string): string | null =>
  dragId.startsWith(COLUMN_DRAG_PREFIX) ? dragId.slice(COLUMN_DRAG_PREFIX.length) : null;

export interface ColumnProps extends CardHandlers {
  state: WorkflowState;
  /** Newest first. */
  issues: readonly BoardIssue[];
  now: number;
  selectedIssueId?: string | null;
  checkedIds?: ReadonlySet<string>;
  subIssues?: ReadonlyMap<string, readonly SubIssue[]>;
  requiredAgentName?: string | null;
  /** A long column may show its first cards only. */
  collapsible?: boolean;
  /** The header drags the column to another place. */
  reorderable?: boolean;
}

/** One state of the board with its tickets. A ticket dropped anywhere on it moves into this state. */
export const Column = memo(function Column({ collapsible = true, reorderable = false, ...props }: ColumnProps) {
  const { state, issues } = props;
  const [expanded, setExpanded] = useState(false);
  const { setNodeRef, isOver } = useDroppable({ id: state.id });
  const drag = useDraggable({ id: columnDragId(state.id), disabled: !reorderable });

  const hidden = collapsible ? issues.length - COLLAPSED_COUNT : 0;
  const isCut = hidden > 0 && !expanded;
  const shown = useMemo(() => (isCut ? issues.slice(0, COLLAPSED_COUNT) : issues), [issues, isCut]);
  return (
    <section
      ref={setNodeRef}
      aria-label={state.name}
      data-over={isOver || undefined}
      data-empty={issues.length === 0 || undefined}
      className={clsx('board-column theme-column', drag.isDragging && 'opacity-40')}
    >
      <header
        ref={drag.setNodeRef}
        {...drag.listeners}
        data-column-header
        title={reorderable ? 'ドラッグすると列の並び順を変えられます' : undefined}
        className={clsx(
          'group/header flex h-10 shrink-0 items-center gap-2 pr-3 pl-2 select-none',
          reorderable && 'cursor-grab',
        )}
      >
        {reorderable && (
          <GripVertical
            aria-hidden
            className="-mr-1 size-3.5 shrink-0 text-mute opacity-30 transition-opacity duration-150 group-hover/header:opacity-100"
          />
        )}
        <span className="size-2.5 shrink-0 rounded-full" style={{ background: state.color }} />
        <h2 className={clsx('truncate text-sm', issues.length === 0 && 'text-mute')}>{state.name}</h2>
        {isRecentOnlyState(state) && <VisiblePeriod stateName={state.name} />}
        <span
          className={clsx('ml-auto text-sm font-semibold tabular-nums', issues.length === 0 && 'font-normal text-mute')}
        >
          {issues.length}
        </span>
      </header>
      {issues.length === 0 && <p className="m-auto pb-4 text-xs text-mute/70">Issueなし</p>}
      <ColumnCards {...props} issues={shown} />
      {hidden > 0 && (
        <button
          type="button"
          aria-expanded={expanded}
          onClick={() => setExpanded(!expanded)}
          className="mx-2 mb-2 flex h-8 shrink-0 cursor-pointer items-center justify-center gap-1 rounded-lg border border-dashed border-line text-xs text-mute hover:border-accent hover:text-accent"
        >
          {expanded ? <ChevronUp aria-hidden className="size-3.5" /> : <ChevronDown aria-hidden className="size-3.5" />}
          {expanded ? '折りたたむ' : `残り${hidden}件を表示`}
        </button>
      )}
    </section>
  );
});

/** Says of a column of finished work how far back it goes. */
export function VisiblePeriod({ stateName }: { stateName: string }) {
  const days = useCompletedVisibleDays();
  return (
    <span
      title={`${stateName}は直近${days}日分だけを表示しています(期間は設定ページで変更できます)`}
      className="shrink-0 text-xs font-normal text-mute"
    >
      直近{days}日
    </span>
  );
}

type ColumnCardsProps = Omit<ColumnProps, 'collapsible' | 'reorderable'>;

/** Apart from the column, which is drawn with each step of a drag. */
const ColumnCards = memo(function ColumnCards(props: ColumnCardsProps) {
  const { state, issues, now, selectedIssueId = null, checkedIds = NOTHING_CHECKED, subIssues } = props;
  const { requiredAgentName = null, onCardClick, onCardDoubleClick, onContextMenu } = props;
  const rest = useRef<HTMLDivElement>(null);
  const { drawn, settled, restHeight } = useGrowingList(issues, rest, {
    itemHeight: CARD_HEIGHT,
    // A column is somewhat lower than the window.
    first: Math.ceil((0.9 * window.innerHeight) / CARD_HEIGHT),
  });
  const ids = useMemo(() => new Set(issues.map(({ id }) => id)), [issues]);
  const cards = useExitingItems(drawn, ({ id }) => id, ids);
  const isNew = useNewcomers(ids, settled);

  return (
    <div {...scrollerMark} className="board-column-cards">
      {cards.map(({ item: issue, leaving }, place) => {
        const family = subIssues?.get(issue.id) ?? NO_SUB_ISSUES;
        return (
          <CardSlot key={issue.id} leaving={leaving} delay={isNew(issue.id) ? Math.min(place, 8) * 45 : null}>
            <DraggableCard
              leaving={leaving}
              issue={issue}
              now={now}
              stateColor={state.color}
              stateType={state.type}
              selected={!leaving && issue.id === selectedIssueId}
              checked={!leaving && checkedIds.has(issue.id)}
              subCount={family.length}
              subIssues={leaving ? NO_SUB_ISSUES : family}
              selectedIssueId={family.some((entry) => entry.issue.id === selectedIssueId) ? selectedIssueId : null}
              requiredAgentName={requiredAgentName}
              onCardClick={onCardClick}
              onCardDoubleClick={onCardDoubleClick}
              onContextMenu={onContextMenu}
            />
          </CardSlot>
        );
      })}
      {restHeight > 0 && <div ref={rest} style={{ height: restHeight }} />}
    </div>
  );
});

/** Tells which of the tickets were not in the column at its last drawing, on the screen or further down. */
function useNewcomers(ids: ReadonlySet<string>, settled: boolean): (issueId: string) => boolean {
  const known = useRef(NOTHING_CHECKED);
  useLayoutEffect(() => {
    if (settled) known.current = ids;
  }, [ids, settled]);
  return (issueId) => !known.current.has(issueId);
}

interface CardSlotProps {
  leaving: boolean;
  /** Milliseconds until a card that has just come rises into its place; null: it has been there. */
  delay: number | null;
  children: ReactNode;
}

/** A card's place in its column. A card on its way out hears and says nothing more. */
function CardSlot({ leaving, delay, children }: CardSlotProps) {
  // Later drawings, which find the card known, do not cut its entrance short.
  const [entrance] = useState(delay);
  if (leaving) {
    return (
      <div inert className="card-slot card-leaving" style={{ animationDuration: `${EXIT_MS}ms` }}>
        {children}
      </div>
    );
  }
  return (
    <div
      className={clsx('card-slot', entrance !== null && 'card-entering')}
      style={entrance === null ? undefined : { animationDelay: `${entrance}ms` }}
    >
      {children}
    </div>
  );
}
