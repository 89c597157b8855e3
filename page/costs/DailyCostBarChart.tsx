/*
 * Draws one column a day with its amount, a bar and a date, in a strip that scrolls sideways when
 * the days need more room. `barLayout` decides from the measured width and the number of bars how
 * amounts and dates are written and whether to scroll to the newest day. Bars may be split by
 * service; `partsOf` does that for both the drawing and the tooltip, so the two show the same
 * parts in the same order.
 */
import clsx from 'clsx';
import { useLayoutEffect, useRef } from 'react';
import { useElementWidth } from '../shell';
import { formatCostDollars } from './amounts';
import { type AmountMode, barLayout, formatCompactDollars } from './barLayout';
import { serviceLooks } from './serviceLooks';

/** The parts of a bar, from the bottom up. */
const SERIES = [
  { key: 'cloudflare', label: 'Cloudflare', look: serviceLooks.cloudflare },
  { key: 'gcp', label: 'Google Cloud', look: serviceLooks.google },
  { key: 'github', label: 'GitHub', look: serviceLooks.github },
] as const;
/**
 * Comes from `SERIES`, so a service added there is also demanded in the segments of each bar.
 */
type SeriesKey = (typeof SERIES)[number]['key'];

/**
 * `dollars` is the whole bar and should equal the sum of its segments, as their heights are shares
 * of it. The chart cuts five characters off `date`, which turns YYYY-MM-DD into MM-DD, and uses it
 * as key, so a day may occur only once.
 */
export interface CostBar {
  date: string;
  dollars: number;
  /** What the amount is made of. */
  segments?: Readonly<Record<SeriesKey, number>>;
}

/**
 * Parts of zero drop out. This also spares `Bar` a division by zero on a day without costs.
 */
const partsOf = ({ segments }: CostBar) =>
  segments
    ? SERIES.map((series) => ({ ...series, dollars: segments[series.key] })).filter(({ dollars }) => dollars > 0)
    : [];

export function barTitle(bar: CostBar): string {
  const parts = partsOf(bar).map(({ label, dollars }) => `${label} ${formatCostDollars(dollars)}`);
  const total = `${bar.date}: +${formatCostDollars(bar.dollars)}`;
  return parts.length > 0 ? `${total}（${parts.join('・')}）` : total;
}

/** One bar a day, the oldest first. The amounts are always written out, as well as the width allows. */
export function DailyCostBarChart({ bars }: { bars: readonly CostBar[] }) {
  // The same element is measured for the layout and scrolled to the newest day.
  const scroller = useRef<HTMLDivElement>(null);
  const { minWidth, amountMode, dateStep, scrollsToNewest } = barLayout(useElementWidth(scroller), bars.length);
  const count = bars.length;
  // Runs again only when the count or the need to scroll changes, so other renders leave the
  // reader's position alone.
  useLayoutEffect(() => {
    if (scrollsToNewest && scroller.current) scroller.current.scrollLeft = scroller.current.scrollWidth;
  }, [scrollsToNewest, count]);

  // The 1 keeps the divisor above zero, for an empty list too. Days of 0.25 and 0.5 dollars thus
  // reach a quarter and half of the height.
  const most = Math.max(...bars.map(({ dollars }) => dollars), 1);
  return (
    <div className="flex min-w-0 flex-col gap-3">
      {bars.some(({ segments }) => segments) && <Legend />}
      <section
        ref={scroller}
        aria-label="日次費用の加算額（米ドル）"
        className="overflow-x-auto overflow-y-hidden [scrollbar-width:thin]"
      >
        <div className="flex h-[154px] gap-1 px-2" style={{ minWidth: minWidth ?? undefined }}>
          {bars.map((bar, index) => {
            // Counting from the newest day makes sure that it always has its date. With 8 bars and
            // a step of 3, the dates stand at indexes 1, 4 and 7.
            const distance = count - 1 - index;
            return (
              <div
                key={bar.date}
                role="img"
                title={barTitle(bar)}
                aria-label={`${bar.date}に${formatCostDollars(bar.dollars)}加算`}
                className="flex min-w-0 flex-1 flex-col items-center tabular-nums hover:bg-hover"
              >
                <Amount dollars={bar.dollars} mode={amountMode} isLower={distance % 2 === 0} />
                <Bar bar={bar} share={bar.dollars / most} />
                <span className="h-[13px] text-[9px] leading-[13px] whitespace-nowrap text-mute">
                  {distance % dateStep === 0 && bar.date.slice(5)}
                </span>
              </div>
            );
          })}
        </div>
      </section>
    </div>
  );
}

const Legend = () => (
  <ul className="flex justify-end gap-4 text-xs text-mute">
    {SERIES.map(({ key, label, look }) => (
      <li key={key} className="flex items-center gap-1.5">
        <span className={clsx('size-2.5 rounded-xs', look.fill)} />
        {label}
      </li>
    ))}
  </ul>
);

/**
 * The staggered height holds two lines of 11px. The padding in `Amount` moves every second amount
 * down to the lower one.
 */
const amountLooks: Record<AmountMode, string> = {
  full: 'h-[18px] text-[10px] leading-[18px] font-semibold',
  compact: 'h-[13px] text-[9px] leading-[13px]',
  staggered: 'h-[22px] text-[9px] leading-[11px]',
};

/** Staggered amounts are wider than their bars, so neighbours stand on different levels. */
const Amount = ({ dollars, mode, isLower }: { dollars: number; mode: AmountMode; isLower: boolean }) => (
  <span
    className={clsx('shrink-0 whitespace-nowrap', amountLooks[mode], mode === 'staggered' && isLower && 'pt-[11px]')}
  >
    {mode === 'full' ? `+${formatCostDollars(dollars)}` : formatCompactDollars(dollars)}
  </span>
);

/** `share` is the bar's part of the highest one. Days without costs keep a trace. */
function Bar({ bar, share }: { bar: CostBar; share: number }) {
  // Share of the bar already filled, in percent from the bottom.
  let below = 0;
  return (
    <div className="flex min-h-0 w-full max-w-10 flex-1 items-end">
      <svg aria-hidden className="w-full rounded-t-[3px]" style={{ height: `${Math.max(share * 100, 2)}%` }}>
        {!bar.segments && <rect width="100%" height="100%" className="fill-current text-accent" />}
        {partsOf(bar).map(({ key, dollars, look }) => {
          // SVG counts `y` from the top, hence the 100 minus `below`. In a bar of 8 dollars, a
          // first part of 6 is 75% high at y 25%, and the next of 2 is 25% high at y 0%.
          const height = (dollars / bar.dollars) * 100;
          below += height;
          return (
            <rect
              key={key}
              y={`${100 - below}%`}
              width="100%"
              height={`${height}%`}
              className={clsx('fill-current', look.ink)}
            />
          );
        })}
      </svg>
    </div>
  );
}
