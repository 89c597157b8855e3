/*
 * Calls the copy rules, the step reports and the progress arithmetic directly and compares the
 * texts and numbers they give. The cases for a missing input start from one complete choice and
 * spoil it in one or more places, so the expected text also shows which check comes first. The
 * rate test builds on counts that `observeCopyProgress` keeps between calls under one key, so its
 * steps depend on their order.
 */
import { expect, test } from 'vitest';
import type { DataMaintenanceTarget } from '#shared/maintenance/environments';
import { estimateCopyEta, formatRemaining, observeCopyProgress, progressText } from './copyProgress';
import { type CopyChoice, copyExecutionFor, getDisabledReason } from './copyRules';
import { copyStepReport } from './copySteps';
import { EMPTY_COPY_EDITOR } from './copyWork';

const target = (environment: DataMaintenanceTarget['environment'], more = {}): DataMaintenanceTarget => ({
  projectKey: 'pelorin',
  environment,
  connected: true,
  productionLocked: false,
  ...more,
});
const editor = { ...EMPTY_COPY_EDITOR, sourceEnvironment: 'dev', selected: ['m/v/items'], title: '商品' } as const;
/**
 * Nothing is missing here, so the first case expects null. The spaces around `parentText` belong
 * to that: it is trimmed before it is compared with the editor's `parent`.
 */
const complete: CopyChoice = {
  busy: false,
  projectKey: 'pelorin',
  targets: [target('dev'), target('test'), target('production')],
  targetEnvironment: 'test',
  editor: { ...editor, parent: 'm/v', selected: ['m/v/items'] },
  list: { entries: [{ id: 'items', path: 'm/v/items' }], loading: false, error: null },
  parentText: ' m/v ',
};
const tree = { scope: 'tree' } as const;
const locked = [target('dev'), target('production', { productionLocked: true })];

// Several rows break two things at once to fix the order of the checks: busy wins over a missing
// source, and a missing source over a missing target.
test.each<[changes: Partial<CopyChoice>, editing: object, reason: string | null]>([
  [{}, {}, null],
  [{ busy: true }, { sourceEnvironment: null }, '実行中の処理が完了するまでお待ちください'],
  [{ targetEnvironment: null }, { sourceEnvironment: null }, 'コピー元の環境を選んでください'],
  [{ targets: [], targetEnvironment: 'dev' }, {}, 'コピー元とコピー先は別の環境にしてください'],
  [{ targets: [target('test')] }, {}, 'コピー元の環境に接続するための鍵を登録してください'],
  [{ targets: [target('dev')] }, {}, 'コピー先の環境に接続するための鍵を登録してください'],
  [{ targets: locked, targetEnvironment: 'production' }, tree, '本番環境のデータは tavin-dev-ops からは変更できません'],
  [{ targetEnvironment: 'production' }, tree, '丸ごとコピーは本番環境をコピー先に選べません'],
  [{}, { ...tree, selected: [] }, 'コピーする場所(マスタ配下・トランザクション配下)を選んでください'],
  [{ list: { ...complete.list, loading: true } }, {}, 'コレクションの読み込み完了をお待ちください'],
  [{ parentText: 'm/w' }, {}, '変更した参照先の一覧を取得してください'],
  [{}, { selected: [] }, 'コピーするコレクションを1つ以上選んでください'],
  [{}, { selected: ['m/v/gone'] }, '選択したコレクションを一覧で確認してください'],
  [{}, { title: ' ' }, '記録用のタイトルを入力してください'],
])('what is missing first is named (%#)', (changes, editing, reason) => {
  // `changes` replaces whole fields of the choice, while `editing` is laid over the editor field
  // by field and leaves its other fields complete.
  const choice = { ...complete, ...changes, editor: { ...complete.editor, ...editing } };
  expect(getDisabledReason(choice)).toBe(reason);
});

test('more than ten collections are copied in the background', () => {
  expect([copyExecutionFor(10), copyExecutionFor(11)]).toEqual(['sync', 'async']);
});

// The same error is handed in with each row, so the rows also show that it is told only where the
// step failed.
test.each([
  ['rollback', 'rolled_back', false, 'コピー先を適用前の状態へ戻しました'],
  ['rollback', 'rolling_back', false, '一括コピーの取り消しを基盤で開始しました'],
  ['rollback', 'failed', true, '書き込みの上限です'],
  ['apply', 'applying', false, '一括コピーの適用を基盤で開始しました'],
  ['apply', 'previewed', true, '書き込みの上限です'],
] as const)('%s that ends as %s is not told as more than that', (action, status, isFailed, text) => {
  expect(copyStepReport(action, { status, error: '書き込みの上限です' })).toEqual({ isFailed, text });
});

test('a rate is told after fifteen seconds, and anew when a step begins again', () => {
  observeCopyProgress('a', 100, 0);
  // 100 more in 10 seconds would make a rate, but 10,000 ms is below the 15,000 that are required.
  // The percentage needs no rate: 200 of 1000 is 20.
  expect(estimateCopyEta(observeCopyProgress('a', 200, 10_000), 1000)).toEqual({
    percent: 20,
    perMinute: null,
    remainingMs: null,
  });
  observeCopyProgress('a', 400, 20_000);
  // The same count again is no progress, however late it is seen.
  const samples = observeCopyProgress('a', 400, 90_000);
  // From 100 at 0 ms to 400 at 20,000 ms makes 300 in 20 seconds, or 900 a minute. The 600 that
  // remain take 40,000 ms. Had the look at 90,000 ms counted, the rate would be 200.
  expect(estimateCopyEta(samples, 1000)).toEqual({ percent: 40, perMinute: 900, remainingMs: 40_000 });
  expect(estimateCopyEta(samples, 0)).toMatchObject({ percent: null, perMinute: 900, remainingMs: null });
  // 10 is less than the 400 known so far, so the step counts as begun again and both samples
  // become this one. No time has passed between them, which leaves the rate null.
  expect(estimateCopyEta(observeCopyProgress('a', 10, 100_000), 1000)).toMatchObject({ percent: 1, perMinute: null });
});

// Minutes are rounded before they are split into hours: 119.6 becomes 120, hence two hours with no
// rest instead of one hour and sixty minutes.
test.each([
  [29_000, '1分未満'],
  [40_000, '約1分'],
  [89.5 * 60_000, '約1時間30分'],
  [119.6 * 60_000, '約2時間'],
])('%d ms are told as people say it', (milliseconds, text) => {
  expect(formatRemaining(milliseconds)).toBe(text);
});

// A count above its total is capped, so 1300 of 1200 reads as 1,200. For chunks the total is left
// out even when there is one.
test.each([
  ['document', 0, 0, '件数を数えています'],
  ['document', 1234, 0, '1,234 件を処理済み（総件数は未取得）'],
  ['document', 1300, 1200, '1,200 / 1,200 件'],
  ['chunk', 3, 10, '3 区間を処理済み'],
  ['collection', 3, 11, '3 / 11 コレクション'],
] as const)('progress counts in %ss: %d of %d', (unit, completed, total, text) => {
  const progress = { phase: 'apply', unit, completed, total, currentCollection: null, updatedAt: '' } as const;
  expect(progressText(progress)).toBe(text);
});
