/*
 * Draws a test run in progress: a headline, a progress bar, the row of stages, recently confirmed
 * cases, the tester's log and the actions. All data comes in through props, so the parent has to
 * supply fresh progress and elapsed time. `RunLiveView` settles which stage and headline apply and
 * hands the rest to small components below. Parts without data are left out, so a run with little
 * known about it still renders.
 */
import clsx from 'clsx';
import { Check, CircleStop, ExternalLink, FlaskConical, TriangleAlert } from 'lucide-react';
import type { IntegrationLiveProgress, IntegrationProgress } from '#shared/tests/records';
import { Button, buttonLook, Card, Eyebrow, Spinner } from '../kit';
import { livePercent } from './figures';
import { INTEGRATION_STAGE_LABELS, INTEGRATION_STAGES } from './stages';

/**
 * Derived from the shared record, so a stage added there is followed here by the type checker.
 */
type Stage = IntegrationProgress['stage'];

const RECENT_SHOWN = 5;
/** The bar is seen from the first case on. */
const SMALLEST_SHARE = 2;

/** Whether the address is the test centre's own name for a run, and no page that people could read. */
export const isCloudflareRunUrl = (url: string): boolean => url.includes('/api/test/projects/');

/**
 * Minutes aren't split into hours: 75 gives 1:15 and 3600 gives 60:00. The padding keeps 65 from
 * reading as 1:5.
 */
const elapsedText = (seconds: number): string => `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;

interface RunLiveViewProps {
  scopeLabel: string;
  live: IntegrationLiveProgress | null;
  /** Null for a run of which only the progress is known. */
  stage: Stage | null;
  /**
   * Null leaves the clock out, whereas 0 is shown as 0:00.
   */
  elapsedSec: number | null;
  runUrl: string | null;
  startedByOther: boolean;
  /** Null: the run can't be stopped from here. */
  onStop: (() => void) | null;
  /**
   * Turns the stop button busy and changes its label while the request is under way.
   */
  stopping?: boolean;
  stopError?: string | null;
}

/** A run while it is under way: what is being tested, and how far it is. */
export function RunLiveView(props: RunLiveViewProps) {
  const { scopeLabel, live, stage, startedByOther, runUrl, onStop, stopping = false, stopError } = props;
  // A run without a known stage is treated as running, which affects both the headline and the
  // marked step below.
  const current = stage ?? 'running';
  // The name of the current test wins over any stage text. Without one, a running stage shows the
  // preparation message and other stages show their label. The text is also the key of its span,
  // so a change mounts a new element and plays the fade again.
  const headline =
    live?.current ?? (current === 'running' ? 'テスト環境を準備しています…' : INTEGRATION_STAGE_LABELS[current]);
  return (
    <div className="mx-auto flex w-full max-w-168 flex-col gap-4 px-6 py-6">
      <section className="theme-panel flex flex-col gap-6 p-6">
        <header className="flex flex-col items-center text-center">
          <Eyebrow>INTEGRATION TEST RUNNING</Eyebrow>
          <span className="mt-4 flex size-14 animate-pulse items-center justify-center rounded-2xl bg-accent/12 text-accent">
            <FlaskConical aria-hidden className="size-7" />
          </span>
          <p className="mt-4 text-xs text-mute">いま確認しているテスト</p>
          {/* Two lines have room: the rest stays in its place when the next test has a longer name. */}
          <h1 className="mt-1 flex min-h-[2lh] items-center text-xl text-balance wrap-anywhere">
            <span key={headline} className="animate-fade-in">
              {headline}
            </span>
          </h1>
          <p className="mt-1 text-sm text-mute wrap-anywhere">
            対象: {scopeLabel}
            {startedByOther ? '(他のメンバーが実行中)' : '(このまま他のページを使えます)'}
          </p>
        </header>
        <Progress live={live} elapsedSec={props.elapsedSec} />
        <Stages current={current} />
      </section>
      {live && live.recent.length > 0 && <RecentCases names={live.recent} />}
      {live?.logTail?.trim() && (
        <Card>
          <h2 className="text-xs text-mute">テスターの進捗ログ</h2>
          {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it */}
          <pre tabIndex={0} className="scroll-area mt-2 max-h-48 font-mono text-xs wrap-anywhere whitespace-pre-wrap">
            {live.logTail}
          </pre>
        </Card>
      )}
      <div className="flex flex-wrap items-center justify-center gap-2 empty:hidden">
        {runUrl && !isCloudflareRunUrl(runUrl) && (
          <a href={runUrl} target="_blank" rel="noreferrer" className={buttonLook()}>
            <ExternalLink aria-hidden className="size-3.5" />
            実行ログを見る
          </a>
        )}
        {onStop && (
          <Button tone="danger" busy={stopping} onClick={onStop} icon={<CircleStop aria-hidden className="size-3.5" />}>
            {stopping ? '停止処理中' : 'テストを停止'}
          </Button>
        )}
      </div>
      {stopError && (
        <p role="alert" className="flex items-center justify-center gap-1.5 text-sm text-danger">
          <TriangleAlert aria-hidden className="size-4 shrink-0" />
          {stopError}
        </p>
      )}
    </div>
  );
}

/**
 * Percentage and count are decided separately. With 0 of 0 cases the count still reads "0 / 0 件"
 * while the percentage is an ellipsis.
 */
function Progress({ live, elapsedSec }: Pick<RunLiveViewProps, 'live' | 'elapsedSec'>) {
  // Null means that no share can be given. The bar then pulses at a twelfth of its width, and
  // `aria-valuenow` is dropped so that assistive technology takes the progress as indeterminate.
  // Otherwise 33 scales the bar to 0.33, and 0 is raised to 0.02 so that a sliver stays visible.
  const percent = livePercent(live);
  return (
    <div>
      <div className="flex items-end gap-4 font-mono tabular-nums">
        <p className="flex-1 text-2xl font-bold">{percent === null ? '…' : `${percent}%`}</p>
        {live && live.completed !== null && live.total !== null && (
          <p className="text-sm">
            {live.completed} / {live.total} 件
          </p>
        )}
        {elapsedSec !== null && <p className="text-sm text-mute">{elapsedText(elapsedSec)}</p>}
      </div>
      <div
        role="progressbar"
        aria-label="テストの進み"
        aria-valuemin={0}
        aria-valuemax={100}
        aria-valuenow={percent ?? undefined}
        className="mt-2 h-2 overflow-hidden rounded-full bg-track"
      >
        <div
          className={clsx(
            'h-full origin-left rounded-full bg-accent transition-transform duration-200 ease-out',
            percent === null && 'animate-pulse',
          )}
          style={{ transform: `scaleX(${percent === null ? 1 / 12 : Math.max(SMALLEST_SHARE, percent) / 100})` }}
        />
      </div>
    </div>
  );
}

/**
 * The position in `INTEGRATION_STAGES` decides the look: earlier stages get a check, the current
 * one a spinner, later ones a dot. The order of that array therefore carries meaning, and the grid
 * is laid out for four columns.
 */
function Stages({ current }: { current: Stage }) {
  const reached = INTEGRATION_STAGES.indexOf(current);
  return (
    <ol className="grid grid-cols-4 gap-2 text-xs">
      {INTEGRATION_STAGES.map((stage, index) => (
        <li
          key={stage}
          aria-current={index === reached ? 'step' : undefined}
          className={clsx('flex items-start gap-1.5', index === reached ? 'font-semibold' : 'text-mute')}
        >
          <span className="flex size-4 shrink-0 items-center justify-center">
            {index < reached && <Check aria-label="完了" className="size-3.5 text-success" />}
            {index === reached && <Spinner className="size-3.5 text-accent" />}
            {index > reached && <span className="size-1.5 rounded-full bg-mute/50" />}
          </span>
          {INTEGRATION_STAGE_LABELS[stage]}
        </li>
      ))}
    </ol>
  );
}

/**
 * Expects the newest name first and cuts the list after that. The key counts from the end: with
 * three names the top one has 3, and after a fourth arrives above it, it sits at index 1 and still
 * has 4 - 1 = 3. Its element is kept while the list grows at the top, so just the new row fades
 * in.
 */
function RecentCases({ names }: { names: readonly string[] }) {
  return (
    <Card>
      <h2 className="text-xs text-mute">確認済み(新しい順)</h2>
      <ul className="mt-2 flex flex-col gap-1">
        {names.slice(0, RECENT_SHOWN).map((name, index) => (
          <li
            // Newer ones come in at the top. Two cases may have the same name.
            key={`${names.length - index} ${name}`}
            className={clsx(
              'flex items-start gap-1.5 text-sm',
              index === 0 ? 'animate-fade-in font-semibold' : 'text-mute',
            )}
          >
            <Check aria-hidden className="mt-0.5 size-3.5 shrink-0 text-success" />
            <span className="min-w-0 wrap-anywhere">{name}</span>
          </li>
        ))}
      </ul>
    </Card>
  );
}
