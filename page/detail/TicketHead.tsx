import type { ReactNode } from 'react';
import type { BoardIssue, WorkflowState } from '#shared/board/board';
import { Chip } from '../kit';
import { relativeTime } from '../shell';
import { PersonChip } from './parts';

interface TicketHeadProps {
  issue: BoardIssue;
  state: WorkflowState | undefined;
  now: number;
  /** Why the last reading failed. It has its own place here, so that the text below does not move. */
  readError: string | null;
  /** What concerns the whole ticket. */
  children?: ReactNode;
}

/** What the ticket is about and where it stands, above its tabs. */
export function TicketHead({ issue, state, now, readError, children }: TicketHeadProps) {
  const { title, labels, assigneeId, assigneeName, updatedAt } = issue;
  return (
    <div className="max-h-1/2 shrink-0 overflow-y-auto px-5 pt-3 pb-2 scrollbar-thin">
      <div className="flex h-5 items-center justify-between gap-3 text-xs">
        <span className="font-semibold tracking-wide text-mute">Work item</span>
        {readError !== null && (
          <span role="alert" title={readError} className="truncate text-danger">
            {readError}
          </span>
        )}
      </div>
      <h2 className="text-lg wrap-anywhere">{title}</h2>
      <div className="mt-2 flex flex-wrap items-center gap-1.5">
        {state && (
          <Chip color={state.color} className="font-semibold">
            {state.name}
          </Chip>
        )}
        {labels.map(({ name, color }) => (
          <Chip key={name} color={color}>
            {name}
          </Chip>
        ))}
      </div>
      <div className="mt-2 flex min-h-5 items-center gap-3 text-xs text-mute">
        {assigneeName === null ? '未アサイン' : <PersonChip name={assigneeName} memberId={assigneeId ?? undefined} />}
        <span className="shrink-0 tabular-nums">{relativeTime(updatedAt, now)}に更新</span>
      </div>
      {children}
    </div>
  );
}
