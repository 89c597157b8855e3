/*
 * Turns the state a copy is in after a step into the sentence people read. Each action has its
 * texts and the status that counts as done. `copyStepReport` handles a copy that still runs in the
 * background itself and leaves finished and failed ones to `stepReport`.
 */
import type { CopyStatus, DataCopy } from '#shared/maintenance/copies';
import { isCopyRunning } from './copyProgress';
import type { MaintenanceAction } from './maintenanceRecords';
import { type Step, stepReport } from './stepReport';

interface CopyStep extends Step<CopyStatus> {
  /** Said when the platform goes on with it in the background. */
  begun: string;
}

const PREVIEW_BEGUN = '一括コピーのプレビュー計算を基盤で開始しました。完了まで履歴で進捗を確認できます';

/**
 * Keyed by action and not by status, because 'previewed' is success for a preview but not for an
 * apply.
 */
const STEPS: Readonly<Record<MaintenanceAction, CopyStep>> = {
  create: {
    status: 'previewed',
    done: 'コピーのプレビューを作成しました。件数を確認して適用してください',
    begun: PREVIEW_BEGUN,
    failed: 'コピーのプレビューを作成できませんでした',
  },
  preview: {
    status: 'previewed',
    done: 'プレビューを更新しました',
    begun: PREVIEW_BEGUN,
    failed: 'プレビューの再作成に失敗しました',
  },
  apply: {
    status: 'applied',
    done: 'コピーを適用しました',
    begun: '一括コピーの適用を基盤で開始しました',
    failed: 'コピーの適用に失敗しました',
  },
  rollback: {
    status: 'rolled_back',
    done: 'コピー先を適用前の状態へ戻しました',
    begun: '一括コピーの取り消しを基盤で開始しました',
    failed: '環境間コピーの取り消しに失敗しました',
  },
};

/**
 * An apply that leaves the copy 'applying' is reported as begun and not as a failure, although
 * 'applied' was not reached yet.
 */
export const copyStepReport = (action: MaintenanceAction, copy: Pick<DataCopy, 'status' | 'error'>) =>
  isCopyRunning(copy.status) ? { isFailed: false, text: STEPS[action].begun } : stepReport(STEPS[action], copy);
