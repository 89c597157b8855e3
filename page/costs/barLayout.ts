/** How the bars of a chart share its width, and how their amounts are written then. Widths in pixels. */

const AMOUNT_LABEL_MIN_PX = 44;
const COMPACT_LABEL_MIN_PX = 28;
const DATE_LABEL_MIN_PX = 30;
/** Narrower bars than this cannot be read: the chart scrolls instead. */
const FIT_MIN_PX = 18;
const SCROLL_BAR_PX = 18;
/** As long as the chart's width is not known. */
const UNMEASURED_BAR_PX = 48;

/** "staggered": short amounts, on two levels by turns. */
export type AmountMode = 'full' | 'compact' | 'staggered';

interface BarLayout {
  /** Null: the bars fill the chart. */
  minWidth: number | null;
  amountMode: AmountMode;
  /** Every so many bars, counted back from the newest, have their date under them. */
  dateStep: number;
  scrollsToNewest: boolean;
}

function amountModeFor(barWidth: number): AmountMode {
  if (barWidth >= AMOUNT_LABEL_MIN_PX) return 'full';
  return barWidth >= COMPACT_LABEL_MIN_PX ? 'compact' : 'staggered';
}

/** `chartWidth` is 0 until it is measured. */
export function barLayout(chartWidth: number, count: number): BarLayout {
  if (chartWidth <= 0 || count === 0) {
    return { minWidth: count * UNMEASURED_BAR_PX, amountMode: 'full', dateStep: 1, scrollsToNewest: false };
  }
  const barWidth = chartWidth / count;
  if (barWidth < FIT_MIN_PX) {
    return {
      minWidth: count * SCROLL_BAR_PX,
      amountMode: 'staggered',
      dateStep: Math.ceil(DATE_LABEL_MIN_PX / SCROLL_BAR_PX),
      scrollsToNewest: true,
    };
  }
  return {
    minWidth: null,
    amountMode: amountModeFor(barWidth),
    dateStep: Math.max(Math.ceil(DATE_LABEL_MIN_PX / barWidth), 1),
    scrollsToNewest: false,
  };
}

/** An amount in a few characters. */
export function formatCompactDollars(dollars: number): string {
  if (dollars >= 1000) return `$${(dollars / 1000).toFixed(1)}k`;
  return `$${dollars.toFixed(dollars >= 100 ? 0 : 1)}`;
}
