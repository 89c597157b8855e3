/*
 * Builds the Markdown for tickets: the body of a new one and the comment for each status a request
 * reaches. The texts are put together as arrays of lines and joined at the end, so an empty string
 * is a blank line. The small helpers return arrays for the same reason, to be spread into a larger
 * text.
 */
import { environmentLabel } from '#shared/maintenance/environments';
import { describeOperation, OPERATION_LABELS } from '#shared/maintenance/operations';
import type { CreateRequestInput, DataMaintenanceRequest, RequestStatus } from '#shared/maintenance/requests';
import type { MaintenanceContext } from './context';

export const purposeLines = (purpose: string) => ['### 目的・背景', '', purpose || '(未記入)', ''];

/**
 * Problems are listed only when `applicable` is false: two problems give three lines, the last two
 * indented as a nested list.
 */
export const preconditionLines = ({ applicable, problems }: { applicable: boolean; problems: string[] }) =>
  applicable
    ? ['- 前提条件: 問題なし(適用可能)']
    : ['- 前提条件: 問題あり', ...problems.map((problem) => `  - ${problem}`)];

/**
 * Operations appear twice, as one readable line each and as full JSON. `JSON.stringify` escapes
 * line breaks inside strings, so no value can start a line and close the code fence early.
 */
export const buildRequestIssueBody = (
  { projectName, userName }: MaintenanceContext,
  { environment, purpose, operations }: CreateRequestInput,
): string =>
  [
    '## データ保守の依頼',
    '',
    `- プロジェクト: ${projectName}`,
    `- 環境: ${environmentLabel(environment)}`,
    `- 依頼者: ${userName}`,
    `- 操作数: ${operations.length}`,
    '',
    ...purposeLines(purpose),
    '### 操作',
    '',
    ...operations.map((operation) => `- ${describeOperation(operation)}`),
    '',
    '### 操作の全文(JSON)',
    '',
    '```json',
    JSON.stringify(operations, null, 2),
    '```',
    '',
    '_tavin-dev-ops のデータ保守から起票。自動実装の対象外です。_',
  ].join('\n');

/** What to write on the ticket of a request that has come to a status. */
export function buildRequestComment(status: RequestStatus, request: DataMaintenanceRequest, actor: string): string {
  const environment = `- 環境: ${environmentLabel(request.environment)}`;
  // Nothing is returned after the switch, so a new status needs its own case here.
  switch (status) {
    // Without a `writeCount` the number of operations stands in, so three operations give 3; a
    // reported 0 stays 0.
    case 'applied':
      return [
        '## ✅ データ保守を適用しました',
        '',
        environment,
        `- 実行者: ${actor}`,
        `- 書き込み数: ${request.result?.writeCount ?? request.operations.length}`,
        `- コミット時刻: ${request.result?.commitTime ?? '-'}`,
        '',
        ...request.preview.entries.map(({ op, path, changedFields }) => {
          // Fields 'a' and 'b' give `(a, b)`; with none changed the brackets are left out.
          const fields = changedFields.length > 0 ? `(${changedFields.join(', ')})` : '';
          return `- ${OPERATION_LABELS[op]} ${path}${fields}`;
        }),
      ].join('\n');
    case 'rolled_back':
      return [
        '## ↩️ データ保守を取り消しました',
        '',
        environment,
        `- 実行者: ${actor}`,
        `- 取り消し時刻: ${request.rollback?.at ?? '-'}`,
        '',
        '適用前の状態(プレビュー時点のスナップショット)へ戻しました。',
      ].join('\n');
    case 'failed':
      return [
        '## ❌ データ保守の適用に失敗しました',
        '',
        environment,
        `- 実行者: ${actor}`,
        `- エラー: ${request.error ?? '不明'}`,
      ].join('\n');
    case 'previewed':
      return [
        '## 🔍 プレビューを作成しました',
        '',
        environment,
        `- 作成者: ${actor}`,
        `- 対象ドキュメント: ${request.preview.entries.length}件`,
        ...preconditionLines(request.preview),
      ].join('\n');
  }
}
