/*
 * Checks the wording and the filtering of the run history on summaries that pass through the real
 * schema. Each test changes a few fields of one completed, successful run, so a row shows just
 * what matters to it.
 */
import { expect, test } from 'vitest';
import { type IntegrationRunSummary, integrationRunSummarySchema } from '#shared/tests/records';
import { filterTestRuns, runCaseText, runFailureReason, scopeLabel } from './runHistory';

const run = (fields: object): IntegrationRunSummary =>
  integrationRunSummarySchema.parse({
    runId: 1,
    requestId: 'a',
    status: 'completed',
    conclusion: 'success',
    runUrl: '',
    createdAt: '',
    ...fields,
  });

// A count written in the label wins over the number beside it: 12 stays although 13 is given.
// Full-width digits do not match the pattern, so there the 13 is used. Without a label even a
// known count tells nothing.
test.each([
  ['前提データ準備 3ケース', 3, '前提データ準備'],
  ['品目 12ケース [M1-1〜M1-12] ', undefined, '12ケース [M1-1〜M1-12]'],
  ['品目 12ケース', 13, '12ケース'],
  ['品目 １２ケース', 13, '13ケース'],
  ['品目', undefined, null],
  [undefined, 13, null],
])('a run labelled %j with %j cases tells %j', (label, caseCount, text) => {
  expect(runCaseText(run({ label, caseCount }))).toBe(text);
});

const outcome = { runStatus: 'failed', infraStatus: 'ok', failureSummary: null, ok: 0, ng: 0, unknown: 0 };

// The order of the checks matters: an infrastructure failure hides the summary 中断, and the
// conclusion is looked at only when there is no outcome.
test.each([
  [{ conclusion: 'cancelled' }, '停止または中断されました'],
  [{ conclusion: 'failure' }, null],
  [{ outcome: { ...outcome, infraStatus: 'no_result', failureSummary: '中断' } }, 'テスターが結果を残せませんでした'],
  [{ outcome: { ...outcome, runStatus: 'timeout' } }, '持ち時間切れ(判定できた分は取り込み済み)'],
  [{ outcome: { ...outcome, runStatus: 'cancelled' }, conclusion: 'cancelled' }, '停止されました'],
  [{ outcome: { ...outcome, failureSummary: '中断' } }, '中断'],
  [{ outcome }, '実行に失敗しました'],
  [{ outcome: { ...outcome, runStatus: 'completed' } }, null],
])('why a run with %j gave no result', (fields, reason) => {
  expect(runFailureReason(run(fields))).toBe(reason);
});

test('the history shows what people ask for, stopped runs among the failed ones', () => {
  // The run "odd" is completed without a conclusion, so it is neither running nor failed and shows
  // up under "all" alone.
  const runs = [
    run({ requestId: 'live', status: 'in_progress', conclusion: null }),
    run({ requestId: 'ok', scopes: ['Orders'] }),
    run({ requestId: 'stopped', conclusion: 'cancelled' }),
    run({ requestId: 'odd', conclusion: null }),
  ];
  const found = (query: string, filter: 'all' | 'running' | 'failed') =>
    filterTestRuns(runs, query, filter, (entry) => scopeLabel(entry, null)).map(({ requestId }) => requestId);
  expect(found('', 'all')).toHaveLength(4);
  expect(found('', 'running')).toEqual(['live']);
  expect(found('', 'failed')).toEqual(['stopped']);
  expect(found(' oRDERS ', 'all')).toEqual(['ok']);
  // Runs without scopes are labelled 結合テスト, so the live run matches the text as well and only the
  // filter keeps it out.
  expect(found('結合', 'failed')).toEqual(['stopped']);
});
