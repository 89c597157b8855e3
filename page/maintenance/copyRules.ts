/*
 * Decides whether a copy can be previewed yet and whether it runs while people wait or in the
 * background. `getDisabledReason` goes through its checks in a fixed order and gives the first
 * obstacle as a text to show. It first settles what both scopes share, the environments and their
 * connections, then asks the helper for the scope, and looks at the title last. The functions keep
 * no state, so the answer depends on the choice and the shared rules alone.
 */
import { firstProblem } from '#shared/lib/schema';
import {
  type CollectionEntry,
  type CopyExecution,
  copyCollectionsSchema,
  isTreeCopyBlockedTarget,
  TREE_COPY_PRODUCTION_MESSAGE,
} from '#shared/maintenance/copies';
import type { DataMaintenanceEnvironment, DataMaintenanceTarget } from '#shared/maintenance/environments';
import type { CopyEditorState } from './copyWork';
import {
  isMaintenanceTargetConnected,
  isMaintenanceTargetProductionLocked,
  isMaintenanceTargetWritable,
  PRODUCTION_LOCKED_MESSAGE,
} from './targets';

/** More than these take longer than anybody waits for an answer. */
export const MAX_SYNC_COPY_COLLECTIONS = 10;
/**
 * The limit itself still belongs to the short way: 10 collections give 'sync', 11 give 'async'.
 */
export const copyExecutionFor = (collectionCount: number): CopyExecution =>
  collectionCount > MAX_SYNC_COPY_COLLECTIONS ? 'async' : 'sync';

/** The collections that can be chosen from. */
export interface CollectionList {
  /** Undefined until they were read. */
  entries: readonly CollectionEntry[] | undefined;
  loading: boolean;
  error: string | null;
}

export interface CopyChoice {
  busy: boolean;
  projectKey: string;
  targets: readonly DataMaintenanceTarget[];
  targetEnvironment: DataMaintenanceEnvironment | null;
  editor: CopyEditorState;
  list: CollectionList;
  /** As it stands in its field, where it may have been changed since the list was read. */
  parentText: string;
}

/** What is still missing before the copy can be previewed, or null. */
export function getDisabledReason(choice: CopyChoice): string | null {
  const { busy, projectKey, targets, targetEnvironment: target, editor } = choice;
  const { sourceEnvironment: source, scope } = editor;
  if (busy) return '実行中の処理が完了するまでお待ちください';
  if (source === null) return 'コピー元の環境を選んでください';
  if (target === null) return 'コピー先の環境を選んでください';
  // Neither is null any more at this point, so equal values mean that one environment was chosen
  // twice.
  if (source === target) return 'コピー元とコピー先は別の環境にしてください';
  if (!isMaintenanceTargetConnected(projectKey, source, targets)) {
    return 'コピー元の環境に接続するための鍵を登録してください';
  }
  // Asked before whether the target is writable, so that a locked production is explained by its
  // lock and not by a missing key.
  if (isMaintenanceTargetProductionLocked(projectKey, target, targets)) return PRODUCTION_LOCKED_MESSAGE;
  if (!isMaintenanceTargetWritable(projectKey, target, targets)) {
    return 'コピー先の環境に接続するための鍵を登録してください';
  }
  // The title is looked at only when the check for the scope gives null.
  return (
    (scope === 'tree' ? getTreeDisabledReason(editor, target) : getSelectionDisabledReason(choice)) ??
    (editor.title.trim() === '' ? '記録用のタイトルを入力してください' : null)
  );
}

/**
 * A blocked target is named before an empty selection, since choosing roots would not help there.
 */
function getTreeDisabledReason({ selected }: CopyEditorState, target: DataMaintenanceEnvironment): string | null {
  if (isTreeCopyBlockedTarget(target)) return TREE_COPY_PRODUCTION_MESSAGE;
  return selected.length === 0 ? 'コピーする場所(マスタ配下・トランザクション配下)を選んでください' : null;
}

function getSelectionDisabledReason({ editor, list, parentText }: CopyChoice): string | null {
  const { selected, parent } = editor;
  const { entries, loading, error } = list;
  if (loading) return 'コレクションの読み込み完了をお待ちください';
  if (error !== null) return 'コレクション一覧を再取得してください';
  if (!entries) return 'コレクション一覧を取得してください';
  // The entries belong to `parent`. When the field says something else by now, they are not the
  // ones people believe they choose from.
  if (parentText.trim() !== parent) return '変更した参照先の一覧を取得してください';
  // What the schema refuses, such as an empty selection, is told before the paths are looked up.
  const checked = copyCollectionsSchema.safeParse(selected);
  if (!checked.success) return firstProblem(checked.error, 'コレクションの選択を確認してください');
  const isListed = (path: string) => entries.some((entry) => entry.path === path);
  // One path that the current list lacks is enough to refuse, for instance when a collection
  // chosen earlier is no longer listed.
  return selected.every(isListed) ? null : '選択したコレクションを一覧で確認してください';
}
