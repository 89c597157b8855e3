/*
 * Shows one machine in a drawer whose width can be dragged: the job it is on, the log of that job
 * and the facts of its slot. The job's address steers much of it, as parsing it tells a test run
 * from an execution log or some other page, and that decides which log appears and which links are
 * offered. The machine, its live progress and the callbacks come from the parent. Where a callback
 * for tickets or runs is absent, the title stays plain text or the button is left out.
 */
import clsx from 'clsx';
import {
  Activity,
  ChevronRight,
  CircleDashed,
  Clock,
  ExternalLink,
  type LucideIcon,
  RadioTower,
  Server,
  Workflow,
  X,
} from 'lucide-react';
import type { ReactNode } from 'react';
import { isCloudflareExecutionLogUrl, parseCloudflareTestRunUrl } from '#shared/implementation/run';
import type { IntegrationVm } from '#shared/tests/fleet';
import type { IntegrationLiveProgress } from '#shared/tests/records';
import { CopyLinkButton, RunLogViewer } from '../detail';
import { Badge, Button, buttonLook, Chip, Drawer, Eyebrow, IconButton, Notice } from '../kit';
import { relativeTime, useNow, useResizableWidth, useWindowWidth } from '../shell';
import { TestRunLiveLog } from './TestRunLiveLog';
import {
  elapsedLabel,
  formatDateTime,
  isTicketWebUrl,
  POOL_LABEL,
  ticketIdentifierIn,
  VM_STATES,
  vmDisplayName,
} from './vms';

/**
 * Typed over every state, so a new state of a machine won't compile until it has an icon.
 */
const STATE_ICONS: Readonly<Record<IntegrationVm['state'], LucideIcon>> = {
  busy: Activity,
  idle: RadioTower,
  offline: CircleDashed,
};

interface VmDetailDrawerProps {
  vm: IntegrationVm;
  /** When the machines were read. */
  fetchedAt: string;
  /**
   * False adds a warning at the bottom, as a busy machine may then be shown without its job.
   */
  jobDetailsComplete: boolean;
  onClose(): void;
  /** Absent: tickets can't be opened from here. */
  onOpenTicket?(identifier: string): void;
  /** Absent: runs can't be opened from here. */
  onOpenRun?(requestId: string): void;
  /**
   * Left out or null, the log section of a busy test run is still drawn, and TestRunLiveLog gets
   * null.
   */
  testRunLive?: IntegrationLiveProgress | null;
}

/** One machine: what it is doing, and the ways to follow that. */
export function VmDetailDrawer(props: VmDetailDrawerProps) {
  const { vm, fetchedAt, jobDetailsComplete, onClose, testRunLive = null } = props;
  const { width, resizing, startResize } = useResizableWidth({
    storageKey: 'vm-detail-drawer-width',
    defaultWidth: 420,
    minWidth: 360,
    maxRatio: 0.88,
  });
  // The chosen width may be more than the window has room for, so it is capped for display: 420 in
  // a window of 400 becomes 368. Dragging is started with this capped width too, so that it begins
  // at the edge people see.
  const shownWidth = Math.min(width, useWindowWidth() * 0.92);
  const now = useNow();
  const { label, tone } = VM_STATES[vm.state];
  // Lets the checks below work on a plain string when the machine has no job.
  const jobUrl = vm.job?.jobUrl ?? '';
  // The live log of a test run also needs the machine to be busy; the other kind of log is shown
  // in any state, as long as the address fits.
  const isTestRun = parseCloudflareTestRunUrl(jobUrl) !== null;
  return (
    <Drawer
      label={vmDisplayName(vm)}
      width={shownWidth}
      resizing={resizing}
      startResize={(press) => startResize(press, shownWidth)}
      onEscape={onClose}
    >
      <header className="flex shrink-0 items-center gap-3 border-b border-line px-5 py-4">
        <span className="flex size-9 shrink-0 items-center justify-center rounded-xl bg-accent/12 text-accent">
          <Server aria-hidden className="size-4.5" />
        </span>
        <div className="min-w-0 flex-1">
          <Eyebrow>RUNNER DETAIL</Eyebrow>
          <h2 className="flex items-center gap-2 text-base leading-normal">
            <span className="min-w-0 truncate">{vmDisplayName(vm)}</span>
            <Badge tone={tone}>{label}</Badge>
          </h2>
          <p title={vm.name} className="truncate font-mono text-xs text-mute">
            {vm.name}
          </p>
        </div>
        <IconButton label="Sandbox詳細を閉じる" onClick={onClose}>
          <X className="size-4" />
        </IconButton>
      </header>
      <div className="scroll-area flex min-h-0 flex-1 flex-col gap-5 px-5 py-4">
        <Work {...props} now={now} />
        {isTestRun && vm.state === 'busy' && (
          <LogSection>
            <TestRunLiveLog live={testRunLive} />
          </LogSection>
        )}
        {isCloudflareExecutionLogUrl(jobUrl) && (
          <LogSection>
            <RunLogViewer runUrl={jobUrl} failed={false} autoLoad />
          </LogSection>
        )}
        <Slot vm={vm} synced={relativeTime(fetchedAt, now)} />
        {!jobDetailsComplete && (
          <Notice tone="warning">使用状態は最新ですが、実行中のタスク詳細を取得できていない場合があります。</Notice>
        )}
      </div>
      <footer className="shrink-0 border-t border-line px-5 py-2 text-xs text-mute">
        Esc キーで閉じる · 左端をドラッグして幅を変更
      </footer>
    </Drawer>
  );
}

/**
 * It takes both the busy state and a job to show the job. A busy machine whose job isn't known
 * gets タスク情報を確認中 from idleText, and a job left on a machine in another state is ignored.
 */
function Work({ vm, now, onOpenTicket, onOpenRun }: VmDetailDrawerProps & { now: number }) {
  const { state, job } = vm;
  const Icon = STATE_ICONS[state];
  const isBusy = state === 'busy';
  return (
    <section className="flex flex-col gap-3">
      <h3 className="flex items-center gap-1.5 text-xs text-mute">
        <Icon aria-hidden className={clsx('size-3.5', isBusy && 'animate-pulse text-accent')} />
        今、このSandboxがしていること
      </h3>
      {isBusy && job ? (
        <Job vm={vm} job={job} elapsed={elapsedLabel(job.startedAt, now)} {...{ onOpenTicket, onOpenRun }} />
      ) : (
        <div>
          <p className="text-base font-semibold">{idleText(vm)}</p>
          <p className="text-sm text-mute">{VM_STATES[state].description}</p>
        </div>
      )}
    </section>
  );
}

/** What a machine without a known job is doing. */
export const idleText = ({ state }: Pick<IntegrationVm, 'state'>): string =>
  ({ busy: 'タスク情報を確認中', idle: 'タスク割り当て待ち', offline: '未接続' })[state];

interface JobProps extends Pick<VmDetailDrawerProps, 'vm' | 'onOpenTicket' | 'onOpenRun'> {
  job: NonNullable<IntegrationVm['job']>;
  /**
   * Null leaves out the badge with the running time.
   */
  elapsed: string | null;
}

function Job({ vm, job, elapsed, onOpenTicket, onOpenRun }: JobProps) {
  // The ticket is read out of the run's title; null when the title holds none.
  const identifier = ticketIdentifierIn(job.runTitle);
  // It takes both an identifier and a way to open it. TypeScript narrows both through this
  // condition, so the click handler needs no checks of its own.
  const opensTicket = identifier !== null && onOpenTicket !== undefined;
  return (
    <>
      <div>
        <p className="flex items-center gap-2 text-xs text-mute">
          現在のタスク
          {elapsed !== null && (
            <Badge tone="accent" icon={<Clock aria-hidden className="size-3" />}>
              {elapsed}稼働
            </Badge>
          )}
        </p>
        <p className="mt-1 text-base leading-normal font-semibold wrap-anywhere">{job.name}</p>
        {opensTicket ? (
          <button
            type="button"
            aria-label={`チケット ${identifier} の内容を表示`}
            onClick={() => onOpenTicket(identifier)}
            className="flex min-h-7 cursor-pointer items-center gap-1 text-left text-sm text-accent hover:underline"
          >
            <span className="min-w-0 wrap-anywhere">{job.runTitle}</span>
            <ChevronRight aria-hidden className="size-3.5 shrink-0" />
          </button>
        ) : (
          <p className="text-sm text-mute wrap-anywhere">{job.runTitle}</p>
        )}
      </div>
      <Facts
        facts={[
          ['ワークフロー', job.runName],
          ['開始', job.startedAt === null ? '確認中' : formatDateTime(job.startedAt)],
          ['Run / Job', `#${job.runId} / #${job.id}`],
        ]}
      />
      <div className="flex flex-wrap gap-2 empty:hidden">
        <JobActions vm={vm} job={job} opensTicket={opensTicket} onOpenRun={onOpenRun} />
      </div>
    </>
  );
}

interface JobActionsProps extends Pick<JobProps, 'vm' | 'job' | 'onOpenRun'> {
  /** The run's title leads to the ticket already. */
  opensTicket: boolean;
}

/**
 * Gives one button for a test run, otherwise up to two links. A test run without onOpenRun yields
 * nothing, and the row around it hides itself when empty. For other jobs the link to the job is
 * dropped when the drawer embeds its log already, and the link to the whole run when the title
 * leads to the ticket.
 */
function JobActions({ vm, job: { jobUrl, runUrl }, opensTicket, onOpenRun }: JobActionsProps) {
  // Changes only the wording of the links; the addresses are the same either way.
  const isPlatforms = vm.labels.includes('cloudflare');
  const testRun = parseCloudflareTestRunUrl(jobUrl);
  if (testRun) {
    return (
      onOpenRun && (
        <Button tone="accent" onClick={() => onOpenRun(testRun.requestId)}>
          この実行をテストセンターで開く
          <ChevronRight aria-hidden className="size-3.5" />
        </Button>
      )
    );
  }
  // A run address that is a ticket's page is offered for copying, while another address opens in a
  // new tab.
  return (
    <>
      {!isCloudflareExecutionLogUrl(jobUrl) && (
        <a href={jobUrl} target="_blank" rel="noreferrer" className={buttonLook('accent')}>
          <Workflow aria-hidden className="size-3.5" />
          {isPlatforms ? 'Cloudflareの実行ログを開く' : 'ジョブをGitHubで開く'}
          <ExternalLink aria-hidden className="size-3" />
        </a>
      )}
      {!opensTicket &&
        (isTicketWebUrl(runUrl) ? (
          <CopyLinkButton url={runUrl} />
        ) : (
          <a href={runUrl} target="_blank" rel="noreferrer" className={buttonLook()}>
            {isPlatforms ? '課題をブラウザで開く' : '実行全体をGitHubで開く'}
            <ExternalLink aria-hidden className="size-3" />
          </a>
        ))}
    </>
  );
}

const LogSection = ({ children }: { children: ReactNode }) => (
  <section aria-label="実行ログ" className="flex flex-col gap-2">
    <h3 className="flex items-center gap-2 text-xs text-mute">
      実行ログ <Badge>Cloudflare Sandbox</Badge>
    </h3>
    {children}
  </section>
);

/**
 * Shown whatever the machine's state. The synced text arrives finished and is relative to the
 * moment the machines were read, not to the opening of the drawer.
 */
const Slot = ({ vm: { pool, os, id, labels }, synced }: { vm: IntegrationVm; synced: string }) => (
  <section className="flex flex-col gap-3">
    <h3 className="text-xs text-mute">実行枠の情報</h3>
    <Facts
      facts={[
        ['プール', POOL_LABEL[pool]],
        ['OS', os],
        ['Runner ID', `#${id}`],
        ['最終同期', synced],
      ]}
    />
    <div className="border-t border-line pt-3">
      <h4 className="text-[10px] font-semibold tracking-[0.18em] text-mute">LABELS</h4>
      <div className="mt-1.5 flex flex-wrap gap-1.5 font-mono text-xs text-mute">
        {labels.length > 0 ? labels.map((label) => <Chip key={label}>{label}</Chip>) : 'ラベルなし'}
      </div>
    </div>
  </section>
);

/**
 * The labels serve as React keys, so they have to be unique within one list. The wrapper of each
 * pair has display contents, which lets dt and dd take the two columns of the grid on the dl.
 */
const Facts = ({ facts }: { facts: readonly (readonly [label: string, value: string])[] }) => (
  <dl className="grid grid-cols-[6.5rem_1fr] gap-x-3 gap-y-1.5 text-sm">
    {facts.map(([label, value]) => (
      <div key={label} className="contents">
        <dt className="text-mute">{label}</dt>
        <dd className="min-w-0 wrap-anywhere tabular-nums">{value}</dd>
      </div>
    ))}
  </dl>
);
