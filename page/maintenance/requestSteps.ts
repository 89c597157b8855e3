/*
 * Fixes, for each maintenance action, the status its request must reach and the messages for
 * success and failure. requestStepReport hands the matching step to stepReport, which compares
 * that status with the one the request really has.
 */
import type { DataMaintenanceRequest, RequestStatus } from '#shared/maintenance/requests';
import type { MaintenanceAction } from './maintenanceRecords';
import { type Step, stepReport } from './stepReport';

const STEPS: Readonly<Record<MaintenanceAction, Step<RequestStatus>>> = {
  create: {
    status: 'previewed',
    done: 'プレビューを作成しました。差分を確認して適用してください',
    failed: 'プレビューを作成できませんでした',
  },
  preview: { status: 'previewed', done: 'プレビューを更新しました', failed: 'プレビューの再作成に失敗しました' },
  apply: { status: 'applied', done: '適用しました', failed: '適用に失敗しました' },
  rollback: { status: 'rolled_back', done: '適用前の状態へ戻しました', failed: 'データ保守の取り消しに失敗しました' },
};

/**
 * A request still 'previewed' after apply is reported as failed, with its own error text if it has
 * one and 適用に失敗しました otherwise.
 */
export const requestStepReport = (
  action: MaintenanceAction,
  request: Pick<DataMaintenanceRequest, 'status' | 'error'>,
) => stepReport(STEPS[action], request);
