/*
 * Checks how a saved column order is applied and where a dragged column lands.
 */
import { expect, test } from 'vitest';
import { applyColumnOrder, reorderColumns } from './boardPreferences';
import { states } from './fixtures';

const names = states.map(({ name }) => name);

test.each([
  [[], names],
  [
    ['完了', '未対応'],
    ['完了', '未対応', '要人間対応', '実装中', 'リバート', 'Duplicate'],
  ],
])('saved as %j the columns stand as %j', (order, shown) => {
  expect(applyColumnOrder(states, order).map(({ name }) => name)).toEqual(shown);
});

// Covers a drag to the right, one to the left, a drop on itself, and a target that does not exist.
test.each([
  ['a', 'c', 'bcad'],
  ['d', 'b', 'adbc'],
  ['b', 'b', 'abcd'],
  ['a', 'gone', 'abcd'],
])('column %s dropped on %s gives %s', (dragged, target, order) => {
  expect(reorderColumns(['a', 'b', 'c', 'd'], dragged, target).join('')).toBe(order);
});
