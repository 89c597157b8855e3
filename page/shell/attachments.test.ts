/*
 * Checks how links to pictures and files are added to a text and removed again, down to the exact
 * blank lines.
 */
import { expect, test } from 'vitest';
import { appendFileMarkdown, appendImageMarkdown, removeFileMarkdown, removeImageMarkdown } from './attachments';

const URL = 'https://example.com/a';
const IMAGE = `![image](${URL})`;

test.each([
  ['', `${IMAGE}\n`],
  ['本文', `本文\n\n${IMAGE}\n`],
  ['本文\n\n\n  ', `本文\n\n${IMAGE}\n`],
])('a picture stands one blank line below %j', (text, expected) => {
  expect(appendImageMarkdown(text, URL)).toBe(expected);
});

// In the second row, removal leaves four line breaks between the two words, which shrink to two.
// The last row has as many, yet keeps them, because a text without the link is returned untouched.
test.each([
  ['the only link', `本文\n\n${IMAGE}\n`, '本文\n'],
  ['a link that stands twice', `${IMAGE}\n\n前\n\n${IMAGE}\n\n後\n`, '前\n\n後\n'],
  ['nothing from a text without the link', '前\n\n\n\n後\n\n', '前\n\n\n\n後\n\n'],
])('removes %s', (_, text, expected) => {
  expect(removeImageMarkdown(text, URL)).toBe(expected);
});

test('a file is linked, and found again, under its name without square brackets', () => {
  const linked = appendFileMarkdown('本文', '見積[最終].pdf', URL);
  expect(linked).toBe(`本文\n\n[見積最終.pdf](${URL})\n`);
  expect(removeFileMarkdown(linked, '見積[最終].pdf', URL)).toBe('本文\n');
});
