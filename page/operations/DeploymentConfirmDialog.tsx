/*
 * Asks for a last confirmation before a deployment and names the project, the target environment
 * and the route. An action that includes production turns the dialog into a warning and requires a
 * fixed phrase to be typed, while the others need one press. The dialog starts nothing itself: it
 * reports the answer through onCancel or onConfirm, and the parent closes it. The same production
 * flag drives the colours, the texts, the first focus and the lock on the confirm button.
 */
import clsx from 'clsx';
import { ArrowRight, Rocket, ShieldAlert, X } from 'lucide-react';
import { Dialog as Radix } from 'radix-ui';
import { type ReactNode, useRef, useState } from 'react';
import type { DeploymentAction, EnvironmentBranches } from '#shared/operations/deployment';
import { Button, Field, IconButton, Modal, Notice, TextField } from '../kit';
import { branchFor, projectCodeFor, routeOf } from './deployView';

/** What people type before anything reaches real customers. */
const PRODUCTION_CONFIRMATION = '本番へ反映';

interface DeploymentConfirmDialogProps {
  action: DeploymentAction;
  /**
   * May be undefined while no status is loaded. The target and the route are then still shown,
   * with whatever names the view helpers give.
   */
  branches: EnvironmentBranches | undefined;
  projectName: string;
  /**
   * Locks the confirm button while a start is running. Cancelling stays possible.
   */
  busy: boolean;
  onCancel(): void;
  onConfirm(): void;
}

/** The question before every deployment. Only its own buttons answer it. */
export function DeploymentConfirmDialog(props: DeploymentConfirmDialogProps) {
  const { action, branches, projectName, busy, onCancel, onConfirm } = props;
  // Lives as long as the dialog is mounted. The deploy page mounts it for each question, so a
  // phrase typed for an earlier deployment does not carry over.
  const [confirmation, setConfirmation] = useState('');
  // Gets the first focus for actions without production, so a stray Enter cancels instead of
  // deploying. With production no element is named, and the modal's own choice applies.
  const cancelButton = useRef<HTMLButtonElement>(null);
  const isProduction = action.includesProduction;
  const projectCode = projectCodeFor(projectName);
  // The end of the route is what counts for a batch: dev to test followed by test to staging gives
  // staging, shown as STAGING. An action without steps falls back to dev.
  const target = action.steps.at(-1)?.target ?? 'dev';
  const Icon = isProduction ? ShieldAlert : Rocket;
  // The phrase has to match exactly, since the input is not trimmed: with a space at its end the
  // button stays disabled. Without production the phrase plays no part, and being idle is enough.
  const canConfirm = !busy && (!isProduction || confirmation === PRODUCTION_CONFIRMATION);

  return (
    <Modal
      onClose={onCancel}
      closable={false}
      firstFocus={isProduction ? undefined : cancelButton}
      className={clsx(
        'inset-0 m-auto h-fit max-h-[calc(100%-32px)] w-130 max-w-[calc(100%-32px)] animate-pop-in',
        isProduction && 'border-warning!',
      )}
    >
      <header className="flex shrink-0 items-start gap-3 px-5 pt-5">
        <span
          className={clsx(
            'flex size-10 shrink-0 items-center justify-center rounded-lg',
            isProduction ? 'bg-warning/15 text-warning' : 'bg-accent/12 text-accent',
          )}
        >
          <Icon className="size-5" aria-hidden />
        </span>
        <div className="min-w-0 flex-1">
          <p className="text-[10px] font-semibold tracking-wider text-mute uppercase">Confirm deployment</p>
          <Radix.Title className="text-base leading-normal wrap-anywhere">
            {projectCode}の{action.title}を開始しますか？
          </Radix.Title>
        </div>
        <IconButton label="閉じる" onClick={onCancel} className="-mt-1 -mr-1.5">
          <X className="size-4" />
        </IconButton>
      </header>

      <div className="scroll-area flex min-h-0 flex-col gap-3 px-5 py-4">
        <div className="flex items-center gap-2">
          <Place caption="Project" name={projectCode} detail={projectName} />
          <ArrowRight className="size-4 shrink-0 text-mute" aria-hidden />
          <Place
            caption="Target environment"
            name={
              <>
                {target.toUpperCase()}
                <span className="text-xs">環境</span>
              </>
            }
            detail={branchFor(target, branches)}
            warning={isProduction}
          />
        </div>
        <div className="rounded-lg bg-hover px-3 py-2">
          <p className="text-xs text-mute">反映ルート</p>
          <p className="font-mono text-sm wrap-anywhere">{routeOf(action, branches)}</p>
        </div>
        {isProduction ? (
          <>
            <Notice tone="warning">
              <p className="font-semibold">本番は承認ゲートなしで即実行されます</p>
              <p className="text-ink">
                操作直後にproductionへのマージが始まります。内容を確認し、下へ「{PRODUCTION_CONFIRMATION}
                」と入力してください。
              </p>
            </Notice>
            <Field label="確認入力">
              <TextField
                autoComplete="off"
                placeholder={PRODUCTION_CONFIRMATION}
                value={confirmation}
                onChange={(event) => setConfirmation(event.target.value)}
              />
            </Field>
          </>
        ) : (
          <p className="text-sm text-mute">
            {action.id === 'development'
              ? 'Cloudflareで開発環境を再デプロイし、最新状態をこの画面へ反映します。'
              : 'GitHub上で環境ブランチをマージし、Cloudflareで対象環境をデプロイします。'}
          </p>
        )}
      </div>

      <footer className="flex shrink-0 justify-end gap-2 border-t border-line px-5 py-3">
        <Button ref={cancelButton} onClick={onCancel}>
          キャンセル
        </Button>
        <Button tone={isProduction ? 'warning' : 'accent'} busy={busy} disabled={!canConfirm} onClick={onConfirm}>
          {isProduction ? '本番反映を開始' : '反映を開始'}
        </Button>
      </footer>
    </Modal>
  );
}

interface PlaceProps {
  caption: string;
  /**
   * A node rather than a string, because the target adds a smaller suffix to its name.
   */
  name: ReactNode;
  /**
   * Has to be plain text, as it is also used for the title attribute that shows the full value
   * when the line is cut off.
   */
  detail: string;
  warning?: boolean;
}

/**
 * One of the two boxes on either side of the arrow. Both share the available width equally and may
 * shrink, so a long project or branch name is truncated instead of pushing the other box out. The
 * warning look is passed for the target alone, which keeps the attention on where the changes end
 * up.
 */
const Place = ({ caption, name, detail, warning }: PlaceProps) => (
  <div
    className={clsx(
      'min-w-0 flex-1 rounded-lg border px-3 py-2',
      warning ? 'border-warning/40 bg-warning/10' : 'border-line bg-hover',
    )}
  >
    <p className="text-xs text-mute">{caption}</p>
    <p className="truncate text-lg font-bold">{name}</p>
    <p title={detail} className="truncate font-mono text-xs text-mute">
      {detail}
    </p>
  </div>
);
