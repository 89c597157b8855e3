/*
 * Takes a wish in plain words, starts the assistant on it and shows its message and answer. The
 * text, the running state and the result live in the assistant part of the maintenance store, so
 * they outlast this component when the user moves to another page. Typing and folding the answer
 * go through setAssistant, and the button hands over to runAssistant.
 */
import clsx from 'clsx';
import { Sparkles } from 'lucide-react';
import type { DataMaintenanceEnvironment } from '#shared/maintenance/environments';
import { ASSISTANT_INSTRUCTION_MAX } from '#shared/maintenance/requests';
import { Button, TextArea } from '../kit';
import { AnswerText } from './AnswerText';
import { useDataMaintenanceStore } from './maintenanceStore';

const EXAMPLE =
  '例: 商品カテゴリ「祭壇装飾」を新規作成し、表示順を既存の最後にする / 見積 Q-00018006 の合計金額を明細の合計に合わせて修正する';

interface DraftAssistantProps {
  teamName: string;
  /**
   * Null while no environment is chosen. The button is then disabled, a hint asks for the choice,
   * and the click handler checks again before it calls runAssistant, which also narrows the type.
   */
  environment: DataMaintenanceEnvironment | null;
  disabled: boolean;
}

/** Turns a wish in plain words into operations, by way of an AI that reads the real data. */
export function DraftAssistant({ teamName, environment, disabled }: DraftAssistantProps) {
  // The selector returns the assistant object alone, so changes elsewhere in the store don't draw
  // this section again. An instruction of nothing but blanks counts as empty for the button, since
  // it is trimmed before the check.
  const { instruction, busy, answer, answerOpen, message } = useDataMaintenanceStore((store) => store.assistant);
  // Actions are read once through getState, without a subscription, because they are called here
  // and never drawn.
  const { setAssistant, runAssistant } = useDataMaintenanceStore.getState();
  return (
    <section className="rounded-card border border-accent/35 bg-accent/5 p-4">
      <h3 className="flex items-center gap-1.5 text-sm">
        <Sparkles aria-hidden className="size-4 text-accent" />
        AIに操作案を作らせる
      </h3>
      <p className="mt-1 text-xs text-pretty text-mute">
        やりたいことを日本語で書くと、AIが対象環境の実データを読み取り専用で確認して操作案(JSON)を作ります。
        操作案は下の一覧に取り込まれ、内容を確認・編集できます。作成中に他のページへ移動しても処理は続きます。
      </p>
      <TextArea
        aria-label="AIへの依頼内容"
        maxLength={ASSISTANT_INSTRUCTION_MAX}
        placeholder={EXAMPLE}
        disabled={disabled || busy}
        value={instruction}
        onChange={(event) => setAssistant({ instruction: event.target.value })}
        className="mt-3"
      />
      <div className="mt-2.5 flex flex-wrap items-center gap-3">
        <Button
          icon={<Sparkles aria-hidden className="size-3.5" />}
          busy={busy}
          disabled={!busy && (disabled || environment === null || instruction.trim() === '')}
          onClick={() => environment && runAssistant(teamName, environment)}
        >
          {busy ? '実データを確認して作成中(5〜15分かかります)' : '操作案を作成'}
        </Button>
        {environment === null && <span className="text-xs text-mute">先に環境を選んでください</span>}
      </div>
      {message && (
        <p
          role="status"
          className={clsx('mt-2.5 text-sm wrap-anywhere', message.kind === 'ok' ? 'text-success' : 'text-danger')}
        >
          {message.text}
        </p>
      )}
      {answer !== null && (
        <div className="mt-2">
          <AnswerText answer={answer} open={answerOpen} onToggle={() => setAssistant({ answerOpen: !answerOpen })} />
        </div>
      )}
    </section>
  );
}
