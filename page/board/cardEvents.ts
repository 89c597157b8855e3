import type { KeyboardEvent, MouseEvent } from 'react';
import type { BoardIssue } from '#shared/board/board';
import type { Point } from '../shell';
import type { ClickModifiers } from './cardSelection';

/** What the board page does with a ticket's card or row. */
export interface CardHandlers {
  onCardClick(issue: BoardIssue, modifiers: ClickModifiers): void;
  onCardDoubleClick(issue: BoardIssue): void;
  onContextMenu(issue: BoardIssue, at: Point): void;
}

export const clickModifiers = (event: MouseEvent): ClickModifiers => ({
  range: event.shiftKey,
  toggle: event.metaKey || event.ctrlKey,
});

const isModified = ({ range, toggle }: ClickModifiers) => range || toggle;

/** Tells clicks on tickets, by hand or by key, from clicks on the ground behind them. */
const ticketMark = { 'data-ticket': true };

/**
 * The events of a ticket's element. Click, double click, menu and drag share the same presses, so cards and
 * rows take them from here. The element can hold the focus; Enter or the space bar on it is a click.
 */
export function cardEvents(issue: BoardIssue, { onCardClick, onCardDoubleClick, onContextMenu }: CardHandlers) {
  return {
    ...ticketMark,
    tabIndex: 0,
    onMouseDown: (event: MouseEvent) => {
      // Otherwise Shift would select the text between two clicks.
      if (isModified(clickModifiers(event))) event.preventDefault();
    },
    onClick: (event: MouseEvent) => {
      const modifiers = clickModifiers(event);
      if (isModified(modifiers)) event.stopPropagation();
      onCardClick(issue, modifiers);
    },
    onDoubleClick: (event: MouseEvent) => {
      event.stopPropagation();
      onCardDoubleClick(issue);
    },
    onContextMenu: (event: MouseEvent) => {
      event.preventDefault();
      event.stopPropagation();
      onContextMenu(issue, { x: event.clientX, y: event.clientY });
    },
    onKeyDown: (event: KeyboardEvent<HTMLElement>) => {
      if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return;
      event.preventDefault();
      event.currentTarget.dispatchEvent(
        new window.MouseEvent('click', {
          bubbles: true,
          cancelable: true,
          shiftKey: event.shiftKey,
          ctrlKey: event.ctrlKey,
          metaKey: event.metaKey,
        }),
      );
    },
  };
}
