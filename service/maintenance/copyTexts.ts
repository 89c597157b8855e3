/*
 * Writes the Japanese Markdown for a copy's ticket. The body is built from what the user entered,
 * the later comments from the record that the platform returned. Both are lists of lines joined at
 * the end, where an optional part spreads in as an empty list and leaves no line behind.
 */
import { ownEntry } from '#shared/lib/lookup';
import {
  COPY_MODE_LABELS,
  type CreateCopyInput,
  type DataCopy,
  TREE_COPY_ROOT_LABELS,
} from '#shared/maintenance/copies';
import { environmentLabel } from '#shared/maintenance/environments';
import type { MaintenanceContext } from './context';
import { preconditionLines, purposeLines } from './requestTexts';

/**
 * A root without a label of its own is shown by its path, which then stands on both sides of the
 * colon.
 */
const targetLines = ({ scope, collections }: CreateCopyInput) =>
  scope === 'tree'
    ? [
        '### 対象(親ドキュメント配下すべて。サブコレクションを含む)',
        '',
        ...collections.map((root) => `- ${ownEntry(TREE_COPY_ROOT_LABELS, root) ?? root}: \`${root}\``),
      ]
    : [
        '### 対象コレクション(直下のドキュメント。サブコレクションは対象外)',
        '',
        ...collections.map((path) => `- \`${path}\``),
      ];

/**
 * Without `includeAuth` its line is missing while the blank lines around it stay. Markdown shows
 * the two as a single break.
 */
export const buildCopyIssueBody = ({ projectName, userName }: MaintenanceContext, copy: CreateCopyInput): string =>
  [
    '## 環境間コピーの依頼',
    '',
    `- プロジェクト: ${projectName}`,
    `- コピー元: ${environmentLabel(copy.sourceEnvironment)}`,
    `- コピー先: ${environmentLabel(copy.targetEnvironment)}`,
    `- モード: ${COPY_MODE_LABELS[copy.mode]}`,
    `- 依頼者: ${userName}`,
    '',
    ...(copy.includeAuth
      ? ['- Auth: ログインユーザー(Firebase Authentication)もコピーする(UID・パスワードのハッシュを含む)']
      : []),
    '',
    ...purposeLines(copy.purpose),
    ...targetLines(copy),
    '',
    '_tavin-dev-ops のデータ保守(環境間コピー)から起票。自動実装の対象外です。_',
  ].join('\n');

/**
 * The switch in `buildCopyComment` has no default. Under strict checks a status added here needs a
 * case there, or the function no longer surely returns a string.
 */
export type NotedCopyStatus = 'previewed' | 'applied' | 'rolled_back' | 'failed';

const writtenCounts = ({ created, updated, deleted }: { created: number; updated: number; deleted: number }) =>
  `作成 ${created} / 更新 ${updated} / 削除 ${deleted}`;

/**
 * Fits the totals as well as a single collection, as both carry the same four counts. With 3, 2, 0
 * and 5 it gives `作成 3 / 更新 2 / 削除 0 / 変更なし 5`.
 */
const plannedCounts = (planned: DataCopy['preview']['totals']) =>
  `作成 ${planned.toCreate} / 更新 ${planned.toUpdate} / 削除 ${planned.toDelete} / 変更なし ${planned.unchanged}`;

/**
 * Lets the rollback comment be written with zeros when the record carries no details of it.
 */
const NOTHING_RESTORED = { restored: 0, deleted: 0, commitCount: 0, skipped: 0 };

/** What to write on the ticket of a copy that has come to a status. */
export function buildCopyComment(status: NotedCopyStatus, copy: DataCopy, actor: string): string {
  const { result, rollback, preview } = copy;
  const route = `- 経路: ${environmentLabel(copy.sourceEnvironment)} → ${environmentLabel(copy.targetEnvironment)}`;
  switch (status) {
    case 'applied': {
      // The first count tells what was written, with zeros if there is no result. The lines per
      // collection further down come from the preview and so tell what was planned.
      const written = writtenCounts(result ?? { created: 0, updated: 0, deleted: 0 });
      return [
        '## ✅ 環境間コピーを適用しました',
        '',
        route,
        `- 実行者: ${actor}`,
        `- ${written}(${result?.commitCount ?? 0} コミット)`,
        '',
        ...preview.collections.map((collection) => `- \`${collection.path}\`: ${plannedCounts(collection)}`),
      ].join('\n');
    }
    case 'rolled_back': {
      // Collections without a snapshot were not restored; the comment mentions them when there is
      // at least one.
      const { restored, deleted, commitCount, skipped } = rollback ?? NOTHING_RESTORED;
      return [
        '## ↩️ 環境間コピーを取り消しました',
        '',
        route,
        `- 実行者: ${actor}`,
        `- 復元 ${restored} / 削除 ${deleted}(${commitCount} コミット)`,
        '',
        '適用前に保存したコピー先のスナップショットへ戻しました。',
        ...(skipped > 0 ? [`スナップショットがない ${skipped} コレクションは復元されていません。`] : []),
      ].join('\n');
    }
    // `result` decides the last line: if present, part of the copy was written and can be taken
    // back; null means that nothing was. `hasWritten` in the handlers draws the same line for
    // failed copies.
    case 'failed':
      return [
        '## ❌ 環境間コピーの適用に失敗しました',
        '',
        route,
        `- 実行者: ${actor}`,
        `- エラー: ${copy.error ?? '不明'}`,
        result
          ? `- 途中まで書き込み: ${writtenCounts(result)}。取り消しでスナップショットへ戻せます`
          : '- 書き込みは行われていません',
      ].join('\n');
    case 'previewed':
      return [
        '## 🔍 環境間コピーのプレビューを作成しました',
        '',
        route,
        `- 作成者: ${actor}`,
        `- 予定: ${plannedCounts(preview.totals)}`,
        ...preconditionLines(preview),
      ].join('\n');
  }
}
