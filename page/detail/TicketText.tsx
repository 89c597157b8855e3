import type { MouseEvent } from 'react';
import type { BoardIssue } from '#shared/board/board';
import { TICKET_LINK_PROTOCOL } from '#shared/core/ticketLink';
import { useBoardStore } from '../board';
import { Markdown, ticketOfAddress } from '../shell';

interface TicketTextProps {
  /** Of the ticket that the text belongs to. */
  identifier: string;
  children: string;
}

/** A text that somebody wrote to a ticket. Other tickets of the project are links wherever it names them. */
export const TicketText = ({ identifier, children }: TicketTextProps) => (
  <Markdown ticketPrefix={identifier.replace(/-\d+$/, '')}>{children}</Markdown>
);

/**
 * Takes a click on a link to a ticket for the console. A ticket that the board does not show, such as one of another
 * project, goes the way of links from outside, which finds it and its project.
 */
export function followTicketLink(event: MouseEvent, onOpenIssue?: (issue: BoardIssue) => void): void {
  const address = (event.target as Element).closest('a')?.getAttribute('href');
  const identifier = address ? ticketOfAddress(address) : null;
  if (identifier === null) return;
  event.preventDefault();
  const known = useBoardStore.getState().snapshot?.issues.find((issue) => issue.identifier === identifier);
  if (known && onOpenIssue) onOpenIssue(known);
  else window.open(`${TICKET_LINK_PROTOCOL}://t/${identifier}`);
}
