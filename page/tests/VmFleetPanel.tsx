/*
 * Sums up the test machines of the fleet as counts, a bar and cards, and lets people stop their
 * runs. A click on a card stores the machine's id, which opens the detail drawer; a wrapper around
 * the drawer polls the progress of a test run meanwhile. Data and errors come from the integration
 * test store, and the order to stop goes back to it. The counts describe the reserved pool and the
 * cards the machines listed, so the capacity can be larger than the number of cards.
 */
import clsx from 'clsx';
import { ChevronRight, Clock, OctagonX, Server } from 'lucide-react';
import { type ComponentProps, useState } from 'react';
import { parseCloudflareTestRunUrl } from '#shared/implementation/run';
import type { IntegrationVm } from '#shared/tests/fleet';
import { Badge, Button, ConfirmDialog, Panel, Tooltip } from '../kit';
import { useNow } from '../shell';
import { FleetAge, FleetWarning, NoMachines, UnknownMachines } from './FleetNotes';
import { isTestVm, testPoolCounts } from './figures';
import { useRefresh } from './refresh';
import { useIntegrationTestStore } from './testStore';
import { idleText, VmDetailDrawer } from './VmDetailDrawer';
import { elapsedLabel, VM_STATES, vmDisplayName } from './vms';

/** The machines that are reserved for the project's tests. */
export function VmFleetPanel() {
  const fleet = useIntegrationTestStore((store) => store.vmFleet);
  const loading = useIntegrationTestStore((store) => store.vmFleetLoading);
  const error = useIntegrationTestStore((store) => store.vmFleetError);
  // Kept apart from the error of reading the fleet: a failed stop has its own line, which doesn't
  // depend on the fleet being known.
  const stopError = useIntegrationTestStore((store) => store.cancelAllRunsError);
  // Only the id is kept, so the drawer shows the machine as of the latest reading. If the machine
  // drops out of the list the drawer closes; the id stays, so it opens again should the machine
  // come back.
  const [selectedId, setSelectedId] = useState<number | null>(null);
  const now = useNow();

  const machines = fleet?.vms.filter(isTestVm) ?? [];
  const { capacity, busy, idle } = testPoolCounts(fleet);
  // Whatever is neither busy nor idle counts as offline: capacity 10, busy 3 and idle 5 leave 2.
  // The rate is taken over the other 8, so 3 of 8 is 37.5 and shows as 38%. When every place is
  // offline it is 0%, without a division by zero.
  const offline = capacity - busy - idle;
  const selected = machines.find(({ id }) => id === selectedId);
  // Meant for a fleet that is known and stays on screen; an error then outranks the note on
  // missing job names. Without a fleet, UnknownMachines gets the error instead.
  const warning =
    fleet &&
    (error ??
      (fleet.jobDetailsComplete ? null : '一部の枠で実行中のタスク名を取得できませんでした。使用状態は最新です'));

  return (
    <Panel
      icon={<Server aria-hidden className="size-4" />}
      title="Sandbox稼働状況"
      actions={
        fleet && (
          <>
            <Badge>稼働率 {capacity > offline ? Math.round((busy / (capacity - offline)) * 100) : 0}%</Badge>
            <Badge tone="accent">使用中 {busy}</Badge>
            <Badge tone="success">空き {idle}</Badge>
            {offline > 0 && <Badge>オフライン {offline}</Badge>}
            <FleetAge fleet={fleet} loading={loading} />
          </>
        )
      }
    >
      <div className="flex flex-col gap-3">
        <div className="flex min-h-7 flex-wrap items-center justify-between gap-2">
          <p className="text-xs text-mute">
            Cloudflare Sandbox（結合テスト用の予約枠）
            {machines.length > 0 && ' カードを選択して詳細を見る'}
          </p>
          {busy > 0 && <StopAll busy={busy} />}
        </div>
        {stopError !== null && <FleetWarning tone="text-danger">{stopError}</FleetWarning>}
        {capacity > 0 && <Shares busy={busy} idle={idle} offline={offline} />}
        {!fleet ? (
          <UnknownMachines
            loading={loading}
            error={error}
            asking="Sandboxの状態を確認中…"
            unknown="Sandboxの情報はまだありません"
          />
        ) : machines.length === 0 ? (
          <NoMachines>
            実行中の結合テストはありません。Sandboxはテスト開始時に起動し、終わると破棄されます（予約枠 {capacity}）
          </NoMachines>
        ) : (
          <PoolGroup vms={machines} now={now} selectedId={selectedId} onSelect={setSelectedId} />
        )}
        {warning && <FleetWarning>{warning}</FleetWarning>}
      </div>
      {fleet && selected && (
        <SelectedVm
          vm={selected}
          fetchedAt={fleet.fetchedAt}
          jobDetailsComplete={fleet.jobDetailsComplete}
          onClose={() => setSelectedId(null)}
        />
      )}
    </Panel>
  );
}

const LIVE_MS = 15_000;

/** Follows the run on the machine for as long as people look at it. */
export function SelectedVm(props: Omit<ComponentProps<typeof VmDetailDrawer>, 'testRunLive'>) {
  // Null for a machine without a job and for a job that isn't a test run.
  const requestId = parseCloudflareTestRunUrl(props.vm.job?.jobUrl ?? '')?.requestId ?? null;
  const live = useIntegrationTestStore((store) => store.liveByRequest[requestId ?? '']);
  // Reads the store at the moment of the call, so a poll sees the runs listed by then and not
  // those of an earlier render. A run that isn't listed is skipped, and a later call looks for it
  // again.
  const follow = () => {
    const { ghRuns, pollLive } = useIntegrationTestStore.getState();
    const run = ghRuns.find((listed) => listed.requestId === requestId);
    if (run) pollLive(run);
  };
  useRefresh(requestId, LIVE_MS, { atOnce: follow, again: follow });
  return <VmDetailDrawer {...props} testRunLive={live} />;
}

/**
 * Asks before stopping, as the order covers all running tests and not those of one machine. The
 * number in the message is the busy count that the panel shows.
 */
function StopAll({ busy }: { busy: number }) {
  const stopping = useIntegrationTestStore((store) => store.cancelAllRunsBusy);
  const [isConfirming, setConfirming] = useState(false);
  return (
    <>
      <Tooltip text="使用中のSandboxで走っている結合テストをすべて打ち切ります。自動配信中なら配信も止まります。判定台帳の結果は残ります">
        <Button
          size="small"
          busy={stopping}
          icon={<OctagonX aria-hidden className="size-3.5" />}
          onClick={() => setConfirming(true)}
          className="text-danger!"
        >
          実行中のテストをすべて停止
        </Button>
      </Tooltip>
      {isConfirming && (
        <ConfirmDialog
          title="実行中のテストをすべて停止しますか？"
          message={`使用中のSandbox ${busy}台で走っている結合テストを打ち切り、Sandboxを破棄します。\n自動配信中なら配信も止まります。判定台帳の OK・NG はそのまま残り、未完了のケースは未実施のままです。`}
          confirmLabel="すべて停止"
          tone="danger"
          onCancel={() => setConfirming(false)}
          onConfirm={() => {
            // The dialog closes at once and doesn't wait for the outcome. The button shows the
            // stop in progress through cancelAllRunsBusy, and a failure appears in the panel as
            // stopError.
            setConfirming(false);
            useIntegrationTestStore.getState().cancelAllRuns();
          }}
        />
      )}
    </>
  );
}

/**
 * The counts serve as flexGrow and so share out the width: 3, 5 and 2 give 30, 50 and 20 percent.
 * With all three at zero only the track would be left, and the panel draws this only for a
 * capacity above zero.
 */
const Shares = ({ busy, idle, offline }: Record<IntegrationVm['state'], number>) => (
  <div
    role="img"
    aria-label={`Sandbox内訳: 使用中${busy}、空き${idle}、オフライン${offline}`}
    className="flex h-1.5 overflow-hidden rounded-full bg-track"
  >
    <span style={{ flexGrow: busy }} className="bg-accent" />
    <span style={{ flexGrow: idle }} className="bg-success" />
    <span style={{ flexGrow: offline }} className="bg-mute" />
  </div>
);

interface PoolGroupProps {
  vms: readonly IntegrationVm[];
  now: number;
  selectedId: number | null;
  onSelect(id: number): void;
}

/** The machines of one host are named after it, with a number at the end. */
const poolHostName = (vms: readonly IntegrationVm[]): string => vms[0]?.name.replace(/-\d+$/, '') ?? '';

/**
 * Counts the machines it was given, so its numbers describe the cards below it. The host name is
 * taken from the first machine alone: pool-a-12 becomes pool-a, and a name without a number at the
 * end stays whole.
 */
function PoolGroup({ vms, now, selectedId, onSelect }: PoolGroupProps) {
  const count = (state: IntegrationVm['state']) => vms.filter((vm) => vm.state === state).length;
  return (
    <section>
      <header className="flex flex-wrap items-baseline gap-x-2 border-l-2 border-accent pl-2 text-xs text-mute">
        <h3 className="text-sm text-ink">テスト用</h3>
        <span className="font-mono">{poolHostName(vms)}</span>
        <span className="min-w-0 flex-1">結合テストが使用するCloudflare Sandboxの予約枠</span>
        <span className="tabular-nums">
          使用中 {count('busy')} 空き {count('idle')}
        </span>
      </header>
      <ul className="mt-2 grid gap-2 @min-[520px]:grid-cols-2 @min-[960px]:grid-cols-4">
        {vms.map((vm) => (
          <li key={vm.id} className="min-w-0">
            <VmCard vm={vm} now={now} selected={vm.id === selectedId} onSelect={() => onSelect(vm.id)} />
          </li>
        ))}
      </ul>
    </section>
  );
}

const FRAMES: Readonly<Record<IntegrationVm['state'], string>> = {
  busy: 'border-accent/45',
  idle: 'border-success/45',
  offline: 'border-line opacity-70',
};

interface VmCardProps {
  vm: IntegrationVm;
  now: number;
  selected: boolean;
  onSelect(): void;
}

function VmCard({ vm, now, selected, onSelect }: VmCardProps) {
  const { label, tone } = VM_STATES[vm.state];
  // The same rule as in the drawer: a job left on a machine that isn't busy is ignored, so the
  // card shows idleText and no running time.
  const job = vm.state === 'busy' ? vm.job : null;
  const elapsed = elapsedLabel(job?.startedAt ?? null, now);
  return (
    <button
      type="button"
      aria-label={`${vmDisplayName(vm)} の詳細を開く`}
      aria-pressed={selected}
      onClick={onSelect}
      className={clsx(
        'flex h-full w-full cursor-pointer flex-col gap-2 rounded-lg border bg-surface px-3 py-2.5 text-left hover:bg-hover',
        FRAMES[vm.state],
        selected && 'ring-2 ring-accent',
      )}
    >
      <span className="flex w-full items-center gap-2">
        <span className="min-w-0 flex-1">
          <span className="block truncate text-sm font-semibold">{vmDisplayName(vm)}</span>
          <span title={vm.name} className="block truncate font-mono text-xs text-mute">
            {vm.name}
          </span>
        </span>
        <Badge tone={tone}>{label}</Badge>
      </span>
      <span className="flex w-full items-end gap-1 text-xs text-mute">
        <span className="min-w-0 flex-1">
          {job ? (
            <>
              <span title={job.name} className="block truncate text-ink">
                {job.name}
              </span>
              <span title={job.runTitle} className="block truncate">
                {job.runTitle}
              </span>
              {elapsed !== null && (
                <span className="flex items-center gap-1 tabular-nums">
                  <Clock aria-hidden className="size-3" />
                  {elapsed}稼働
                </span>
              )}
            </>
          ) : (
            idleText(vm)
          )}
        </span>
        <ChevronRight aria-hidden className="size-3.5 shrink-0" />
      </span>
    </button>
  );
}
