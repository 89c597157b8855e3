/*
 * A tracker is fed boards and confirmed moves, and the sentences it returns are compared. Each
 * test creates its own, because the record of the last board per project decides what counts as
 * news. The sentence itself is checked apart from the tracker.
 */
import { expect, test } from 'vitest';
import { board, issue } from '../board/fixtures';
import { createTicketStatusTracker, TICKET_STATUS_SPEECH_PREVIEW, ticketStatusSpeechText } from './ticketStatus';

/**
 * The spaces around the name are deliberate: tickets of 佐倉 must still be recognised as the user's.
 */
const settings = { userName: ' 佐倉 ', ticketStatusSpeech: true };
const mine = { assigneeId: 'sakura', assigneeName: '佐倉' };

// Titles are cut to 24 code points after Markdown and repeated spaces are gone. 𠮷 takes two UTF-16
// units, yet 24 whole ones remain. Empty parts drop out, so no stray 。 is left.
test.each([
  [
    'PEL-1',
    '**[UI]** ログイン   画面の  表示がずれる問題を修正する（スマホ版）',
    'PEL-1。[UI] ログイン 画面の 表示がずれる問題を修。実装中になりました。',
  ],
  ['PEL-2', '𠮷'.repeat(30), `PEL-2。${'𠮷'.repeat(24)}。実装中になりました。`],
  ['', '![図](a.png)', '実装中になりました。'],
])('a ticket is told in one short sentence: %s %s', (identifier, title, sentence) => {
  expect(ticketStatusSpeechText(identifier, title, '実装中')).toBe(sentence);
});

test('the first board of a project is silent, then the changed states of the user’s own tickets are told', () => {
  const { observe } = createTicketStatusTracker();
  expect(observe(board([issue(1, mine), issue(2, mine), issue(3), issue(4, mine)]), settings)).toEqual([]);
  const changed = { stateId: '実装中' };
  // Only ticket 1 is news: 2 has not moved, 3 has the user's name but another assignee id, 4 is in
  // a state without a name, and 5 was not on the board before.
  const next = board([
    issue(1, { ...mine, ...changed }),
    issue(2, mine),
    issue(3, { assigneeId: '7a0e', assigneeName: '佐倉', ...changed }),
    issue(4, { ...mine, stateId: 'unknown' }),
    issue(5, { ...mine, ...changed }),
  ]);
  expect(observe(next, settings)).toEqual(['PEL-1。題名1。実装中になりました。']);
  expect(observe({ ...next, teamId: 'other' }, settings)).toEqual([]);
});

test('what happened while speech was off is not told afterwards', () => {
  const { observe } = createTicketStatusTracker();
  observe(board([issue(1, mine)]), settings);
  const moved = board([issue(1, { ...mine, stateId: '実装中' })]);
  // The board is recorded even while speech is off, so the same board brings nothing once it is on
  // again.
  expect(observe(moved, { ...settings, ticketStatusSpeech: false })).toEqual([]);
  expect(observe(moved, settings)).toEqual([]);
  expect(observe(board([issue(1, { ...mine, stateId: '完了' })]), settings)).toHaveLength(1);
});

test('a move made here is told when it is confirmed, and not again by the refresh that shows it', () => {
  const { observe, confirmMove } = createTicketStatusTracker();
  const before = board([issue(1, mine), issue(2)]);
  // Without a recorded board a confirmed move is neither told nor recorded, so the next board is
  // still the silent first one.
  expect(confirmMove(before, 'id-1', '完了', settings)).toEqual([]);
  observe(before, settings);
  expect(confirmMove(before, 'id-1', '完了', settings)).toEqual(['PEL-1。題名1。完了になりました。']);
  // Moved and taken over in one step: the ticket as it is now counts.
  expect(confirmMove(before, 'id-2', '実装中', settings, issue(2, mine))).toEqual([
    'PEL-2。題名2。実装中になりました。',
  ]);
  // Ticket 9 is not on the recorded board, and a move changes only tickets found there.
  expect(confirmMove(before, 'id-9', '完了', settings, issue(9, mine))).toEqual([]);
  const refreshed = board([issue(1, { ...mine, stateId: '完了' }), issue(2, { ...mine, stateId: '実装中' })]);
  expect(observe(refreshed, settings)).toEqual([]);
});

test('people hear an example of the same shape', () => {
  expect(TICKET_STATUS_SPEECH_PREVIEW).toBe('PEL-123。ログイン画面の表示を修正。実装中になりました。');
});
