/*
 * Builds the picture of a project's board that the interface draws. `fetchBoardSnapshot` gets
 * workflow and tickets through the board cache, lets `selectBoardTickets` choose and order what is
 * visible, and converts the chosen tickets. The selection takes the current time as an argument
 * and makes no request, which lets tests run it with a fixed clock.
 */
import {
  type BoardSnapshot,
  byUpdatedDesc,
  CANCELED_ISSUE_LIMIT,
  COMPLETED_VISIBLE_DAYS,
  completedIssueLimitFor,
} from '#shared/board/board';
import type { ApiTicket } from '#shared/board/wire';
import { projectKeyFor } from '#shared/core/registry';
import { readBoardTickets } from './boardCache';
import { parentLookupOf, toBoardIssue, toTeamMembers } from './boardRecords';

const DAY_MS = 24 * 60 * 60 * 1000;

/** What the board shows, newest first: every open ticket, then recent completed and canceled ones. */
export function selectBoardTickets(
  tickets: readonly ApiTicket[],
  completedVisibleDays: number,
  now: number,
): ApiTicket[] {
  // Fractions are cut off and at least one day remains: 7.9 counts as 7, and 0 as 1.
  const start = now - Math.max(1, Math.trunc(completedVisibleDays)) * DAY_MS;
  const isRecent = (time: string) => Date.parse(time) > start;

  const open: ApiTicket[] = [];
  const completed: ApiTicket[] = [];
  const canceled: ApiTicket[] = [];
  for (const ticket of tickets) {
    const { type } = ticket.state;
    if (type === 'completed') {
      // A ticket without a completion time is judged by its last update instead of vanishing.
      if (isRecent(ticket.completedAt ?? ticket.updatedAt)) completed.push(ticket);
    } else if (type === 'canceled') {
      // Measured by the last update, not by `canceledAt`, so a late edit brings a canceled ticket
      // back.
      if (isRecent(ticket.updatedAt)) canceled.push(ticket);
    } else if (type !== 'duplicate') {
      // Any other type counts as open, including ones not named here; duplicates fall through and
      // are not shown.
      open.push(ticket);
    }
  }
  // Sorting comes before cutting, so the oldest are dropped. Open tickets have no limit. The three
  // arrays are new, so sorting in place leaves the caller's list alone.
  return [
    ...open.sort(byUpdatedDesc),
    ...completed.sort(byUpdatedDesc).slice(0, completedIssueLimitFor(completedVisibleDays)),
    ...canceled.sort(byUpdatedDesc).slice(0, CANCELED_ISSUE_LIMIT),
  ];
}

export async function fetchBoardSnapshot(
  token: string,
  teamName: string,
  options: { completedVisibleDays?: number } = {},
): Promise<BoardSnapshot> {
  const projectKey = projectKeyFor(teamName);
  const { workflow, tickets } = await readBoardTickets(token, projectKey);
  // Taken from all tickets, not only the shown ones, so a visible child can name a parent that has
  // left the board.
  const parents = parentLookupOf(tickets);
  const shown = selectBoardTickets(tickets, options.completedVisibleDays ?? COMPLETED_VISIBLE_DAYS, Date.now());
  return {
    teamId: projectKey,
    teamName: projectKey,
    fetchedAt: new Date().toISOString(),
    states: workflow.states,
    issues: shown.map((ticket) => toBoardIssue(ticket, parents)),
    labels: workflow.labels,
    members: toTeamMembers(projectKey, workflow.members),
  };
}
