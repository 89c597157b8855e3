/*
 * Shows one maintenance request from top to bottom: its head data, the inputs it was made from,
 * the diff of its preview, and the actions its status allows. The status drives the lower half: a
 * previewed request can be applied, an applied one rolled back, and an applied or rolled back one
 * can be restored through a new request. Nothing is written from here; each button calls a handler
 * from the props, and a non-null busy disables or locks the actions meanwhile.
 */
import { Copy, History } from 'lucide-react';
import type { DataMaintenanceRequest } from '#shared/maintenance/requests';
import { Button, Card, Notice, Panel, Tooltip } from '../kit';
import { EnvironmentBadge, StatusBadge } from './badges';
import { exactTime } from './exactTime';
import { PreviewDiff } from './PreviewDiff';
import { RequestInputs } from './RequestInputs';
import { StepHeading } from './StepHeading';
import { TicketLink } from './TicketLink';
import { type WriteActions, WriteConfirmation } from './WriteConfirmation';

/**
 * Handed on whole to the head and the confirmation, so both see the same busy value and handlers.
 */
interface RequestDetailProps extends WriteActions {
  request: DataMaintenanceRequest;
  onDuplicate(): void;
  onRestore(): void;
  onOpenTicket(): void;
}

/** What a request will change or has changed, and what can be done with it now. */
export function RequestDetail(props: RequestDetailProps) {
  const { request, busy, onRestore } = props;
  // Id, status and environment together form the key of the confirmation, so a change in one of
  // them mounts it anew and empties its text field. Text typed to apply a request therefore does
  // not count as the confirmation for rolling it back. The diff is keyed by the time of its
  // preview in the same way.
  const { id, status, environment, preview } = request;
  // Restoring makes sense only after a write and needs at least one entry in the preview. A rolled
  // back request passes too, although it no longer gets a confirmation.
  const isRestorable = (status === 'applied' || status === 'rolled_back') && preview.entries.length > 0;
  return (
    <div className="flex flex-col gap-4">
      <RequestHead {...props} />
      <RequestInputs request={request} />
      <Panel
        title={
          <StepHeading
            number="1"
            title="変更内容を確認"
            description="対象のパスと変更前後のデータを確認してください。"
          />
        }
      >
        <PreviewDiff key={preview.generatedAt} preview={preview} />
      </Panel>
      {/* Another state asks for another confirmation. */}
      {(status === 'previewed' || status === 'applied') && (
        <RequestConfirmation key={[id, status, environment].join()} {...props} />
      )}
      {isRestorable && <RestoreOffer status={status} disabled={busy !== null} onRestore={onRestore} />}
    </div>
  );
}

function RequestHead({ request, busy, onDuplicate, onOpenTicket }: RequestDetailProps) {
  // The success line needs both a result and the status 'applied', so it disappears after a
  // rollback, while the times of applying and rolling back both stay in the line above.
  const { status, environment, issueIdentifier, ticketDeleted, appliedAt, rollback, error, result } = request;
  return (
    <Card>
      <div className="flex flex-wrap items-center gap-2">
        <StatusBadge status={status} />
        <EnvironmentBadge environment={environment} withKey />
        {issueIdentifier !== null && (
          <TicketLink
            identifier={issueIdentifier}
            deletedText={
              ticketDeleted
                ? 'チケットが削除されています。適用済みのため、取り消し用の記録として残しています'
                : undefined
            }
            onOpen={onOpenTicket}
          />
        )}
        <Tooltip text="この依頼の操作を新しい依頼へ複製する">
          <Button
            size="small"
            icon={<Copy aria-hidden className="size-3.5" />}
            disabled={busy !== null}
            onClick={onDuplicate}
            className="ml-auto"
          >
            複製して新規作成
          </Button>
        </Tooltip>
      </div>
      <p className="mt-2 text-xs wrap-anywhere text-mute tabular-nums">
        依頼: {request.requestedByName} / {exactTime(request.createdAt)}
        {appliedAt !== null && ` ・ 適用: ${request.appliedByName ?? ''} ${exactTime(appliedAt)}`}
        {rollback && ` ・ 取り消し: ${rollback.byName} ${exactTime(rollback.at)}`}
      </p>
      {error !== null && (
        <Notice tone="danger" className="mt-3">
          {error}
        </Notice>
      )}
      {result && status === 'applied' && (
        <p className="mt-2 text-sm text-success tabular-nums">
          {result.writeCount}件を書き込みました(コミット {result.commitTime})
        </p>
      )}
    </Card>
  );
}

/**
 * Takes the request out and passes the remaining props on, which is how busy and the write
 * handlers reach WriteConfirmation.
 */
function RequestConfirmation({ request, ...actions }: RequestDetailProps) {
  const { status, environment, preview } = request;
  const isProduction = environment === 'production';
  // The parent renders this only for 'previewed' and 'applied', so false means the request is
  // still to be written. WriteConfirmation shows the rollback button when true, and the apply and
  // preview buttons when false.
  const canRollBack = status === 'applied';
  // The keys match props of WriteConfirmation and are spread into it. The text in allowed ends its
  // help sentence, after the part that says what to type.
  const words = canRollBack
    ? {
        title: '適用前の状態へ戻す',
        explanation: 'プレビュー時点のスナップショットへ戻します。適用後に別の変更が入っていた場合は失敗します。',
        allowed: '取り消しできます',
      }
    : {
        title: isProduction ? '本番データへ適用する' : 'この内容で適用する',
        explanation: isProduction
          ? '本番の利用者に即時に影響します。差分を必ず確認し、確認欄に「production」と入力してください。'
          : '差分を確認したら、確認欄に環境名を入力して適用してください。適用後のデータが変わる前なら取り消せます。',
        allowed: '適用できます',
      };
  return (
    <WriteConfirmation
      {...actions}
      {...words}
      environment={environment}
      subject="確認する環境名"
      canRollBack={canRollBack}
      canApply={status === 'previewed' && preview.applicable}
      applyLabel={isProduction ? '本番へ適用' : '適用する'}
    />
  );
}

interface RestoreOfferProps {
  /**
   * Only picks the explanation. Anything but 'applied' is worded as rolled back, which holds
   * because the parent offers this for those two states alone.
   */
  status: DataMaintenanceRequest['status'];
  disabled: boolean;
  onRestore(): void;
}

const RestoreOffer = ({ status, disabled, onRestore }: RestoreOfferProps) => (
  <Panel
    aria-label="適用前の状態を復元する依頼"
    icon={<History aria-hidden className="size-4" />}
    title="適用前の状態を新しい依頼として復元する"
  >
    <p className="text-sm text-pretty">
      {status === 'applied'
        ? '上の「取り消す」は、適用後にデータが変わっていると安全のため拒否されます。その場合はこちらで、適用前のスナップショットへ戻す操作を新しい依頼にし、差分を確認してから適用してください。'
        : '取り消し済みの依頼から、適用前のスナップショットへ戻す操作をもう一度作ります。差分を確認してから適用してください。'}
    </p>
    <Button
      icon={<History aria-hidden className="size-3.5" />}
      disabled={disabled}
      onClick={onRestore}
      className="mt-3"
    >
      復元依頼を作る
    </Button>
  </Panel>
);
