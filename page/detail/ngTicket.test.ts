/*
 * Feeds ticket descriptions to the parser and checks which cases, names and documents it finds,
 * and when it finds none.
 */
import { expect, test } from 'vitest';
import { parseNgTicket } from './ngTicket';

test('a finding ticket names its cases with headings or bare bullets, each once, all of one unit', () => {
  const text = `
検出ケース: orders/TC-1

## 検出内容(自動)
- 数量0で登録できる
* 警告が出ない
-
## テストケース
- orders:TC-0
- orders:TC-9 題名つきの行
### orders:TC-1 数量が1未満の行は登録できない
- 仕様書: \`docs/spec/orders.md\` (12行目)
- customers:TC-7
#### orders:TC-2
- 仕様書：docs/full-width.md
### 補足
- orders:TC-3
## 対象ケース\r
- orders:TC-1\r
- customers:TC-8
- orders:TC-4
## テストケース
### orders:TC-5`;
  const ticket = parseNgTicket(text);
  expect(ticket).toMatchObject({ unitId: 'orders', observed: ['数量0で登録できる', '警告が出ない'] });
  // TC-9 drops out because a bare bullet may hold nothing but the key, TC-7 as a bullet under an
  // open case, TC-8 for its unit, and TC-5 because only the first section of a name is read.
  expect(ticket?.cases.map(({ caseKey, name, specPath }) => [caseKey, name, specPath])).toEqual([
    ['orders:TC-0', '', null],
    ['orders:TC-1', '数量が1未満の行は登録できない', 'docs/spec/orders.md'],
    ['orders:TC-2', '', null],
    ['orders:TC-3', '', null],
    ['orders:TC-4', '', null],
  ]);
});

test.each([
  [null],
  ['## 検出内容\n- 登録できる'],
  ['## テストケース\n## orders:TC-1 見出しが大きい'],
  ['### テストケース\n- orders:TC-1'],
])('%j is no finding', (text) => expect(parseNgTicket(text)).toBeNull());
