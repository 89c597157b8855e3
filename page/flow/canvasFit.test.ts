/*
 * Checks the arithmetic of scaling and of the room below, with plain numbers in place of measured
 * elements.
 */
import { expect, test } from 'vitest';
import { availableHeightBelow, computeFitScale } from './canvasFit';

/**
 * Shared by all scaling cases: a width of 1200 gives 1200 / 1600 = 0.75, while 2000 gives 1.25 and
 * is cut to 1.12.
 */
const graph = { baseWidth: 1600, baseHeight: 770, minScale: 0.62, maxScale: 1.12 };

test.each([
  ['the width decides while nobody knows the height', { width: 1200, availableHeight: null }, 0.75],
  ['the scarcer of both decides', { width: 1200, availableHeight: 500 }, 500 / 770],
  ['never smaller than can be read', { width: 1200, availableHeight: 300 }, 0.62],
  ['nor when what stands around the canvas takes all the room', { width: 1200, availableHeight: -40 }, 0.62],
  ['never larger than looks right', { width: 2000, availableHeight: null }, 1.12],
])('scales a diagram: %s', (_, room, scale) => {
  expect(computeFitScale({ ...graph, ...room })).toBeCloseTo(scale, 6);
});

// The first sum is 513.6 and is rounded down; the second is -86 and is raised to 0.
test('leaves room for what must stay in sight below, in whole pixels', () => {
  expect(availableHeightBelow({ viewportHeight: 900, top: 150.4, reserved: 200, gap: 36 })).toBe(513);
  expect(availableHeightBelow({ viewportHeight: 300, top: 150, reserved: 200, gap: 36 })).toBe(0);
});
