/** Whole dollars from a hundred up, cents below. */
export const formatCostDollars = (dollars: number): string =>
  dollars >= 100 ? `$${formatCount(dollars)}` : `$${dollars.toFixed(2)}`;

/** A count as a whole number, with commas between the thousands. */
export const formatCount = (count: number): string => Math.round(count).toLocaleString('en-US');
