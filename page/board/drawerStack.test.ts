import { expect, test } from 'vitest';
import { closeDrawer, type DrawerEntry, openDrawer, placeDrawers, togglePinned } from './drawerStack';

/** "a* b" is a pinned drawer and an unpinned, active one. */
const drawersOf = (text: string): DrawerEntry[] =>
  text
    .split(' ')
    .filter(Boolean)
    .map((word) => ({ issueId: word.replace('*', ''), pinned: word.endsWith('*') }));
const textOf = (drawers: readonly DrawerEntry[]) =>
  drawers.map(({ issueId, pinned }) => `${issueId}${pinned ? '*' : ''}`).join(' ');

test.each([
  ['', openDrawer, 'a', 'a'],
  ['a', openDrawer, 'b', 'b'],
  ['a*', openDrawer, 'b', 'a* b'],
  ['a* b', openDrawer, 'c', 'a* c'],
  ['a* b', openDrawer, 'a', 'a* b'],
  ['a* b* c* d*', openDrawer, 'e', 'b* c* d* e'],
  ['a* b', togglePinned, 'b', 'a* b*'],
  ['a* b* c', togglePinned, 'a', 'b* a'],
  ['a', togglePinned, 'gone', 'a'],
  ['a* b', closeDrawer, 'a', 'b'],
])('"%s" after %o of %s is "%s"', (before, change, issueId, after) => {
  expect(textOf(change(drawersOf(before), issueId))).toBe(after);
});

test.each<[string, Record<string, number>, number, string, string]>([
  ['a* b', {}, 1200, 'a 558 at 558, b 558 at 0', ''],
  ['a* b', {}, 960, 'b 720 at 0', 'a'],
  ['a* b', { a: 500, b: 900 }, 2560, 'a 500 at 900, b 900 at 0', ''],
  ['a* b', { a: 460, b: 1400 }, 1100, 'a 460 at 764, b 764 at 0', ''],
  ['a* b* c* d', {}, 1464, 'b 460 at 920, c 460 at 460, d 460 at 0', 'a'],
  ['a', {}, 300, 'a 460 at 0', ''],
])('the drawers "%s" that want %j in a window %d wide', (drawers, widths, windowWidth, placed, dropped) => {
  const result = placeDrawers(drawersOf(drawers), new Map(Object.entries(widths)), windowWidth);
  expect(result.placements.map(({ issueId, width, right }) => `${issueId} ${width} at ${right}`).join(', ')).toBe(
    placed,
  );
  expect(result.dropped.join()).toBe(dropped);
});
