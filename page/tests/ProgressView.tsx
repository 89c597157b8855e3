/*
 * Lays out the progress page from the test store and the test definitions, and owns the state of
 * its drawers and its dialog. A ledger, when there is one, takes the place of the campaign panel
 * and the quality snapshot, which appear only once it is known that there is none. Starts, stops
 * and reruns asked for here pass through one question dialog before they reach the store. Tickets
 * are opened through helpers that give null when that isn't possible, and the children draw by
 * that.
 */
import clsx from 'clsx';
import { CircleCheck, ClipboardList, Gauge, type LucideIcon, RefreshCw, Server, TriangleAlert } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { FindingIssue } from '#shared/board/finding';
import type { Itv2Category } from '#shared/tests/ledger';
import { Button, Card, Eyebrow, Loading, PageHeading, Tooltip } from '../kit';
import { CampaignProgressPanel } from './CampaignProgressPanel';
import { testPoolCounts } from './figures';
import { useIsRead } from './firstReading';
import type { HomeViewProps } from './homeViews';
import { Itv2NgCaseDrawer } from './Itv2NgCaseDrawer';
import { Itv2ProgressCard } from './Itv2ProgressCard';
import { NextActions } from './NextActions';
import { NgCaseListDrawer } from './NgCaseListDrawer';
import { type Question, useProgressQuestion } from './ProgressQuestion';
import { QualitySnapshot } from './QualitySnapshot';
import { activeCampaign, useRefresh } from './refresh';
import { isRunning } from './runHistory';
import { type CaseChoice, SelectedCase } from './SelectedCase';
import { useSpecCaseStates } from './specCaseStates';
import { useSpecFix } from './specFix';
import { type TestProgress, useTestProgress } from './testProgress';
import { useIntegrationTestStore } from './testStore';
import { UnitList } from './UnitList';
import { progressCategory, type UnitProgressRow } from './unitRows';
import { VmFleetPanel } from './VmFleetPanel';

/**
 * The usual pace of reading the machines, in milliseconds.
 */
const FLEET_MS = 30_000;
/** A run waits for its machines at first: until one is listed, people can't see or stop what runs. */
const FLEET_COMING_MS = 10_000;

/** How the project's tests stand, what is running, and what to run next. */
export function ProgressView(props: HomeViewProps) {
  const { manifest, settings, activeUnitIds, onSelectRun, onOpenSpec, onOpenIssue } = props;
  const { teamName } = settings;
  const ledger = useIntegrationTestStore((store) => store.itv2);
  // A missing ledger alone doesn't tell "none" from "not read yet", so the loading flag is taken
  // into account too. That makes three states: a ledger, no ledger, and not known yet, for which
  // the loading placeholder is shown instead of a campaign panel that might have to vanish again.
  const hasNoLedger = useIsRead(useIntegrationTestStore((store) => store.itv2Loading)) && !ledger;
  const findings = useIntegrationTestStore((store) => store.findingIssues);
  // Only the first campaign in the list counts. With an empty list the status is undefined and the
  // page is not locked.
  const isLocked = useIntegrationTestStore((store) => store.campaigns[0]?.status === 'active');
  const progress = useTestProgress(manifest, activeUnitIds);
  // One dialog serves the whole page: the cards call ask with a kind, the rerun buttons and the
  // unit list call askToRun, and the dialog itself is rendered at the end of the markup.
  const { ask, askToRun, dialog } = useProgressQuestion(manifest, progress);
  const specs = useSpecCaseStates(teamName);
  const specFix = useSpecFix(settings);
  // The category whose drawer is open, or null. It is also the drawer's key, so going to another
  // category mounts a new drawer and carries no inner state over.
  const [category, setCategory] = useState<Itv2Category | null>(null);
  const [isNgListOpen, setNgListOpen] = useState(false);
  // Holds the case as it was when chosen. Its row and its spec are looked up by unit id on each
  // render, so the open drawer still follows a run that starts or ends.
  const [choice, setChoice] = useState<CaseChoice | null>(null);
  // Taken through getState, which subscribes to nothing and so causes no renders of its own.
  const { loadVms, loadFindingIssues } = useIntegrationTestStore.getState();
  // Machines come and go with the runs.
  const underway = useIntegrationTestStore(({ ghRuns }) =>
    ghRuns
      .filter(isRunning)
      .map(({ runId }) => runId)
      .join(),
  );
  // The selector gives a boolean, so a new reading of the machines renders the page again only
  // when this flips. The run ids above are joined into a string for the same reason: a fresh array
  // would count as a change each time.
  const isFleetIdle = useIntegrationTestStore(({ vmFleet }) => testPoolCounts(vmFleet).busy === 0);
  // The first argument changes with the team and whenever a run starts or ends: runs 7 and 9 give
  // "7,9", and "9" once 7 is over. The faster pace holds only while something runs and no machine
  // is busy; as soon as one is, or when nothing runs, it is 30 seconds again.
  useRefresh(`${teamName} ${underway}`, underway && isFleetIdle ? FLEET_COMING_MS : FLEET_MS, {
    atOnce: loadVms,
    again: loadVms,
  });

  // The lock holds for all rows at once; the other three conditions concern the row's own unit,
  // and one of them is enough.
  const isBusy = ({ unit, campaignRunning, status }: UnitProgressRow) =>
    isLocked || activeUnitIds.has(unit.id) || campaignRunning || status.kind === 'running';
  // Null when there is no issue or when the page was given no onOpenIssue; the ticket is then
  // shown without a way to open it.
  const findingOpener = (issue: FindingIssue | undefined) => (issue && onOpenIssue ? () => onOpenIssue(issue) : null);
  // The ledger names a ticket by its identifier, but the findings are keyed by case id, so their
  // values are searched. A ticket that is not among them gives undefined, and from that
  // findingOpener makes null.
  const ledgerTicketOpener = (identifier: string) =>
    findingOpener(Object.values(findings).find((issue) => issue.identifier === identifier));
  // Spread into both the unit list and the drawer of the selected case, so that the same action
  // behaves alike in the two places.
  const unitActions = {
    onLoadSpec: specs.load,
    onOpenSpec,
    onSelectRun,
    onSelectCase: (chosen: CaseChoice) => {
      // The drawer reads the spec from specs.states by unit id, so the load has to be asked for
      // whenever a case is chosen, from the failed list as well.
      specs.load(chosen.unit);
      setChoice(chosen);
    },
    onRun: askToRun,
    onOpenIssue,
    findingOpener,
    ledgerTicketOpener,
  };

  return (
    <div className="@container mx-auto flex max-w-6xl flex-col gap-6 px-6 py-6">
      <Heading />
      <Figures progress={progress} />
      <Section eyebrow="OPERATIONS" title="ライブオペレーション" text="判定台帳と実行基盤をリアルタイムに監視">
        {!ledger && !hasNoLedger && <Loading className="min-h-56" />}
        <LedgerCard isReading={progress.pendingResults > 0} onAsk={ask} onOpenCategory={setCategory} />
        {hasNoLedger && <Campaign progress={progress} onAsk={ask} />}
        <VmFleetPanel />
      </Section>
      <Section eyebrow="QUALITY" title="品質スナップショット" text="全定義の確定結果を表示">
        {hasNoLedger && (
          <QualitySnapshot
            {...progress}
            locked={isLocked}
            onOpenNg={() => {
              // The drawer opens at once with the tickets at hand. The read that follows matters
              // because a failed case without a ticket is not listed: a ticket that arrives brings
              // its case into the open drawer.
              setNgListOpen(true);
              loadFindingIssues();
            }}
          />
        )}
        <NextActions reruns={progress.reruns} locked={isLocked} onRun={askToRun} />
      </Section>
      <UnitList {...progress} {...unitActions} specStates={specs.states} isBusy={isBusy} />
      {category && ledger && (
        <Itv2NgCaseDrawer
          key={category}
          category={category}
          ngCases={ledger.attentionCases.filter((entry) => entry.category === category)}
          generatedAt={ledger.generatedAt}
          ticketOpener={ledgerTicketOpener}
          teamName={teamName}
          onClose={() => setCategory(null)}
        />
      )}
      {isNgListOpen && (
        <NgCaseListDrawer
          entries={progress.ngEntries}
          findingIssues={findings}
          ticketOpener={findingOpener}
          onSelectCase={unitActions.onSelectCase}
          specFix={specFix}
          onClose={() => setNgListOpen(false)}
        />
      )}
      {choice && (
        <SelectedCase
          {...unitActions}
          choice={choice}
          row={progress.rows.find(({ unit }) => unit.id === choice.unit.id)}
          specState={specs.states[choice.unit.id]}
          isBusy={isBusy}
          onClose={() => setChoice(null)}
        />
      )}
      {dialog}
    </div>
  );
}

/** Reads the catalogue again after a change of the specs, and with it what runs. */
function useReload() {
  // Also true when something other than this button reads the definitions.
  const isReading = useIntegrationTestStore((store) => store.manifestLoading);
  // Covers all three reads, while manifestLoading tells of the definitions alone.
  const [isReloading, setReloading] = useState(false);
  async function reload() {
    const { loadManifest, loadCampaigns, loadVms } = useIntegrationTestStore.getState();
    setReloading(true);
    // The three reads don't depend on each other and run side by side, so the button is busy for
    // as long as the slowest takes.
    await Promise.all([loadManifest(), loadCampaigns(), loadVms()]);
    setReloading(false);
  }
  // Either flag is enough, so the button is also busy during a read that it didn't start.
  return { reload, isBusy: isReading || isReloading };
}

function Heading() {
  const { reload, isBusy } = useReload();
  return (
    <PageHeading
      eyebrow={
        <span className="flex items-center gap-2">
          TEST HEALTH
          <span className="inline-flex items-center gap-1 text-success">
            <span aria-hidden className="size-1.5 animate-pulse rounded-full bg-success" />
            LIVE
          </span>
        </span>
      }
      icon={<Gauge />}
      title="進捗管理"
      actions={
        <Tooltip
          text={
            isBusy ? 'テスト定義と進捗を更新しています' : 'テスト仕様書を更新したあと、ケース数と実行履歴を取り直します'
          }
        >
          <Button busy={isBusy} icon={<RefreshCw aria-hidden className="size-3.5" />} onClick={reload}>
            {isBusy ? '更新中…' : '定義を更新'}
          </Button>
        </Tooltip>
      }
    >
      定義・実行・VMをひとつの流れで捉え、次に見るべきケースを明確にします
    </PageHeading>
  );
}

function Figures({ progress: { rows, items, overall } }: { progress: TestProgress }) {
  const fleet = useIntegrationTestStore((store) => store.vmFleet);
  const { busy, capacity } = testPoolCounts(fleet);
  // Counts items, not units, that fall under "attention". The first one turns the icon from the
  // success colour to the danger colour.
  const attention = items.filter((item) => progressCategory(item) === 'attention').length;
  return (
    <div className="grid grid-cols-2 gap-3 @min-[760px]:grid-cols-4">
      <Figure icon={ClipboardList} tone="text-accent" label="定義ユニット" value={rows.length} suffix="ユニット" />
      <Figure
        icon={TriangleAlert}
        tone={attention > 0 ? 'text-danger' : 'text-success'}
        label="リリース要確認"
        value={attention}
        suffix="件"
      />
      <Figure icon={Server} tone="text-accent" label="稼働Sandbox" value={busy} suffix={`/ ${capacity}`} />
      <Figure
        icon={CircleCheck}
        tone="text-success"
        label="テスト完了"
        value={overall.executed}
        suffix={`/ ${overall.total}`}
      />
    </div>
  );
}

interface FigureProps {
  icon: LucideIcon;
  tone: string;
  label: string;
  value: number;
  suffix: string;
}

/**
 * The icon is renamed because JSX takes a lowercase tag for a plain HTML element; only a
 * capitalised name is rendered as a component.
 */
const Figure = ({ icon: Icon, tone, label, value, suffix }: FigureProps) => (
  <Card className="flex items-center gap-3">
    <Icon aria-hidden className={clsx('size-5 shrink-0', tone)} />
    <div className="min-w-0">
      <p className="truncate text-xs text-mute">{label}</p>
      <p className="text-lg leading-tight font-bold tabular-nums">
        {value} <span className="text-xs font-normal text-mute">{suffix}</span>
      </p>
    </div>
  </Card>
);

interface SectionProps {
  eyebrow: string;
  title: string;
  text: string;
  children: ReactNode;
}

const Section = ({ eyebrow, title, text, children }: SectionProps) => (
  <section className="flex flex-col gap-3">
    <header className="theme-page-heading">
      <Eyebrow>{eyebrow}</Eyebrow>
      <div className="flex flex-wrap items-baseline gap-x-3">
        <h2 className="text-lg">{title}</h2>
        <p className="text-xs text-mute">{text}</p>
      </div>
    </header>
    {children}
  </section>
);

interface LedgerCardProps {
  /** Results of earlier runs are still on their way: what a start would run is not known yet. */
  isReading: boolean;
  onAsk(question: Question): void;
  onOpenCategory(category: Itv2Category): void;
}

/**
 * Ties the store to the card: it gathers several flags into the two that the buttons know, and
 * turns each press into a question for the page's dialog. It is rendered even without a ledger, as
 * the card then still has to show a failed read.
 */
function LedgerCard({ isReading, onAsk, onOpenCategory }: LedgerCardProps) {
  const ledger = useIntegrationTestStore((store) => store.itv2);
  const error = useIntegrationTestStore((store) => store.itv2Error);
  // Starting and stopping are merged into one boolean, because the buttons are disabled alike for
  // both.
  const isChanging = useIntegrationTestStore((store) => store.campaignStarting || store.campaignStopping);
  // The ledger tells sooner than the list that tests are handed out; only what is listed can be stopped.
  const isUnlisted = useIntegrationTestStore((store) => store.itv2?.dispatching === true && !store.campaigns[0]);
  // A pending campaign counts as well as an active one, so the start button stays busy while the
  // first turns into the second.
  const hasCampaign = useIntegrationTestStore((store) => store.pendingCampaign !== null || !!activeCampaign(store));
  // One line has to serve both errors: the stop error shows only when there is no start error.
  const changeError = useIntegrationTestStore((store) => store.campaignStartError ?? store.campaignStopError);
  return (
    <Itv2ProgressCard
      progress={ledger}
      error={error}
      onOpenCategory={onOpenCategory}
      controls={{
        busy: isChanging || isReading || isUnlisted,
        hasCampaign,
        // Resuming and starting are the same question, since a start goes on from what is left.
        // Only "restart" begins from all cases.
        onResume: () => onAsk({ kind: 'start' }),
        onPause: () => onAsk({ kind: 'stop' }),
        onReset: () => onAsk({ kind: 'restart' }),
        error: changeError,
      }}
    />
  );
}

/**
 * Stands in when there is no ledger, and uses the same start and stop questions as the ledger
 * card.
 */
function Campaign({ progress, onAsk }: { progress: TestProgress } & Pick<LedgerCardProps, 'onAsk'>) {
  const { rows, plan, pendingResults } = progress;
  // Units decide whether a start makes sense; the number of cases is only for the text.
  const hasNothing = plan.units.length === 0;
  // Shown only when no results are pending. Until then the plan may still hold cases that turn out
  // to have a verdict, so the start is disabled and the hint says that they are being checked
  // instead of giving a number that could drop.
  const left = hasNothing
    ? '未実施のテストケースはありません'
    : `未実施・未確認 ${plan.remainingCases}件をCloudflare Sandboxで自動実行できます`;
  return (
    <CampaignProgressPanel
      unitNames={Object.fromEntries(rows.map(({ unit }) => [unit.id, unit.name]))}
      startDisabled={pendingResults > 0 || hasNothing}
      startHint={pendingResults > 0 ? '判定済みケースを確認しています…' : left}
      onStart={() => onAsk({ kind: 'start' })}
      onStop={() => onAsk({ kind: 'stop' })}
    />
  );
}
