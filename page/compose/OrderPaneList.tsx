/*
 * Shows two panes of tickets side by side and turns each drag or button press into a changed pair
 * of lists for onChange; the lists themselves stay with the parent. A drag begins on a card, which
 * records its place in `dragged`, passes over a pane, which records what lies below in `over`, and
 * ends in a drop or a cancelled drag, both of which clear the two. The buttons skip that state:
 * they render the change at once, then look after the focus or the scrolling.
 */
import clsx from 'clsx';
import { type DragEvent, type ReactNode, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { OrderExecutionMode } from '#shared/compose/order';
import { Badge } from '../kit';
import { IssueCard } from './OrderIssueCard';
import { addToOrder, moveItem, type OrderPanes, type Pane, type Place, removeFromOrder } from './orderRules';

interface OrderPaneListProps {
  panes: OrderPanes;
  mode: OrderExecutionMode;
  onChange(panes: OrderPanes): void;
}

/** The tickets outside the order and those in it. They go from one to the other by dragging and by their buttons. */
export function OrderPaneList({ panes, mode, onChange }: OrderPaneListProps) {
  // Stays null while something that is no card of these panes is dragged across, such as a file;
  // the pane handlers then do nothing.
  const [dragged, setDragged] = useState<Place | null>(null);
  /** What lies under the dragged ticket: a pane, and a ticket of the order. */
  const [over, setOver] = useState<{ pane: Pane; index?: number } | null>(null);
  const frame = useRef<HTMLDivElement>(null);

  function endDrag() {
    setDragged(null);
    setOver(null);
  }
  function dragOver(event: DragEvent, pane: Pane) {
    if (!dragged) return;
    // Without this the browser refuses a drop here.
    event.preventDefault();
    const index = pane === 'ordered' ? placeUnder(event) : undefined;
    // The event repeats while the pointer rests, so the state is set only when the pane or the
    // ticket below has changed.
    if (over?.pane !== pane || over.index !== index) setOver({ pane, index });
  }
  function drop(event: DragEvent, pane: Pane) {
    if (!dragged) return;
    event.preventDefault();
    // The place is read from the drop itself, not from `over`; it is undefined when no ticket lies
    // below. A pool ticket dropped on the pool changes nothing.
    if (pane === 'ordered') onChange(addToOrder(panes, dragged, placeUnder(event)));
    else if (dragged.pane === 'ordered') onChange(removeFromOrder(panes, dragged.index));
    endDrag();
  }

  /** The keyboard goes on with the ticket that took the place of the one that left. */
  function takeOut({ pane, index }: Place, changed: OrderPanes) {
    // The list must be rendered again before the query below, or it would still find the button of
    // the ticket that is leaving.
    flushSync(() => onChange(changed));
    const rest = frame.current?.querySelectorAll<HTMLElement>(`[data-pane=${pane}] [data-leave]`) ?? [];
    // Taking out index 2 of three leaves two, so min(2, 1) picks the new last one. In an emptied
    // pane the index is -1, nothing is found, and the frame takes the focus; its tabIndex of -1
    // allows that.
    const next = rest[Math.min(index, rest.length - 1)] ?? frame.current;
    next?.focus();
  }
  function move(from: number, to: number) {
    flushSync(() => onChange({ ...panes, ordered: moveItem(panes.ordered, from, to) }));
    // Comes after the flushed render, so the focused element is scrolled to from its new position.
    document.activeElement?.scrollIntoView({ block: 'nearest' });
  }

  const dragging = (pane: Pane) => ({
    pane,
    onDragOver: (event: DragEvent) => dragOver(event, pane),
    onDrop: (event: DragEvent) => drop(event, pane),
  });
  // Pane and index must both match, as index 0 can exist in either pane.
  const cardAt = (place: Place) => ({
    dragging: dragged?.pane === place.pane && dragged.index === place.index,
    onDragStart: () => setDragged(place),
    onDragEnd: endDrag,
  });
  const last = panes.ordered.length - 1;

  return (
    <div ref={frame} tabIndex={-1} className="grid min-h-0 flex-1 grid-cols-2 outline-none">
      <PaneFrame
        {...dragging('pool')}
        title="通常実装"
        count={panes.pool.length}
        note="優先キューの対象外"
        empty="すべて優先実装に入っています"
        marked={over?.pane === 'pool' && dragged?.pane === 'ordered'}
        className="border-r border-line"
      >
        {panes.pool.map((issue, index) => (
          <IssueCard
            key={issue.id}
            {...cardAt({ pane: 'pool', index })}
            issue={issue}
            onAdd={() => takeOut({ pane: 'pool', index }, addToOrder(panes, { pane: 'pool', index }))}
          />
        ))}
      </PaneFrame>
      <PaneFrame
        {...dragging('ordered')}
        title="優先実装"
        count={panes.ordered.length}
        note={mode === 'parallel' ? '実行枠内で同時着手' : '上から1件ずつ実装'}
        empty="ここへドラッグすると最優先で実装します"
        marked={over?.pane === 'ordered'}
      >
        {panes.ordered.map((issue, index) => (
          <IssueCard
            key={issue.id}
            {...cardAt({ pane: 'ordered', index })}
            issue={issue}
            order={index + 1}
            marked={over?.index === index}
            onMoveUp={index > 0 ? () => move(index, index - 1) : undefined}
            onMoveDown={index < last ? () => move(index, index + 1) : undefined}
            onRemove={() => takeOut({ pane: 'ordered', index }, removeFromOrder(panes, index))}
          />
        ))}
      </PaneFrame>
    </div>
  );
}

/** The place in the order of the ticket under the pointer. */
function placeUnder({ target }: DragEvent): number | undefined {
  // The attribute counts from 1 and the lists from 0: "1" gives 0 and "3" gives 2. The pointer may
  // be over something deep inside a card, hence the search upwards.
  const order = target instanceof Element && target.closest<HTMLElement>('[data-order]')?.dataset.order;
  return order ? Number(order) - 1 : undefined;
}

interface PaneFrameProps {
  pane: Pane;
  title: string;
  count: number;
  note: string;
  empty: string;
  /** A ticket dropped now comes here. */
  marked: boolean;
  onDragOver(event: DragEvent): void;
  onDrop(event: DragEvent): void;
  className?: string;
  children: ReactNode;
}

/**
 * The drag handlers sit on the whole section, so the heading and an empty pane take drops too.
 * `data-pane` is what takeOut searches by.
 */
function PaneFrame(props: PaneFrameProps) {
  const { pane, title, count, note, empty, marked, onDragOver, onDrop, className, children } = props;
  return (
    <section
      aria-label={title}
      data-pane={pane}
      onDragOver={onDragOver}
      onDrop={onDrop}
      className={clsx('flex min-h-0 min-w-0 flex-col', marked && 'bg-accent/8', className)}
    >
      <header className="flex shrink-0 items-center gap-2 px-5 pt-3 pb-1">
        <h3 className="text-sm">{title}</h3>
        <Badge>{count}</Badge>
        <p className="min-w-0 flex-1 truncate text-right text-xs text-mute">{note}</p>
      </header>
      {count === 0 ? (
        <p className="flex flex-1 items-center justify-center px-6 text-center text-sm text-mute">{empty}</p>
      ) : (
        <ol className="scroll-area min-h-0 flex-1 pr-2.5 pb-3 pl-5">{children}</ol>
      )}
    </section>
  );
}
