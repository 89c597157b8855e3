/*
 * Draws a ticket's sub-tickets as clickable lines under a tally of finished ones, and supplies the
 * pieces that open and close such a list. `isFamilyOpen` decides whether the list is open,
 * `SubIssuesDisclosure` folds its content, and `usePresence` keeps that content mounted while it
 * folds away. The selection bar uses the same hook for its own exit.
 */
import clsx from 'clsx';
import { CornerDownRight } from 'lucide-react';
import { type ComponentProps, useEffect, useState } from 'react';
import { type BoardIssue, CLOSED_STATE_TYPES } from '#shared/board/board';
import { clickModifiers } from './cardEvents';
import type { ClickModifiers } from './cardSelection';
import type { SubIssue } from './columns';

/** How long a closing list stays in place while it collapses. */
const SUB_ISSUES_CLOSE_MS = 240;
const UNKNOWN_STATE_COLOR = '#94a3b8';

const isDone = ({ state }: SubIssue) => CLOSED_STATE_TYPES.has(state?.type ?? '');

/** Whether a ticket's list stands open: as the user chose, else when the ticket that is open is in the family. */
export function isFamilyOpen(
  entries: readonly SubIssue[],
  { choice, selected, selectedIssueId }: { choice?: boolean; selected: boolean; selectedIssueId: string | null },
): boolean {
  // An empty family stays closed even when `choice` is true.
  if (entries.length === 0) return false;
  // `??` passes over only a missing choice: an explicit false keeps the list closed even while the
  // ticket or one of its sub-tickets is selected.
  return choice ?? (selected || entries.some(({ issue }) => issue.id === selectedIssueId));
}

interface SubIssueInlineListProps {
  entries: readonly SubIssue[];
  selectedIssueId?: string | null;
  onCardClick?: (issue: BoardIssue, modifiers: ClickModifiers) => void;
}

/** A ticket's sub-tickets, one a line. */
export function SubIssueInlineList({ entries, selectedIssueId = null, onCardClick }: SubIssueInlineListProps) {
  return (
    <div data-sub-issues className="rounded-lg border border-line bg-bg/60 p-1">
      <div className="flex justify-between px-1.5 py-0.5 text-xs font-semibold text-mute tabular-nums">
        <span>子チケット</span>
        <span>
          完了 {entries.filter(isDone).length} / {entries.length}
        </span>
      </div>
      {entries.map((entry, place) => (
        <SubIssueLine
          key={entry.issue.id}
          entry={entry}
          place={place}
          selected={entry.issue.id === selectedIssueId}
          onCardClick={onCardClick}
        />
      ))}
    </div>
  );
}

interface SubIssueLineProps {
  entry: SubIssue;
  /**
   * Zero-based position in the list, which staggers the entrance: 60 ms for place 0, 180 ms for
   * place 3, and 380 ms from place 8 on, so a long list does not keep its last lines waiting.
   */
  place: number;
  selected: boolean;
  onCardClick?: SubIssueInlineListProps['onCardClick'];
}

function SubIssueLine({ entry, place, selected, onCardClick }: SubIssueLineProps) {
  const { issue, state } = entry;
  const done = isDone(entry);
  return (
    <button
      type="button"
      title={`${issue.identifier} ${issue.title}`}
      style={{ animationDelay: `${Math.min(place, 8) * 40 + 60}ms` }}
      onClick={(event) => {
        // Keeps the click from also reaching React handlers on the elements around the list.
        event.stopPropagation();
        onCardClick?.(issue, clickModifiers(event));
      }}
      className={clsx(
        'sub-issue-line flex min-h-7 w-full cursor-pointer text-left items-center gap-1.5 rounded-md px-1.5 text-xs hover:bg-hover',
        selected && 'bg-accent/10 ring-1 ring-accent',
      )}
    >
      <CornerDownRight aria-hidden className="size-3 shrink-0 text-mute" />
      <span
        className="size-1.5 shrink-0 rounded-full"
        style={{ background: state ? state.color : UNKNOWN_STATE_COLOR }}
      />
      <span className="shrink-0 font-mono text-mute">{issue.identifier}</span>
      <span className={clsx('min-w-0 flex-1 truncate', done && 'text-mute line-through')}>{issue.title}</span>
      {state && <span className="shrink-0 text-mute">{state.name}</span>}
    </button>
  );
}

/** True while something is open, and for as long after as its leaving takes. */
export function usePresence(open: boolean, leavingMs: number): boolean {
  const [present, setPresent] = useState(open);
  // Set during render, so opening does not wait for an effect. From then on `present` outlives
  // `open` until the timer below ends it.
  if (open && !present) setPresent(true);
  useEffect(() => {
    if (open || !present) return;
    const timer = setTimeout(() => setPresent(false), leavingMs);
    // Opening again before the time is up clears the timer, so content that has come back is not
    // removed by the earlier closing.
    return () => clearTimeout(timer);
  }, [open, present, leavingMs]);
  return open || present;
}

interface SubIssuesDisclosureProps extends ComponentProps<'div'> {
  open: boolean;
}

/** Content that unfolds when it opens and folds away when it closes. */
export function SubIssuesDisclosure({ open, className, children, ...rest }: SubIssuesDisclosureProps) {
  const present = usePresence(open, SUB_ISSUES_CLOSE_MS);
  if (!present) return null;
  // `rest` is spread last, so a caller that passes `inert` or `data-closing` overrides the values
  // set here.
  return (
    <div className={clsx('disclosure', className)} data-closing={!open || undefined} inert={!open} {...rest}>
      <div>{children}</div>
    </div>
  );
}
