/*
 * Shows the current run of a ticket with its steps, and below it the ticket's changes of state.
 * The run, its address and its error are passed in, as is the time, so nothing here fetches or
 * ticks by itself; only the embedded log viewer reads on its own. RunCard judges the run as a
 * whole, while StepMark and RunStepLine turn each step's status and conclusion into an icon, a
 * time and a colour.
 */
import clsx from 'clsx';
import { ArrowRight, Check, CircleX, History, Minus, Play } from 'lucide-react';
import type { IssueDetail } from '#shared/board/issue';
import { type ActionsRunStatus, isCloudflareExecutionLogUrl, type RunStep } from '#shared/implementation/run';
import { Card, Loading, Notice, OutsideLink, Spinner } from '../kit';
import { relativeTime } from '../shell';
import type { AgentWork } from './agentWork';
import { SectionTitle } from './parts';
import { RunLogViewer } from './RunLogViewer';
import { runStepTiming } from './runs';

/**
 * A null runUrl means there is no run to show; with an address, run and runError are both null
 * until the first answer.
 */
interface RunTabProps extends Pick<AgentWork, 'runUrl' | 'run' | 'runError'> {
  detail: IssueDetail;
  /** The drawer's clock. */
  now: number;
}

/** What the agent does right now, and the way that the ticket has come. */
export function RunTab({ detail: { stateChanges }, runUrl, run, runError, now }: RunTabProps) {
  // The order of the cases decides what wins: a missing address comes first, then a known run. An
  // error therefore appears only when there is no run to show, and a card already on screen is not
  // replaced by it.
  return (
    <div className="scroll-area flex h-full flex-col gap-6 px-5 py-4">
      <section>
        <SectionTitle icon={<Play />} title={<span className="normal-case">いまの実行{jobLabel(runUrl, run)}</span>} />
        <div className="mt-2">
          {runUrl === null ? (
            <p className="text-sm text-mute">このチケットにはまだエージェントの実行リンクがありません</p>
          ) : run ? (
            <RunCard run={run} runUrl={runUrl} now={now} />
          ) : runError === null ? (
            <Loading label="実行状況を取得しています…" />
          ) : (
            <Notice tone="warning" action={<OutsideLink href={runUrl}>ログを開く</OutsideLink>}>
              {runError}
            </Notice>
          )}
        </div>
      </section>
      {stateChanges.length > 0 && (
        <section>
          <SectionTitle icon={<History />} title="進行履歴" />
          <ol className="mt-2 flex flex-col gap-1.5 text-sm">
            {stateChanges.map(({ createdAt, fromState, toState }) => (
              <li key={createdAt + toState} className="flex items-center gap-2">
                <time dateTime={createdAt} className="w-16 shrink-0 text-xs text-mute tabular-nums">
                  {relativeTime(createdAt, now)}
                </time>
                {fromState !== null && (
                  <span className="flex items-center gap-2 text-mute">
                    {fromState}
                    <ArrowRight aria-label="から" className="size-3" />
                  </span>
                )}
                <strong>{toState}</strong>
              </li>
            ))}
          </ol>
        </section>
      )}
    </div>
  );
}

/**
 * Goes behind the section title. A job named build gives "(build)" for a Cloudflare log address
 * and "(GitHub Actions / build)" for any other. Without an address, a run or a job name nothing is
 * added.
 */
function jobLabel(runUrl: string | null, run: ActionsRunStatus | null): string {
  if (runUrl === null || !run?.jobName) return '';
  return isCloudflareExecutionLogUrl(runUrl) ? `(${run.jobName})` : `(GitHub Actions / ${run.jobName})`;
}

/**
 * The icon in the header treats each status but completed as in progress, so a run that has not
 * ended always shows the spinner, in keeping with its text. Only the steps can show the waiting
 * dot.
 */
function RunCard({ run, runUrl, now }: { run: ActionsRunStatus; runUrl: string; now: number }) {
  const isOver = run.status === 'completed';
  // Anything but success counts as a failure once the run is over, a missing conclusion included.
  // A conclusion of cancelled is shown in brackets as it is; a null one becomes 失敗. The flag also
  // turns the log button red.
  const hasFailed = isOver && run.conclusion !== 'success';
  return (
    <Card className="flex flex-col gap-3">
      <div className="flex items-center justify-between gap-3 text-sm font-semibold">
        <span className="flex items-center gap-2">
          <StepMark status={run.status === 'completed' ? 'completed' : 'in_progress'} conclusion={run.conclusion} />
          {!isOver ? '実行中' : hasFailed ? `完了(${run.conclusion ?? '失敗'})` : '完了(成功)'}
        </span>
        <OutsideLink href={run.htmlUrl}>ログを開く</OutsideLink>
      </div>
      {run.steps.length > 0 && (
        <ol className="flex flex-col gap-2">
          {run.steps.map((step, index) => (
            // A job may have two steps of one name.
            <li key={index} className="flex gap-2">
              <span className="flex h-5 w-4 shrink-0 items-center justify-center">
                <StepMark status={step.status} conclusion={step.conclusion} />
              </span>
              <RunStepLine step={step} now={now} />
            </li>
          ))}
        </ol>
      )}
      <RunLogViewer runUrl={runUrl} failed={hasFailed} />
    </Card>
  );
}

/**
 * The status is tested before the conclusion, because a conclusion only counts once the step is
 * completed. A status that is neither in progress nor completed gets the waiting dot. Among
 * completed steps, success and skipped have their own icon, and every other conclusion, null
 * included, falls through to the failure icon.
 */
function StepMark({ status, conclusion }: Pick<RunStep, 'status' | 'conclusion'>) {
  if (status === 'in_progress') return <Spinner className="size-3.5 text-accent" />;
  if (status !== 'completed') return <span role="img" aria-label="待機中" className="size-1.5 rounded-full bg-track" />;
  if (conclusion === 'success') return <Check aria-label="成功" className="size-3.5 text-success" />;
  if (conclusion === 'skipped') return <Minus aria-label="省略" className="size-3.5 text-mute" />;
  return <CircleX aria-label="失敗" className="size-3.5 text-danger" />;
}

/**
 * One step on up to two lines: name and times above, the summary below if there is one. Long names
 * and summaries are cut to one line, and the summary can be read in full in its tooltip.
 */
function RunStepLine({ step, now }: { step: RunStep; now: number }) {
  const { name, status, conclusion, summary } = step;
  // Takes the current time as well as the step. Without a timing the column is left out, and a
  // timing may have a start but no duration.
  const timing = runStepTiming(step, now);
  // The same rule as in StepMark, so the red summary and the failure icon go together: a completed
  // step with a null conclusion has failed, a skipped one has not. For the run as a whole, by
  // contrast, skipped does count as a failure.
  const hasFailed = status === 'completed' && conclusion !== 'success' && conclusion !== 'skipped';
  return (
    <div className="min-w-0 flex-1 text-sm">
      <div className="flex justify-between gap-3">
        <span
          className={clsx(
            'truncate',
            status === 'in_progress' && 'font-semibold',
            conclusion === 'skipped' && 'text-mute',
          )}
        >
          {name}
        </span>
        {timing && (
          <span className="shrink-0 text-xs leading-5 tabular-nums">
            {timing.start}
            {timing.duration && (
              <span className="ml-2 inline-block min-w-16 text-right text-mute">{timing.duration}</span>
            )}
          </span>
        )}
      </div>
      {summary && (
        <p title={summary} className={clsx('truncate text-xs', hasFailed ? 'text-danger' : 'text-mute')}>
          {summary}
        </p>
      )}
    </div>
  );
}
