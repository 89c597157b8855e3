/*
 * Holds the labels of machine states and pools and turns raw values into what is shown: names,
 * running times and dates. It also recognises tickets, by their web address or inside a title. The
 * functions are independent of each other, and those that read a date expect that it may be
 * unreadable.
 */
import { PLATFORM_ORIGIN } from '#shared/core/platform';
import type { IntegrationVm } from '#shared/tests/fleet';

/** The words and figures that every view of a machine shares. */

export const VM_STATES = {
  busy: { label: '使用中', description: '結合テストのタスクを実行しています', tone: 'accent' },
  idle: { label: '空き', description: '新しいテストを受け付けられる状態です', tone: 'success' },
  offline: { label: 'オフライン', description: '実行基盤と接続されていません', tone: 'neutral' },
} as const satisfies Record<IntegrationVm['state'], object>;

export const POOL_LABEL: Readonly<Record<IntegrationVm['pool'], string>> = {
  integration: 'テスト用プール',
  agent: '実装用プール',
  deploy: 'デプロイ用プール',
};

/**
 * Only null falls back to the name, so a machine with the number 0 is still shown by its number.
 */
export const vmDisplayName = ({ number, name }: Pick<IntegrationVm, 'number' | 'name'>): string =>
  number === null ? name : `Sandbox ${number}`;

/** How long a job has been running. Null when nobody can tell. */
export function elapsedLabel(startedAt: string | null, now = Date.now()): string | null {
  const elapsed = now - Date.parse(startedAt ?? '');
  // Negated because NaN fails each comparison: an unreadable start gives null just as one in the
  // future does.
  if (!(elapsed >= 0)) return null;
  const minutes = Math.floor(elapsed / 60_000);
  if (minutes < 1) return '1分未満';
  // 125 minutes become 2 hours and 5 minutes. 60 become 1 and 0, and the zero part is left out
  // below. At least one part remains, since minutes is 1 or more here.
  const [hours, rest] = [Math.floor(minutes / 60), minutes % 60];
  return [hours > 0 && `${hours}時間`, rest > 0 && `${rest}分`].filter(Boolean).join('');
}

/**
 * Made once and reused. Without a timeZone it shows the local time of whoever looks.
 */
const dateTime = new Intl.DateTimeFormat('ja-JP', {
  month: 'short',
  day: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
  second: '2-digit',
});

/**
 * A value that can't be read as a date is shown as it came, since format would throw on NaN.
 */
export function formatDateTime(value: string): string {
  const time = Date.parse(value);
  return Number.isNaN(time) ? value : dateTime.format(time);
}

export const isTicketWebUrl = (url: string): boolean =>
  url.startsWith(`${PLATFORM_ORIGIN}/t/`) &&
  /^[A-Z][A-Z0-9]{0,9}-\d{1,9}$/.test(url.slice(`${PLATFORM_ORIGIN}/t/`.length));

/** The ticket that a run's title speaks of. */
export const ticketIdentifierIn = (title: string): string | null => /\b[A-Z][A-Z0-9]+-\d+\b/.exec(title)?.[0] ?? null;
