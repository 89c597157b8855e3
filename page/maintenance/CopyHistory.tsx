/*
 * Supplies the shared record history with what is specific to copies: the Japanese texts, the
 * badges and a short measure of extent.
 */
import type { DataCopy } from '#shared/maintenance/copies';
import { DATA_MAINTENANCE_ENVIRONMENT_LABELS } from '#shared/maintenance/environments';
import { Badge } from '../kit';
import { COPY_STATUS_BADGE, COPY_STATUS_LABELS, treeCopyLabel } from './copyLabels';
import { type HistoryProps, RecordHistory } from './RecordHistory';

/**
 * The caller's props are spread first, so the texts and renderers set here take precedence. The
 * extent is the tree label for a tree copy and otherwise a count: three collections give
 * 「3コレクション」. A production target is coloured as a warning.
 */
export const CopyHistory = (props: HistoryProps<DataCopy>) => (
  <RecordHistory
    {...props}
    label="環境間コピーの履歴"
    title="コピー履歴"
    newLabel="新規コピー"
    emptyText="まだコピーはありません"
    badges={({ status, sourceEnvironment, targetEnvironment }) => (
      <>
        <Badge tone={COPY_STATUS_BADGE[status]}>{COPY_STATUS_LABELS[status]}</Badge>
        <span className={targetEnvironment === 'production' ? 'text-warning' : 'text-mute'}>
          {DATA_MAINTENANCE_ENVIRONMENT_LABELS[sourceEnvironment]}→
          {DATA_MAINTENANCE_ENVIRONMENT_LABELS[targetEnvironment]}
        </span>
      </>
    )}
    extent={(copy) => (copy.scope === 'tree' ? treeCopyLabel(copy) : `${copy.collections.length}コレクション`)}
  />
);
