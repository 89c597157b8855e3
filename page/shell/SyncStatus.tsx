/*
 * Shows the state of the board's synchronisation as a coloured dot beside a short text, with the
 * error's details in the tooltip.
 */
import clsx from 'clsx';
import { timeLabel } from './time';

interface SyncStatusProps {
  syncStatus: 'idle' | 'syncing' | 'ok' | 'error';
  /**
   * Reaches the user as the tooltip, and just while the status is `error`; null or an empty text
   * then gives no tooltip.
   */
  syncError: string | null;
  /** When the board that is shown was read. */
  lastSyncAt: string | null;
}

export function SyncStatus({ syncStatus, syncError, lastSyncAt }: SyncStatusProps) {
  const failed = syncStatus === 'error';
  // `idle` and `ok` share a colour, so a board at rest looks like one that has just synchronised.
  const dot = { idle: 'bg-success', ok: 'bg-success', syncing: 'animate-pulse bg-accent', error: 'bg-danger' };
  return (
    <span
      title={(failed && syncError) || undefined}
      className="inline-flex items-center gap-1.5 font-mono text-xs whitespace-nowrap tabular-nums"
    >
      <span className={clsx('size-1.5 rounded-full', dot[syncStatus])} />
      {failed ? '同期エラー' : `同期 ${timeLabel(lastSyncAt)}`}
    </span>
  );
}
