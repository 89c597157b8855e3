/*
 * Draws one run as a button, from the run's summary and from the live progress that the store
 * holds under its request id. Live progress may be missing: the total then comes from the units in
 * scope, and both the case line and the counter are left out. Whether a case is open right now
 * decides the wording of both.
 */
import type { IntegrationRunSummary, TestUnit } from '#shared/tests/records';
import { Badge, Meter } from '../kit';
import { joinNames, livePercent, useIntegrationTestStore } from '../tests';
import { splitLiveCaseName, totalCasesOf } from './testFlow';

interface TestRunRowProps {
  run: IntegrationRunSummary;
  units: readonly TestUnit[];
  /** The active campaign sent it. */
  isCampaigns: boolean;
  onOpen(): void;
}

/** A run under way: what it tests, and how far it is. */
export function TestRunRow({ run, units, isCampaigns, onOpen }: TestRunRowProps) {
  const live = useIntegrationTestStore((store) => store.liveByRequest[run.requestId]) ?? null;
  // A scope without a matching unit is shown by its id. A run with no scopes gets the general
  // title further down.
  const names = run.scopes.map((id) => units.find((unit) => unit.id === id)?.name ?? id);
  const completed = live?.completed ?? null;
  // A live total wins, even when it is 0; only a missing one is replaced by the count from the
  // units.
  const total = live?.total ?? totalCasesOf(run.scopes, units);
  const percent = livePercent({ completed, total });
  const isTesting = live !== null && live.current !== null;
  // Between two cases the first of the recent ones is named instead, and the line then words it as
  // checked rather than as being tested.
  const caseName = live?.current ?? live?.recent[0];
  return (
    <button
      type="button"
      title="クリックでこの実行のライブ状況を開く"
      onClick={onOpen}
      className="w-full cursor-pointer rounded-card border border-line bg-surface px-3 py-2.5 text-left hover:border-accent"
    >
      <span className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <Badge tone={isCampaigns ? 'accent' : 'neutral'}>{isCampaigns ? '全自動Enforce' : '個別実行'}</Badge>
        <span className="min-w-0 flex-1 basis-60">
          <span className="block truncate text-sm font-semibold">
            {names.length > 0 ? joinNames(names) : '結合テスト実行'}
          </span>
          {caseName && <CaseLine name={caseName} isTesting={isTesting} />}
        </span>
        {completed !== null && <Counter completed={completed} total={total} isTesting={isTesting} />}
        {run.status === 'queued' ? <Badge tone="warning">起動待ち</Badge> : <Badge tone="accent">実行中</Badge>}
      </span>
      {percent !== null && <Meter label="テストの進み" value={percent} className="mt-2 h-1!" />}
    </button>
  );
}

function CaseLine({ name, isTesting }: { name: string; isTesting: boolean }) {
  const { no, title } = splitLiveCaseName(name);
  // Without a case number there is nothing to put in the badge, so the state is written in front
  // of the title.
  if (no === null) {
    return (
      <span className="block truncate text-xs text-mute">
        {isTesting ? '実行中' : '直前に確認'}: {title}
      </span>
    );
  }
  return (
    <span className="flex items-center gap-1.5 text-xs text-mute">
      <span className="shrink-0 rounded-md bg-hover px-1.5 leading-5 font-semibold text-ink tabular-nums">
        {no} {isTesting ? 'をテスト中' : 'まで確認済み'}
      </span>
      <span className="truncate">{title}</span>
    </span>
  );
}

interface CounterProps {
  completed: number;
  total: number | null;
  isTesting: boolean;
}

function Counter({ completed, total, isTesting }: CounterProps) {
  // With 4 of 10 completed this reads 5 / 10 while testing and 4 / 10 otherwise. At 10 of 10 with
  // a case still open, the minimum below holds it at 10 instead of 11. An unknown total drops the
  // second half and the cap.
  const ofTotal = total === null ? '' : ` / ${total}`;
  // The last case may be listed as done before its tester has left it.
  const current = Math.min(completed + 1, total ?? Number.POSITIVE_INFINITY);
  return (
    <span className={`shrink-0 text-xs font-semibold tabular-nums ${isTesting ? 'text-accent' : 'text-mute'}`}>
      {isTesting ? `${current}${ofTotal} ケース目` : `${completed}${ofTotal} 確認済み`}
    </span>
  );
}
