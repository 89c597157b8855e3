/*
 * Shows a project's workflow state as a button and, once confirmed, asks for the workflow to be
 * paused or resumed. The outer component loads the status into a shared store and keeps polling
 * it; the button derives its label, colour, icon and offered action from that status. A press only
 * opens a question, and the request leaves on confirmation. When the project or the mode changes
 * in the meantime, the open question is withdrawn.
 */
import clsx from 'clsx';
import { CircleAlert, CirclePause, Play, Power } from 'lucide-react';
import { useEffect, useState } from 'react';
import { normalizedProjectName } from '#shared/core/registry';
import type { WorkflowControlAction, WorkflowControlStatus } from '#shared/operations/workflowControl';
import { ConfirmDialog, Spinner, Tooltip } from '../kit';
import { useWorkflowControlOf, useWorkflowControlStore } from './workflowControlStore';

const STATUS_POLL_MS = 60_000;
/**
 * The shorter pace applies while pausing or resuming, so that the end of the change shows up soon.
 */
const ACTIVE_STATUS_POLL_MS = 10_000;

const isChanging = (status: WorkflowControlStatus | null) => status?.mode === 'pausing' || status?.mode === 'resuming';

/** Whether agents take up the project's new tickets, and the way to change that. */
export function WorkflowToggle({ teamName, actor }: { teamName: string; actor: string }) {
  // Both actions are read without subscribing. Since load is a dependency of the effects below, it
  // has to stay the same function, or each render would load again and restart the timer.
  const { load, request } = useWorkflowControlStore.getState();
  const loading = useWorkflowControlStore((store) => store.loading);
  const status = useWorkflowControlOf(teamName);
  useEffect(() => {
    // Loads at once on mounting and on a change of team, because the interval fires for the first
    // time only after 10 or 60 seconds.
    load(teamName);
  }, [teamName, load]);
  const interval = isChanging(status) ? ACTIVE_STATUS_POLL_MS : STATUS_POLL_MS;
  useEffect(() => {
    // The interval is a dependency, so when the mode enters or leaves a change, the old timer is
    // cleared and a new one starts at the other pace.
    const timer = setInterval(() => load(teamName, { quiet: true }), interval);
    return () => clearInterval(timer);
  }, [teamName, interval, load]);
  return (
    <WorkflowToggleButton
      projectName={normalizedProjectName(teamName)}
      status={status}
      loading={loading}
      onToggle={(action) => request({ teamName, action, actor })}
    />
  );
}

/** What a press would do. */
function offeredAction({ mode, targetMode }: WorkflowControlStatus): WorkflowControlAction {
  // After an error the same goal is offered again: if the target was paused, the offer is to
  // pause, otherwise to resume.
  if (mode === 'error') return targetMode === 'paused' ? 'pause' : 'resume';
  return mode === 'paused' ? 'resume' : 'pause';
}

/**
 * The order of the checks matters. A running change and the paused mode are named before missing
 * support is considered, and missing support comes before error, so no retry is offered in words
 * where there is no control.
 */
function workflowLabel(status: WorkflowControlStatus | null): string {
  if (!status) return '状態確認中';
  const { mode, targetMode, supported } = status;
  if (mode === 'pausing') return '停止処理中';
  if (mode === 'resuming') return '開始処理中';
  if (mode === 'paused') return '開始';
  if (!supported) return '制御未設定';
  if (mode === 'error') return targetMode === 'paused' ? '停止を再試行' : '開始を再試行';
  return '停止';
}

interface WorkflowToggleButtonProps {
  projectName: string;
  status: WorkflowControlStatus | null;
  loading: boolean;
  onToggle(action: WorkflowControlAction): void;
}

function WorkflowToggleButton({ projectName, status: known, loading, onToggle }: WorkflowToggleButtonProps) {
  // Holds the action as it was offered at the moment of the press; null means that no question is
  // open.
  const [asked, setAsked] = useState<WorkflowControlAction | null>(null);
  // While loading, a status already known is set aside, so the button shows the spinner and
  // ignores clicks until the answer is in.
  const status = loading ? null : known;
  // A question about another project, or another state, is no longer the one that was asked.
  const subject = `${projectName} ${status?.mode}`;
  // Remembers what the question was about. Setting state during rendering makes React render again
  // at once, before the outdated dialog can reach the screen; the comparison is what keeps this
  // from looping. A change from "paused" to "resuming" is enough to close the question.
  const [askedAbout, setAskedAbout] = useState(subject);
  if (askedAbout !== subject) {
    setAskedAbout(subject);
    setAsked(null);
  }
  const isBusy = !status || isChanging(status);
  const label = workflowLabel(status);
  // Null only without a status, and then isBusy is true and the button has no click handler.
  const action = status && offeredAction(status);
  // Only in the plain case does the tooltip spell out the action together with the project's name;
  // in the others the label already describes the state or the retry.
  const isPlain = !isBusy && status.supported && status.mode !== 'error';
  const title = isPlain ? `${projectName}のワークフローを${action === 'pause' ? '停止' : '開始'}` : label;
  return (
    <>
      <Tooltip text={title}>
        <button
          type="button"
          aria-label={title}
          disabled={status?.supported === false}
          // Whoever has pressed it keeps the focus here.
          aria-disabled={isBusy || undefined}
          onClick={isBusy ? undefined : () => setAsked(action)}
          className={clsx(
            'inline-flex h-8 shrink-0 cursor-pointer items-center gap-1.5 rounded-control border px-3 text-xs font-semibold whitespace-nowrap disabled:cursor-default aria-disabled:cursor-default',
            toneOf(status),
          )}
        >
          <StateIcon status={status} />
          <span className="max-[1079px]:hidden">{label}</span>
        </button>
      </Tooltip>
      {asked && (
        <Question
          projectName={projectName}
          action={asked}
          isRetry={status?.mode === 'error'}
          onCancel={() => setAsked(null)}
          onConfirm={() => {
            // Closes the dialog before the request starts. The action is still at hand on the next
            // line, because asked keeps its value within this render.
            setAsked(null);
            onToggle(asked);
          }}
        />
      )}
    </>
  );
}

/** The colour tells the state: green offers to start, red to stop. */
function toneOf(status: WorkflowControlStatus | null): string {
  if (status?.mode === 'paused') return 'border-success/40 bg-success/10 text-success enabled:hover:bg-success/20';
  if (status?.mode === 'error') return 'border-danger/50 bg-danger/15 text-danger enabled:hover:bg-danger/25';
  if (isChanging(status)) return 'border-accent/40 bg-accent/10 text-accent';
  return 'border-danger/25 bg-danger/5 text-danger enabled:hover:bg-danger/12';
}

function StateIcon({ status }: { status: WorkflowControlStatus | null }) {
  // The same condition as isBusy in the button, so the spinner appears exactly when clicks are
  // ignored.
  if (!status || isChanging(status)) return <Spinner className="size-3.5" />;
  const Icon =
    status.mode === 'paused' ? Play : status.mode === 'error' ? CircleAlert : status.supported ? CirclePause : Power;
  return <Icon className="size-3.5" aria-hidden />;
}

/**
 * Keyed by the action, so Question finds its texts by a plain lookup.
 */
const QUESTIONS = {
  pause: {
    verb: '停止',
    message:
      '新しい課題の自動実装を受け付けなくなります。実行中の処理は完了まで動きます。\n\nチケットのステータスは移動しません。',
    confirmLabel: '停止する',
    tone: 'danger',
  },
  resume: {
    verb: '開始',
    message: '新しい課題の自動実装の受付を再開します。再開すると未対応の課題の掃引から再開します。',
    confirmLabel: '再開する',
    tone: 'default',
  },
} as const;

interface QuestionProps {
  projectName: string;
  action: WorkflowControlAction;
  isRetry: boolean;
  onCancel(): void;
  onConfirm(): void;
}

/**
 * A retry changes the title and the confirming label only; the message and the tone stay those of
 * the action, since its effect is the same.
 */
function Question({ projectName, action, isRetry, onCancel, onConfirm }: QuestionProps) {
  const { verb, message, confirmLabel, tone } = QUESTIONS[action];
  return (
    <ConfirmDialog
      title={isRetry ? `${projectName}の${verb}を再試行しますか？` : `${projectName}を${verb}しますか？`}
      message={message}
      confirmLabel={isRetry ? '再試行する' : confirmLabel}
      tone={tone}
      onCancel={onCancel}
      onConfirm={onConfirm}
    />
  );
}
