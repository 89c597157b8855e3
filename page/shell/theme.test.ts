/*
 * Guards the themes as data: the variables that each one yields, their grouping for choosers, and
 * the contrast of their colours. Two tests also read themes.css as plain text, so the way its
 * declarations are written matters to them. The helpers for looking up declarations and measuring
 * contrast serve the last tests.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { THEMES } from '#shared/shell/themes';
import { getTheme, themeVariables } from './theme';
import { GROUPS } from './themeGroups';

const variables = (id: string) => themeVariables(getTheme(id));

test('every theme gives every variable, so that none is left of the theme before', () => {
  // The light theme sets the list of names for all the others; a variable added to themeVariables
  // changes the count of 32. An empty value fails too, since setting a property to an empty string
  // removes it.
  const names = Object.keys(variables('light'));
  expect(names).toHaveLength(32);
  for (const theme of THEMES) {
    const values = themeVariables(theme);
    expect(Object.keys(values)).toEqual(names);
    expect(Object.values(values).every(Boolean)).toBe(true);
  }
});

test('design themes fill the canvas with their picture, the others tile theirs', () => {
  const canvas = (id: string) =>
    ['image', 'size', 'position', 'repeat'].map((part) => variables(id)[`--canvas-${part}`]);
  expect(canvas('pop')).toEqual([expect.stringMatching(/^url\(".*pop.*"\)$/), 'cover', 'center top', 'no-repeat']);
  expect(canvas('gray').slice(1)).toEqual(['32px 32px', '0% 0%', 'repeat']);
});

// Each length of a radius is scaled by 0.3 on its own, so a radius of four values stays one: 28px
// in second place becomes 8.4px, and the zeros stay 0px.
test.each([
  ['light', '4.2px', '5.4px'],
  ['clay', '7.2px', '9.6px'],
  ['bauhaus', '0px 8.4px 0px 0px', '0px 10.8px 0px 0px'],
])('the miniature of %s keeps the shape of its corners', (id, card, panel) => {
  expect(variables(id)['--preview-card-radius']).toBe(card);
  expect(variables(id)['--preview-panel-radius']).toBe(panel);
});

test('choosers show three groups of six, and dark designs stay among the designs', () => {
  expect(GROUPS.map(({ themes }) => themes.map(({ id }) => id))).toEqual([
    ['light', 'gray', 'ivory', 'rose', 'mint', 'lavender'],
    ['dark', 'midnight', 'slate', 'ocean', 'forest', 'mocha'],
    ['pop', 'editorial', 'bauhaus', 'clay', 'noir', 'aurora'],
  ]);
});

const styles = readFileSync(new URL('./themes.css', import.meta.url), 'utf8');
/**
 * Takes the first declaration of that name in the sheet, or an empty string when there is none.
 */
const declared = (name: string) => styles.match(new RegExp(`${name}: ([^;]+);`))?.[1] ?? '';

test('before a theme is applied, the style sheet shows the light one', () => {
  const light = variables('light');
  // The text between the first pair of braces, so the light defaults must stay in the sheet's
  // first rule.
  const root = styles.slice(styles.indexOf('{') + 1, styles.indexOf('}'));
  const defaults = [...root.matchAll(/(--[\w-]+): ([^;]+);/g)];
  expect(defaults).toHaveLength(18);
  for (const [, name = '', value = ''] of defaults) {
    // A value may run over several lines in the sheet, so its white space is collapsed before the
    // comparison.
    expect(value.replace(/\s+/g, ' '), name).toBe(light[name as keyof typeof light]);
  }
});

/** How well two colours stand apart, from 1 to 21, as accessibility guidelines count it. */
function contrast(a: string, b: string): number {
  // Expects #rrggbb: the channels start at 1, 3 and 5, are made linear, and are then weighted by
  // how bright the eye finds them.
  const luminance = (color: string) => {
    const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((start) => {
      const share = Number.parseInt(color.slice(start, start + 2), 16) / 255;
      return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
    });
    return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
  };
  // Sorting makes the order of the arguments irrelevant. Black and white give 1.05 / 0.05 = 21,
  // equal colours 1.
  const [dark = 0, bright = 0] = [luminance(a), luminance(b)].sort((x, y) => x - y);
  return (bright + 0.05) / (dark + 0.05);
}

test.each(THEMES.map((theme) => [theme.id, theme.tokens] as const))('%s can be read', (_, tokens) => {
  const grounds = [tokens.bg, tokens.bgDeep, tokens.surface, tokens.surfaceRaised];
  // The ground on which the ink reads worst decides.
  const least = (ink: string) => Math.min(...grounds.map((ground) => contrast(ink, ground)));
  expect(least(tokens.text)).toBeGreaterThan(4.5);
  expect(least(tokens.textMuted)).toBeGreaterThan(3);
  expect(contrast(tokens.accentText, tokens.accent)).toBeGreaterThan(3);

  for (const state of ['--danger', '--warning', '--success', '--info']) {
    // The first colour of a state's declaration is for light themes, the second for dark ones. A
    // missing one turns the contrast into NaN, which fails the test instead of slipping through.
    const [light = '', dark = ''] = declared(state).match(/#\w{6}/g) ?? [];
    expect(least(tokens.scheme === 'light' ? light : dark), state).toBeGreaterThan(4.5);
  }
});
