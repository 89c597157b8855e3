/*
 * Runs one list of labels through the picker filter and the new-ticket defaults.
 */
import { expect, test } from 'vitest';
import { defaultIssueLabelIds, pickableIssueLabels } from './labels';

test('people pick the labels that nothing else sets', () => {
  const labels = [
    '担当:佐倉',
    '担当: ',
    'バグ',
    '要対応:仕様不明',
    '経路:調査',
    '経路指定:調査',
    'Fable実装',
    'レビューなしでマージ',
    '人間検証あり',
    '帳票',
  ].map((name) => ({ id: name, name, color: '' }));
  // "担当: " stays because trimming leaves no name, and "経路指定:" does not begin with "経路:".
  expect(pickableIssueLabels(labels).map(({ name }) => name)).toEqual(['担当: ', '経路指定:調査', '帳票']);
  expect(defaultIssueLabelIds(labels, true)).toEqual(['人間検証あり']);
  expect(defaultIssueLabelIds(labels, false)).toEqual([]);
});
