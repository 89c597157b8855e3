/*
 * Draws one machine as a clickable card: its identity on top, its assignment below. The state of
 * the machine decides the look through RUNNER_STATE and the content through Assignment, which
 * shows a job just for a busy machine whose job is known, and a dashed placeholder otherwise. The
 * card holds two kinds of click: anywhere on it selects the machine, while the ticket button opens
 * the ticket and keeps its click to itself.
 */
import clsx from 'clsx';
import { ChevronRight, CircleDashed, RadioTower } from 'lucide-react';
import type { ReactNode } from 'react';
import type { IntegrationVm } from '#shared/tests/fleet';
import { Spinner } from '../kit';
import { ticketIdentifierIn, vmDisplayName } from '../tests';
import { RunnerFoot, RunnerIdentity } from './RunnerCardParts';
import { operationLabel } from './runnerWork';

/**
 * Looked up by vm.state, so a new state needs an entry here and a branch in Assignment.
 * RunnerIdentity takes label, tone and dot, and card styles the frame. The const assertion keeps
 * the tones as literal types; as plain strings they would not fit the badge's Tone.
 */
const RUNNER_STATE = {
  busy: {
    label: '稼働中',
    tone: 'warning',
    dot: 'bg-warning animate-pulse ring-3 ring-warning/25',
    card: 'border-warning/45 from-warning/8',
  },
  idle: { label: '空き', tone: 'success', dot: 'bg-success', card: 'border-success/45 from-success/8' },
  offline: { label: '未接続', tone: 'neutral', dot: 'bg-mute', card: 'border-line from-raised' },
} as const;

interface RunnerCardProps {
  vm: IntegrationVm;
  now: number;
  selected: boolean;
  onSelect(): void;
  /** Absent: tickets can't be opened from here. */
  onOpenTicket?(identifier: string): void;
}

/** One implementation machine: which ticket it works on, and how. */
export function RunnerCard({ vm, now, selected, onSelect, onOpenTicket }: RunnerCardProps) {
  const state = RUNNER_STATE[vm.state];
  // Serves as the visible name and as part of the button's label.
  const name = vmDisplayName(vm);
  return (
    // The keyboard presses the machine's name: its click counts as one on the card.
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: see above
    <div
      onClick={onSelect}
      className={clsx(
        'relative flex h-full min-h-31 cursor-pointer flex-col gap-1.5 overflow-hidden rounded-card border bg-surface bg-linear-to-b to-transparent px-2.5 pt-2.5 pb-2',
        'hover:border-accent has-[[aria-pressed]:focus-visible]:outline-2 has-[[aria-pressed]:focus-visible]:outline-accent',
        state.card,
        selected && 'ring-2 ring-warning',
      )}
    >
      {vm.state === 'busy' && (
        <span aria-hidden className="absolute inset-x-0 top-0 flex h-0.5 justify-center bg-warning/45">
          <span className="w-1/2 animate-pulse bg-warning" />
        </span>
      )}
      <RunnerIdentity vm={vm} state={state}>
        <button
          type="button"
          aria-label={`${name} の現在の処理を開く`}
          aria-pressed={selected}
          title={name}
          className="min-w-0 flex-1 cursor-pointer truncate text-left text-sm leading-tight font-bold outline-none"
        >
          {name}
        </button>
      </RunnerIdentity>
      <Assignment vm={vm} now={now} onOpenTicket={onOpenTicket} />
    </div>
  );
}

/**
 * The branches for idle and offline come first and do not look at vm.job, so a job left on such a
 * machine is not shown.
 */
function Assignment({ vm, now, onOpenTicket }: Pick<RunnerCardProps, 'vm' | 'now' | 'onOpenTicket'>) {
  if (vm.state === 'idle') {
    return (
      <Waiting
        icon={<RadioTower aria-hidden className="size-3.5 text-success" />}
        title="次のチケット待ち"
        note="新しい実装ジョブを受け取れます"
      />
    );
  }
  if (vm.state === 'offline') {
    return (
      <Waiting
        icon={<CircleDashed aria-hidden className="size-3.5 text-mute" />}
        title="実行基盤と未接続"
        note="接続状態を確認してください"
      />
    );
  }
  // The machine is busy by now, but its job may still be unknown. That is shown as being fetched,
  // since calling it idle would be wrong.
  if (!vm.job) {
    return (
      <Waiting
        className="border-warning/50 bg-warning/5"
        icon={<Spinner className="size-3.5" />}
        title="処理内容を取得中"
        note="Cloudflareの割り当てを確認しています"
      />
    );
  }
  return <Job job={vm.job} now={now} onOpenTicket={onOpenTicket} />;
}

interface JobProps extends Pick<RunnerCardProps, 'now' | 'onOpenTicket'> {
  /**
   * Assignment has ruled out a missing job, so the type excludes null and Job needs no check of
   * its own.
   */
  job: NonNullable<IntegrationVm['job']>;
}

/**
 * Shows the operation, the rest of the run's title, and the ticket. The ticket is a button just
 * when an identifier was found and there is a handler. Without a handler the identifier is plain
 * text, and without an identifier the job's name takes its place.
 */
function Job({ job, now, onOpenTicket }: JobProps) {
  const { name, runName, runTitle, startedAt } = job;
  const identifier = ticketIdentifierIn(runTitle);
  // Takes the identifier out so that it does not stand on the card twice: with PEL-12 found in
  // "PEL-12 Fix login", "Fix login" remains. Only its first occurrence goes. If nothing remains,
  // or no identifier was found, the title line is left out; in the second case the full title is
  // in the tooltip below.
  const title = identifier === null ? '' : runTitle.replace(identifier, '').trim();
  return (
    <>
      <span className="max-w-full self-start truncate rounded-md bg-warning/12 px-1.5 text-xs leading-5 font-semibold text-warning">
        {operationLabel(name)}
      </span>
      {title !== '' && (
        <p title={title} className="line-clamp-2 text-xs leading-snug wrap-anywhere">
          {title}
        </p>
      )}
      {identifier !== null && onOpenTicket ? (
        <button
          type="button"
          aria-label={`チケット ${identifier} の内容を表示`}
          title={`${identifier} のチケット内容を表示`}
          onClick={(event) => {
            // The button lies inside the clickable card. Without this the click would go on to the
            // card and select the machine as well.
            event.stopPropagation();
            onOpenTicket(identifier);
          }}
          className="flex min-h-7 max-w-full cursor-pointer items-center gap-0.5 self-start rounded-md font-mono text-sm font-bold text-accent hover:underline"
        >
          <span className="truncate">{identifier}</span>
          <ChevronRight aria-hidden className="size-3.5 shrink-0" />
        </button>
      ) : (
        <p title={runTitle} className="truncate text-sm font-bold">
          {identifier ?? name}
        </p>
      )}
      <RunnerFoot startedAt={startedAt} now={now}>
        {runName}
      </RunnerFoot>
    </>
  );
}

interface WaitingProps {
  icon: ReactNode;
  title: string;
  note: string;
  className?: string;
}

/**
 * A given className replaces the default border colour and is not added to it, so a caller that
 * passes one has to bring its own border colour.
 */
const Waiting = ({ icon, title, note, className = 'border-line' }: WaitingProps) => (
  <div className={clsx('flex flex-1 flex-col justify-center rounded-lg border border-dashed px-2 py-1.5', className)}>
    <p className="flex items-center gap-1.5 text-xs font-semibold">
      {icon}
      {title}
    </p>
    <p className="mt-0.5 text-[10px] leading-snug text-mute">{note}</p>
  </div>
);
