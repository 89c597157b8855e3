/*
 * Hands attachment addresses and comment bodies to findPullRequestRef and compares the whole
 * answer, including undefined when nothing counts.
 */
import { expect, test } from 'vitest';
import { findPullRequestRef } from './pullRequest';

const link = (number: number, repository = 'morva') => `https://github.com/tavinlab/${repository}/pull/${number}`;

// In the first row 15 beats 12 and 9, though they come from both sources. In the second both
// numbers are 7; attachments are listed before comments and the sort is stable, so the
// attachment's address stays in front.
test.each<[string, string[], string[], ReturnType<typeof findPullRequestRef>]>([
  ['the highest number wins', [link(12), link(15)], [link(9)], { prUrl: link(15), prNumber: null }],
  ['the first of equals wins', [link(7, 'a')], [`${link(7, 'b')} `], { prUrl: link(7, 'a'), prNumber: null }],
  [
    'only the address itself is taken, from every place in a comment',
    [],
    [`見て ${link(3)} と http://www.github.com/o.x/r_-1/pull/21/files?w=1`],
    { prUrl: 'https://github.com/o.x/r_-1/pull/21', prNumber: null },
  ],
  ['an address beats a higher number', [link(2)], ['PR #90'], { prUrl: link(2), prNumber: null }],
  ['numbers alone', [], ['PR: #30 と PR#4'], { prUrl: null, prNumber: 30 }],
  ['a full-width colon does not count', [], ['PR：#30'], undefined],
  ['numbers in attachments do not count', ['PR #30'], [], undefined],
])('%s', (_, urls, bodies, expected) => {
  // The function reads nothing but these two fields.
  const attachments = urls.map((url) => ({ url }));
  const comments = bodies.map((body) => ({ body }));
  expect(findPullRequestRef(attachments, comments)).toEqual(expected);
});
