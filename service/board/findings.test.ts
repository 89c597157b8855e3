import { expect, test } from 'vitest';
import { parseFindingCaseIds } from './findings';

test.each<[string, string | null, string[]]>([
  ['no text', null, []],
  ['no case', '画面が開かない', []],
  ['two cases', '前置き\n- 検出ケース: order-1, order-2\n', ['order-1', 'order-2']],
  ['a source, a note and a case named twice', '検出ケース：受注 / a、b、a（3回目の実行）', ['a', 'b']],
  ['a line that holds only a note, then a full one', '検出ケース (2件)\n検出ケース: a', ['a']],
  ['an empty line and a source', '検出ケース:\n結合テスト(Tavin Corvel) / 81 / order-7', ['order-7']],
  ['the earlier source', '出所 結合テスト(Quillmark): order-7', ['order-7']],
])('%s', (_name, text, cases) => {
  expect(parseFindingCaseIds(text)).toEqual(cases);
});
