/*
 * Draws the stations in two forms: an icon tile with a caption below for the main row, and a
 * bordered card for the other steps. Callers give the middle of a station and the component
 * subtracts half its own size, except for FinishedNode, whose place is fixed. All are placed
 * absolutely, so they need the unscaled canvas as their positioned ancestor. The outermost element
 * sets the colour through toned, and the inner tiles, captions and marks pick it up from CSS
 * variables. Nodes that render a list item expect the caller to supply the list around them.
 */
import clsx from 'clsx';
import { CircleCheck, type LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { COLOR_EXECUTION, COLOR_FIXED } from './enforceFigures';
import { toned } from './toned';

/** The stations of a campaign's diagram. Places and sizes are in the diagram's own units. */

interface StationProps {
  /**
   * The horizontal middle of the station, not its left edge.
   */
  x: number;
  title: string;
  detail: string;
  icon: LucideIcon;
}

interface CountedStationProps extends StationProps {
  /**
   * Rendered directly and not behind a condition, so a count of 0 still shows as 0.
   */
  metric: ReactNode;
  color: string;
  /** Something happens there now. */
  active: boolean;
  /** What the station has besides. */
  children?: ReactNode;
}

/**
 * Half of it is subtracted from x, so a station at 520 starts at 449. It is wider than the tile to
 * leave room for the caption. The tile is 76 wide and spans 482 to 558 there, which is where the
 * paths in EnforceEdges touch it; another tile size would leave gaps or overlaps.
 */
const PRIMARY_WIDTH = 142;

/** A station of the way that all tests take. */
export const PrimaryNode = ({ x, title, detail, metric, icon, color, active, children }: CountedStationProps) => (
  <li
    style={{ left: x - PRIMARY_WIDTH / 2, width: PRIMARY_WIDTH, ...toned(color) }}
    className="absolute top-[206px] z-2 flex flex-col items-center"
  >
    <span className="relative">
      {active && <span aria-hidden className="graph-glow inset-0" />}
      <Tile icon={icon} active={active} />
      <span className="absolute -top-2 -right-2 flex h-5 min-w-5 items-center justify-center rounded-full bg-(--tone-fill) px-1.5 text-xs leading-none font-bold whitespace-nowrap tabular-nums text-white">
        {metric}
      </span>
      {active && (
        <span
          role="img"
          aria-label="現在稼働中"
          className="absolute right-1.5 bottom-1.5 size-2.5 animate-pulse rounded-full bg-(--tone)"
        />
      )}
    </span>
    <Caption title={title} detail={detail} />
    {children}
  </li>
);

/**
 * Being active raises the tone from 48% to 76% in the border and from 8% to 18% in the fill. The
 * fill is mixed into the surface colour rather than made translucent, so the band behind the main
 * row does not show through.
 */
const Tile = ({ icon: Icon, active = false }: { icon: LucideIcon; active?: boolean }) => (
  <span
    className={clsx(
      'relative flex size-19 items-center justify-center rounded-[22px] border-2 text-(--tone-ink)',
      active
        ? 'border-(--tone)/76 bg-[color-mix(in_srgb,var(--tone)_18%,var(--surface))]'
        : 'border-(--tone)/48 bg-[color-mix(in_srgb,var(--tone)_8%,var(--surface))]',
    )}
  >
    <Icon aria-hidden className="size-8 stroke-[1.75]" />
  </span>
);

/**
 * The lines neither wrap nor get cut. Text wider than 138 pixels runs out over the sides, towards
 * the neighbouring station, so captions have to stay short.
 */
const Caption = ({ title, detail }: Pick<StationProps, 'title' | 'detail'>) => (
  <span className="mt-1 max-w-[138px] text-center whitespace-nowrap">
    <span className="block text-sm leading-tight font-bold">{title}</span>
    <span className="block text-xs leading-tight text-mute">{detail}</span>
  </span>
);

/** Where a test ends that found nothing wrong. */
export const FinishedNode = () => (
  <div style={toned(COLOR_FIXED)} className="absolute top-[206px] left-[1148px] z-2 flex w-19 flex-col items-center">
    <Tile icon={CircleCheck} />
    <Caption title="OK・完了" detail="次の周回へ" />
  </div>
);

/**
 * The position is left out because the card around the content places itself; only what is shown
 * inside comes through here.
 */
interface CardProps extends Pick<StationProps, 'title' | 'detail' | 'icon'> {
  /** The icon's tile in pixels. */
  tile: number;
}

/** What stands in a card: both lines are cut short rather than broken. */
const CardContent = ({ title, detail, icon: Icon, tile }: CardProps) => (
  <>
    <span
      style={{ width: tile, height: tile }}
      className="flex shrink-0 items-center justify-center rounded-lg bg-(--tone)/14 text-(--tone-ink)"
    >
      <Icon aria-hidden className="size-[55%]" />
    </span>
    <span className="min-w-0 flex-1 leading-tight">
      <span className="block truncate text-sm leading-tight font-bold">{title}</span>
      <span className="block truncate text-xs leading-tight text-mute">{detail}</span>
    </span>
  </>
);

/** A word or a figure on the upper right edge of a card. */
const CardMark = ({ children }: { children: ReactNode }) => (
  <span className="absolute -top-2.5 right-2.5 flex h-5 items-center rounded-full border border-(--tone)/55 bg-surface px-1.5 text-xs leading-none font-bold whitespace-nowrap text-(--tone-ink) tabular-nums">
    {children}
  </span>
);

/**
 * Shared by all cards. The user must set the tone on the same element and add size, place and
 * border colour. Each card's offset is half its size: ParallelNode is 140 by 46 and subtracts 70
 * and 23, RemediationNode is 178 wide and subtracts 89. Size and offset have to change together.
 */
const cardLook = 'absolute z-2 flex items-center gap-1.5 border bg-[color-mix(in_srgb,var(--tone)_5%,var(--surface))]';

/**
 * Takes colour and activity from the counted stations but not their metric, as this card carries a
 * fixed word in its mark.
 */
interface EnforceSystemNodeProps extends StationProps, Pick<CountedStationProps, 'color' | 'active'> {
  y: number;
  badge: string;
}

/**
 * The offsets 100 and 33 are half of 200 and 66. Placed at 410, 120 the card spans 310 to 510, and
 * the paths in EnforceEdges arrive at 310, 120 and leave from 510, 120.
 */
export const EnforceSystemNode = ({ x, y, color, active, badge, ...content }: EnforceSystemNodeProps) => (
  <div
    style={{ left: x - 100, top: y - 33, ...toned(color) }}
    className={clsx(
      cardLook,
      'h-[66px] w-[200px] rounded-2xl px-3',
      active ? 'border-(--tone)/58 shadow-[0_6px_20px_-6px_var(--tone)]' : 'border-(--tone)/35',
    )}
  >
    <CardContent {...content} tile={32} />
    <CardMark>{badge}</CardMark>
  </div>
);

/** A step inside a Sandbox. */
export const ParallelNode = ({ x, y, ...content }: StationProps & { y: number }) => (
  <li
    style={{ left: x - 70, top: y - 23, ...toned(COLOR_EXECUTION) }}
    className={clsx(cardLook, 'h-[46px] w-[140px] rounded-xl border-(--tone)/40 px-1.5')}
  >
    <CardContent {...content} tile={26} />
  </li>
);

/** A step of the way from a failure to its fix. */
export const RemediationNode = ({ x, metric, color, active, children, ...content }: CountedStationProps) => (
  <div
    style={{ left: x - 89, ...toned(color) }}
    className={clsx(
      cardLook,
      'top-[416px] h-18 w-[178px] rounded-2xl px-2',
      active ? 'border-(--tone)/60' : 'border-(--tone)/35',
    )}
  >
    <CardContent {...content} tile={28} />
    <CardMark>{metric}</CardMark>
    {children}
  </div>
);
