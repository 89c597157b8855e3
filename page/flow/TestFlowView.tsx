/*
 * Puts the test flow on one page: key figures, the diagram, the tests that run now and, on
 * request, the list of failed cases. Nearly all data comes from the integration test store, which
 * the components read piece by piece, so they depend on the same runs, results and findings. While
 * the page is open it loads the finding issues, asks for missing results and follows the first
 * running runs. The failed cases open in a drawer from the diagram, and a single case can be
 * opened on top of that list.
 */
import clsx from 'clsx';
import { Activity, CircleCheck, CircleX, FlaskConical, RefreshCw } from 'lucide-react';
import { useEffect, useMemo, useState } from 'react';
import { useShallow } from 'zustand/react/shallow';
import type { FindingIssue } from '#shared/board/finding';
import type { AppSettings } from '#shared/core/settings';
import type { IntegrationRunSummary, TestManifest, TestUnit } from '#shared/tests/records';
import { Badge, PaneHeading, Panel } from '../kit';
import {
  activeCampaign,
  isRunning,
  NgCaseListDrawer,
  SelectedCase,
  testPoolCounts,
  type UnitCase,
  useIntegrationTestStore,
  useMissingResults,
  useRefresh,
  useSpecCaseStates,
  useSpecFix,
} from '../tests';
import { EnforceFlowDiagram } from './EnforceFlowDiagram';
import { FlowMetric } from './FlowMetric';
import { TestModelGuide } from './TestModelGuide';
import { TestRunnerActivityPanel } from './TestRunnerActivityPanel';
import { TestRunRow } from './TestRunRow';
import { type TestFlowStats, testFlowStats } from './testFlow';

/**
 * Time between two rounds of questions about the runs that are followed.
 */
const LIVE_POLL_MS = 20_000;
/** More would keep the test centre busy with questions. */
const FOLLOWED_RUNS = 3;

interface TestFlowViewProps {
  manifest: TestManifest;
  settings: AppSettings;
  /** Shows the run in the test centre. */
  onSelectRun(requestId: string): void;
  onOpenSpec(unit: TestUnit): void;
  /** Null: tickets can't be opened from here. */
  onOpenIssue: ((issue: FindingIssue) => void) | null;
}

/** How the project's tests run: the way that all take, what runs now, and what failed. */
export function TestFlowView({ manifest, settings, onSelectRun, onOpenSpec, onOpenIssue }: TestFlowViewProps) {
  const { units } = manifest;
  const running = useRunningRuns();
  const stats = useStats(units);
  // This hook and the next are called here and not in NgCases, so what they hold outlasts closing
  // the list of failed cases.
  const specFix = useSpecFix(settings);
  const specs = useSpecCaseStates(settings.teamName);
  const [isNgListOpen, setNgListOpen] = useState(false);
  // Reads the action without subscribing, so this component does not draw again for every change
  // in the store.
  const { loadFindingIssues } = useIntegrationTestStore.getState();
  // Loads the finding issues once when the page appears. The empty list of dependencies is enough
  // because the action is fetched from the store inside.
  useEffect(() => {
    useIntegrationTestStore.getState().loadFindingIssues();
  }, []);

  return (
    <div className="flex flex-col gap-4">
      <div className="flow-rise">
        <Heading {...stats} />
      </div>
      <div className="flow-rise flex flex-col gap-4 [animation-delay:80ms]">
        <TestModelGuide />
        <Diagram
          stats={stats}
          onOpenNg={() => {
            setNgListOpen(true);
            // The tickets may have changed since the page was opened, so they are loaded again.
            // The drawer opens without waiting and shows what the store has until then.
            loadFindingIssues();
          }}
        />
      </div>
      <div className="flow-rise [animation-delay:160ms]">
        <RunningTests running={running} units={units} onSelectRun={onSelectRun} />
      </div>
      {isNgListOpen && (
        <NgCases
          entries={stats.ngEntries}
          specFix={specFix}
          specs={specs}
          onSelectRun={onSelectRun}
          onOpenSpec={onOpenSpec}
          onOpenIssue={onOpenIssue}
          onClose={() => setNgListOpen(false)}
        />
      )}
    </div>
  );
}

/** The oldest first. The progress of the first few is followed. */
function useRunningRuns(): readonly IntegrationRunSummary[] {
  const runs = useIntegrationTestStore((store) => store.ghRuns);
  // The memo keeps the same array until the store's runs change; otherwise each drawing would hand
  // useRefresh a new list. Reversing in place is harmless to the store, because filter has already
  // made a copy. The result is oldest first as long as ghRuns lists the newest first.
  const running = useMemo(() => runs.filter(isRunning).reverse(), [runs]);
  // Of five running runs the three oldest are asked about. The other two are still returned and
  // listed, and move up once an older one is no longer running.
  const follow = () => {
    for (const run of running.slice(0, FOLLOWED_RUNS)) useIntegrationTestStore.getState().pollLive(run);
  };
  // Each reading of the history is a reason to look at once.
  useRefresh(running.length > 0 ? running : null, LIVE_POLL_MS, { atOnce: follow, again: follow, evenHidden: true });
  return running;
}

/**
 * Gathers what testFlowStats needs. The four selectors each pick one value, so a change elsewhere
 * in the store causes no new calculation.
 */
function useStats(units: readonly TestUnit[]): TestFlowStats {
  // Called for its effect alone. What it brings in is read through the store values below.
  useMissingResults(units);
  const runs = useIntegrationTestStore((store) => store.ghRuns);
  const results = useIntegrationTestStore((store) => store.results);
  const errors = useIntegrationTestStore((store) => store.resultErrors);
  const findings = useIntegrationTestStore((store) => store.findingIssues);
  return useMemo(
    () => testFlowStats(units, { runs, results, errors, findings }),
    [units, runs, results, errors, findings],
  );
}

/**
 * Receives all the stats but needs three of them. The count of unfixed cases turns to danger from
 * one upwards and is neutral at zero.
 */
const Heading = ({ runningRuns, filed, fixed }: TestFlowStats) => (
  <header className="flex flex-wrap items-center gap-x-6 gap-y-3">
    <div className="min-w-0 flex-1 basis-80">
      <div className="theme-page-heading flex flex-col gap-1">
        <PaneHeading eyebrow="TEST FLOW" icon={<FlaskConical />} title="テストフロー" />
        <p className="text-xs text-pretty text-mute">
          Cloudflareテストセンター・Enforce・Sandboxの実行経路と、NGから修正・再確認までを確認できます
        </p>
      </div>
    </div>
    <div className="grid w-100 grid-cols-3 gap-2">
      <FlowMetric icon={Activity} label="実行中" value={runningRuns} tone="accent" />
      <FlowMetric icon={CircleX} label="未修正NG" value={filed} tone={filed > 0 ? 'danger' : 'neutral'} />
      <FlowMetric icon={CircleCheck} label="修正済み" value={fixed} tone="neutral" />
    </div>
  </header>
);

/**
 * Subscribes on its own, so that changes in campaigns or fleet redraw the diagram and not the
 * whole page.
 */
function Diagram({ stats, onOpenNg }: { stats: TestFlowStats; onOpenNg(): void }) {
  // The selector builds a new object on each call. useShallow compares its fields, so an update
  // that touches none of them counts as no change; without it, every store update would. If no
  // campaign is active, the first in the store is shown, and null if there is none.
  const sources = useIntegrationTestStore(
    useShallow((store) => ({
      campaign: activeCampaign(store) ?? store.campaigns[0] ?? null,
      pendingCampaignId: store.pendingCampaign?.campaignId ?? null,
      campaignLoading: store.campaignsLoading,
      campaignError: store.campaignsError,
      fleet: store.vmFleet,
      fleetLoading: store.vmFleetLoading,
      fleetError: store.vmFleetError,
    })),
  );
  // The names in sources are the diagram's prop names, so renaming a field above changes what the
  // diagram receives.
  return <EnforceFlowDiagram {...sources} stats={stats} onOpenNg={onOpenNg} />;
}

interface RunningTestsProps extends Pick<TestFlowViewProps, 'onSelectRun'> {
  running: readonly IntegrationRunSummary[];
  units: readonly TestUnit[];
}

/**
 * Shows the machines and the runs side by side from two sources: the fleet from the store, the
 * runs from useRunningRuns. The counts can differ for a while, since the two are read separately.
 */
function RunningTests({ running, units, onSelectRun }: RunningTestsProps) {
  const fleet = useIntegrationTestStore((store) => store.vmFleet);
  const fleetLoading = useIntegrationTestStore((store) => store.vmFleetLoading);
  const fleetError = useIntegrationTestStore((store) => store.vmFleetError);
  // Has no fallback to the first campaign as in Diagram. Without an active campaign this is null,
  // its currentRequestId reads as undefined, and no run is marked as the campaign's.
  const campaign = useIntegrationTestStore(activeCampaign) ?? null;
  // Worked out even while the fleet is null. The badge shows the numbers only once there is a
  // fleet, and says that it is syncing until then.
  const { busy, capacity } = testPoolCounts(fleet);
  return (
    <Panel
      icon={
        <RefreshCw
          aria-hidden
          className={clsx('size-4', running.length > 0 && 'animate-[spin_2.4s_steps(24)_infinite]')}
        />
      }
      title="いま動いているテスト"
      actions={<Badge>{fleet ? `${busy} / ${capacity} SANDBOXES` : 'SANDBOX SYNCING'}</Badge>}
    >
      <div className="flex flex-col gap-5">
        <TestRunnerActivityPanel
          fleet={fleet}
          loading={fleetLoading}
          error={fleetError}
          campaign={campaign}
          onOpenRun={onSelectRun}
        />
        <section className="flex flex-col gap-3 border-t border-line pt-4">
          <header className="flex items-center gap-3">
            <div className="min-w-0 flex-1">
              <h3 className="text-sm">Sandbox テスト実行</h3>
              <p className="text-xs text-mute">全自動Enforceと個別実行の進捗を、実行ごとに確認できます</p>
            </div>
            <Badge tone={running.length > 0 ? 'accent' : 'neutral'}>{running.length} ACTIVE</Badge>
          </header>
          {running.length === 0 ? (
            <p className="text-sm text-mute">
              実行中のテストはありません。「テストを実行」または進捗管理の再実行ボタンから開始できます
            </p>
          ) : (
            <ul className="flex flex-col gap-2">
              {running.map((run) => (
                <li key={run.requestId}>
                  <TestRunRow
                    run={run}
                    units={units}
                    isCampaigns={run.requestId === campaign?.currentRequestId}
                    onOpen={() => onSelectRun(run.requestId)}
                  />
                </li>
              ))}
            </ul>
          )}
        </section>
      </div>
    </Panel>
  );
}

/**
 * The hook results are typed through ReturnType, so they follow the hooks when those change.
 */
interface NgCasesProps extends Pick<TestFlowViewProps, 'onSelectRun' | 'onOpenSpec' | 'onOpenIssue'> {
  entries: readonly UnitCase[];
  specFix: ReturnType<typeof useSpecFix>;
  specs: ReturnType<typeof useSpecCaseStates>;
  onClose(): void;
}

/** What failed and has a ticket, and any of these cases from close by. */
function NgCases({ entries, specFix, specs, onSelectRun, onOpenSpec, onOpenIssue, onClose }: NgCasesProps) {
  // Read from the store here, so the list updates by itself when the loading started on opening
  // has finished.
  const findings = useIntegrationTestStore((store) => store.findingIssues);
  // Null while just the list is open. Closing the single case sets it back to null and leaves the
  // list as it was, whereas onClose removes both.
  const [selected, setSelected] = useState<UnitCase | null>(null);
  return (
    <>
      <NgCaseListDrawer
        entries={entries}
        findingIssues={findings}
        ticketOpener={(issue) => onOpenIssue && (() => onOpenIssue(issue))}
        onSelectCase={(entry) => {
          // Asks for the unit's spec as the case is chosen. SelectedCase finds its state under the
          // unit's id, so cases of the same unit share one entry, and the case opens without
          // waiting for the load.
          specs.load(entry.unit);
          setSelected(entry);
        }}
        specFix={specFix}
        onClose={onClose}
      />
      {selected && (
        <SelectedCase
          choice={selected}
          specState={specs.states[selected.unit.id]}
          onSelectRun={onSelectRun}
          onOpenSpec={onOpenSpec}
          onClose={() => setSelected(null)}
        />
      )}
    </>
  );
}
