/*
 * Holds the state of the flow page: which half is shown and which ticket is selected. The snapshot
 * is turned into stations once, and these feed both the delivery graph and the three figures in
 * the heading. Selecting a ticket in the graph stores its id, which is looked up in the snapshot
 * to fill the detail panel. The test half takes only the settings and callbacks and does not use
 * the snapshot.
 */
import { Activity, Bot, Hand, Workflow } from 'lucide-react';
import { Tabs } from 'radix-ui';
import { useMemo, useState } from 'react';
import { type BoardIssue, type BoardSnapshot, visibleStates } from '#shared/board/board';
import type { AppSettings } from '#shared/core/settings';
import { DetailPanel } from '../detail';
import { PaneHeading } from '../kit';
import { DeliveryFlow } from './DeliveryFlow';
import { FlowMetric } from './FlowMetric';
import { FlowPageTabs, type FlowView } from './FlowPageTabs';
import { flowFigures, flowStations } from './stations';
import { TestFlowWorkspace } from './TestFlowWorkspace';

interface FlowPageProps {
  snapshot: BoardSnapshot;
  settings: AppSettings;
  onOpenTestCenter(): void;
  /** Shows the ticket on the board. */
  onOpenIssue(issue: BoardIssue): void;
}

/** Where the project's tickets stand on their way, and how its tests run. */
export function FlowPage({ snapshot, settings, onOpenTestCenter, onOpenIssue }: FlowPageProps) {
  const [view, setView] = useState<FlowView>('delivery');
  // The id is kept rather than the ticket, so the panel shows the ticket as it is in the newest
  // snapshot. It also outlasts a switch to the tests: the panel disappears there and is back on
  // return.
  const [selectedId, setSelectedId] = useState<string | null>(null);
  const { teamName, completedVisibleDays } = settings;
  // Depends on the snapshot and the day limit alone, so selecting a ticket or switching the view
  // does not compute the stations again.
  const stations = useMemo(() => flowStations(snapshot, completedVisibleDays), [snapshot, completedVisibleDays]);
  // Hidden while the ticket is not on the board, and back with it.
  const selected = snapshot.issues.find(({ id }) => id === selectedId);

  // Only the chosen half is mounted. The key on Tabs.Content changes with the view, so a switch
  // builds the content anew and state held inside the other half is lost; what must survive
  // belongs in this component. The panel stands outside the tab content but within the positioned
  // section. A ticket opened from the panel replaces the selection instead of going to the board
  // through onOpenIssue.
  return (
    <Tabs.Root value={view} onValueChange={(next) => setView(next as FlowView)} asChild>
      <section data-scroll-root className="@container scroll-area relative h-full p-6">
        <div className="mx-auto flex max-w-[1800px] flex-col gap-4">
          <header className="grid grid-cols-[1fr_400px] items-center gap-x-2 gap-y-3 @min-[1136px]:grid-cols-[minmax(400px,1fr)_20rem_minmax(400px,1fr)]">
            <FlowPageTabs value={view} />
            {view === 'delivery' && <DeliveryHeading {...flowFigures(stations)} />}
          </header>
          <Tabs.Content key={view} value={view} tabIndex={-1} data-flow-view={view} className="flow-view outline-none">
            {view === 'delivery' ? (
              <DeliveryFlow
                snapshot={snapshot}
                teamName={teamName}
                stations={stations}
                selectedIssueId={selected?.id ?? null}
                onSelect={setSelectedId}
              />
            ) : (
              <TestFlowWorkspace settings={settings} onOpenTestCenter={onOpenTestCenter} onOpenIssue={onOpenIssue} />
            )}
          </Tabs.Content>
        </div>
        {view === 'delivery' && selected && (
          <DetailPanel
            issue={selected}
            teamName={snapshot.teamName}
            teamId={snapshot.teamId}
            states={visibleStates(snapshot.states)}
            members={snapshot.members}
            labels={snapshot.labels}
            onOpenIssue={({ id }) => setSelectedId(id)}
            onClose={() => setSelectedId(null)}
          />
        )}
      </section>
    </Tabs.Root>
  );
}

/**
 * Returns two blocks without a wrapper so that each becomes a cell of the header's grid beside the
 * tabs. In a wide container the title is moved before the tabs, which puts them in the middle;
 * otherwise the tabs take the first row and both blocks follow below. The waiting figure turns to
 * danger from 1 upwards and is neutral at 0.
 */
const DeliveryHeading = ({ moving, automatic, waiting }: ReturnType<typeof flowFigures>) => (
  <>
    <div className="theme-page-heading flow-rise flex flex-col gap-1 [animation-delay:40ms] @min-[1136px]:order-first">
      <PaneHeading eyebrow="WORKFLOW GRAPH" icon={<Workflow />} title="デリバリーグラフ" />
      <p className="text-xs tracking-[-0.02em] [word-break:auto-phrase] text-balance text-mute">
        チケット種別ごとの経路、並列エージェント、人間ゲートを一画面で確認できます
      </p>
    </div>
    <div className="grid w-full max-w-110 grid-cols-3 gap-2 justify-self-end">
      <FlowMetric icon={Activity} label="進行中" value={moving} tone="accent" />
      <FlowMetric icon={Bot} label="自動処理" value={automatic} tone="neutral" />
      <FlowMetric icon={Hand} label="人の判断待ち" value={waiting} tone={waiting > 0 ? 'danger' : 'neutral'} />
    </div>
  </>
);
