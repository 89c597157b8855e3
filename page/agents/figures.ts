/** How every view tells what an account has left. */

/** The whole percentage left of a used share. */
export const remainingOf = (usedPercent: number): number => Math.min(Math.max(Math.round(100 - usedPercent), 0), 100);

export function meterTone(remaining: number): 'danger' | 'warning' | 'accent' {
  if (remaining <= 10) return 'danger';
  return remaining <= 30 ? 'warning' : 'accent';
}

/** The account used first has a name of its own; the spares are counted. */
export const accountName = (position: number): string => (position > 0 ? `予備${position}` : '主アカウント');
export const shortAccountName = (position: number): string => (position > 0 ? `予備${position}` : '主');

/** The time of a reset in Unix seconds; 0 says that none is known. */
export const resetTime = (seconds: number): string | null =>
  seconds > 0 ? new Date(seconds * 1000).toISOString() : null;
