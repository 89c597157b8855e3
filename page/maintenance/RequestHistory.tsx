/*
 * Fits RecordHistory to maintenance requests by fixing the wording, showing status and environment
 * as badges and giving the number of operations as the extent; records and handlers pass through
 * unchanged.
 */
import type { DataMaintenanceRequest } from '#shared/maintenance/requests';
import { EnvironmentBadge, StatusBadge } from './badges';
import { type HistoryProps, RecordHistory } from './RecordHistory';

export const RequestHistory = (props: HistoryProps<DataMaintenanceRequest>) => (
  <RecordHistory
    {...props}
    label="依頼の履歴"
    title="履歴"
    newLabel="新規依頼"
    emptyText="まだ依頼はありません"
    badges={({ status, environment }) => (
      <>
        <StatusBadge status={status} />
        <EnvironmentBadge environment={environment} />
      </>
    )}
    extent={({ operations }) => `${operations.length}操作`}
  />
);
