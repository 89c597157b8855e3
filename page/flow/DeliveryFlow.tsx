/*
 * Shows a project's tickets by state, as a delivery graph with the machines' activity under it or
 * as a plain rail. The machines' state is refreshed for either form, before the choice is made.
 * The graph form turns stations and snapshot into lookups by name and by node, measures how much
 * height is left for the drawing, and passes both to the diagram. A click travels back as a ticket
 * identifier, is looked up in the snapshot, and reaches the page as an issue id through onSelect.
 */
import { type ReactNode, useMemo, useRef } from 'react';
import type { BoardSnapshot } from '#shared/board/board';
import { isCloudflareNativeExecutionTeam } from '#shared/core/registry';
import { useNow } from '../shell';
import { useIntegrationTestStore, useRefresh } from '../tests';
import { useAvailableHeight } from './canvasFit';
import { occupancyOf, POS } from './deliveryGraph';
import { useFlowDetails } from './flowDetails';
import { GraphDiagram } from './GraphDiagram';
import { ImplementationRunnerActivityPanel } from './ImplementationRunnerActivityPanel';
import { LinearRail } from './LinearRail';
import { type FlowStation, stationsByName } from './stations';

const FLEET_MS = 15_000;
/** Between the graph and the machines, and under them to the end of the page. */
const GRAPH_BOTTOM_GAP_PX = 12 + 24;

interface DeliveryFlowProps {
  snapshot: BoardSnapshot;
  teamName: string;
  stations: readonly FlowStation[];
  /** The ticket whose drawer is open. */
  selectedIssueId: string | null;
  onSelect(issueId: string): void;
}

/** The tickets on their way: in the delivery graph where the project's states fit it, else along a plain rail. */
export function DeliveryFlow(props: DeliveryFlowProps) {
  const { snapshot, teamName, stations } = props;
  // Taken from getState and not through the hook, so this read does not subscribe the whole flow
  // to the test store, where the fleet changes with each reading.
  const { loadVms } = useIntegrationTestStore.getState();
  useRefresh(teamName, FLEET_MS, { atOnce: loadVms, again: loadVms, evenHidden: true });

  const isPlatforms = isCloudflareNativeExecutionTeam(snapshot.teamName);
  // One missing name is enough for the rail: a project without a 完了 state fails the test even when
  // its other states match. The Cloudflare projects skip it, so their graph may meet absent
  // states, which StatusNode then draws as 未設定.
  const hasGraph = isPlatforms || Object.keys(POS).every((name) => stations.some(({ state }) => state.name === name));
  // Two components and not one with branches, so that the hooks of one form, the detail lookup or
  // the height measuring, do not run while the other is shown.
  return hasGraph ? <Graph {...props} isPlatforms={isPlatforms} /> : <Rail {...props} />;
}

const FlowSection = ({ count, children }: { count: number; children: ReactNode }) => (
  <section className="flow-rise flex flex-col gap-2 [animation-delay:120ms]">
    <header className="theme-page-heading flex w-full flex-wrap items-baseline gap-x-3">
      <h2 className="text-base leading-normal">実行グラフ</h2>
      <p className="min-w-0 flex-1 text-xs text-mute">
        ステータスの件数と、自動処理・VM・レビューの依存関係を表示します
      </p>
      <p className="text-xs text-mute tabular-nums">{count} ステータスを監視中</p>
    </header>
    {children}
  </section>
);

function Rail({ stations, selectedIssueId, onSelect }: DeliveryFlowProps) {
  // Details are asked for tickets in active stations only, though the rail is given every station.
  // The memo keeps the array identical until stations changes, so a render caused by the clock
  // does not look like a new list of tickets.
  const active = useMemo(
    () => stations.filter((station) => station.active).flatMap(({ issues }) => issues),
    [stations],
  );
  const details = useFlowDetails(active);
  const now = useNow();
  return (
    <FlowSection count={stations.length}>
      <div className="theme-panel px-4 py-3">
        <LinearRail
          stations={stations}
          now={now}
          details={details}
          selectedIssueId={selectedIssueId}
          onOpen={onSelect}
        />
      </div>
    </FlowSection>
  );
}

function Graph({
  snapshot,
  teamName,
  stations,
  selectedIssueId,
  onSelect,
  isPlatforms,
}: DeliveryFlowProps & { isPlatforms: boolean }) {
  // The two lookups depend on different inputs, stations and snapshot. A render caused by a new
  // height or by an opened drawer reuses both.
  const byName = useMemo(() => stationsByName(stations), [stations]);
  const occupancy = useMemo(() => occupancyOf(snapshot), [snapshot]);
  const frame = useRef<HTMLDivElement>(null);
  const runners = useRef<HTMLDivElement>(null);
  // Both refs must stay on mounted elements around the diagram and the machines, since the height
  // for the graph is worked out from these two.
  const fitHeight = useAvailableHeight(frame, runners, GRAPH_BOTTOM_GAP_PX);

  /** People also meet tickets here that are not on the board: those lead nowhere. */
  function openTicket(identifier: string) {
    // Chips and the machines' panel name a ticket by its identifier, whereas onSelect wants the
    // id.
    const issue = snapshot.issues.find((listed) => listed.identifier === identifier);
    if (issue) onSelect(issue.id);
  }

  // The gap-3 of this column is the 12 px in GRAPH_BOTTOM_GAP_PX, so the two have to change
  // together.
  return (
    <div className="flex flex-col gap-3">
      <FlowSection count={stations.length}>
        <div ref={frame}>
          <GraphDiagram
            byName={byName}
            occupancy={occupancy}
            executionBackend={isPlatforms ? 'cloudflare' : 'github'}
            onOpenTicket={openTicket}
            fitHeight={fitHeight}
          />
        </div>
      </FlowSection>
      <div ref={runners} className="flow-rise [animation-delay:200ms]">
        <Runners teamName={teamName} onOpenTicket={openTicket} ticketDetailOpen={selectedIssueId !== null} />
      </div>
    </div>
  );
}

interface RunnersProps {
  teamName: string;
  onOpenTicket(identifier: string): void;
  ticketDetailOpen: boolean;
}

/** Apart from the graph, which is not drawn anew with each reading of the machines. */
function Runners({ teamName, ...rest }: RunnersProps) {
  // Until the store is on this project it still holds the one before.
  const isOwn = useIntegrationTestStore((store) => store.dataTeamName === teamName);
  // Separate selectors that return stored values as they are: one selector building an object
  // would return a new one at each call and defeat the store's comparison.
  const fleet = useIntegrationTestStore((store) => store.vmFleet);
  const loading = useIntegrationTestStore((store) => store.vmFleetLoading);
  const error = useIntegrationTestStore((store) => store.vmFleetError);
  return (
    <ImplementationRunnerActivityPanel
      fleet={isOwn ? fleet : null}
      loading={loading}
      error={isOwn ? error : null}
      {...rest}
    />
  );
}
