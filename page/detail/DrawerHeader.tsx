/*
 * Draws the bar at the top of a ticket's drawer, with its identifier, a link to copy and the
 * actions on it. It keeps no state: the caller decides by which callbacks it passes which buttons
 * exist, and by flags how they look. Closing is offered at all times, even while a deletion runs.
 */
import { FileText, Pencil, Pin, Trash2, X } from 'lucide-react';
import type { ReactNode } from 'react';
import type { BoardIssue } from '#shared/board/board';
import { Button, IconButton } from '../kit';
import { CopyLinkButton } from './CopyLink';

interface DrawerHeaderProps {
  issue: BoardIssue;
  pinned: boolean;
  /**
   * Without it there is no pin button, whatever `pinned` says.
   */
  onTogglePin?: () => void;
  /**
   * Greys out the edit button but leaves it visible; hiding it is done by leaving out `onEdit`.
   * The delete button does not depend on this flag.
   */
  canEdit: boolean;
  /** Absent, as the next: the ticket is being edited, and the header offers neither. */
  onEdit?: () => void;
  /**
   * Called straight from the click, with no question asked here, so a confirmation has to come
   * from the caller.
   */
  onDelete?: () => void;
  /**
   * Marks the delete button as busy and disables it, so a second press cannot send the request
   * again.
   */
  deleting: boolean;
  onClose(): void;
  /** Before the buttons. */
  children?: ReactNode;
}

export function DrawerHeader(props: DrawerHeaderProps) {
  const { issue, pinned, onTogglePin, canEdit, onEdit, onDelete, deleting, onClose, children } = props;
  return (
    <header className="flex h-12 shrink-0 items-center gap-1 border-b border-line pr-3 pl-5">
      <FileText aria-hidden className="size-4 shrink-0 text-accent" />
      <span className="ml-1 min-w-0 truncate font-mono text-sm font-semibold">{issue.identifier}</span>
      <CopyLinkButton url={issue.url} iconOnly iconSize={13} />
      <span className="flex-1" />
      {children}
      {onTogglePin && (
        <IconButton
          label={pinned ? '固定を外す' : '固定して並べる'}
          tooltip={
            pinned
              ? '固定中: 他のカードを開いてもこのドロワーは残ります(クリックで固定を外す)'
              : '固定すると、次に開くチケットがこの右隣に並びます'
          }
          tooltipSide="bottom"
          aria-pressed={pinned}
          onClick={onTogglePin}
        >
          <Pin size={16} />
        </IconButton>
      )}
      {onEdit && (
        <Button size="small" tone="quiet" icon={<Pencil className="size-3.5" />} disabled={!canEdit} onClick={onEdit}>
          編集
        </Button>
      )}
      {onDelete && (
        <Button
          size="small"
          tone="quiet"
          icon={<Trash2 className="size-3.5" />}
          busy={deleting}
          disabled={deleting}
          onClick={onDelete}
        >
          削除
        </Button>
      )}
      <IconButton label="閉じる" tooltip="詳細パネルを閉じる(Esc)" tooltipSide="bottom" onClick={onClose}>
        <X size={16} />
      </IconButton>
    </header>
  );
}
