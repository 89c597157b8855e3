/*
 * Takes one selection through six clicks, each starting from the last one's result, and compares
 * the checked ids, sorted and joined, and the anchor. With no anchor yet, or one in another column
 * (b, then y), a range click toggles its card and moves the anchor there.
 */
import { expect, test } from 'vitest';
import { type CardSelection, EMPTY_SELECTION, nextSelection } from './cardSelection';

test('clicks select one card, toggle cards, and widen a range from the same start', () => {
  const columns = [
    ['a', 'b', 'c', 'd'],
    ['x', 'y'],
  ];
  const steps: [string, 'only' | 'range' | 'toggle', string, string][] = [
    ['c', 'range', 'c', 'c'],
    ['a', 'range', 'abc', 'c'],
    ['d', 'range', 'abcd', 'c'],
    ['b', 'toggle', 'acd', 'b'],
    ['y', 'range', 'acdy', 'y'],
    ['x', 'only', 'x', 'x'],
  ];
  let selection: CardSelection = EMPTY_SELECTION;
  for (const [id, mode, checked, anchor] of steps) {
    selection = nextSelection(selection, id, mode, columns);
    expect([[...selection.checked].sort().join(''), selection.anchorId]).toEqual([checked, anchor]);
  }
});
