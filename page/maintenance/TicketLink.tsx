/*
 * Shows a ticket's identifier, either as a button that opens the ticket or as plain text. The
 * button needs a handler and no deletedText; otherwise it is a span, struck through when the
 * ticket is gone.
 */
import clsx from 'clsx';
import { Tooltip } from '../kit';

interface TicketLinkProps {
  identifier: string;
  /** Given when the ticket is gone. */
  deletedText?: string;
  /**
   * Has no effect once deletedText is given, so callers may pass it either way.
   */
  onOpen?: () => void;
  className?: string;
}

/** The ticket that keeps the record of a request or a copy. */
export const TicketLink = ({ identifier, deletedText, onOpen, className }: TicketLinkProps) =>
  deletedText === undefined && onOpen ? (
    <Tooltip text="チケットをドロワーで開く">
      <button
        type="button"
        onClick={onOpen}
        className={clsx(
          'min-h-5 cursor-pointer font-mono text-xs font-semibold text-accent enabled:hover:underline disabled:cursor-default disabled:opacity-40',
          className,
        )}
      >
        {identifier}
      </button>
    </Tooltip>
  ) : (
    <Tooltip text={deletedText}>
      <span
        className={clsx(
          'font-mono text-xs',
          deletedText ? 'text-mute line-through' : 'font-semibold text-accent',
          className,
        )}
      >
        {identifier}
      </span>
    </Tooltip>
  );
