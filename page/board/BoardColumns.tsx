/*
 * Lays the columns out in a grid and runs two kinds of drag over it: a ticket into another state,
 * and a column to another place. startDrag finds out what the dragged id stands for, overId
 * follows the column under the pointer, and drop passes both ends to onDropCard or onDropColumn.
 * The changes themselves are the caller's. Meanwhile the overlay carries a chip or a copy of the
 * card under the pointer.
 */
import {
  type Announcements,
  DndContext,
  type DragEndEvent,
  DragOverlay,
  type DragStartEvent,
  pointerWithin,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import clsx from 'clsx';
import { useCallback, useRef, useState } from 'react';
import type { BoardIssue, WorkflowState } from '#shared/board/board';
import { useLayer } from '../kit';
import { useElementWidth } from '../shell';
import { reorderColumns } from './boardPreferences';
import type { BoardColumn } from './boardView';
import { Column, type ColumnProps, stateIdFromColumnDragId } from './Column';
import { ExactPointer } from './exactPointer';
import { IssueCard } from './IssueCard';

const COLUMN_MIN_WIDTH = 270;
const COLUMN_GAP = 16;
/**
 * The pointer moves this far with the button held before a press is a drag. Always the same object: with a new one
 * each card would be drawn anew.
 */
const DRAG_START = { activationConstraint: { distance: 6 } };
/**
 * Keeps dnd-kit from scrolling to make up for a dragged element whose place in the layout shifts.
 */
const AUTO_SCROLL = { layoutShiftCompensation: false };

/**
 * Gaps stand only between columns, hence one fewer than columns: three need 3 × 270 + 2 × 16 = 842
 * pixels.
 */
const oneRowWidth = (count: number) => count * COLUMN_MIN_WIDTH + (count - 1) * COLUMN_GAP;

/** Nobody drags by ear: without a pointer, tickets move through their menu. */
const silence = () => undefined;
const SILENCE: Announcements = { onDragStart: silence, onDragOver: silence, onDragEnd: silence, onDragCancel: silence };
const ACCESSIBILITY = { announcements: SILENCE, screenReaderInstructions: { draggable: '' }, restoreFocus: false };

/**
 * The key that is present tells the two apart, which is what the tests with "in" below rely on.
 */
type Dragged = { column: WorkflowState } | { issue: BoardIssue };

interface BoardColumnsProps extends Omit<ColumnProps, 'state' | 'issues' | 'collapsible' | 'reorderable'> {
  columns: readonly BoardColumn[];
  /** Columns without tickets are on their way out. */
  folding: boolean;
  findIssue(issueId: string): BoardIssue | undefined;
  onDropCard(issue: BoardIssue, target: WorkflowState): void;
  onDropColumn(draggedId: string, targetId: string): void;
}

/** The columns side by side, with everything that can be dragged between them. */
export function BoardColumns({ columns, folding, findIssue, onDropCard, onDropColumn, ...column }: BoardColumnsProps) {
  const grid = useRef<HTMLDivElement>(null);
  const width = useElementWidth(grid);
  const [dragged, setDragged] = useState<Dragged | null>(null);
  const [overId, setOverId] = useState<string | null>(null);
  const sensors = useSensors(useSensor(ExactPointer, DRAG_START));
  // The drag ends as it does when the browser takes the pointer away.
  const cancelDrag = useCallback(() => document.dispatchEvent(new Event('pointercancel')), []);
  // The layer is open only during a drag, so at other times Escape is left to the rest of the
  // page.
  useLayer({ open: dragged !== null, onEscape: cancelDrag });

  // Takes whatever an id lookup yields: null, undefined or the id of a column not shown here gives
  // undefined.
  const stateOf = (stateId: unknown) => columns.find(({ state }) => state.id === stateId)?.state;

  // A column's drag id carries a prefix. "column:s1" yields the state s1, while "t7" yields null
  // there and is looked up as a ticket. If neither is found, dragged stays null and the drop does
  // nothing.
  function startDrag({ active }: DragStartEvent) {
    const columnId = stateIdFromColumnDragId(String(active.id));
    const state = stateOf(columnId);
    const issue = findIssue(String(active.id));
    setDragged(state ? { column: state } : issue ? { issue } : null);
  }
  function stopDrag() {
    setDragged(null);
    setOverId(null);
  }
  function drop({ collisions }: DragEndEvent) {
    // This only queues the new state. In this call dragged still holds the value from the last
    // drawing, so it can be read below.
    stopDrag();
    // The first collision counts. Let go outside the columns, the list is empty, there is no
    // target, and nothing is moved.
    const target = stateOf(collisions?.[0]?.id);
    if (!dragged || !target) return;
    // A column let go over itself is passed on as well, with both ids the same.
    if ('column' in dragged) onDropColumn(dragged.column.id, target.id);
    else onDropCard(dragged.issue, target);
  }

  // The elements are drawn in this order even during a drag. Only their CSS order follows the
  // preview, so no column is moved about in the document while the pointer holds it.
  const ids = columns.map(({ state }) => state.id);
  const draggedColumn = dragged && 'column' in dragged ? dragged.column : null;
  // While a column is dragged, the others already make room for it.
  const order = draggedColumn && overId ? reorderColumns(ids, draggedColumn.id, overId) : ids;
  // A width of 0 counts as too narrow, so the columns start out collapsible until there is a
  // measurement. Four columns need 1128 pixels: at 1127 long ones may be cut to their first cards,
  // at 1128 they are not.
  const collapsible = width === 0 || width < oneRowWidth(columns.length);
  return (
    <DndContext
      sensors={sensors}
      collisionDetection={pointerWithin}
      accessibility={ACCESSIBILITY}
      autoScroll={AUTO_SCROLL}
      onDragStart={startDrag}
      onDragOver={({ over }) => setOverId(over ? String(over.id) : null)}
      onDragEnd={drop}
      onDragCancel={stopDrag}
    >
      <div ref={grid} className="board-grid">
        {columns.map(({ state, issues }) => (
          <div
            key={state.id}
            style={{ order: order.indexOf(state.id) }}
            className={clsx(folding && issues.length === 0 && 'board-column-folding')}
          >
            <Column {...column} state={state} issues={issues} collapsible={collapsible} reorderable />
          </div>
        ))}
      </div>
      <DragOverlay dropAnimation={null} className="cursor-grabbing">
        {draggedColumn && <ColumnChip state={draggedColumn} />}
        {dragged && 'issue' in dragged && (
          <DraggedCard issue={dragged.issue} state={stateOf(dragged.issue.stateId)} {...column} />
        )}
      </DragOverlay>
    </DndContext>
  );
}

const ColumnChip = ({ state }: { state: WorkflowState }) => (
  <div className="floating inline-flex h-9 items-center gap-2 bg-surface px-3 text-sm font-semibold whitespace-nowrap">
    <span className="size-2.5 rounded-full" style={{ background: state.color }} />
    {state.name}
    <span className="text-xs font-normal text-mute">並び替え中</span>
  </div>
);

interface DraggedCardProps extends Pick<ColumnProps, 'now' | 'checkedIds' | 'subIssues' | 'requiredAgentName'> {
  issue: BoardIssue;
  state?: WorkflowState;
}

function DraggedCard({ issue, state, now, checkedIds, subIssues, requiredAgentName }: DraggedCardProps) {
  // A ticket outside the selection travels alone: with five others checked it counts as 1 and gets
  // no badge. If it is one of five checked, the badge says 5.
  const count = checkedIds?.has(issue.id) ? checkedIds.size : 1;
  return (
    <div className="dragged-card">
      <IssueCard
        issue={issue}
        now={now}
        stateColor={state?.color}
        stateType={state?.type}
        subCount={subIssues?.get(issue.id)?.length}
        requiredAgentName={requiredAgentName}
      />
      {count > 1 && (
        <span className="absolute -top-2.5 -right-2.5 rounded-full bg-accent px-2.5 py-0.5 text-sm font-bold text-on-accent tabular-nums shadow-pop">
          {count} 件
        </span>
      )}
    </div>
  );
}
