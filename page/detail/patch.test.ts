/*
 * Turns patches into rows through parsePatch and splitPatch, flattens each row to a string, and
 * compares the list with the expected one.
 */
import { expect, test } from 'vitest';
import { parsePatch, splitPatch } from './patch';

/** Each row as "old number text | new number text"; a heading stands alone. */
const drawn = (patch: string) =>
  splitPatch(parsePatch(patch)).map((row) =>
    'heading' in row
      ? row.heading
      : [row.before, row.after]
          .map((line, side) => (line ? `${side === 0 ? line.before : line.after} ${line.text}` : ''))
          .join(' | '),
  );

const NO_LINE_FEED = '\\ No newline at end of file';

// In the second case three lines go out and one comes in, so old 6 stands beside new 8 while old 7
// and 8 face blanks. The empty line after them counts as context, 9 on both sides.
test.each([
  ['@@ -1 +1 @@\n-a\n+b\n', ['変更前 1行 → 変更後 1行', '1 a | 1 b']],
  [
    '@@ -5,4 +7,2 @@ function f() {\n same\n-a\n-b\n-c\n+d\n\n',
    ['変更前 5行 → 変更後 7行 function f() {', '5 same | 7 same', '6 a | 8 d', '7 b | ', '8 c | ', '9  | 9 '],
  ],
  ['@@ -1 +1 @@\n-a\n@@ -9 +8 @@\n+b', ['変更前 1行 → 変更後 1行', '1 a | ', '変更前 9行 → 変更後 8行', ' | 8 b']],
  [
    `@@ -1 +1 @@\n-a\n${NO_LINE_FEED}\n+b\n${NO_LINE_FEED}`,
    ['変更前 1行 → 変更後 1行', `1 a\n${NO_LINE_FEED} | 1 b\n${NO_LINE_FEED}`],
  ],
  [`@@ -1 +1 @@\n a\n${NO_LINE_FEED}`, ['変更前 1行 → 変更後 1行', '1 a | 1 a', NO_LINE_FEED]],
  ['index 1..2', ['index 1..2']],
])('%j stands side by side', (patch, rows) => {
  expect(drawn(patch)).toEqual(rows);
});
