/*
 * Checks where the new ticket panel goes, and how wide it is, for given window, ticket and wanted
 * widths.
 */
import { expect, test } from 'vitest';
import { dockNewIssuePanel } from './docking';

// Both narrowed rows leave 84 over: 1600 - 800 - 716 and 1284 - 720 - 480. One less, at 1283, and
// the panel no longer docks.
test.each([
  ['no ticket is open', 1600, null, 660, { docked: false, right: 0, width: 660 }],
  ['there is room beside the ticket', 1600, 720, 660, { docked: true, right: 720, width: 660 }],
  ['the room is narrower than wanted', 1600, 800, 1000, { docked: true, right: 800, width: 716 }],
  ['the room is just enough', 1284, 720, 660, { docked: true, right: 720, width: 480 }],
  ['there is too little room', 1283, 720, 660, { docked: false, right: 0, width: 660 }],
])('the dialog finds its place when %s', (_, windowWidth, detailWidth, preferredWidth, place) => {
  expect(dockNewIssuePanel({ windowWidth, detailWidth, preferredWidth })).toEqual(place);
});
