/*
 * Presentational pieces of the cost dashboards, without state of their own. Callers pass most
 * figures as finished strings, which the tiles and cards print as they are. Only the bars work on
 * dollar amounts: RatioRow prints its amount through formatCostDollars and hands the same number
 * on to CostBar. Colour comes from serviceLooks by tone, with the `tile` classes behind icons and
 * `fill` in the bars, so a service keeps its colour from heading to bar.
 */
import clsx from 'clsx';
import { ArrowUpRight, PackageOpen } from 'lucide-react';
import type { ReactNode } from 'react';
import { buttonLook, Card, Eyebrow, Meter, Panel } from '../kit';
import { formatCostDollars } from './amounts';
import { type ServiceTone, serviceLooks } from './serviceLooks';

/** What the dashboards are built from. Icons measure 16 px. */

export const IconTile = ({ tone = 'accent', children }: { tone?: ServiceTone; children: ReactNode }) => (
  <span className={clsx('flex size-8 shrink-0 items-center justify-center rounded-lg', serviceLooks[tone].tile)}>
    {children}
  </span>
);

interface SummaryTileProps {
  icon: ReactNode;
  label: string;
  value: string;
  /**
   * Keeps a height of at least 3em even when short, so that a warning below it starts level with
   * those of neighbouring tiles.
   */
  description: string;
  /**
   * Null, undefined and an empty string all leave the line out.
   */
  warning?: string | null;
}

/** One of the page's headline figures. */
export const SummaryTile = ({ icon, label, value, description, warning }: SummaryTileProps) => (
  <Card className="flex flex-col">
    <p className="flex items-center gap-2 text-sm font-semibold">
      <IconTile>{icon}</IconTile>
      {label}
    </p>
    <p className="mt-2 text-2xl font-bold tabular-nums">{value}</p>
    <p className="mt-1 min-h-[3em] text-xs text-mute tabular-nums">{description}</p>
    {warning && <p className="text-xs font-semibold text-warning">{warning}</p>}
  </Card>
);

interface MetricCardProps {
  icon: ReactNode;
  label: string;
  value: string;
  note: string;
  /**
   * Left out, it reaches IconTile as undefined, and the default there, `accent`, applies.
   */
  tone?: ServiceTone;
}

/**
 * The value stays on one line and is cut off where the card is too narrow, so its title holds the
 * whole of it. The note wraps instead, even inside a long word.
 */
export const MetricCard = ({ icon, label, value, note, tone }: MetricCardProps) => (
  <Card className="min-w-0">
    <p className="flex items-center gap-2 text-xs font-semibold tracking-wider text-mute">
      <IconTile tone={tone}>{icon}</IconTile>
      {label}
    </p>
    <p className="mt-2 truncate font-mono text-xl font-bold" title={value}>
      {value}
    </p>
    <p className="text-xs wrap-anywhere text-mute tabular-nums">{note}</p>
  </Card>
);

/** Four figures beside each other, or two above two. */
export const MetricRow = ({ children }: { children: ReactNode }) => (
  <div className="grid grid-cols-2 gap-3 min-[1000px]:grid-cols-4">{children}</div>
);

interface SectionCardProps {
  title: string;
  description?: string;
  /**
   * Goes into the panel's place for actions, as small muted text; use it for a figure or a remark
   * about the whole section.
   */
  aside?: ReactNode;
  className?: string;
  children: ReactNode;
}

export const SectionCard = ({ title, description, aside, className, children }: SectionCardProps) => (
  <Panel
    title={title}
    actions={aside && <span className="text-xs text-mute tabular-nums">{aside}</span>}
    className={className}
  >
    {description && <p className="mb-3 text-xs text-mute">{description}</p>}
    {children}
  </Panel>
);

interface RatioRowProps {
  label: string;
  /**
   * Printed and drawn: 10 dollars with a maxDollars of 40 stand for a quarter of the bar. Rows
   * compare by eye only if they get the same maxDollars.
   */
  dollars: number;
  /** The amount that fills the bar. */
  maxDollars: number;
  /** Beside the amount: how much of what. */
  detail?: string | null;
  /**
   * CostBar looks its colour up without a default of its own, so RatioRow fills in `accent` first.
   */
  tone?: ServiceTone;
}

export const RatioRow = ({ label, dollars, maxDollars, detail, tone = 'accent' }: RatioRowProps) => (
  <div className="flex flex-col gap-1 py-1">
    <p className="flex items-baseline gap-3 text-sm">
      <span className="min-w-0 flex-1 truncate" title={label}>
        {label}
      </span>
      {detail && <span className="text-xs text-mute tabular-nums">{detail}</span>}
      <span className="font-semibold tabular-nums">{formatCostDollars(dollars)}</span>
    </p>
    <CostBar label={label} dollars={dollars} maxDollars={maxDollars} tone={tone} />
  </div>
);

interface CostBarProps {
  label: string;
  /**
   * 1 dollar of 1000 would be 0.1 percent of the bar, too little to see; hence the `least` of 0.02
   * that goes to Meter.
   */
  dollars: number;
  maxDollars: number;
  tone: ServiceTone;
}

/** Small amounts still show. */
export const CostBar = ({ label, dollars, maxDollars, tone }: CostBarProps) => (
  <Meter label={`${label}の費用`} value={dollars} max={maxDollars} least={0.02} fill={serviceLooks[tone].fill} />
);

interface DashboardHeadingProps {
  eyebrow: string;
  title: string;
  description: string;
  icon: ReactNode;
  tone: ServiceTone;
  /**
   * Their presence also stretches the header to the full width. The text between grows, which
   * pushes them to the far end.
   */
  actions?: ReactNode;
}

/**
 * Draws its own, larger tile instead of an IconTile, but takes the colours from the same `tile`
 * classes.
 */
export const DashboardHeading = ({ eyebrow, title, description, icon, tone, actions }: DashboardHeadingProps) => (
  <header className={clsx('theme-page-heading flex flex-wrap items-center gap-3', actions && 'w-full')}>
    <span className={clsx('flex size-11 items-center justify-center rounded-xl', serviceLooks[tone].tile)}>{icon}</span>
    <div className="min-w-0 flex-1">
      <Eyebrow>{eyebrow}</Eyebrow>
      <h2 className="text-lg leading-tight">{title}</h2>
      <p className="text-xs text-mute">{description}</p>
    </div>
    {actions && <div className="flex shrink-0 gap-2">{actions}</div>}
  </header>
);

interface ExternalDashboardLinkProps {
  href: string;
  label: string;
  title: string;
  /** The main one of a heading. */
  primary?: boolean;
}

/**
 * A real link that only looks like a button, so the browser's own link commands work on it.
 * `noreferrer` withholds this page's address from the target and also denies it a handle on this
 * window.
 */
export const ExternalDashboardLink = ({ href, label, title, primary }: ExternalDashboardLinkProps) => (
  <a
    href={href}
    title={title}
    target="_blank"
    rel="noreferrer"
    className={clsx(
      buttonLook('plain', 'small'),
      primary ? 'border-orange/60 bg-orange/12 hover:border-orange' : 'hover:border-accent hover:text-accent',
    )}
  >
    {label}
    <ArrowUpRight className="size-3.5" aria-hidden />
  </a>
);

/**
 * The message says what is absent, the optional error why. An error may hold long unbroken text,
 * so it may break anywhere.
 */
export const EmptyDashboard = ({ message, error }: { message: string; error?: string | null }) => (
  <div className="flex flex-col items-center gap-2 rounded-panel border border-dashed border-mute/40 px-6 py-12 text-center">
    <PackageOpen className="size-7 stroke-[1.5] text-mute" aria-hidden />
    <p className="text-sm font-semibold">{message}</p>
    {error && <p className="max-w-120 text-xs wrap-anywhere text-danger">{error}</p>}
  </div>
);
