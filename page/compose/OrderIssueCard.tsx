import clsx from 'clsx';
import { GripVertical, Plus, X } from 'lucide-react';
import type { OrderIssue } from '#shared/compose/order';
import { PRIORITY_OPTIONS } from '../board';
import { Badge, IconButton, type Tone } from '../kit';
import { UserAvatar } from '../shell';

interface IssueCardProps {
  issue: OrderIssue;
  /** The ticket's place in the order, from 1 on. Absent: it is not in it. */
  order?: number;
  dragging: boolean;
  /** A ticket dropped now takes this place. */
  marked?: boolean;
  onDragStart(): void;
  onDragEnd(): void;
  onAdd?: () => void;
  onRemove?: () => void;
  onMoveUp?: () => void;
  onMoveDown?: () => void;
}

/** A ticket in the dialog for the implementation order. */
export function IssueCard(props: IssueCardProps) {
  const { issue, order, dragging, marked, onDragStart, onDragEnd, onAdd, onRemove, onMoveUp, onMoveDown } = props;
  return (
    // Without a gap between the cards, so that each place under the pointer belongs to a ticket.
    <li draggable onDragStart={onDragStart} onDragEnd={onDragEnd} data-order={order} className="py-1">
      <div
        className={clsx(
          'flex cursor-grab items-center gap-2 rounded-lg border border-line bg-surface py-1.5 pr-1.5 pl-2',
          dragging && 'opacity-40',
          marked && 'ring-2 ring-accent',
        )}
      >
        {order !== undefined && (
          <span className="w-5 shrink-0 text-center text-sm font-bold text-accent tabular-nums">{order}</span>
        )}
        <GripVertical aria-hidden className="size-3.5 shrink-0 text-mute" />
        <Description issue={issue} />
        {order !== undefined && (
          <span className="flex shrink-0">
            <MoveButton label="上へ" sign="▲" onMove={onMoveUp} />
            <MoveButton label="下へ" sign="▼" onMove={onMoveDown} />
          </span>
        )}
        <IconButton data-leave label={onAdd ? '優先実装に追加' : '優先実装から外す'} onClick={onAdd ?? onRemove}>
          {onAdd ? <Plus className="size-4" /> : <X className="size-4" />}
        </IconButton>
      </div>
    </li>
  );
}

const PRIORITY_TONES: Readonly<Partial<Record<number, Tone>>> = { 1: 'danger', 2: 'warning' };

function Description({ issue: { identifier, title, stateName, priority, assigneeName } }: { issue: OrderIssue }) {
  const priorityLabel = priority > 0 && PRIORITY_OPTIONS.find(({ value }) => value === priority)?.label;
  return (
    <div className="min-w-0 flex-1">
      <p title={title} className="truncate text-sm">
        <span className="mr-1.5 font-mono text-xs text-mute">{identifier}</span>
        {title}
      </p>
      <div className="flex min-w-0 items-center gap-2 text-xs text-mute">
        <span className="truncate">{stateName}</span>
        {priorityLabel && (
          <Badge tone={PRIORITY_TONES[priority]}>
            <span className="sr-only">優先度: </span>
            {priorityLabel}
          </Badge>
        )}
        {assigneeName !== null && (
          <span className="flex min-w-0 items-center gap-1">
            <UserAvatar name={assigneeName} size={14} />
            <span className="truncate">{assigneeName}</span>
          </span>
        )}
      </div>
    </div>
  );
}

/** Stays within reach of the keyboard at the end of the list, where there is nothing left to do. */
function MoveButton({ label, sign, onMove }: { label: string; sign: string; onMove?: () => void }) {
  return (
    <IconButton label={label} aria-disabled={!onMove} onClick={onMove} className="aria-disabled:opacity-40">
      <span aria-hidden className="text-[10px]">
        {sign}
      </span>
    </IconButton>
  );
}
