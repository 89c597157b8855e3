/*
 * Shows one unit as a bar that folds open. The closed bar carries progress and a short standing;
 * opening it mounts the buttons for documents and reruns and, under them, the cases. Results come
 * from one of two sources: the ledger in the integration test store when there is one, otherwise
 * the verdicts that the row itself carries. The run buttons start nothing themselves but hand a
 * label and a prepared rerun to onRun, and whether the unit is open is the parent's to decide.
 */
import clsx from 'clsx';
import {
  ChevronRight,
  Circle,
  CircleCheck,
  CircleQuestionMark,
  CircleX,
  ExternalLink,
  Play,
  Ticket,
} from 'lucide-react';
import type { ReactNode } from 'react';
import type { BoardIssue } from '#shared/board/board';
import type { FindingIssue } from '#shared/board/finding';
import type { IntegrationCase, TestUnit } from '#shared/tests/records';
import { Badge, Button, Spinner } from '../kit';
import { relativeTime, useNow } from '../shell';
import { unitTotalCases } from './cases';
import { FindingBadge } from './FindingBadge';
import { linkedNgCases } from './findings';
import { Itv2UnitDetail } from './Itv2UnitDetail';
import { openCaseIds, type Rerun, rerunOf, rerunOfCase } from './reruns';
import type { CaseChoice } from './SelectedCase';
import { SpecButton } from './SpecButton';
import { useIntegrationTestStore } from './testStore';
import { RunCaseButton, SpecCaseList, type SpecCaseState } from './UnitCases';
import { UnitResultBreakdown } from './UnitResultBreakdown';
import type { UnitProgressRow } from './unitRows';

export interface UnitRowProps {
  row: UnitProgressRow;
  /**
   * Chips takes only an object as the list of cases; for any other value it goes on with an empty
   * list.
   */
  specState: SpecCaseState;
  /** Something runs the unit already. */
  busy: boolean;
  /** The ticket in which the unit's tests are managed. */
  managementTicket: BoardIssue | undefined;
  isOpen: boolean;
  onToggle(): void;
  onLoadSpec(unit: TestUnit): void;
  onOpenSpec(unit: TestUnit): void;
  onSelectRun(requestId: string): void;
  onSelectCase(choice: CaseChoice): void;
  /** Asks people before anything runs. */
  onRun(label: string, rerun: Rerun): void;
  /** Null while tickets can't be opened from here. */
  onOpenIssue: ((issue: BoardIssue) => void) | null;
  /** The ways to open the tickets of findings. Null: it can't be opened from here. */
  findingOpener(issue: FindingIssue | undefined): (() => void) | null;
  ledgerTicketOpener(identifier: string): (() => void) | null;
}

/**
 * Either sign is enough: a campaign can be at work on the unit while the unit's own status says
 * something else.
 */
const isRunning = ({ campaignRunning, status }: UnitProgressRow) => campaignRunning || status.kind === 'running';

/** One unit of the catalogue: how it stands and, once opened, its cases. */
export function UnitRow(props: UnitRowProps) {
  const { row, isOpen, onToggle } = props;
  // The border warns only for enabled units, and ng outranks unknown: ng 1 with unknown 4 gives
  // the danger colour. The progress bar is capped and copes with a missing total: 12 executed of
  // 10 fills it, 3 of 12 scales it to 0.25, and a total of null or 0 leaves it empty.
  const { unit, campaign, executed, total, ng, unknown } = row;
  return (
    <div
      className={clsx(
        'rounded-card border bg-surface',
        ng > 0 && unit.enabled ? 'border-danger/50' : unknown > 0 && unit.enabled ? 'border-warning/50' : 'border-line',
      )}
    >
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={onToggle}
        className={clsx(
          'flex min-h-11 w-full cursor-pointer flex-wrap items-center gap-x-3 gap-y-1 rounded-card px-3 py-2 text-left hover:bg-hover',
          !unit.enabled && 'opacity-60',
        )}
      >
        <span className="flex min-w-64 flex-1 items-center gap-3">
          <ChevronRight
            aria-hidden
            className={clsx('size-4 shrink-0 text-mute transition-transform duration-150', isOpen && 'rotate-90')}
          />
          <span title={unit.name} className="min-w-0 flex-1 truncate text-sm font-semibold">
            {unit.name}
          </span>
          {campaign && <Badge tone="accent">Enforce対象</Badge>}
        </span>
        <span className="ml-auto flex items-center gap-3">
          <span className="h-1.5 w-24 shrink-0 overflow-hidden rounded-full bg-track">
            <span
              className={clsx('block h-full origin-left', ng > 0 ? 'bg-danger' : 'bg-accent')}
              style={{ transform: `scaleX(${total ? Math.min(1, executed / total) : 0})` }}
            />
          </span>
          <span className="w-14 shrink-0 text-right font-mono text-xs text-mute tabular-nums">
            {executed} / {total ?? '?'}
          </span>
          <span className="flex min-w-56 shrink-0 items-center justify-end gap-2 text-xs text-mute">
            <Standing row={row} />
          </span>
        </span>
      </button>
      {isOpen && (
        <div className="flex animate-fade-in flex-col gap-4 border-t border-line px-4 py-3">
          <Chips {...props} />
          <Cases {...props} />
        </div>
      )}
    </div>
  );
}

/**
 * Picks the first text that fits, so the order of the checks matters: running, then the counts,
 * then loading, then 準備中 for what is left except never. With a breakdown at hand, a done-loading
 * unit shows its counts rather than the loading text.
 */
function Standing({ row }: Pick<UnitRowProps, 'row'>) {
  const { unit, status, settled, campaign, ok, ng, unknown, deferred, total } = row;
  const isInLedger = useIntegrationTestStore((store) => store.itv2?.units[unit.id] !== undefined);
  // Whatever no verdict covers counts as remaining: a total of 10 with ok 6, ng 1, unknown 1 and
  // deferred 0 leaves 2. The floor of zero catches an unknown total and verdicts that outnumber
  // it. The value is false when there is nothing to count yet, which lets the checks below go on.
  const breakdown = (isInLedger || campaign || settled || status.kind === 'done') && (
    <UnitResultBreakdown
      {...{ ok, ng, unknown, deferred }}
      remaining={Math.max(0, (total ?? 0) - ok - ng - unknown - deferred)}
    />
  );
  if (isRunning(row)) {
    return (
      <>
        <Spinner className="size-3.5 text-accent" />
        実行中
        {breakdown}
      </>
    );
  }
  if (breakdown) return breakdown;
  if (status.kind === 'done-loading') {
    return (
      <>
        <Spinner className="size-3.5" />
        読み込み中
      </>
    );
  }
  if (status.kind !== 'never') return '準備中';
  return (
    <>
      <Circle aria-hidden className="size-3.5" />
      未実施
    </>
  );
}

/** The ways from the unit to its documents, and the tests to start. */
function Chips(props: UnitRowProps) {
  // Disabled units get no run buttons, and busy disables all of them, so these buttons can't ask
  // for a second run while one is going on. The button for all cases passes an empty list of ids,
  // while the other two name their cases.
  const { row, specState, busy, managementTicket, onOpenSpec, onSelectRun, onOpenIssue, onRun } = props;
  const { unit, resultSource, cases, campaign } = row;
  const findings = useIntegrationTestStore((store) => store.findingIssues);
  const now = useNow();
  // Taken from the row's cases together with the findings in the store, not from the row's ng
  // count, so the number on the button matches the ids that are sent.
  const ng = linkedNgCases(cases ?? [], findings).map(({ caseId }) => caseId);
  // Until the specification is loaded, openCaseIds has only the row to go by.
  const open = openCaseIds(row, typeof specState === 'object' ? specState : []);
  // A campaign keeps its own count of what remains, which then decides about the button in place
  // of the list.
  const hasOpen = campaign ? campaign.remainingCases > 0 : open.length > 0;
  return (
    <div className="flex flex-wrap items-center gap-2">
      <SpecButton unit={unit} onOpen={onOpenSpec}>
        テスト内容(仕様書)
      </SpecButton>
      {resultSource && (
        <Button
          size="small"
          icon={<ExternalLink aria-hidden className="size-3.5" />}
          onClick={() => onSelectRun(resultSource.requestId)}
        >
          最終実行({relativeTime(resultSource.at, now)})の結果を開く
        </Button>
      )}
      {managementTicket && onOpenIssue && (
        <Button
          size="small"
          title={`${managementTicket.title} の詳細をドロワーで開く`}
          icon={<Ticket aria-hidden className="size-3.5" />}
          onClick={() => onOpenIssue(managementTicket)}
        >
          管理チケット({managementTicket.identifier})
        </Button>
      )}
      {unit.enabled && (
        <div className="ml-auto flex flex-wrap gap-2">
          {ng.length > 0 && (
            <Button
              size="small"
              disabled={busy}
              onClick={() => onRun('NGのみ再実行', rerunOf(unit, ng))}
              className="text-danger!"
            >
              NGのみ再実行({ng.length})
            </Button>
          )}
          {hasOpen && (
            <Button size="small" disabled={busy} onClick={() => onRun('未実施のみ実行', rerunOf(unit, open))}>
              未実施のみ実行
            </Button>
          )}
          <Button
            size="small"
            disabled={busy}
            icon={<Play aria-hidden className="size-3" />}
            onClick={() => onRun('全ケース実行', rerunOf(unit, []))}
          >
            全ケース実行
          </Button>
        </div>
      )}
    </div>
  );
}

const Hint = ({ children }: { children: ReactNode }) => <p className="text-sm text-mute">{children}</p>;

function Cases(props: UnitRowProps) {
  // Several of these blocks can show together, such as the cases of an earlier run and the hint
  // that a new one is running. The ledger takes precedence: once the store has one, JudgedCases
  // isn't drawn, even if the ledger holds nothing on this unit.
  const { row, ledgerTicketOpener } = props;
  const { unit, status, total, settled } = row;
  // Its attention cases span units and categories, so they are narrowed to this unit's ng before
  // Itv2UnitDetail gets them.
  const ledger = useIntegrationTestStore((store) => store.itv2);
  return (
    <>
      {status.kind === 'never' && (
        <>
          <Hint>全 {total ?? unitTotalCases(unit) ?? '?'} ケースが未実施です。</Hint>
          {unit.executor === 'llm' ? (
            <PendingCases {...props} judged={null} />
          ) : (
            <Hint>ケースの内訳(画面×操作)は初回実行後にここへ表示されます。</Hint>
          )}
        </>
      )}
      {status.kind === 'disabled' && <Hint>自動実行はまだ準備中です(仕様書のケースは閲覧できます)。</Hint>}
      {ledger && (
        <Itv2UnitDetail
          ngCases={ledger.attentionCases.filter(({ category, unitId }) => category === 'ng' && unitId === unit.id)}
          totals={ledger.units[unit.id] ?? null}
          generatedAt={ledger.generatedAt}
          ticketOpener={ledgerTicketOpener}
        />
      )}
      {!ledger && settled && <JudgedCases {...props} />}
      {status.kind === 'done-loading' && <Hint>最新実行の結果を読み込み中です…</Hint>}
      {isRunning(row) && <Hint>実行中です。ユニット行の「実行中」や履歴からライブ表示を開けます。</Hint>}
    </>
  );
}

interface PendingCasesProps extends Pick<UnitRowProps, 'row' | 'specState' | 'onSelectCase'> {
  /**
   * Null for a unit that never ran. After a run JudgedCases passes the row's cases, undecided ones
   * included.
   */
  judged: readonly IntegrationCase[] | null;
}

const PendingCases = ({ row: { unit }, specState, onSelectCase, judged }: PendingCasesProps) => (
  <SpecCaseList
    state={specState}
    judged={judged}
    label="未実施のテストケース(仕様書より)"
    onSelect={({ no }) => onSelectCase({ unit, no })}
  />
);

/** What runs and campaigns found, for a project without a ledger. */
function JudgedCases(props: UnitRowProps) {
  // Lists failed cases, then undecided ones, then for llm units those of the specification. The
  // closing line 全ケースOKです needs more than an absence of failures: ng and unknown at zero, a known
  // total and at least that many executed. With 9 of 10 executed and no failures it stays away.
  const { row, findingOpener } = props;
  const { unit, settled, cases, ng, unknown, executed, total } = row;
  const findings = useIntegrationTestStore((store) => store.findingIssues);
  const now = useNow();
  // A settled unit may still lack its cases, and then there is nothing to list.
  if (!cases) return null;
  // The same call as in Chips decides what counts as failed, so this list and the rerun button
  // agree on the number.
  const failed = linkedNgCases(cases, findings);
  const undecided = cases.filter(({ verdict }) => verdict === 'unknown');
  return (
    <>
      {failed.length > 0 && (
        <section>
          <h3 className="text-xs text-danger">NG {failed.length} 件</h3>
          <ul className="mt-1">
            {failed.map((case_) => (
              <CaseLine
                key={case_.caseId}
                {...props}
                case_={case_}
                icon={<CircleX aria-hidden className="mt-0.5 size-3.5 shrink-0 text-danger" />}
              >
                <FindingBadge issue={findings[case_.caseId]} onOpen={findingOpener(findings[case_.caseId])} />
              </CaseLine>
            ))}
          </ul>
        </section>
      )}
      {undecided.length > 0 && (
        <section>
          <h3 className="text-xs text-warning">未確認・未実施 {undecided.length} 件</h3>
          <ul className="mt-1 grid gap-x-4 @min-[640px]:grid-cols-2">
            {undecided.map((case_) => (
              <CaseLine
                key={case_.caseId}
                {...props}
                case_={case_}
                icon={<CircleQuestionMark aria-hidden className="mt-0.5 size-3.5 shrink-0 text-warning" />}
              />
            ))}
          </ul>
        </section>
      )}
      {unit.executor === 'llm' && <PendingCases {...props} judged={cases} />}
      {ng === 0 && unknown === 0 && total !== null && executed >= total && (
        <p className="flex items-center gap-1.5 text-sm text-success">
          <CircleCheck aria-hidden className="size-4" />
          全ケースOKです{settled?.at && `(${relativeTime(settled.at, now)}時点)`}
        </p>
      )}
    </>
  );
}

interface CaseLineProps extends Pick<UnitRowProps, 'row' | 'busy' | 'onSelectCase' | 'onRun'> {
  case_: IntegrationCase;
  icon: ReactNode;
  /**
   * Placed beside the case's button and not inside it: the finding badge takes an opener of its
   * own, and HTML allows no interactive content within a button.
   */
  children?: ReactNode;
}

/**
 * A click on the case opens it, and the button at the end of the line reruns just this one. Busy
 * disables only the rerun, so cases can still be read while the unit runs.
 */
function CaseLine({ row: { unit }, busy, onSelectCase, onRun, case_, icon, children }: CaseLineProps) {
  const { caseId, name, verdict, details } = case_;
  // Only a failed case shows its first detail; an undecided one keeps to its name even if it has
  // details.
  const isFailed = verdict === 'ng';
  return (
    <li className="group flex min-w-0 items-start gap-1">
      <button
        type="button"
        title="テスト内容を見る"
        onClick={() => onSelectCase({ unit, case_ })}
        className="flex min-h-7 min-w-0 flex-1 cursor-pointer items-start gap-2 rounded-md px-2 py-1 text-left text-sm -outline-offset-2 hover:bg-hover"
      >
        {icon}
        <span className="min-w-0 flex-1">
          <span className={clsx('block wrap-anywhere', isFailed && 'font-semibold')}>{name}</span>
          {isFailed && details[0] && <span className="block truncate text-xs text-mute">{details[0]}</span>}
        </span>
      </button>
      {children}
      <RunCaseButton label={name} disabled={busy} onRun={() => onRun('このケースを実行', rerunOfCase(unit, caseId))} />
    </li>
  );
}
