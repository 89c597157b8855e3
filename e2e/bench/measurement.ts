/** One figure of `npm run bench`. Comparisons are taken side by side in one run, so they hold on any machine. */
export interface Measurement {
  name: string;
  /** The highest value that is still good. */
  limit: number;
  unit: string;
  measure(): Promise<Figure>;
}

export interface Figure {
  value: number;
  /** What the value was made from. */
  note?: string;
}

export function median(values: readonly number[]): number {
  const sorted = [...values].sort((a, b) => a - b);
  return sorted[Math.floor(sorted.length / 2)] ?? Number.NaN;
}
