/*
 * Checks loadStoredSize against a stubbed storage and window, from an absent or broken record to
 * sizes beyond either limit.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { loadStoredSize } from './resizableSize';

afterEach(() => vi.unstubAllGlobals());

const usual = { width: 768, height: 680 };

// A height of "x" falls back by itself, so the width of 900 beside it survives.
test.each([
  ['nothing', null, usual],
  ['no JSON', '768', usual],
  ['null', 'null', usual],
  ['a width alone', '{"width":900,"height":"x"}', { width: 900, height: 680 }],
  ['more than the window', '{"width":5000,"height":5000}', { width: 1256, height: 776 }],
  ['less than the minimum', '{"width":1,"height":1}', { width: 480, height: 360 }],
])('with %s stored, a dialog opens in a size that fits', (_, stored, size) => {
  vi.stubGlobal('localStorage', { getItem: () => stored });
  // With the margin of 24 there is room for 1256 by 776.
  vi.stubGlobal('window', { innerWidth: 1280, innerHeight: 800 });
  const options = { storageKey: 'size', defaultSize: () => usual, minWidth: 480, minHeight: 360 };
  expect(loadStoredSize(options)).toEqual(size);
  // Here the room of 276 by 176 is below the minimum, which wins whatever is stored.
  vi.stubGlobal('window', { innerWidth: 300, innerHeight: 200 });
  expect(loadStoredSize(options)).toEqual({ width: 480, height: 360 });
});
