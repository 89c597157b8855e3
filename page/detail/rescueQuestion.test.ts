/*
 * Pins down the layout and the cuts of the question, and which answers can be split into their two
 * parts.
 */
import { expect, test } from 'vitest';
import { buildStuckTicketQuestion, parseRescueAnswer } from './rescueQuestion';

const ticket = { identifier: 'KSK-1', title: '注文', description: null, laps: 0, recentComments: [] };

test('the question holds the two newest comments whole, three more in a line each, and no others', () => {
  const recentComments = [1, 2, 3, 4, 5, 6, 7].map((number) => ({
    authorName: `人${number}`,
    body: ` 一行目\n${'長'.repeat(310)} `,
  }));
  const lines = buildStuckTicketQuestion({ ...ticket, laps: 2, recentComments }).split('\n');
  expect(lines[0]).toMatch(/^チケット KSK-1「注文」が自動実装ループを2周しても完了せず/);
  const comments = lines.slice(lines.indexOf('--- 直近のコメント(新しい順) ---') + 1);
  // A whole comment gives three lines: the name (5), the first line (3) and the long one (310). A
  // shortened one is 6 characters of prefix, 300 of text and the ellipsis, which makes 307.
  expect(comments.map((line) => line.length)).toEqual([5, 3, 310, 5, 3, 310, 307, 307, 307]);
  expect(comments.at(-1)).toBe(`- 人5: 一行目 ${'長'.repeat(296)}…`);
  const bare = buildStuckTicketQuestion(ticket);
  expect(bare).toContain('\n(説明なし)\n');
  expect(bare).toMatch(/\n\(コメントなし\)$/);
});

// Text before the first heading is dropped, while a further heading stays in the recommendation. A
// part that is absent or blank makes the whole answer null.
test.each([
  [
    '前置き\n## 原因\n 仕様が2つ \n\n### 推奨対応 \n1にする\n## 補足',
    { diagnosis: '仕様が2つ', recommendation: '1にする\n## 補足' },
  ],
  ['## 原因\n仕様が2つ', null],
  ['## 原因\n仕様が2つ\n## 推奨対応\n \n', null],
])('the answer %j reads as %j', (answer, parts) => {
  expect(parseRescueAnswer(answer)).toEqual(parts);
});
