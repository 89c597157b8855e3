/*
 * Draws the nodes of the delivery graph: states, automation steps, review perspectives, the
 * terminal box and the small operations chips. The nodes hold no state; they turn a centre point
 * and the data they are given into absolutely positioned boxes. States, steps and perspectives
 * hand their tickets to TicketChips, which cuts the list and reports a click by identifier. The
 * chips hang outside the boxes of steps and perspectives, so the number of tickets does not shift
 * a box away from the point where its edges meet it.
 */
import clsx from 'clsx';
import type { LucideIcon } from 'lucide-react';
import type { BoardIssue } from '#shared/board/board';
import { COLOR_REVIEW, MAX_CHIPS, type Point, stageMeta } from './deliveryGraph';
import { NODE_SIZE, PERSPECTIVE_SIZE, STATE_WIDTH, TERMINAL_SIZE, TILE } from './deliveryGraphLayout';
import type { StationSummary } from './stations';
import { toned } from './toned';

/** What stands in the delivery graph. Places and sizes are the canvas's own units. */

/** Tickets shown at one of the automation's steps. */
const STEP_CHIPS = 2;

/**
 * Layout tables give centres, CSS wants the top left corner. A box of 40 by 20 around x 100, y 60
 * gets left 80 and top 50.
 */
const aroundCentre = ({ x, y }: Point, { width, height }: { width: number; height: number }) => ({
  left: x - width / 2,
  top: y - height / 2,
  width,
  height,
});

/**
 * Used for tooltips, since a chip has room for the identifier alone.
 */
const titled = ({ identifier, title }: BoardIssue) => `${identifier} ${title}`;

interface OpensTickets {
  onOpenTicket(identifier: string): void;
}

interface TicketChipsProps extends OpensTickets {
  tickets: readonly BoardIssue[];
  color: string;
  /**
   * Tickets shown as buttons before the rest is summed up; MAX_CHIPS where the caller sets none,
   * as StatusNode does.
   */
  max?: number;
  /** Why the tickets stand here. */
  reason?: string;
  className?: string;
}

/** The tickets that stand somewhere, each a way to its details. */
export function TicketChips({ tickets, color, max = MAX_CHIPS, reason, className, onOpenTicket }: TicketChipsProps) {
  // Callers can pass an empty list without checking: no empty, positioned span is left behind.
  if (tickets.length === 0) return null;
  // With five tickets and a max of 2, two become buttons and the other three are counted as +3,
  // with their titles in its tooltip, one to a line. With max tickets or fewer this is empty and
  // the counter is not drawn.
  const rest = tickets.slice(max);
  return (
    <span style={toned(color)} className={clsx('flex gap-0.5', className)}>
      {tickets.slice(0, max).map((issue) => (
        <button
          key={issue.id}
          type="button"
          title={reason ? `${titled(issue)}\n(${reason})` : titled(issue)}
          onClick={() => onOpenTicket(issue.identifier)}
          className="h-4 cursor-pointer rounded-[5px] border border-(--tone)/50 bg-[color-mix(in_srgb,var(--tone)_14%,var(--surface))] px-[3px] font-mono text-[12px] leading-none font-semibold tracking-tight whitespace-nowrap text-(--tone-ink) tabular-nums hover:border-(--tone) hover:bg-[color-mix(in_srgb,var(--tone)_30%,var(--surface))]"
        >
          {issue.identifier}
        </button>
      ))}
      {rest.length > 0 && (
        <span
          title={rest.map(titled).join('\n')}
          className="flex h-4 items-center rounded-full border border-line bg-well px-1.5 text-[11px] leading-none font-semibold text-mute tabular-nums"
        >
          +{rest.length}
        </span>
      )}
    </span>
  );
}

interface StatusNodeProps extends OpensTickets {
  name: string;
  /**
   * The centre of the icon tile, where edges meet the state, and not of the whole column with its
   * texts.
   */
  at: Point;
  /** None where the project has no such state. */
  station: StationSummary | undefined;
}

/** A state of the project. */
export function StatusNode({ name, at, station, onOpenTicket }: StatusNodeProps) {
  const { icon: Icon, description } = stageMeta(station?.state ?? { name, type: 'unstarted' });
  // Half of STATE_WIDTH centres the column sideways, but only half of TILE is taken off the top,
  // so the tile sits on the point. Height is left open: name, description and chips grow downwards
  // without moving the tile. TILE has to agree with the size-19 of the tiles below.
  const column = { left: at.x - STATE_WIDTH / 2, top: at.y - TILE / 2, width: STATE_WIDTH };
  // Drawn dashed and in muted colours, in the same column as a real state, so the edges of the
  // fixed layout still end at something. It has no counter and no chips.
  if (!station) {
    return (
      <div role="img" aria-label={`${name} 未設定`} style={column} className="absolute flex flex-col items-center">
        <span className="flex size-19 items-center justify-center rounded-[22px] border-2 border-dashed border-line bg-surface text-mute/60">
          <Icon className="size-8 stroke-[1.6]" />
        </span>
        <span className="mt-[3px] text-[15px] leading-5 font-bold text-mute">{name}</span>
        <span className="rounded-full border border-dashed border-line bg-surface px-2 text-[12px] leading-4 text-mute">
          未設定
        </span>
      </div>
    );
  }
  // These flags steer different things: hasTickets lights the glow, the stronger tile and the
  // pulsing dot, count fills the counter, and active decides whether the name is muted. The
  // counter shows count and not the length of issues, from which the chips are made.
  const { state, issues, count, active, hasTickets } = station;
  return (
    <div style={{ ...column, ...toned(state.color) }} className="absolute flex flex-col items-center">
      {hasTickets && <span className="graph-glow size-19" />}
      <span
        className={clsx(
          'relative flex size-19 items-center justify-center rounded-[22px] border-2 text-(--tone-ink)',
          hasTickets
            ? 'border-(--tone) bg-[color-mix(in_srgb,var(--tone)_20%,var(--surface))]'
            : 'border-(--tone)/45 bg-[color-mix(in_srgb,var(--tone)_7%,var(--surface))]',
        )}
      >
        <Icon aria-hidden className="size-8 stroke-[1.6]" />
        {hasTickets && (
          <span className="absolute -top-1 -right-1 size-3 animate-pulse rounded-full border-2 border-surface bg-(--tone)" />
        )}
      </span>
      <span className="relative mt-[3px] flex h-[19px] items-center gap-1 whitespace-nowrap">
        <span className={clsx('text-[15px] leading-5 font-bold', !active && 'text-mute')}>{name}</span>
        <span
          className={clsx(
            'min-w-5 rounded-full px-1.5 text-center text-[12px] leading-[16px] font-bold tabular-nums',
            count > 0 ? 'bg-(--tone-fill) text-white' : 'bg-hover text-mute',
          )}
        >
          {count}
        </span>
      </span>
      <span className="relative text-center text-[12px] leading-[14px] text-balance text-mute">{description}</span>
      <TicketChips
        tickets={issues}
        color={state.color}
        reason={`「${name}」のチケット`}
        onOpenTicket={onOpenTicket}
        className="relative mt-0.5 w-[138px] flex-wrap justify-center"
      />
    </div>
  );
}

interface SystemNodeProps extends OpensTickets {
  /**
   * The centre of the box alone; badge and chips lie outside it and do not count.
   */
  at: Point;
  icon: LucideIcon;
  color: string;
  label: string;
  detail: string;
  badge?: string;
  dashed?: boolean;
  compact?: boolean;
  /**
   * May be left out for a step at which no tickets are shown, such as triage; it then counts as
   * empty.
   */
  tickets?: readonly BoardIssue[];
  reason?: string;
  /** Leaves room for edges beside the tickets. */
  narrowChips?: boolean;
}

/** A step of the automation. */
export function SystemNode(props: SystemNodeProps) {
  const { at, icon: Icon, color, label, detail, badge, dashed, compact, tickets = [], reason, narrowChips } = props;
  // The chips are absolute at top-full, so they hang from the lower right corner and leave the box
  // at its fixed NODE_SIZE. By default they run to the left in one line as wide as they need; with
  // narrowChips they wrap within 100 px.
  return (
    <div
      style={{ ...aroundCentre(at, compact ? NODE_SIZE.compact : NODE_SIZE.normal), ...toned(color) }}
      className={clsx(
        'absolute flex items-center rounded-2xl border-[1.5px] border-(--tone)/60 bg-[color-mix(in_srgb,var(--tone)_7%,var(--surface))]',
        compact ? 'gap-1.5 px-1.5' : 'gap-2 px-2',
        dashed && 'border-dashed',
      )}
    >
      <span
        className={clsx(
          'flex shrink-0 items-center justify-center rounded-[10px] bg-(--tone)/16 text-(--tone-ink)',
          compact ? 'size-7' : 'size-8',
        )}
      >
        <Icon aria-hidden className="size-[18px]" />
      </span>
      <span className="min-w-0">
        <span
          className={clsx(
            'block font-mono leading-[17px] font-bold tracking-tighter whitespace-nowrap',
            compact ? 'text-[13px]' : 'text-[14px]',
          )}
        >
          {label}
        </span>
        <span className="block text-[11.5px] leading-[14px] [word-break:auto-phrase] text-mute">{detail}</span>
      </span>
      {badge && (
        <span className="absolute -top-[9px] right-2 rounded-full border border-(--tone)/55 bg-surface px-1.5 text-[11px] leading-[15px] font-bold whitespace-nowrap text-(--tone-ink) [font-feature-settings:'palt']">
          {badge}
        </span>
      )}
      <TicketChips
        tickets={tickets}
        color={color}
        max={STEP_CHIPS}
        reason={reason}
        onOpenTicket={props.onOpenTicket}
        className={clsx('absolute top-full right-0 mt-1 justify-end', narrowChips ? 'w-[100px] flex-wrap' : 'w-max')}
      />
    </div>
  );
}

/**
 * There is no reason prop, unlike for a step: the text is fixed in the component, as is the review
 * colour. The chips get a top but no left, so the centring of the flex box also places them in the
 * middle under it, even when they are wider than the box.
 */
interface PerspectiveNodeProps extends OpensTickets {
  at: Point;
  icon: LucideIcon;
  label: string;
  tickets: readonly BoardIssue[];
}

/** One of the views under which a change is reviewed, all at the same time. */
export const PerspectiveNode = ({ at, icon: Icon, label, tickets, onOpenTicket }: PerspectiveNodeProps) => (
  <div
    style={{ ...aroundCentre(at, PERSPECTIVE_SIZE), ...toned(COLOR_REVIEW) }}
    className="absolute flex items-center justify-center gap-1 rounded-xl border-[1.5px] border-(--tone)/60 bg-surface text-[12.5px] font-bold whitespace-nowrap [font-feature-settings:'palt']"
  >
    <Icon aria-hidden className="size-[15px] shrink-0 text-(--tone-ink)" />
    {label}
    <TicketChips
      tickets={tickets}
      color={COLOR_REVIEW}
      max={STEP_CHIPS}
      reason="レビュー中のチケット"
      onOpenTicket={onOpenTicket}
      className="absolute top-full mt-1 w-max"
    />
  </div>
);

/**
 * Either state may be undefined and its row is then skipped; the canvas draws the box only if at
 * least one exists. The size is fixed, and a single row is centred in the height. Only counts are
 * shown, so no click handler is needed.
 */
interface TerminalNodeProps {
  at: Point;
  canceled: StationSummary | undefined;
  duplicate: StationSummary | undefined;
}

/** Where tickets end without a result. */
export const TerminalNode = ({ at, canceled, duplicate }: TerminalNodeProps) => (
  <div
    style={aroundCentre(at, TERMINAL_SIZE)}
    className="absolute flex flex-col justify-center gap-0.5 rounded-xl border border-line bg-surface px-3 text-[13px] leading-[18px]"
  >
    <span className="text-[10px] leading-[14px] font-bold tracking-[0.16em] text-mute">TERMINAL</span>
    {[canceled, duplicate].map(
      (station) =>
        station && (
          <span key={station.state.id} className="flex items-center gap-1.5">
            <span className="size-2 rounded-full" style={{ background: station.state.color }} />
            <span className="flex-1 truncate">{station.state.name}</span>
            <span className="font-bold text-mute tabular-nums">{station.count}</span>
          </span>
        ),
    )}
  </div>
);

/**
 * Carries no point and no tickets: unlike the nodes it is not positioned by itself but stands in
 * the flex row that the canvas places.
 */
interface OpsChipProps {
  icon: LucideIcon;
  label: string;
  detail: string;
}

/** What the automation does besides, wherever tickets stand. */
export const OpsChip = ({ icon: Icon, label, detail }: OpsChipProps) => (
  <span className="flex items-center gap-1.5 rounded-xl border border-line bg-surface px-2 py-1 whitespace-nowrap">
    <Icon aria-hidden className="size-4 shrink-0 text-mute" />
    <span>
      <span className="block font-mono text-[12px] leading-4 font-bold">{label}</span>
      <span className="block text-[11px] leading-[14px] text-mute">{detail}</span>
    </span>
  </span>
);
