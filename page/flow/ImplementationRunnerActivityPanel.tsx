/*
 * Shows the implementation machines of the fleet as cards and opens a drawer for the chosen one.
 * The fleet is handed in by the parent; the panel itself keeps just the id of the selection. It
 * tells three cases apart: no fleet known, a fleet without such machines, and a list of cards. A
 * reading that failed or is incomplete adds a warning below while the last known fleet stays in
 * sight.
 */
import { Bot, Server } from 'lucide-react';
import { useState } from 'react';
import type { IntegrationVmFleet } from '#shared/tests/fleet';
import { Badge, Eyebrow, Panel } from '../kit';
import { useNow } from '../shell';
import { FleetAge, FleetWarning, NoMachines, UnknownMachines, VmDetailDrawer } from '../tests';
import { RunnerCard } from './RunnerCard';

interface ImplementationRunnerActivityPanelProps {
  fleet: IntegrationVmFleet | null;
  loading: boolean;
  error: string | null;
  /** Absent: tickets can't be opened from here. */
  onOpenTicket?(identifier: string): void;
  /** The drawer of a ticket takes the place of the machine's for as long as it is open. */
  ticketDetailOpen?: boolean;
}

/** Which machine implements which ticket right now. */
export function ImplementationRunnerActivityPanel(props: ImplementationRunnerActivityPanelProps) {
  const { fleet, loading, error, onOpenTicket, ticketDetailOpen = false } = props;
  // Holds the id and not the machine, because a new reading brings new objects. The drawer thus
  // follows the latest data of the same machine.
  const [selectedId, setSelectedId] = useState<number | null>(null);
  const now = useNow();
  // The fleet holds machines of other pools too. Without a fleet the list is empty as well, so the
  // markup has to ask for the fleet first, or "unknown" would read as "none running".
  const runners = fleet?.vms.filter(({ pool }) => pool === 'agent') ?? [];
  // Undefined when nothing is chosen or the machine is gone from the reading, which closes the
  // drawer. It is an element of runners itself, so the cards can compare by identity.
  const selected = runners.find(({ id }) => id === selectedId);
  // Stays null without a fleet, since UnknownMachines then shows the error and it would appear
  // twice. With a fleet, an error goes before the notice about missing job names: a fleet with
  // incomplete details and a failed refresh shows just the error.
  const warning =
    fleet &&
    (error ?? (fleet.jobDetailsComplete ? null : '一部の枠で実行中の処理名を取得できませんでした。使用状態は最新です'));

  return (
    <Panel
      aria-label="実装Sandboxの現在の割り当て"
      icon={<Server aria-hidden className="size-4" />}
      title={<Title />}
      padded={false}
      actions={
        fleet && (
          <>
            <Badge tone="warning" icon={<Bot aria-hidden className="size-3" />}>
              稼働中 {runners.filter(({ state }) => state === 'busy').length}
            </Badge>
            <Offline count={runners.filter(({ state }) => state === 'offline').length} />
            <FleetAge fleet={fleet} loading={loading} />
          </>
        )
      }
    >
      <div className="flex flex-col gap-2 p-3">
        {!fleet ? (
          <UnknownMachines
            loading={loading}
            error={error}
            asking="実装Sandboxを同期中"
            unknown="実装Sandboxの情報はまだありません"
          />
        ) : runners.length === 0 ? (
          <NoMachines>実行中の実装はありません。Sandboxは課題の着手時に起動し、終わると破棄されます</NoMachines>
        ) : (
          <ul className="grid grid-cols-[repeat(auto-fit,minmax(125px,1fr))] gap-2">
            {runners.map((vm) => (
              <li key={vm.id} className="min-w-0">
                <RunnerCard
                  vm={vm}
                  now={now}
                  selected={vm === selected}
                  onSelect={() => setSelectedId(vm.id)}
                  onOpenTicket={onOpenTicket}
                />
              </li>
            ))}
          </ul>
        )}
        {warning && <FleetWarning>{warning}</FleetWarning>}
      </div>
      {fleet && selected && !ticketDetailOpen && (
        <VmDetailDrawer
          vm={selected}
          fetchedAt={fleet.fetchedAt}
          jobDetailsComplete={fleet.jobDetailsComplete}
          onClose={() => setSelectedId(null)}
          onOpenTicket={onOpenTicket}
        />
      )}
    </Panel>
  );
}

const Title = () => (
  <span className="flex min-w-0 items-center gap-x-3">
    <span className="shrink-0 leading-tight">
      <Eyebrow className="leading-tight">IMPLEMENTATION FLEET</Eyebrow>
      実装ランナー
    </span>
    <span className="shrink-0 rounded-full border border-line px-2 text-xs font-medium text-mute">
      1チケット = 1 Sandbox
    </span>
    <span
      title="各Sandboxが担当しているチケットと、現在の実装・検証処理を表示しています"
      className="truncate text-xs font-normal text-mute"
    >
      各Sandboxが担当しているチケットと現在の処理
    </span>
  </span>
);

/**
 * The comparison matters: a bare count would make React print the 0.
 */
const Offline = ({ count }: { count: number }) => count > 0 && <Badge>未接続 {count}</Badge>;
