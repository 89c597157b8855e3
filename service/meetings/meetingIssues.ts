/*
 * Collects the tickets that carry the meeting label from one project or from all of them, then
 * filters, sorts and cuts them into a page here. Every request loads the lists afresh and nothing
 * is kept between two pages, so the cursor is only an offset into the matching tickets. The filter
 * is a plain function of one ticket and needs no board.
 */
import type { ApiTicket } from '#shared/board/wire';
import { projectKeyFor } from '#shared/core/registry';
import { Failure } from '#shared/lib/failure';
import { DAY_MS, startOfJstDay } from '#shared/meetings/meetingDays';
import {
  MEETING_LABEL,
  MEETING_PAGE_SIZE,
  type MeetingIssueFilters,
  type MeetingIssuesInput,
  type MeetingIssuesPage,
} from '#shared/meetings/meetingIssues';
import { listAllTickets, parentLookupOf, readProjects, toBoardIssue } from '../board';

/** Of each project. */
const MAX_MEETING_ISSUES = 2000;

const CLOSED_TYPES = ['completed', 'canceled', 'duplicate'];

/** One page of the tickets that were made from meetings, newest first. */
export async function fetchMeetingIssues(token: string, input: MeetingIssuesInput): Promise<MeetingIssuesPage> {
  const { teamName, after, filters } = input;
  const projectKeys =
    teamName === null ? (await readProjects(token)).map(({ projectKey }) => projectKey) : [projectKeyFor(teamName)];
  // Only the search for a keyword reads the texts.
  const parameters = { label: MEETING_LABEL, ...(filters?.query && { description: '1' as const }) };
  const lists = await Promise.all(
    projectKeys.map((projectKey) => listAllTickets(token, projectKey, parameters, MAX_MEETING_ISSUES)),
  );
  const tickets = lists.flat();
  const matching = tickets
    .filter((ticket) => matchesMeetingFilters(ticket, filters))
    .sort((a, b) => (a.createdAt === b.createdAt ? 0 : a.createdAt < b.createdAt ? 1 : -1));
  const offset = offsetOf(after);
  // With 60 matches and pages of 50, the first page ends at 50 and returns the cursor "50". The
  // next one ends at 60 and returns null.
  const page = matching.slice(offset, offset + MEETING_PAGE_SIZE);
  const end = offset + page.length;
  const hasNextPage = end < matching.length;
  // Built from the unfiltered tickets, so that a parent which the filters drop can still be looked
  // up.
  const parents = parentLookupOf(tickets);
  return {
    issues: page.map((ticket) => ({
      ...toBoardIssue(ticket, parents),
      teamName: ticket.projectKey,
      createdAt: ticket.createdAt,
      stateName: ticket.state.name,
      stateType: ticket.state.type,
    })),
    pageInfo: { hasNextPage, endCursor: hasNextPage ? String(end) : null },
  };
}

function offsetOf(cursor = '0'): number {
  const offset = Number(cursor);
  // The pattern refuses "-1", "1.5" and also blanks, which Number would read as 0. The second
  // check refuses digits too large to be exact.
  if (!/^\d+$/.test(cursor) || !Number.isSafeInteger(offset)) {
    throw new Failure('会議起票の一覧の続きの位置が正しくありません');
  }
  return offset;
}

export function matchesMeetingFilters(ticket: ApiTicket, filters: MeetingIssueFilters = {}): boolean {
  const { assigneeId, createdFrom, createdTo, query = '' } = filters;
  // Both days count in full, in Japanese time: 2025-01-04T15:00Z is midnight of 5 January there,
  // so it passes a createdTo of 2025-01-05 but not of 2025-01-04.
  const created = Date.parse(ticket.createdAt);
  return (
    matchesState(ticket, filters) &&
    // Null asks for tickets without one. An agent is no assignee.
    (assigneeId === undefined || assigneeId === (ticket.assignee?.id ?? null)) &&
    !(createdFrom && created < startOfJstDay(createdFrom)) &&
    !(createdTo && created >= startOfJstDay(createdTo) + DAY_MS) &&
    matchesQuery(ticket, query.trim().toLowerCase())
  );
}

function matchesState({ state }: ApiTicket, { stateId, status }: MeetingIssueFilters): boolean {
  // A state id decides alone; the status is then not looked at.
  if (stateId) return state.id === stateId;
  if (status === 'active') return !CLOSED_TYPES.includes(state.type);
  return !status || state.type === status;
}

/** "12" and "PEL-12" find the tickets of that number in every project. */
function matchesQuery({ title, description, number }: ApiTicket, query: string): boolean {
  // The query arrives trimmed and in lower case. "abc-012" gives 12, while "abc 12" gives no
  // number and is only searched as text.
  const digits = /^(?:[a-z]+-)?(\d+)$/.exec(query)?.[1];
  return (
    title.toLowerCase().includes(query) ||
    (description ?? '').toLowerCase().includes(query) ||
    (digits !== undefined && Number(digits) === number)
  );
}
