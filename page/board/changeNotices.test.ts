/*
 * Compares two one-ticket boards, before and after a change, and checks which notices the named
 * person gets and how a state change is worded. The fixtures supply whatever a row leaves out.
 */
import { expect, test } from 'vitest';
import type { BoardIssue } from '#shared/board/board';
import { DEFAULT_NOTIFY_PREFS } from '#shared/core/settings';
import { computeNotifications } from './changeNotices';
import { board, issue, label } from './fixtures';

const mine = { assigneeId: 'sakura', assigneeName: '佐倉' };
const waiting = { stateId: '要人間対応' };
// A null before means that the ticket is new; an empty object means that it was there with the
// fixture's defaults.
test.each<[string, Partial<BoardIssue> | null, Partial<BoardIssue>, string[]]>([
  ['a new urgent ticket of mine', null, { ...mine, priority: 1 }, ['緊急の起票', 'あなたが担当']],
  ['a new urgent ticket of nobody', null, { priority: 1 }, ['緊急の起票']],
  ['a ticket given to me', {}, mine, ['あなたが担当']],
  ['a ticket taken from me', mine, waiting, []],
  ['my ticket needing a person', mine, { ...mine, ...waiting }, ['対応が必要']],
  ['my ticket getting a label that asks for me', mine, { ...mine, labels: [label('要対応:仕様不明')] }, ['対応が必要']],
  ['my ticket going on', { ...mine, ...waiting }, { ...mine, stateId: '実装中' }, ['ステータス変更']],
  ['an agent under my name', {}, { assigneeId: '7a0e', assigneeName: '佐倉' }, []],
  ['a member known only by id', {}, { assigneeId: 'sakura', assigneeName: ' ' }, ['あなたが担当']],
])('%s', (_name, before, after, titles) => {
  // With status changes switched on, the row of a ticket that starts to need a person also shows
  // that this notice replaces the status one.
  const prefs = { ...DEFAULT_NOTIFY_PREFS, enabled: true, statusChange: true };
  const [prev, next] = [board(before ? [issue(1, before)] : []), board([issue(1, after)])];
  const notices = computeNotifications(prev, next, ' 佐倉 ', prefs);
  // Titles begin with an emoji, so only a part is matched, but an extra notice or another order
  // still fails.
  expect(notices.map(({ title }) => title)).toEqual(titles.map((title) => expect.stringContaining(title)));
  expect(computeNotifications(prev, next, ' 佐倉 ', { ...prefs, enabled: false })).toEqual([]);
});

test('a changed state is named, unless the board does not know it', () => {
  const prefs = { ...DEFAULT_NOTIFY_PREFS, enabled: true, statusChange: true };
  // The ticket is mine on both boards, so no assignment notice comes before the one read here.
  const bodyFor = (stateId: string) =>
    computeNotifications(board([issue(1, mine)]), board([issue(1, { ...mine, stateId })]), '佐倉', prefs)[0]?.body;
  expect(bodyFor('実装中')).toBe('PEL-1 題名1 → 実装中');
  expect(bodyFor('消えた状態')).toBe('PEL-1 題名1');
});
