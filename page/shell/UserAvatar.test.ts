/*
 * Pins the hues of `avatarColor`: "ab" gives (97 * 31 + 98) % 360 = 225.
 */
import { expect, test } from 'vitest';
import { avatarColor } from './UserAvatar';

test.each([
  ['', 0],
  ['A', 65],
  ['ab', 225],
  ['課題', 274],
  ['😀', 352],
])('the colour of "%s" is the same on every machine', (name, hue) => {
  expect(avatarColor(name)).toBe(`hsl(${hue} 48% 46%)`);
});
