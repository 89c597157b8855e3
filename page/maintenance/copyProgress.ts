import type { CopyProgress, CopyStatus } from '#shared/maintenance/copies';

/** How far a copy has come that the platform makes in the background, and how long it will still take. */

const COPY_RUNNING_STATUSES: readonly CopyStatus[] = ['previewing', 'applying', 'rolling_back'];
export const isCopyRunning = (status: CopyStatus): boolean => COPY_RUNNING_STATUSES.includes(status);

interface Sample {
  at: number;
  completed: number;
}
interface Samples {
  first: Sample;
  latest: Sample;
}

interface CopyEta {
  perMinute: number | null;
  remainingMs: number | null;
  percent: number | null;
}

/** A rate from a shorter time says little. */
const MIN_ELAPSED_MS = 15_000;

/** The first and the latest count of each step since it began, by copy and phase. */
const observed = new Map<string, Samples>();

/** Takes note of a count. One that was seen before changes nothing, however often the page is drawn. */
export function observeCopyProgress(key: string, completed: number, at: number): Samples {
  const known = observed.get(key);
  if (known && completed === known.latest.completed) return known;
  const latest = { at, completed };
  const hasRestarted = !known || completed < known.latest.completed;
  const samples = { first: hasRestarted ? latest : known.first, latest };
  observed.set(key, samples);
  return samples;
}

export function estimateCopyEta({ first, latest }: Samples, total: number): CopyEta {
  const percent = total > 0 ? Math.min(Math.max(Math.round((latest.completed / total) * 100), 0), 100) : null;
  const elapsed = latest.at - first.at;
  const grown = latest.completed - first.completed;
  if (elapsed < MIN_ELAPSED_MS || grown <= 0) return { perMinute: null, remainingMs: null, percent };
  const rate = grown / elapsed;
  return {
    perMinute: Math.round(rate * 60_000),
    remainingMs: total > 0 ? Math.max((total - latest.completed) / rate, 0) : null,
    percent,
  };
}

export function copyEtaFor(copyId: string, { phase, completed, total }: CopyProgress): CopyEta {
  return estimateCopyEta(observeCopyProgress(`${copyId}:${phase}`, completed, Date.now()), total);
}

export function formatRemaining(milliseconds: number): string {
  const minutes = Math.round(milliseconds / 60_000);
  if (minutes < 1) return '1分未満';
  if (minutes < 60) return `約${minutes}分`;
  const rest = minutes % 60;
  return `約${Math.floor(minutes / 60)}時間${rest === 0 ? '' : `${rest}分`}`;
}

const grouped = (count: number): string => count.toLocaleString('ja-JP');

/** How much is done, in the units that the platform counts. */
export function progressText({ unit, completed, total }: CopyProgress): string {
  if (unit === 'chunk') return `${grouped(completed)} 区間を処理済み`;
  if (unit === 'collection') return `${grouped(completed)} / ${grouped(total)} コレクション`;
  if (total > 0) return `${grouped(Math.min(completed, total))} / ${grouped(total)} 件`;
  return completed > 0 ? `${grouped(completed)} 件を処理済み（総件数は未取得）` : '件数を数えています';
}

/** How far, how long and how fast, as far as it is known. */
export function etaText({ percent, remainingMs, perMinute }: CopyEta, unit: CopyProgress['unit']): string {
  return [
    percent === null ? null : `${percent}%`,
    remainingMs === null ? null : `残り${formatRemaining(remainingMs)}`,
    perMinute === null || unit === 'collection' ? null : `毎分約${grouped(perMinute)}件`,
  ]
    .filter((part) => part !== null)
    .join(' ・ ');
}
