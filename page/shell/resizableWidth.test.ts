/*
 * Covers the arithmetic of a drag and the reading of a stored width, both without rendering the
 * hook.
 */
import { expect, test, vi } from 'vitest';
import { draggedWidth, loadStoredWidth } from './resizableWidth';

const limits = { minWidth: 480, maxRatio: 0.92 };

// Without an anchor the panel hangs on the right, so -100 gives 660 + 100 = 760. In the last row
// 500 * 0.92 = 460 undercuts the minimum of 480.
test.each([
  ['a panel on the right widens to the left', 660, -100, limits, 1280, 760],
  ['a panel on the left widens to the right', 660, 100, { ...limits, anchor: 'left' as const }, 1280, 760],
  ['it keeps its minimum', 660, 400, limits, 1280, 480],
  ['a narrow window wins over the minimum', 660, 0, limits, 500, 460],
])('%s', (_, start, delta, bounds, windowWidth, expected) => {
  expect(draggedWidth(start, delta, bounds, windowWidth)).toBe(expected);
});

test('only a stored width above zero is taken', () => {
  // Number(null) is 0, so an absent value falls back just as '0' does; 'Infinity' parses but is
  // not finite.
  const stored: Record<string, string | null> = { a: '812.5', b: 'abc', c: '0', d: '-10', e: null, f: 'Infinity' };
  vi.stubGlobal('localStorage', { getItem: (key: string) => stored[key] });
  expect(Object.keys(stored).map((key) => loadStoredWidth(key, 660))).toEqual([812.5, 660, 660, 660, 660, 660]);
  vi.unstubAllGlobals();
});
