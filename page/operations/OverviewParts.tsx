import clsx from 'clsx';
import { ArrowUpRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { Eyebrow, Panel } from '../kit';
import type { SignalTone } from './overviewSignals';

/** What the dashboard's panels are built from. Icons measure 16 px. */

/** A tinted ground with ink of the same colour. */
export const signalLook = (tone: SignalTone) => `signal signal-${tone}`;

interface OverviewPanelProps {
  title: string;
  /** The small line above the title. */
  label: string;
  icon: ReactNode;
  action?: ReactNode;
  /** News are on their way: a line sweeps along under the heading. */
  loading: boolean;
  /** What the figures mean, at the foot. */
  note?: string;
  children: ReactNode;
}

export const OverviewPanel = ({ title, label, icon, action, loading, note, children }: OverviewPanelProps) => (
  <Panel
    aria-label={title}
    aria-busy={loading}
    icon={icon}
    title={
      <>
        <Eyebrow aria-hidden className="font-sans">
          {label}
        </Eyebrow>
        {title}
      </>
    }
    actions={action}
    padded={false}
    className="overview-panel last:flex-1"
  >
    <div className="flex h-full flex-col">
      {children}
      {note && <p className="mt-auto px-4 pt-2 pb-3 text-xs text-mute">{note}</p>}
    </div>
  </Panel>
);

export const SignalBadge = ({ tone, children }: { tone: SignalTone; children: ReactNode }) => (
  <span
    className={clsx(
      'inline-flex h-5 shrink-0 items-center rounded-full px-2 text-xs font-semibold whitespace-nowrap tabular-nums',
      signalLook(tone),
    )}
  >
    {children}
  </span>
);

/** Leads to the page that knows more. */
export const Link = ({ onOpen, children }: { onOpen(): void; children: string }) => (
  <button
    type="button"
    onClick={onOpen}
    className="inline-flex min-h-7 shrink-0 cursor-pointer items-center gap-1 rounded-md px-1.5 text-xs font-semibold text-accent hover:bg-hover"
  >
    {children}
    <ArrowUpRight className="size-3.5" aria-hidden />
  </button>
);

export const LoadingStatus = ({ label }: { label: string }) => (
  <p role="status" className="flex items-center gap-2 text-xs text-mute">
    <span aria-hidden className="flex gap-1">
      {['0s', '0.2s', '0.4s'].map((animationDelay) => (
        <span key={animationDelay} style={{ animationDelay }} className="size-1 animate-pulse rounded-full bg-accent" />
      ))}
    </span>
    {label}
  </p>
);

/** Stands where a text or a figure will be. */
export const Bone = ({ className }: { className: string }) => (
  <span aria-hidden className={clsx('block animate-pulse rounded-full bg-hover', className)} />
);

type LoadingKind = 'production' | 'deploy' | 'cost' | 'platform';

const USUAL_ROWS = 3;

interface OverviewLoadingProps {
  kind: LoadingKind;
  label: string;
  /** How many will come, once that is known: nothing jumps when they do. */
  rows?: number;
}

/** In the place of a panel's content until the first of it has come. */
export const OverviewLoading = ({ kind, label, rows = USUAL_ROWS }: OverviewLoadingProps) => (
  <div>
    <div className={clsx('flex items-center justify-between gap-4 px-4', kind === 'deploy' ? 'h-8' : 'h-14')}>
      {kind !== 'deploy' && <Bone className="h-5 w-24" />}
      <LoadingStatus label={label} />
    </div>
    {Array.from({ length: rows }, (_, index) => (
      <LoadingRow key={index} kind={kind} />
    ))}
  </div>
);

/** One thing that is still to come. Its name may be known already. */
export const LoadingRow = ({ kind, name }: { kind: LoadingKind; name?: string }) => (
  <div className="flex h-[45px] items-center gap-3 border-t border-line px-4">
    {kind === 'production' && <Bone className="size-7 shrink-0 rounded-lg" />}
    <span className="flex min-w-0 flex-1 flex-col gap-1.5">
      {name ? <span className="truncate text-sm text-mute">{name}</span> : <Bone className="h-2.5 w-28" />}
      <Bone className="h-2 w-20" />
    </span>
    {Array.from({ length: kind === 'deploy' ? 4 : 1 }, (_, index) => (
      <Bone key={index} className="h-2.5 w-14" />
    ))}
  </div>
);
