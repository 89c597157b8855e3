/*
 * Lists the machines of the fleet that are reserved for tests as cards, with the pool's counts
 * above and the details of the chosen machine below. The fleet, its error and the campaign come in
 * as props; only the choice is kept here. The campaign's current request id goes to the header
 * badge and to each card, so both decide by the same rule whether a machine works for the
 * campaign.
 */
import { Activity, Server } from 'lucide-react';
import { useState } from 'react';
import type { IntegrationCampaign } from '#shared/tests/campaigns';
import type { IntegrationVmFleet } from '#shared/tests/fleet';
import { Badge } from '../kit';
import { useNow } from '../shell';
import { FleetAge, FleetWarning, isTestVm, NoMachines, SelectedVm, testPoolCounts, UnknownMachines } from '../tests';
import { belongsToCampaign, TestRunnerCard } from './TestRunnerCard';

interface TestRunnerActivityPanelProps {
  fleet: IntegrationVmFleet | null;
  loading: boolean;
  error: string | null;
  /** The active one. */
  campaign: Pick<IntegrationCampaign, 'currentRequestId'> | null;
  /** Shows the run in the test centre. */
  onOpenRun(requestId: string): void;
}

/** What each machine that is reserved for tests is testing now. */
export function TestRunnerActivityPanel(props: TestRunnerActivityPanelProps) {
  const { fleet, loading, error, campaign, onOpenRun } = props;
  // The id is kept rather than the machine, since a refreshed fleet may bring new objects; the
  // lookup below finds the current one. If the machine has gone, the details close, yet the id
  // stays and selects it again should it return.
  const [selectedId, setSelectedId] = useState<number | null>(null);
  const now = useNow();
  // An unknown fleet and a fleet without test machines both give an empty list here, so the markup
  // has to check the fleet before the length.
  const runners = fleet?.vms.filter(isTestVm) ?? [];
  const selected = runners.find(({ id }) => id === selectedId);
  // Null without a campaign, or while it has no request under way. No machine counts as the
  // campaign's then, and its badge stands still.
  const requestId = campaign?.currentRequestId ?? null;
  // A failed load goes before the note on missing job names. The comparison with false keeps that
  // note away while there is no fleet. The warning itself is drawn only beside a fleet; without
  // one, the error goes to the placeholder.
  const warning =
    error ??
    (fleet?.jobDetailsComplete === false
      ? '一部の枠で実行中のタスク名を取得できませんでした。使用状態は最新のものです'
      : null);

  return (
    <section aria-label="テストSandboxの現在の割り当て" className="flex flex-col gap-3">
      <header className="flex flex-wrap items-center gap-x-4 gap-y-2">
        <span className="flex size-9 shrink-0 items-center justify-center rounded-xl bg-info/12 text-info">
          <Server aria-hidden className="size-4.5" />
        </span>
        <div className="min-w-0 flex-1 basis-80">
          <div className="flex flex-wrap items-baseline gap-x-2">
            <h3 className="text-sm">テストSandbox</h3>
            <span className="text-xs text-mute">Cloudflare Sandbox · 結合テスト予約枠</span>
          </div>
          <p className="text-xs text-mute">
            Cloudflareテストセンターが各枠へ割り当てた、現在のテスト内容を表示しています
          </p>
        </div>
        <div className="flex flex-wrap items-center gap-2">
          {campaign && <CampaignBadge isRunning={runners.some((vm) => belongsToCampaign(vm, requestId))} />}
          {fleet && <Counts fleet={fleet} />}
          {fleet && <FleetAge fleet={fleet} loading={loading} />}
        </div>
      </header>
      {!fleet ? (
        <UnknownMachines
          loading={loading}
          error={error}
          asking="テストSandboxを同期中"
          unknown="テストSandboxの情報はまだありません"
        />
      ) : runners.length === 0 ? (
        <NoMachines>実行中の結合テストはありません。Sandboxはテスト開始時に起動し、終わると破棄されます</NoMachines>
      ) : (
        <ul className="grid gap-2 sm:grid-cols-2 lg:grid-cols-4 xl:grid-cols-8">
          {runners.map((vm) => (
            <li key={vm.id} className="min-w-0">
              <TestRunnerCard
                vm={vm}
                now={now}
                campaignRequestId={requestId}
                selected={vm === selected}
                onSelect={() => setSelectedId(vm.id)}
              />
            </li>
          ))}
        </ul>
      )}
      {fleet && warning !== null && <FleetWarning>{warning}</FleetWarning>}
      {fleet && (
        <p className="text-xs text-mute">カードをクリックすると、タスク・開始時刻・実行ログへのリンクを確認できます</p>
      )}
      {fleet && selected && (
        <SelectedVm
          vm={selected}
          fetchedAt={fleet.fetchedAt}
          jobDetailsComplete={fleet.jobDetailsComplete}
          onClose={() => setSelectedId(null)}
          onOpenRun={onOpenRun}
        />
      )}
    </section>
  );
}

const CampaignBadge = ({ isRunning }: { isRunning: boolean }) => (
  <Badge tone="accent" icon={<Activity aria-hidden className={isRunning ? 'size-3 animate-pulse' : 'size-3'} />}>
    {isRunning ? '自動配信で実行中' : '自動配信'}
  </Badge>
);

function Counts({ fleet }: { fleet: IntegrationVmFleet }) {
  const { capacity, busy, idle } = testPoolCounts(fleet);
  // Whatever is neither busy nor idle counts as offline: a capacity of 8 with 5 busy and 1 idle
  // leaves 2. The badge is left out at zero.
  const offline = capacity - busy - idle;
  return (
    <>
      <Badge tone="info">テスト中 {busy}</Badge>
      <Badge tone="success">空き枠 {idle}</Badge>
      {offline > 0 && <Badge>未接続 {offline}</Badge>}
    </>
  );
}
