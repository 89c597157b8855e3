/*
 * Feeds hand-written logs to parseIntegrationRunLog and compares the records it returns. The table
 * joins its lines with newlines and uses toMatchObject, so a row checks the fields it names and
 * leaves the others open. A second test covers the limit on the list of recent cases.
 */
import { expect, test } from 'vitest';
import { parseIntegrationRunLog } from './runLog';

/**
 * Without progress the counts are null, not 0; a mere announcement of 12 tests already turns
 * completed into 0.
 */
const nothing = { completed: null, resolved: null, verdictCounts: null, total: null, current: null, recent: [] };

// In the repeated case, orders:TC-007 ends as ng and later as OK under new wording. Its id is the
// key, so the later verdict replaces the first and the case moves to the front of recent:
// completed 2, resolved 1.
test.each<[string, string[], object]>([
  ['an empty log', [''], nothing],
  [
    'an announcement alone',
    ['Running 12 tests using 2 workers'],
    { completed: 0, resolved: 0, total: 12, current: null },
  ],
  [
    'a browser test that passes on its retry',
    [
      'Running 3 tests',
      '  ✘  1 [chromium] › login.spec.ts:3:1 › ログイン › 正しいパスワードで入る (1.2s)',
      '  ✓  2 [chromium] › login.spec.ts:3:1 › ログイン › 正しいパスワードで入る (retry #1) (950ms)',
    ],
    { completed: 1, verdictCounts: { ok: 1, ng: 0, unknown: 0 }, total: 3, recent: ['正しいパスワードで入る'] },
  ],
  [
    'a case that the tester repeats under another wording',
    [
      '2026-01-05T01:02:03.004Z ▶ 開始: orders:TC-007 数量0',
      '2026-01-05T01:02:04.004Z ✔ 完了: orders:TC-007 数量0 (ng)',
      '2026-01-05T01:02:05.004Z ✔ 完了: 3-2 検索する (unknown)',
      '2026-01-05T01:02:06.004Z ✔ 完了: orders:TC-007 数量が0 (OK) ',
      '2026-01-05T01:02:07.004Z ▶ 開始: 3-3 並べ替える',
    ],
    {
      completed: 2,
      resolved: 1,
      verdictCounts: { ok: 1, ng: 0, unknown: 1 },
      current: '3-3 並べ替える',
      recent: ['orders:TC-007 数量が0', '3-2 検索する'],
    },
  ],
  [
    'cases without a verdict or an id',
    ['▷ 合計: 2', '▶ 開始: 一覧 を開く', '✔ 完了: 一覧 を開く', '✔ 完了: 一覧 を閉じる', 'ほかの行'],
    { completed: 2, resolved: 0, total: 2, current: null, recent: ['一覧 を閉じる', '一覧 を開く'] },
  ],
])('%s', (_name, lines, expected) => {
  // An array must match in full, so recent also checks order and length.
  expect(parseIntegrationRunLog(lines.join('\n'))).toMatchObject(expected);
});

// All ten count as completed; the limit cuts names, not counts.
test('only the eight newest cases are named', () => {
  const log = Array.from({ length: 10 }, (_, index) => `✔ 完了: 1-${index} (ok)`).join('\n');
  expect(parseIntegrationRunLog(log)).toMatchObject({
    completed: 10,
    recent: [9, 8, 7, 6, 5, 4, 3, 2].map((n) => `1-${n}`),
  });
});
