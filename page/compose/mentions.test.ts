/*
 * Checks the three steps of a mention: finding what is typed after an @ before the caret, finding
 * people for it, and putting the chosen name into the text.
 */
import { expect, test } from 'vitest';
import { applyMention, filterMentionUsers, getMentionQuery } from './mentions';

/** The bar stands for the caret. */
const mentionAt = (marked: string) => getMentionQuery(marked.replace('|', ''), marked.indexOf('|'));

// The @ must stand at the start or after white space, a full-width space included, and only text
// up to the caret counts: `saku|ra` asks for saku.
test.each([
  ['@|', { start: 0, query: '' }],
  ['確認を @saku|ra', { start: 4, query: 'saku' }],
  ['一行目\n@高|', { start: 4, query: '高' }],
  ['確認を　@佐倉|', { start: 4, query: '佐倉' }],
  ['sagiri@example|', null],
  ['@佐倉 |', null],
  ['@佐倉@|', null],
  ['|@佐倉', null],
])('"%s" asks for the people of %o', (marked, query) => {
  expect(mentionAt(marked)).toEqual(query);
});

test('people are found by any part of their name or handle, in whatever case, and a few at a time', () => {
  const people = [
    { id: '1', name: '佐倉さぎり', displayName: 'Sagiri' },
    { id: '2', name: 'Mina Takanashi', displayName: 'takanashi' },
    ...Array.from({ length: 8 }, (_, index) => ({ id: `more-${index}`, name: '予備', displayName: 'yobi' })),
  ];
  const found = (query: string) => filterMentionUsers(people, query).map(({ id }) => id);
  expect(found('GIRI')).toEqual(['1']);
  expect(found('mina')).toEqual(['2']);
  // An empty query matches all ten people, of whom six are given.
  expect(found('')).toHaveLength(6);
});

test('a mention takes the place of what was typed of it and keeps what follows', () => {
  expect(applyMention('はい @saさん、確認を', 6, 3, { displayName: '佐倉' })).toEqual({
    text: 'はい @佐倉 さん、確認を',
    caret: 7,
  });
});
