/*
 * Checks that replaced theme ids are translated, while current, unknown and empty ids and names of
 * built-in object members come back unchanged.
 */
import { expect, test } from 'vitest';
import { normalizeThemeId, THEME_IDS } from './themes';

test('ids of earlier versions lead to current themes, everything else stays as it is', () => {
  expect(['kurage', 'nagi', 'botanical'].map(normalizeThemeId)).toEqual(['midnight', 'light', 'bauhaus']);
  for (const id of [...THEME_IDS, 'unknown', '', 'constructor', '__proto__']) expect(normalizeThemeId(id)).toBe(id);
});
