import type { CopyStatus, DataCopy } from '#shared/maintenance/copies';
import { isCopyRunning } from './copyProgress';
import type { MaintenanceAction } from './maintenanceStore';

interface Step {
  /** How a copy stands when the step is done. */
  status: CopyStatus;
  done: string;
  /** Said when the platform goes on with it in the background. */
  begun: string;
  failed: string;
}

const PREVIEW_BEGUN = '一括コピーのプレビュー計算を基盤で開始しました。完了まで履歴で進捗を確認できます';

const STEPS: Readonly<Record<MaintenanceAction, Step>> = {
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

/** What people are told of a step, by how the copy stands that came back: an answer alone does not mean that it is done. */
export function copyStepReport(action: MaintenanceAction, { status, error }: Pick<DataCopy, 'status' | 'error'>) {
  const step = STEPS[action];
  if (isCopyRunning(status)) return { isFailed: false, text: step.begun };
  return status === step.status ? { isFailed: false, text: step.done } : { isFailed: true, text: error ?? step.failed };
}
