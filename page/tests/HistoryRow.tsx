/*
 * Draws one run as a selectable row of the history, from the moment it is started until its result
 * is known. Without a run the row shows a spinner and a starting text; with one, RunIcon picks the
 * mark and RunState the status line. RunState reads the test store itself for live progress,
 * loaded results and finding issues, while the run, the selection and the clock come in as props.
 */
import clsx from 'clsx';
import { CircleStop, FlaskConical, X } from 'lucide-react';
import type { ReactNode } from 'react';
import type { IntegrationRunSummary } from '#shared/tests/records';
import { Badge, Spinner } from '../kit';
import { relativeTime } from '../shell';
import { summarizeRun } from './cases';
import { linkedNgCases } from './findings';
import { isRunning, runCaseText, runFailureReason, runOriginLabel } from './runHistory';
import type { OwnRun } from './testState';
import { useIntegrationTestStore } from './testStore';

/**
 * Both run and own are optional, and the row must render with neither. The title is therefore
 * passed in separately instead of being taken from the run.
 */
interface HistoryRowProps {
  title: string;
  /** Absent for a run that the platform does not list yet. */
  run?: IntegrationRunSummary;
  /** The run as this window started it. */
  own?: OwnRun;
  /**
   * Passed in rather than read here, so the age is worked out against the caller's clock.
   */
  now: number;
  selected: boolean;
  onSelect(): void;
}

export function HistoryRow({ title, run, own, now, selected, onSelect }: HistoryRowProps) {
  // Stays undefined while there is no run, which leaves out the line below the title.
  const caseText = run && runCaseText(run);
  const origin = run && runOriginLabel(run);
  return (
    <button
      type="button"
      aria-current={selected || undefined}
      onClick={onSelect}
      className={clsx(
        'flex w-full cursor-pointer items-start gap-2.5 rounded-lg border px-2.5 py-2 text-left -outline-offset-2',
        selected ? 'border-accent/40 bg-accent/10' : 'border-transparent hover:bg-hover',
      )}
    >
      <span className="mt-0.5 shrink-0">
        <RunIcon run={run} />
      </span>
      <span className="min-w-0 flex-1">
        <span className="flex items-start gap-1.5">
          <span title={title} className="line-clamp-2 min-w-0 flex-1 text-sm font-semibold wrap-anywhere">
            {title}
          </span>
          {origin && <Badge tone="warning">{origin}</Badge>}
        </span>
        {caseText && <span className="block truncate font-mono text-xs text-mute">{caseText}</span>}
        <span className="flex flex-wrap items-center gap-x-2 text-xs text-mute tabular-nums">
          {run ? <RunState run={run} own={own} /> : '起動中…'}
          {run && <span className="ml-auto">{relativeTime(run.createdAt, now)}</span>}
        </span>
      </span>
    </button>
  );
}

function RunIcon({ run }: Pick<HistoryRowProps, 'run'>) {
  // A missing run counts as running. This check has to come first, because the ones below read the
  // conclusion as final.
  if (!run || isRunning(run)) return <Spinner className="size-4 text-accent" />;
  // Must precede the next test, which would otherwise show a cancelled run as a failed one.
  if (run.conclusion === 'cancelled') return <CircleStop aria-label="停止" className="size-4 text-mute" />;
  if (run.conclusion !== 'success') return <X aria-label="失敗" className="size-4 text-danger" />;
  return <FlaskConical aria-label="完了" className="size-4 text-success" />;
}

/** How far the run is, what it found, or why it found nothing. */
function RunState({ run, own }: { run: IntegrationRunSummary; own?: OwnRun }) {
  // The three store reads stand above the early returns because hooks have to run in the same
  // order on each render.
  const polled = useIntegrationTestStore((store) => store.liveByRequest[run.requestId]);
  const result = useIntegrationTestStore((store) => store.results[run.requestId]);
  const findings = useIntegrationTestStore((store) => store.findingIssues);
  if (isRunning(run)) {
    // Progress held by this window's own run wins over the polled one. The empty object keeps the
    // destructuring from throwing when neither has arrived.
    const { completed, total } = own?.progress?.live ?? polled ?? {};
    // Tests the type and not truthiness, so a run that has just begun still shows "0/12" instead
    // of losing its counts.
    const hasCounts = typeof completed === 'number' && typeof total === 'number';
    return <span className="text-accent">実行中{hasCounts && ` ${completed}/${total}`}</span>;
  }
  const failure = runFailureReason(run);
  if (failure) return <Failed>{failure}</Failed>;
  // The outcome carried by the run is preferred; counting through the loaded result is the
  // fallback when it has none.
  if (run.outcome) {
    const { ok, ng, unknown } = run.outcome;
    return (
      <>
        <span className="text-success">OK {ok}</span>
        <span className={clsx(ng > 0 && 'font-semibold text-danger')}>NG {ng}</span>
        <span className={clsx(unknown > 0 && 'text-warning')}>未判定 {unknown}</span>
      </>
    );
  }
  if (result) {
    const { ok, unknown } = summarizeRun(result.units);
    // Counts what linkedNgCases returns for each unit, not a figure from summarizeRun. Units with
    // 2, 0 and 1 such cases give 3.
    const ng = result.units.reduce((sum, { cases }) => sum + linkedNgCases(cases, findings).length, 0);
    return (
      <>
        <span className="text-success">✓{ok}</span>
        {ng > 0 && <span className="font-bold text-danger">✗{ng}</span>}
        {unknown > 0 && <span className="text-warning">?{unknown}</span>}
      </>
    );
  }
  // Reached when there is neither a failure reason, an outcome nor a loaded result, so the bare
  // conclusion has to do.
  return run.conclusion === 'success' ? <span className="text-success">完了</span> : <Failed>失敗</Failed>;
}

const Failed = ({ children }: { children: ReactNode }) => (
  <span className="text-danger">
    <X aria-hidden className="mr-0.5 inline size-3" />
    {children}
  </span>
);
