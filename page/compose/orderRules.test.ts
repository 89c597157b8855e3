/*
 * Checks the pure rules that move tickets between the order and the pool. Tickets are written as
 * short names whose last digit is the priority, and a pair of strings stands for the two panes, so
 * each expected result shows both the content and the sequence.
 */
import { expect, test } from 'vitest';
import type { OrderIssue } from '#shared/compose/order';
import { addToOrder, partitionByQueue, prioritizeAll, queuePosition, removeFromOrder } from './orderRules';

/** A ticket by its name and its priority, such as "a1". */
const issues = (names: string) =>
  names
    .split(' ')
    .flatMap((name): OrderIssue[] =>
      name
        ? [{ id: name, identifier: name, title: '', stateName: '', priority: Number(name.at(-1)), assigneeName: null }]
        : [],
    );
/**
 * A missing or empty string gives an empty pane.
 */
const panes = ([ordered = '', pool = '']: readonly string[]) => ({ ordered: issues(ordered), pool: issues(pool) });

const before = panes(['a2 b3 c2', 'd1 e2 f0']);
// The rows are computed from one `before`, which works because the rules return new lists. Taking
// out index 2 puts c2 ahead of the pool, and the stable sort of c2 d1 e2 f0 gives d1 c2 e2 f0.
test.each([
  ['a ticket from outside at the end', addToOrder(before, { pane: 'pool', index: 1 }), ['a2 b3 c2 e2', 'd1 f0']],
  ['one before the third', addToOrder(before, { pane: 'pool', index: 0 }, 2), ['a2 b3 d1 c2', 'e2 f0']],
  ['one of the order to the end', addToOrder(before, { pane: 'ordered', index: 0 }), ['b3 c2 a2', 'd1 e2 f0']],
  ['one in the place of the first', addToOrder(before, { pane: 'ordered', index: 2 }, 0), ['c2 a2 b3', 'd1 e2 f0']],
  ['one on itself', addToOrder(before, { pane: 'ordered', index: 1 }, 1), ['a2 b3 c2', 'd1 e2 f0']],
  ['one that is not there', addToOrder(before, { pane: 'pool', index: 9 }), ['a2 b3 c2', 'd1 e2 f0']],
  ['one out, before those of its priority', removeFromOrder(before, 2), ['a2 b3', 'd1 c2 e2 f0']],
  ['all in, by priority', prioritizeAll(before), ['d1 a2 c2 e2 b3 f0', '']],
])('%s', (_name, after, expected) => {
  expect(after).toEqual(panes(expected));
});

test('an order may name tickets that are closed, or one of them twice', () => {
  const open = issues('a0 b3 c1');
  const queue = ['c1', 'gone', 'a0', 'c1'];
  expect(partitionByQueue(open, queue)).toEqual({ inQueue: issues('c1 a0'), waiting: issues('b3') });
  // Positions count the queue as it is written: a0 is third because "gone" still takes the second
  // place.
  expect(['c1', 'a0', 'b3'].map((identifier) => queuePosition(queue, identifier))).toEqual([1, 3, null]);
});
