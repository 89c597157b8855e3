/*
 * Pins down how a ticket's test definition is validated, written into the ticket's text as a
 * marked block, and read back. Most cases start from one of two drafts, a goal alone or explicit
 * steps, and change a field or two. The later tests treat the block as text inside a larger body:
 * it must be replaced in place, leave the surrounding text alone, be refused when damaged, and fit
 * the length limit.
 */
import { expect, test } from 'vitest';
import {
  emptyTicketTest,
  prepareTicketTestBody,
  readTicketTest,
  type TicketTestDraft,
  ticketTestMarkdown,
  ticketTestSchema,
  updateTicketTestBody,
} from './ticketTest';

const goalTest: TicketTestDraft = { ...emptyTicketTest(), goal: '受注を保存できる' };
/**
 * Has neither a goal nor a mode. Its key order matters, because the Markdown test compares the
 * stored JSON as text.
 */
const stepsTest: TicketTestDraft = {
  version: 1,
  kind: 'save',
  environment: 'preview',
  targetUrl: 'https://example.com/orders',
  role: '営業',
  preconditions: 'なし',
  steps: [{ action: '保存を押す', expected: '一覧に出る' }],
};
/**
 * Gives undefined for a valid test, otherwise path and message pairs in the order reported; a
 * nested path reads like "steps.0.expected".
 */
const problems = (test: unknown) =>
  ticketTestSchema.safeParse(test).error?.issues.map(({ path, message }) => [path.join('.'), message]);

const NO_URL = '対象画面のURLを入力してください';
const BAD_URL = '認証情報を含まないHTTP(S)のURLを入力してください';

test.each<[string, TicketTestDraft, [string, string][] | undefined]>([
  ['a goal alone', goalTest, undefined],
  ['a goal with a blank address', { ...goalTest, targetUrl: '  ' }, undefined],
  ['a blank goal', { ...goalTest, goal: ' ' }, [['goal', '確認したいことを入力してください']]],
  ['an address that is none', { ...goalTest, targetUrl: 'orders' }, [['targetUrl', NO_URL]]],
  ['another scheme', { ...goalTest, targetUrl: 'ftp://example.com' }, [['targetUrl', BAD_URL]]],
  ['a user name in the address', { ...goalTest, targetUrl: 'https://me@example.com' }, [['targetUrl', BAD_URL]]],
  ['steps written before there were modes', stepsTest, undefined],
  [
    'empty steps',
    { ...stepsTest, targetUrl: '', role: ' ', preconditions: '', steps: [] },
    [
      ['targetUrl', NO_URL],
      ['role', '利用者の権限を指定してください'],
      ['preconditions', '事前条件を入力してください（不要なら「なし」）'],
      ['steps', '手順を1件以上入力してください'],
    ],
  ],
  [
    'a step without its result',
    { ...stepsTest, steps: [{ action: '押す', expected: '\n' }] },
    [['steps.0.expected', '期待結果を入力してください']],
  ],
])('%s', (_name, test, expected) => {
  expect(problems(test)).toEqual(expected);
});

test('an over-long text does not hide that another one is missing', () => {
  // Both problems must come from one parse. A check for the goal that ran only after the field
  // limits had passed would report the role alone.
  expect(problems({ ...goalTest, goal: '', role: 'あ'.repeat(101) })?.map(([path]) => path)).toEqual(['role', 'goal']);
});

test('what was typed is read back unchanged and cannot break out of the block', () => {
  // Holds what could do damage: "$&" and "$'", which String.replace expands in a replacement text,
  // the block's own end marker, a code fence and a closing tag.
  const typed = "$& $' <!-- quillmark-test:end --> & ```quillmark-test\n{}\n``` </details>";
  const test = { ...goalTest, goal: typed, role: typed, preconditions: typed };
  const block = ticketTestMarkdown(test);
  expect(readTicketTest(block)).toEqual({ ...test, kind: 'custom', steps: [] });
  // Two fences and two comment openings are the block's own, so those typed into the three fields
  // must not appear literally.
  expect(block.match(/```/g)).toHaveLength(2);
  expect(block.match(/<!--/g)).toHaveLength(2);

  const first = updateTicketTestBody('前\n', test);
  const second = updateTicketTestBody(`${first}\n後 $1`, { ...test, goal: '$`変更' });
  expect(second.startsWith('前\n\n<!-- quillmark-test:start -->')).toBe(true);
  expect(second.endsWith('<!-- quillmark-test:end -->\n後 $1')).toBe(true);
  expect(readTicketTest(second)?.goal).toBe('$`変更');
});

test('a goal test is described with what the project decides, a steps test with its steps', () => {
  expect(ticketTestMarkdown(goalTest)).toContain(
    [
      '### 確認したいこと・合格条件',
      '受注を保存できる',
      '',
      '- 環境：テスト環境',
      '- 対象URL：選択プロジェクトの環境設定を使用',
      '- 利用者・権限：環境に設定されたテスト用ユーザー',
      '',
      '### 補足・守ってほしい条件',
      '指定なし',
      '',
      '### AIに任せる範囲と判定方法',
      '- 確認したい最終結果だけを',
    ].join('\n'),
  );
  const lines = ticketTestMarkdown({ ...stepsTest, goal: '前の目標' }).split('\n');
  // The slice drops the first six lines and the last one. The goal given above must not reach the
  // stored data, which equals stepsTest without it.
  expect(lines.slice(6, -1)).toEqual([
    '- 種類：入力・保存',
    '- 環境：プレビュー環境',
    '- 対象URL：https://example.com/orders',
    '- 利用者・権限：営業',
    '',
    '### 事前条件',
    'なし',
    '',
    '### 操作手順と期待結果',
    '',
    '1. 保存を押す',
    '   期待結果：一覧に出る',
    '',
    '<details>',
    '<summary>テスト定義データ</summary>',
    '',
    '```quillmark-test',
    ...JSON.stringify(stepsTest, null, 2).split('\n'),
    '```',
    '</details>',
  ]);
});

const block = ticketTestMarkdown(goalTest);
// Each edited case relies on its replace finding its text: an unchanged block would still be read
// as a test, and the case would fail. The quotation marks around the goal aim at the JSON, not at
// the prose above it.
test.each([
  ['no block', '本文'],
  ['the same block twice', `${block}\n${block}`],
  ['another tag', block.replace('quillmark-test\n', 'quillmark-test json\n')],
  ['a later version', block.replace('"version": 1', '"version": 2')],
  ['broken JSON', block.replace('"version": 1,', '')],
  ['an incomplete test', block.replace('"受注を保存できる"', '""')],
])('a text with %s holds no test', (_name, text) => {
  expect(readTicketTest(text)).toBeNull();
});

test('a block that was never closed stays, and the new one follows it', () => {
  const torn = '<!-- quillmark-test:start -->\n書きかけ';
  // Without an end marker there is no block to replace, so the unfinished text is kept and the new
  // block is appended after a blank line.
  expect(updateTicketTestBody(torn, goalTest)).toBe(`${torn}\n\n${block}`);
  expect(prepareTicketTestBody('', goalTest)).toBe(block);
});

test('a text may have 10,000 characters, with its test or without', () => {
  // The 2 stands for the two line breaks between body and block, so room + 2 + block.length is
  // exactly 10,000 and one more character throws.
  const room = 10_000 - block.length - 2;
  const tooLong = '本文が10,000文字を超えます。手順や補足を短くしてください';
  expect(prepareTicketTestBody('あ'.repeat(room), goalTest)).toHaveLength(10_000);
  expect(() => prepareTicketTestBody('あ'.repeat(room + 1), goalTest)).toThrow(tooLong);
  expect(() => prepareTicketTestBody('あ'.repeat(10_001), null)).toThrow(tooLong);
});
