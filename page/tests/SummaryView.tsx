/*
 * Draws the catalogue as a grid of cards, one for each unit, and has the missing results loaded in
 * the background. Runs, results and errors come from the store and are reduced to one status per
 * unit, which decides the card's border and its bottom line. Each result that arrives changes the
 * store, which renews the statuses and lets the next few fetches start. Pressing a line that
 * belongs to a run passes its request id up to the page.
 */
import clsx from 'clsx';
import { Circle, CircleCheck, CircleX, LibraryBig } from 'lucide-react';
import { useEffect, useMemo } from 'react';
import type { TestManifest, TestUnit } from '#shared/tests/records';
import { Badge, Card, PageHeading, Spinner } from '../kit';
import { relativeTime, useNow } from '../shell';
import { linkedNgCases } from './findings';
import { SpecButton } from './SpecButton';
import { useIntegrationTestStore } from './testStore';
import {
  pendingResultRequestIds,
  RESULT_FETCH_CONCURRENCY,
  type SettledUnitStatus,
  settledOf,
  type UnitStatus,
  unitStatus,
} from './unitResults';

interface SummaryViewProps {
  manifest: TestManifest;
  onOpenSpec(unit: TestUnit): void;
  onSelectRun(requestId: string): void;
}

/** The catalogue: what each unit tests, and how it came out last. */
export function SummaryView({ manifest, onOpenSpec, onSelectRun }: SummaryViewProps) {
  const { units } = manifest;
  // Called for its effect only; the count it returns isn't needed here.
  useMissingResults(units);
  const runs = useIntegrationTestStore((store) => store.ghRuns);
  const results = useIntegrationTestStore((store) => store.results);
  const errors = useIntegrationTestStore((store) => store.resultErrors);
  // Has the same order and length as `units`, since the cards below find their status by index.
  const statuses = useMemo(
    () => units.map((unit) => unitStatus(unit, runs, results, errors)),
    [units, runs, results, errors],
  );
  return (
    <div className="@container mx-auto flex max-w-6xl flex-col gap-4 px-6 py-6">
      <PageHeading eyebrow="TEST LIBRARY" icon={<LibraryBig />} title="テストカタログ">
        全 {units.length} ユニット(実行可能 {units.filter(({ enabled }) => enabled).length})/
        「内容」からテスト仕様書を誰でも確認できます
      </PageHeading>
      <ul className="grid gap-3 @min-[680px]:grid-cols-2">
        {units.map((unit, index) => (
          <li key={unit.id}>
            <UnitCard
              unit={unit}
              status={statuses[index] ?? { kind: 'never' }}
              onOpenSpec={onOpenSpec}
              onSelectRun={onSelectRun}
            />
          </li>
        ))}
      </ul>
    </div>
  );
}

/** Reads the results that tell how the units stand, a few at a time. Returns how many are still to come. */
export function useMissingResults(units: readonly TestUnit[]): number {
  // The same three store values feed the statuses above, so a result that lands updates the cards
  // and this queue together.
  const runs = useIntegrationTestStore((store) => store.ghRuns);
  const results = useIntegrationTestStore((store) => store.results);
  const errors = useIntegrationTestStore((store) => store.resultErrors);
  // The memo keeps the same array until one of its inputs changes. A new array on each render
  // would run the effect below each time.
  const pending = useMemo(() => pendingResultRequestIds(units, runs, results, errors), [units, runs, results, errors]);
  // Works without a timer or a loop: only the front of the queue is asked for, and when a result
  // or an error is stored, `pending` is worked out anew and the effect runs for the next ones.
  useEffect(() => {
    const next = pending.slice(0, RESULT_FETCH_CONCURRENCY);
    // `pending` holds ids while `ensureResult` wants the whole run, hence the pass over `runs`.
    // The requests go out in the order of `runs`, and an id without a run there is passed over.
    for (const run of runs) if (next.includes(run.requestId)) useIntegrationTestStore.getState().ensureResult(run);
  }, [pending, runs]);
  // Counts the whole queue and not just the part being asked for.
  return pending.length;
}

interface UnitCardProps extends Omit<SummaryViewProps, 'manifest'> {
  unit: TestUnit;
  status: UnitStatus;
}

function UnitCard({ unit, status, onOpenSpec, onSelectRun }: UnitCardProps) {
  const findings = useIntegrationTestStore((store) => store.findingIssues);
  // A running unit can have a settled status too, namely that of its earlier results, which the
  // card shows beside the live line.
  const settled = settledOf(status);
  // Zero also when nothing is settled yet. The red border needs more than this number: the status
  // must be `done`, so a unit that is running again isn't marked for its earlier failures.
  const ng = settled ? linkedNgCases(settled.cases, findings).length : 0;
  const isOff = status.kind === 'disabled';
  return (
    <Card className={clsx('flex h-full flex-col gap-3', status.kind === 'done' && ng > 0 && 'border-danger/50!')}>
      <div className="flex flex-1 items-start gap-3">
        <div className={clsx('min-w-0 flex-1', isOff && 'opacity-60')}>
          <div className="flex items-center gap-2">
            <h2 title={unit.name} className="min-w-0 truncate text-base">
              {unit.name}
            </h2>
            {isOff && <Badge>準備中</Badge>}
          </div>
          {unit.description && <p className="text-sm text-mute wrap-anywhere">{unit.description}</p>}
        </div>
        <SpecButton unit={unit} onOpen={onOpenSpec} />
      </div>
      <div className="flex min-h-7 flex-wrap items-center gap-x-3 text-xs text-mute tabular-nums">
        <Outcome status={status} settled={settled} ng={ng} onSelectRun={onSelectRun} />
      </div>
    </Card>
  );
}

interface OutcomeProps extends Pick<UnitCardProps, 'status' | 'onSelectRun'> {
  settled: SettledUnitStatus | null;
  /** Failed cases that have a ticket. */
  ng: number;
}

const lineLook = '-ml-2 flex min-h-7 cursor-pointer items-center gap-1.5 rounded-lg px-2 hover:bg-hover hover:text-ink';

/**
 * The bottom line of a card. `running` and `done` are buttons because they lead to a run; the
 * other states are plain text.
 */
function Outcome({ status, settled, ng, onSelectRun }: OutcomeProps) {
  const now = useNow();
  switch (status.kind) {
    // The earlier counts appear only if there are any, and without the unknown ones.
    case 'running':
      return (
        <>
          <button type="button" onClick={() => onSelectRun(status.requestId)} className={clsx(lineLook, 'text-accent')}>
            <Spinner className="size-3.5" />
            いま実行中(クリックでライブ表示)
          </button>
          {settled && (
            <span title="直前までの確定結果(実行が完了すると更新されます)">
              前回まで <Counts ok={settled.ok} ng={ng} />
            </span>
          )}
        </>
      );
    // The icon goes by `ng` alone: cases that are unknown show up in the counts but don't turn the
    // line red.
    case 'done':
      return (
        <button type="button" onClick={() => onSelectRun(status.requestId)} className={lineLook}>
          {ng > 0 ? (
            <CircleX aria-label="NGあり" className="size-3.5 text-danger" />
          ) : (
            <CircleCheck aria-label="NGなし" className="size-3.5 text-success" />
          )}
          最終実行: {relativeTime(status.at, now)}
          <Counts ok={status.ok} ng={ng} unknown={status.unknown} />
        </button>
      );
    // The time of the run is known before its result has been read, so the line gives the time and
    // leaves out the counts.
    case 'done-loading':
      return (
        <span className="flex items-center gap-1.5">
          <Spinner className="size-3.5" />
          最終実行: {relativeTime(status.at, now)}(結果を読み込み中…)
        </span>
      );
    // Takes the kinds without a run to show. Only `disabled` has a text of its own; the others,
    // such as `never`, read as not run yet.
    default:
      return (
        <span className="flex items-center gap-1.5">
          <Circle aria-hidden className="size-3.5" />
          {status.kind === 'disabled'
            ? '自動実行はまだ準備中です(内容は閲覧できます)'
            : 'このテストはまだ実行していません'}
        </span>
      );
  }
}

/**
 * A zero for `ng` is shown but not in red, while a zero for `unknown` is left out. 12, 0 and 0
 * read ✓12 ✗0; 12, 1 and 2 read ✓12 ✗1 ?2.
 */
const Counts = ({ ok, ng, unknown = 0 }: { ok: number; ng: number; unknown?: number }) => (
  <span className="inline-flex gap-1.5 font-mono">
    <span className="text-success">✓{ok}</span>
    <span className={ng > 0 ? 'font-bold text-danger' : undefined}>✗{ng}</span>
    {unknown > 0 && <span className="text-warning">?{unknown}</span>}
  </span>
);
