/*
 * Two pure functions are checked with tables of input and expected output: one strips Markdown in
 * a fixed order, the other cuts text at sentence ends, then at commas, then by length.
 */
import { describe, expect, test } from 'vitest';
import { splitForSpeech, toSpeakableText } from './speakableText';

describe('Markdown is read aloud without its marks', () => {
  test.each([
    ['## 見出し\n- **太字** と `code` と [リンク](x/y)', '見出し\n太字 と code と リンク'],
    ['```ts\nconst a = 1;\n```\n本文', '本文'],
    ['![図](a.png)説明', '説明'],
    ['詳しくは https://example.com/a?b=1 を見る', '詳しくは  を見る'],
    ['| 名前 | 数 |\n| --- | :-: |\n| 佐倉 | 3 |', '、 名前 、 数 、\n、 佐倉 、 3 、'],
    ['手順\n\n\n 1. 開く\n 2. 閉じる', '手順\n開く\n閉じる'],
    ['snake_case と ~~取り消し~~', 'snakecase と 取り消し'],
  ])('%j', (markdown, spoken) => {
    expect(toSpeakableText(markdown)).toBe(spoken);
  });
});

describe('texts are spoken in pieces of at most 120 characters', () => {
  const long = (length: number) => 'あ'.repeat(length);
  // In the row with 130 characters before the comma, the first part is 131 long: 120 are cut off,
  // and the 11 left over join the 10 of the next part, since 21 still fit.
  test.each([
    ['sentence by sentence', 'A。B！C\n D?', ['A。', 'B！', 'C', 'D?']],
    ['a short sentence stays whole', '一、二', ['一、二']],
    ['a sentence that just fits', long(120), [long(120)]],
    ['one character too many', long(121), [long(120), 'あ']],
    ['a long sentence between its parts', `${long(99)}、${long(50)}`, [`${long(99)}、`, long(50)]],
    ['a part too long by itself', `${long(130)}、${long(10)}`, [long(120), `${long(10)}、${long(10)}`]],
    ['nothing', ' \n ', []],
  ])('%s', (_name, text, pieces) => {
    expect(splitForSpeech(text)).toEqual(pieces);
  });
});
