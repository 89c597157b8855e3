import clsx from 'clsx';
import { Check, RefreshCw, Undo2 } from 'lucide-react';
import { useState } from 'react';
import type { DataMaintenanceEnvironment } from '#shared/maintenance/environments';
import { Button, Field, Panel, TextField } from '../kit';
import type { MaintenanceAction } from './maintenanceRecords';
import { StepHeading } from './StepHeading';
import { confirmationTextFor } from './targets';

/** What can be done with a request or a copy. */
export interface WriteActions {
  /** What is being done to one of its kind, whichever it is. */
  busy: MaintenanceAction | null;
  onPreview(): void;
  onApply(confirmation: string): void;
  onRollback(confirmation: string): void;
}

interface WriteConfirmationProps extends WriteActions {
  /** Where data is written. */
  environment: DataMaintenanceEnvironment;
  /** What the text to type is. */
  subject: string;
  title: string;
  explanation: string;
  /** It was written and can be taken back; otherwise it is still to be written. */
  canRollBack: boolean;
  canApply: boolean;
  /** What becomes possible when the text is typed. */
  allowed: string;
  /** The button that writes; without it there is only a new preview to ask for. */
  applyLabel?: string;
}

/** Before data is written, people type where it will be: nobody changes an environment by a slip of the hand. */
export function WriteConfirmation(props: WriteConfirmationProps) {
  const { environment, subject, title, explanation, canRollBack, canApply, allowed, applyLabel, busy } = props;
  const [typed, setTyped] = useState('');
  const expected = confirmationTextFor(environment);
  const confirmation = typed.trim();
  const isConfirmed = confirmation === expected;
  const isProduction = environment === 'production';
  const isLocked = busy !== null;

  function help(): string {
    if (isLocked) return '処理中です。完了するまでお待ちください。';
    if (!canApply && !canRollBack) return 'プレビューの問題を解消し、「プレビューを更新」してください。';
    if (isConfirmed) return '確認入力が一致しました。内容を確認して実行してください。';
    return `確認欄に「${expected}」と入力すると、${allowed}。`;
  }

  const rollBack = (
    <Button
      tone="danger"
      icon={<Undo2 aria-hidden className="size-3.5" />}
      busy={busy === 'rollback'}
      disabled={busy !== 'rollback' && (isLocked || !isConfirmed)}
      onClick={() => props.onRollback(confirmation)}
    >
      取り消す
    </Button>
  );
  const apply = applyLabel && (
    <Button
      tone={isProduction ? 'warning' : 'accent'}
      icon={<Check aria-hidden className="size-3.5" />}
      busy={busy === 'apply'}
      disabled={busy !== 'apply' && (isLocked || !isConfirmed || !canApply)}
      onClick={() => props.onApply(confirmation)}
    >
      {applyLabel}
    </Button>
  );
  const preview = (
    <Button
      icon={<RefreshCw aria-hidden className="size-3.5" />}
      busy={busy === 'preview'}
      disabled={busy !== 'preview' && isLocked}
      onClick={props.onPreview}
    >
      プレビューを更新
    </Button>
  );

  return (
    <Panel
      aria-label={canRollBack ? '取り消しの確認' : '適用の確認'}
      title={<StepHeading number="2" title={title} />}
      className={clsx(isProduction && 'border-warning!')}
    >
      <p className="text-sm text-pretty">{explanation}</p>
      <Field
        label={
          <>
            {subject}: <code className="font-mono text-sm text-ink">{expected}</code>
          </>
        }
        hint={<span aria-live="polite">{help()}</span>}
        className="mt-3"
      >
        <div className="flex flex-wrap items-center gap-2">
          <TextField
            aria-label="確認入力"
            autoComplete="off"
            autoCapitalize="off"
            spellCheck={false}
            placeholder={`「${expected}」と入力`}
            disabled={isLocked}
            value={typed}
            onChange={(event) => setTyped(event.target.value)}
            className="w-64! font-mono"
          />
          {canRollBack ? (
            rollBack
          ) : (
            <>
              {apply}
              {preview}
            </>
          )}
        </div>
      </Field>
    </Panel>
  );
}
