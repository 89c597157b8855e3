import { useDraggable } from '@dnd-kit/core';
import clsx from 'clsx';
import { memo } from 'react';
import { type CardHandlers, cardEvents } from './cardEvents';
import { IssueCard, type IssueCardProps } from './IssueCard';

type DraggableCardProps = IssueCardProps & CardHandlers & { leaving: boolean };

/** A ticket's card in a column: it can be clicked, opened for editing, asked for its menu, and dragged away. */
export const DraggableCard = memo(function DraggableCard(props: DraggableCardProps) {
  const { onCardDoubleClick, onContextMenu, leaving, ...card } = props;
  const { issue, onCardClick } = card;
  // A moved ticket has two cards for a moment. The one that fades out gives up the name, or it would take the
  // other's along when it goes, and nobody could drag that one any more.
  const { setNodeRef, listeners, isDragging } = useDraggable({ id: leaving ? `leaving:${issue.id}` : issue.id });
  return (
    <div
      ref={setNodeRef}
      {...listeners}
      {...cardEvents(issue, { onCardClick, onCardDoubleClick, onContextMenu })}
      className={clsx('draggable-card', isDragging && 'opacity-30')}
    >
      <IssueCard {...card} />
    </div>
  );
});
