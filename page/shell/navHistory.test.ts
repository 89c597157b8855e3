/*
 * Drives the navigation store through visits and steps back and forward, and checks the history
 * and the list of recent tickets.
 */
import { beforeEach, expect, test } from 'vitest';
import { EMPTY_NAV_HISTORY, type HistoryEntry, type IssueVisit, useNavHistoryStore } from './navHistory';

const page = (id: 'board' | 'settings' | 'test'): HistoryEntry => ({ kind: 'page', page: id, label: id });
const issue = (issueId: string): IssueVisit => ({ kind: 'issue', issueId, identifier: `PEL-${issueId}`, title: 'x' });
const store = () => useNavHistoryStore.getState();

// The store is shared by the whole module, so each test needs it emptied first.
beforeEach(() => useNavHistoryStore.setState({ history: EMPTY_NAV_HISTORY, recent: [] }));

test('going back and then elsewhere drops what lay ahead', () => {
  // Four visits make three entries, because visiting the current entry again adds nothing.
  for (const entry of [page('board'), issue('1'), issue('1'), page('test')]) store().visit(entry);
  expect(store().history.entries).toHaveLength(3);

  expect(store().back()).toEqual(issue('1'));
  // Visiting the entry just stepped back to must keep what lies ahead, or the next `forward` would
  // find nothing.
  store().visit(issue('1'));
  expect(store().forward()).toEqual(page('test'));

  store().back();
  store().back();
  expect(store().back()).toBeNull();
  // At the first entry a new visit cuts off both entries ahead, leaving two.
  store().visit(page('settings'));
  expect(store().history.entries).toEqual([page('board'), page('settings')]);
  expect(store().forward()).toBeNull();
});

test('the history keeps 50 entries and the recent tickets 20, each once', () => {
  // The 51st visit pushes out ticket 1, so the list starts at ticket 2 and the index stays at 49,
  // the last place.
  for (let number = 1; number <= 51; number += 1) store().visit(issue(String(number)));
  expect(store().history).toMatchObject({ index: 49 });
  expect(store().history.entries[0]).toEqual(issue('2'));

  // Ticket 40 is still among the recent ones, 51 down to 32, so it moves to the front and the
  // length stays 20.
  store().visit(issue('40'));
  expect(
    store()
      .recent.map((entry) => entry.issueId)
      .slice(0, 3),
  ).toEqual(['40', '51', '50']);
  expect(store().recent).toHaveLength(20);
  expect(store().recent.filter((entry) => entry.issueId === '40')).toHaveLength(1);
});

test('a step back to a ticket moves it to the top of the recent ones, without a new entry', () => {
  for (const entry of [issue('1'), issue('2')]) store().visit(entry);
  // `back` moves the index and returns the entry; the visit that follows is what updates the
  // recent list.
  const entry = store().back();
  if (entry) store().visit(entry);
  expect(store().recent[0]).toEqual(issue('1'));
  expect(store().history).toEqual({ entries: [issue('1'), issue('2')], index: 0 });
});
