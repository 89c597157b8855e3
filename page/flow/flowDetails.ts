/*
 * Reads the details of the board's tickets and keeps them by id while the component is mounted. A
 * change in the ids or update times starts an effect, which fetches the stale tickets together and
 * merges the replies into the state. Until a new reply arrives, the older detail stays on show.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { BoardIssue } from '#shared/board/board';
import type { IssueComment, IssueDetail } from '#shared/board/issue';
import { countImplementationLaps } from '#shared/board/states';
import { commentSummary, detectRecurringFinding, latestCommentOf, type RecurringFinding } from '../detail';

/** What a card tells of a ticket beyond the board's record. */
export interface FlowTicketDetail {
  /** Of the ticket that was read: a newer one is read again. */
  updatedAt: string;
  laps: number;
  latestComment: IssueComment | null;
  summary: string | null;
  recurring: RecurringFinding | null;
}

type FlowDetails = ReadonlyMap<string, FlowTicketDetail>;

/**
 * The time comes from the board's ticket and not from the reply, because the hook compares it with
 * the board to find stale entries.
 */
function flowTicketDetail(
  { updatedAt }: Pick<BoardIssue, 'updatedAt'>,
  { comments, stateChanges }: Pick<IssueDetail, 'comments' | 'stateChanges'>,
): FlowTicketDetail {
  const latestComment = latestCommentOf(comments);
  return {
    updatedAt,
    laps: countImplementationLaps(stateChanges),
    latestComment,
    summary: latestComment && commentSummary(latestComment.body),
    recurring: detectRecurringFinding(comments),
  };
}

/**
 * A failed read gives an empty list that vanishes on flattening. The ticket stays stale and is
 * tried again when the key next changes.
 */
async function read(issue: BoardIssue): Promise<[id: string, detail: FlowTicketDetail][]> {
  const reply = await quillmark.fetchIssueDetail(issue.id).catch(() => null);
  return reply?.ok ? [[issue.id, flowTicketDetail(issue, reply.detail)]] : [];
}

/** The details of the tickets by id. Each is read once for every change of its ticket. */
export function useFlowDetails(issues: readonly BoardIssue[]): FlowDetails {
  const [details, setDetails] = useState<FlowDetails>(new Map());
  // As an effect event it sees the latest issues and details without making the effect depend on
  // them.
  const readStale = useEffectEvent(async (isCurrent: () => boolean) => {
    const stale = issues.filter(({ id, updatedAt }) => details.get(id)?.updatedAt !== updatedAt);
    if (stale.length === 0) return;
    const fresh = (await Promise.all(stale.map(read))).flat();
    // Replies of an outdated effect are dropped; the others are merged into the newest map, so
    // entries already known survive.
    if (isCurrent() && fresh.length > 0) setDetails((known) => new Map([...known, ...fresh]));
  });

  // A string, so that a new array with the same tickets does not start another read.
  const key = issues.map(({ id, updatedAt }) => `${id}:${updatedAt}`).join();
  useEffect(() => {
    let current = true;
    readStale(() => current);
    return () => {
      current = false;
    };
  }, [key]);
  return details;
}
