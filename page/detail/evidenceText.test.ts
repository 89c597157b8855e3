/*
 * Checks how spec texts and observations split into labelled parts, and how sizes and times are
 * rounded.
 */
import { expect, test } from 'vitest';
import { formatActionTime, formatEvidenceBytes, splitObserved, splitSpecText } from './evidenceText';

test('the text of a spec falls into its labelled parts, and addresses stay whole', () => {
  // A label has at most 12 characters before an ASCII colon, so the long heading and the
  // full-width colon continue the part above.
  const text =
    '前書き\r\n目的: A\n\n手順:B\n  C  \n十三文字より長い見出しのあと: D\n期待結果:\nhttps://dev.example/orders\n画面：一覧';
  expect(splitSpecText(text)).toEqual([
    { label: '', body: '前書き' },
    { label: '目的', body: 'A' },
    { label: '手順', body: 'B\nC\n十三文字より長い見出しのあと: D' },
    { label: '期待結果', body: '\nhttps://dev.example/orders\n画面：一覧' },
  ]);
  expect(splitObserved(['実測値: 2枚', '備考: 印刷時', '期待値:1枚'])).toEqual([
    { label: '実測値', body: '2枚' },
    { label: '', body: '備考: 印刷時' },
    { label: '期待値', body: '1枚' },
  ]);
});

test('sizes and times are as short as they can be', () => {
  // 1536 bytes are 1.5 KB and round to 2; zero still reads 1 KB.
  expect([0, 1536, 1_048_576].map(formatEvidenceBytes)).toEqual(['1 KB', '2 KB', '1.0 MB']);
  expect([0, 59.9, 75.9, 600].map(formatActionTime)).toEqual(['0:00', '0:59', '1:15', '10:00']);
});
