/*
 * Checks which tickets the board selects, in what order and how many, and how tickets and members
 * are turned into what it shows. The tickets come from the `apiTicket` fixture and the clock is a
 * fixed moment, so each age in days is exact and no server is needed.
 */
import { expect, test } from 'vitest';
import type { ApiMember } from '#shared/board/wire';
import { parentLookupOf, toBoardIssue, toTeamMembers } from './boardRecords';
import { apiTicket } from './fixtures';
import { selectBoardTickets } from './snapshot';

const DAY_MS = 86_400_000;
const now = Date.parse('2026-03-01T00:00:00.000Z');
const ago = (days: number) => new Date(now - days * DAY_MS).toISOString();
/**
 * Reduces the selection to ticket numbers, so an expectation shows membership and order at once.
 */
const shown = (tickets: ReturnType<typeof apiTicket>[], days = 7) =>
  selectBoardTickets(tickets, days, now).map(({ number }) => number);

test('the board shows every open ticket, then what was finished lately, newest first', () => {
  const tickets = [
    apiTicket(1, { updatedAt: ago(900) }),
    apiTicket(2, { type: 'triage', updatedAt: ago(1) }),
    apiTicket(3, { type: 'completed', completedAt: ago(8), updatedAt: ago(1) }),
    apiTicket(4, { type: 'completed', completedAt: null, updatedAt: ago(1) }),
    apiTicket(5, { type: 'completed', completedAt: ago(7), updatedAt: ago(1) }),
    apiTicket(6, { type: 'canceled', canceledAt: ago(20), updatedAt: ago(1) }),
    apiTicket(7, { type: 'canceled', canceledAt: ago(1), updatedAt: ago(9) }),
    apiTicket(8, { type: 'duplicate', updatedAt: ago(0) }),
    apiTicket(9, { type: 'completed', completedAt: ago(6), updatedAt: ago(0) }),
  ];
  // Ticket 5 was completed exactly 7 days ago and is out, since the limit itself no longer counts.
  // Ticket 4 has no completion time and is judged by its update. Canceled tickets go by their
  // update alone: 6 stays although canceled 20 days ago, 7 drops out although canceled yesterday.
  expect(shown(tickets)).toEqual([2, 1, 9, 4, 6]);
  // Nine days let in 3 and 5, but not 7, whose update lies exactly on the limit. Tickets 3, 4 and
  // 5 share one update time and keep their input order.
  expect(shown(tickets, 9)).toEqual([2, 1, 9, 3, 4, 5, 6]);
});

test.each([
  [7, 50],
  [8, 100],
  [30, 100],
  [31, 150],
])('for %d days at most %d completed tickets are shown, the newest', (days, limit) => {
  const tickets = Array.from({ length: 200 }, (_, index) =>
    apiTicket(index, { type: 'completed', updatedAt: ago(1 - index / 1000) }),
  );
  expect(shown(tickets, days)).toEqual(Array.from({ length: limit }, (_, index) => 199 - index));
});

test('a ticket names who works on it and, where it is known, its parent', () => {
  const parents = parentLookupOf([apiTicket(1)]);
  const assignee = { id: 'sakura', displayName: '佐倉' };
  expect(toBoardIssue(apiTicket(2, { parentId: 'PEL-1', assignee }), parents)).toMatchObject({
    assigneeId: 'sakura',
    assigneeName: '佐倉',
    delegateId: null,
    parentIdentifier: 'PEL-1',
    parentTitle: '題名1',
  });
  // PEL-9 is not in the lookup: the ticket keeps its `parentId`, while the parent's identifier
  // stays null.
  expect(toBoardIssue(apiTicket(3, { parentId: 'PEL-9', aiDelegated: true }), parents)).toMatchObject({
    assigneeName: null,
    delegateId: 'agent:pelorin',
    parentId: 'PEL-9',
    parentIdentifier: null,
  });
});

test('people come before the agent, who is there even when the server lists none', () => {
  const member = (displayName: string, fields: Partial<ApiMember> = {}): ApiMember => ({
    id: displayName,
    displayName,
    kind: 'human',
    role: 'member',
    ...fields,
  });
  const id = '5b1cd0a3-4bd5-4e9e-9e4b-0c3c1c0a8d11';
  const people = [member('わたなべ', { id, avatarVersion: id }), member('あおき')];
  expect(toTeamMembers('pelorin', people).map((entry) => [entry.name, entry.isAgent, entry.avatarUrl])).toEqual([
    ['あおき', false, undefined],
    ['わたなべ', false, expect.stringContaining(`/files/avatars/${id}/${id}.png`)],
    ['tavin-dev-ops エージェント', true, undefined],
  ]);
  // The listed agent replaces the stand-by one and moves to the end, although it came first in the
  // input.
  const listed = toTeamMembers('pelorin', [member('AI', { kind: 'agent' }), ...people]);
  expect(listed.map((entry) => entry.id)).toEqual(['あおき', id, 'AI']);
});
