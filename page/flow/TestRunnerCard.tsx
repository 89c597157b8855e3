/*
 * Draws one test machine as a button that can be pressed to select it. The machine's state picks
 * the colours and label from a table, and also decides what stands below the name: a waiting note,
 * a spinner or the job. Job names are shortened for display, and the run's title tells whether the
 * active campaign sent the work. The card keeps no state; the selection and the clock come from
 * its parent.
 */
import clsx from 'clsx';
import type { IntegrationVm } from '#shared/tests/fleet';
import { Spinner } from '../kit';
import { vmDisplayName } from '../tests';
import { RunnerFoot, RunnerIdentity } from './RunnerCardParts';

/**
 * Looked up by the machine's state, so a new state needs an entry here before a card can be drawn
 * for it.
 */
const TEST_RUNNER_STATE = {
  busy: { label: 'テスト中', tone: 'info', dot: 'bg-info animate-pulse', card: 'border-info/45 bg-info/6' },
  idle: { label: '空き', tone: 'success', dot: 'bg-success', card: 'border-success/40 bg-success/5' },
  offline: { label: '未接続', tone: 'neutral', dot: 'bg-mute', card: 'border-line bg-hover' },
} as const;

/** The test centre names a job "test (…)" after what it tests. */
export const testName = (jobName: string): string => /^test \((.+)\)$/i.exec(jobName)?.[1] ?? jobName;

/** Whether a campaign sent the machine its work: the title of a run holds the id of its request. */
export const belongsToCampaign = (
  { job }: { job: Pick<NonNullable<IntegrationVm['job']>, 'runTitle'> | null },
  requestId: string | null,
): boolean => requestId !== null && job?.runTitle.includes(requestId) === true;

interface TestRunnerCardProps {
  vm: IntegrationVm;
  now: number;
  /** Of the run that the active campaign has under way. */
  campaignRequestId: string | null;
  /**
   * The parent owns the choice: pressing a selected card calls onSelect again and doesn't clear it
   * by itself.
   */
  selected: boolean;
  onSelect(): void;
}

/** One test machine, and what it tests. */
export function TestRunnerCard({ vm, now, campaignRequestId, selected, onSelect }: TestRunnerCardProps) {
  const state = TEST_RUNNER_STATE[vm.state];
  const name = vmDisplayName(vm);
  return (
    <button
      type="button"
      aria-label={`${name} の現在のテストを開く`}
      aria-pressed={selected}
      onClick={onSelect}
      className={clsx(
        'relative flex h-full min-h-31 w-full cursor-pointer flex-col gap-1.5 overflow-hidden rounded-card border px-2 pt-2.5 pb-2 text-left hover:border-accent',
        state.card,
        selected && 'ring-2 ring-accent',
      )}
    >
      {vm.state === 'busy' && <span aria-hidden className="absolute inset-x-0 top-0 h-0.5 animate-pulse bg-info" />}
      <RunnerIdentity vm={vm} state={state}>
        <span className="min-w-0 truncate text-sm leading-tight font-bold">{name}</span>
      </RunnerIdentity>
      <Assignment vm={vm} now={now} isCampaigns={belongsToCampaign(vm, campaignRequestId)} />
    </button>
  );
}

interface AssignmentProps extends Pick<TestRunnerCardProps, 'vm' | 'now'> {
  isCampaigns: boolean;
}

/**
 * The state is checked before the job, so a job still attached to an idle or offline machine isn't
 * shown. For a busy one, a job named "test (Login)" appears as "Login", and a name of another form
 * appears whole.
 */
function Assignment({ vm: { state, job }, now, isCampaigns }: AssignmentProps) {
  if (state === 'idle') return <Waiting title="次のテスト待ち" note="新しいテストをすぐに受け取れます" />;
  if (state === 'offline') return <Waiting title="実行基盤と未接続" note="Sandboxの接続状態を確認してください" />;
  // A machine can be known to be busy before its job is known; it still has to look occupied.
  if (!job) {
    return (
      <span className="text-xs">
        <span className="flex items-center gap-1.5 font-semibold">
          <Spinner className="size-3.5" /> テスト実行中
        </span>
        <span className="text-mute">Cloudflareテストセンターから割り当て内容を取得しています</span>
      </span>
    );
  }
  // The run's title is hidden from the xl width on, where the panel puts eight cards in a row and
  // each has little room.
  return (
    <>
      <span className="flex flex-col gap-0.5">
        <span className="flex items-center gap-0.5 text-[10px] whitespace-nowrap text-mute">
          {isCampaigns && (
            <span className="rounded-md bg-accent/12 px-0.75 leading-4 font-semibold text-accent">自動配信</span>
          )}
          現在のテスト
        </span>
        <span className="line-clamp-2 text-xs leading-snug font-semibold wrap-anywhere">{testName(job.name)}</span>
      </span>
      <RunnerFoot startedAt={job.startedAt} now={now}>
        <span title={job.runTitle} className="xl:hidden">
          {job.runTitle}
        </span>
      </RunnerFoot>
    </>
  );
}

/**
 * The note gives way at the xl width for the same reason, and the title alone remains.
 */
const Waiting = ({ title, note }: { title: string; note: string }) => (
  <span className="text-xs">
    <span className="block font-semibold">{title}</span>
    <span className="text-mute xl:hidden">{note}</span>
  </span>
);
