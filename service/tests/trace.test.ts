/*
 * Builds small trace archives in memory and checks the steps that summarizeTraceZip reads from
 * them. Further tests cover the wording of selectors, the cut of a long trace, and input that is
 * damaged or no archive.
 */
import { expect, test } from 'vitest';
import { zip } from '../../practice/zip';
import { describeSelector, summarizeTraceZip } from './trace';

/**
 * Trace files hold one JSON value per line.
 */
const lines = (values: readonly unknown[]) => values.map((value) => JSON.stringify(value)).join('\n');
const before = (callId: string, startTime: number, method: string, params: object = {}) => ({
  type: 'before',
  callId,
  startTime,
  method,
  params,
});
/**
 * The part of a network entry that the summary needs: the address and the status.
 */
const answered = (status: number, url: string) => ({ snapshot: { request: { url }, response: { status } } });

// Times are seconds since the start at 1000, to one decimal: 1850 gives 0.9 and 1960 gives 1. The
// line that is not JSON must not stop the reading.
test('a trace reads as steps in words, with errors where they arose and failed requests at the end', () => {
  const archive = zip({
    'trace.trace': lines([
      before('0', 1000, 'newPage'),
      before('1', 1000, 'goto', { url: 'https://shop.example/orders?tab=new' }),
      before('2', 1850, 'fill', { selector: 'internal:testid=[data-testid="name"s]', value: '丸山青果' }),
      { type: 'after', callId: '2', error: { message: 'Timeout exceeded\nCall log:' } },
      before('3', 1960, 'fill', { selector: 'internal:text="パスワード"i', value: 'himitsu' }),
      before('4', 1960, 'press', { key: 'Enter' }),
      { type: 'after', callId: 'other', error: 'closed' },
    ]).concat('\nnot JSON\n'),
    'trace.network': lines([
      answered(399, 'https://shop.example/a'),
      answered(500, 'https://shop.example/api/orders?page=1'),
      answered(404, 'https://shop.example/_next/data'),
    ]),
    'resources/page.html': '<html>',
  });
  // The error of call 2 keeps the first line of its message and stands right after its step. The
  // one for the unknown call "other" names no step. The password's value is masked, newPage gives
  // no step, and neither the 399 nor the 404 below /_next/ is listed.
  expect(summarizeTraceZip(archive)).toEqual([
    { at: 0, kind: 'goto', text: '画面を開く /orders?tab=new' },
    { at: 0.9, kind: 'fill', text: '「name」 に「丸山青果」を入力' },
    { at: 0.9, kind: 'error', text: 'エラー: Timeout exceeded(「name」 に「丸山青果」を入力)' },
    { at: 1, kind: 'fill', text: '「パスワード」 に「••••」を入力' },
    { at: 1, kind: 'key', text: 'キー「Enter」を押す' },
    { at: 1, kind: 'error', text: 'エラー: closed' },
    { at: 1, kind: 'http', text: 'HTTP 500 /api/orders?page=1' },
  ]);
});

// Test ids, texts and role names become quoted labels; a plain CSS part stays as it is, and nth is
// dropped.
test.each([
  ['[data-testid="table"] >> [data-testid=\\"save\\"]', '「table」 内の 「save」'],
  ['internal:text="登録しました"i', '「登録しました」'],
  ['button:has-text("保存")', '「保存」'],
  ['internal:role=button[name="登録"i]', '「登録」(button)'],
  ['.row >> nth=-1 >> td', '.row >> td'],
])('the selector %s reads as %s', (selector, text) => {
  expect(describeSelector(selector)).toBe(text);
});

test('a long trace is cut, and what is no archive or damaged has no steps', () => {
  // 450 clicks exceed the limit of 400, so the failed request, which would come last, is cut off
  // too.
  const calls = Array.from({ length: 450 }, (_, index) => before(String(index), index, 'click', { selector: 'a' }));
  const archive = zip({ 'a.trace': lines(calls), 'a.network': lines([answered(500, 'https://shop.example/')]) });
  const actions = summarizeTraceZip(archive);
  expect([actions.length, actions.at(-1)?.kind]).toEqual([400, 'click']);

  expect(summarizeTraceZip(Buffer.from('no archive at all, but long enough'))).toEqual([]);
  // The overwritten bytes lie near the start and spoil a.trace, the first entry; a.network stays
  // readable, so its failed request is still told.
  archive.fill(0xff, 40, 80);
  expect(summarizeTraceZip(archive).map(({ kind }) => kind)).toEqual(['http']);
});
