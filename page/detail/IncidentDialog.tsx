/*
 * Asks for the severity of an incident and for confirmation before the response lane is started.
 * It is controlled entirely from outside: the choice, the progress and the error come in as props,
 * and presses go out through callbacks. While a start is being submitted, the cancel button, the
 * severity choice and closing are all blocked, so the dialog stays until the answer is there.
 */
import { useRef } from 'react';
import type { BoardIssue } from '#shared/board/board';
import type { IncidentSeverity } from '#shared/incidents/incidentLabels';
import { IncidentModels, SeverityChoice } from '../compose';
import { Button, Dialog, Notice } from '../kit';

/**
 * Holds the wording for the severities that people can choose here; `SeverityChoice` receives it
 * as a whole.
 */
const TEXTS = {
  P0: { title: 'P0 サービス停止', note: '即時・最優先' },
  P1: { title: 'P1 重大な機能障害', note: '最優先' },
};

interface IncidentDialogProps {
  issue: BoardIssue;
  severity: IncidentSeverity;
  submitting: boolean;
  error: string | null;
  /** What to know before starting. */
  caution: string | null;
  /** False after a start that may have worked: people look at the ticket before they try again. */
  canStart: boolean;
  /**
   * Reports the choice without storing it; the dialog shows the new value once the caller passes
   * it back as `severity`.
   */
  onSeverity(severity: IncidentSeverity): void;
  onClose(): void;
  onConfirm(): void;
}

export function IncidentDialog(props: IncidentDialogProps) {
  const { issue, severity, submitting, error, caution, canStart, onSeverity, onClose, onConfirm } = props;
  // Given to the dialog as its first focus, so that pressing Enter right after opening cancels
  // instead of starting an incident.
  const cancelButton = useRef<HTMLButtonElement>(null);
  // The caution is for the time before a start and gives way once there is an error, so the two
  // are not shown together. The confirm button repeats the severity, so people see what they are
  // about to start.
  return (
    <Dialog
      title={
        <>
          障害対応レーンを起動
          <span aria-hidden className="ml-2 text-[10px] font-semibold tracking-wider text-danger uppercase">
            Incident command
          </span>
        </>
      }
      subtitle={`${issue.identifier} · ${issue.title}`}
      firstFocus={cancelButton}
      closable={!submitting}
      onClose={onClose}
      footer={
        <>
          <Button ref={cancelButton} disabled={submitting} onClick={onClose}>
            キャンセル
          </Button>
          <Button tone="danger" busy={submitting} disabled={!canStart} onClick={onConfirm}>
            {severity}で開始
          </Button>
        </>
      }
    >
      <div className="flex flex-col gap-3">
        {caution !== null && error === null && <Notice tone="warning">{caution}</Notice>}
        <p className="text-xs font-semibold text-mute">重大度を選択</p>
        <SeverityChoice
          label="重大度を選択"
          value={severity}
          onChange={onSeverity}
          texts={TEXTS}
          disabled={submitting}
        />
        <div className="rounded-card border border-line bg-raised px-3 py-2.5">
          <p className="mb-1 flex items-center justify-between text-xs text-mute">
            専用実行プロファイル
            <span className="text-[10px] tracking-wider">REASONING: MEDIUM</span>
          </p>
          <IncidentModels />
        </div>
        {error !== null && <Notice tone="danger">{error}</Notice>}
      </div>
    </Dialog>
  );
}
