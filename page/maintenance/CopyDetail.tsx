/*
 * Shows one copy from request to outcome: a head card with route, status and results, then the
 * preview, then the confirmation that applies it or rolls it back. The props go down unchanged to
 * the head and the confirmation, which take the copy and the callbacks they need. No state is kept
 * here; what appears is derived from the copy record, so a record with another status is enough to
 * change the view. Status is the main switch for progress, written counts and the confirmation.
 */
import { COPY_MODE_LABELS, type DataCopy } from '#shared/maintenance/copies';
import { environmentLabel } from '#shared/maintenance/environments';
import { Badge, Card, Notice } from '../kit';
import { CopyPreview } from './CopyPreview';
import { CopyProgressBlock } from './CopyProgressBlock';
import { COPY_STATUS_BADGE, COPY_STATUS_LABELS, treeCopyLabel } from './copyLabels';
import { isCopyRunning } from './copyProgress';
import { exactTime } from './exactTime';
import { TicketLink } from './TicketLink';
import { type WriteActions, WriteConfirmation } from './WriteConfirmation';

interface CopyDetailProps extends WriteActions {
  copy: DataCopy;
  onOpenTicket(): void;
}

/** What a copy will change or has changed, and what can be done with it now. */
export function CopyDetail(props: CopyDetailProps) {
  const { copy } = props;
  return (
    <div className="flex flex-col gap-4">
      <CopyHead {...props} />
      <CopyPreview copy={copy} />
      {/* Another state asks for another confirmation. */}
      <CopyConfirmation key={[copy.id, copy.status, copy.targetEnvironment].join()} {...props} />
    </div>
  );
}

/**
 * Optional parts of the record bring their own lines, so several can show at once: a failed copy
 * can have its error next to the counts reached when it stopped. The write counts need both a
 * result and the status applied or failed, whereas the rollback lines depend on the rollback
 * record alone.
 */
function CopyHead({ copy, onOpenTicket }: CopyDetailProps) {
  const { status, issueIdentifier, appliedAt, rollback, error, result } = copy;
  return (
    <Card>
      <div className="flex flex-wrap items-center gap-2">
        <Badge tone={COPY_STATUS_BADGE[status]}>{COPY_STATUS_LABELS[status]}</Badge>
        <Badge tone={copy.targetEnvironment === 'production' ? 'warning' : 'neutral'}>
          {environmentLabel(copy.sourceEnvironment)} → {environmentLabel(copy.targetEnvironment)}
        </Badge>
        <Badge>{COPY_MODE_LABELS[copy.mode]}</Badge>
        {copy.execution === 'async' && (
          <Badge>{copy.scope === 'tree' ? treeCopyLabel(copy) : `一括(${copy.collections.length}コレクション)`}</Badge>
        )}
        {issueIdentifier !== null && (
          <TicketLink
            identifier={issueIdentifier}
            deletedText={copy.ticketDeleted ? 'チケットが削除されています' : undefined}
            onOpen={onOpenTicket}
          />
        )}
      </div>
      <p className="mt-2 text-xs wrap-anywhere text-mute tabular-nums">
        依頼: {copy.requestedByName} / {exactTime(copy.createdAt)}
        {appliedAt !== null && ` ・ 適用: ${copy.appliedByName ?? ''} ${exactTime(appliedAt)}`}
        {rollback && ` ・ 取り消し: ${rollback.byName} ${exactTime(rollback.at)}`}
      </p>
      {isCopyRunning(status) && <CopyProgressBlock copy={copy} />}
      {error !== null && (
        <Notice tone="danger" className="mt-3">
          {error}
        </Notice>
      )}
      {result && (status === 'applied' || status === 'failed') && (
        <p className="mt-2 text-sm tabular-nums">
          <span className={status === 'failed' ? 'text-danger' : 'text-success'}>
            {status === 'failed' ? '停止時点の書き込み結果: ' : '書き込み結果: '}
          </span>
          作成 {result.created} / 更新 {result.updated} / 削除 {result.deleted}({result.commitCount} コミット)
        </p>
      )}
      {rollback && (
        <p className="mt-2 text-sm tabular-nums">
          取り消し結果: 復元 {rollback.restored} / 削除 {rollback.deleted}（{rollback.commitCount} コミット）
        </p>
      )}
      {rollback && rollback.skipped > 0 && (
        <p className="text-sm text-warning tabular-nums">
          スナップショットがない {rollback.skipped} コレクションは復元されていません。
        </p>
      )}
    </Card>
  );
}

/**
 * Applying needs the status previewed and rolling back needs applied or failed, so the two are
 * never offered together.
 */
function CopyConfirmation({ copy, ...actions }: CopyDetailProps) {
  const { status, targetEnvironment, preview, result } = copy;
  const isFailed = status === 'failed';
  const canApply = status === 'previewed' && preview.applicable;
  // A rollback needs the snapshot key in the result. A failed copy with a result but no key gets
  // no confirmation at all, because the next flag wants a null result.
  const canRollBack = (status === 'applied' || isFailed) && Boolean(result?.snapshotKey);
  // This flag is not handed on; it keeps the block on screen when neither write is possible, as
  // for a previewed copy that is not applicable or one that failed without a result.
  const canPreview = status === 'previewed' || (isFailed && result === null);
  if (!canApply && !canRollBack && !canPreview) return null;

  const isProduction = targetEnvironment === 'production';
  // The rollback wording goes first because it also covers failed copies; the other wording
  // depends on whether production is the target.
  const words = canRollBack
    ? {
        title: 'コピー先を適用前の状態へ戻す',
        explanation: `適用前に保存したコピー先のスナップショット(対象コレクションの全ドキュメント)へ戻します。${isFailed ? '途中まで書き込んだ分だけが対象です。' : ''}`,
        allowed: '取り消しができます',
      }
    : {
        title: isProduction ? '本番環境へコピーする' : 'この内容でコピーする',
        explanation: isProduction
          ? '本番の利用者に即時に影響します。件数を確認し、確認欄に「production」と入力してください。'
          : '件数と差分を確認したら、確認欄に環境名を入力して適用してください。適用前のスナップショットから取り消せます。',
        allowed: 'コピーの適用ができます',
      };
  // The wording is spread after the actions, so it wins where names coincide. A failed copy gets
  // no apply label.
  return (
    <WriteConfirmation
      {...actions}
      {...words}
      environment={targetEnvironment}
      subject="コピー先の環境名"
      canRollBack={canRollBack}
      canApply={canApply}
      applyLabel={isFailed ? undefined : isProduction ? '本番へコピー' : 'コピーを適用'}
    />
  );
}
