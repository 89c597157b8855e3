import { useEffect, useState } from 'react';

const MINUTE = 60;
const HOUR = 60 * MINUTE;
const DAY_IN_HOURS = 24;
const DAYS_BEFORE_DATE = 30;
/** Nearer than this, in either direction, is now. */
const NOW_IN_SECONDS = 45;
const RECENT_MS = 15_000;

const twoDigits = (value: number) => String(value).padStart(2, '0');

export function relativeTime(time: string, now = Date.now()): string {
  const seconds = Math.floor((now - Date.parse(time)) / 1000);
  if (seconds <= -NOW_IN_SECONDS) return futureRelativeTime(-seconds);
  if (seconds < NOW_IN_SECONDS) return 'たった今';
  const minutes = Math.floor(seconds / MINUTE);
  if (minutes < 60) return `${minutes}分前`;
  const hours = Math.floor(seconds / HOUR);
  if (hours < DAY_IN_HOURS) return `${hours}時間前`;
  const days = Math.floor(hours / DAY_IN_HOURS);
  if (days < DAYS_BEFORE_DATE) return `${days}日前`;
  const date = new Date(time);
  return `${date.getMonth() + 1}/${date.getDate()}`;
}

/** Each unit is rounded from the one before, so 59.5 minutes already read as an hour. */
function futureRelativeTime(seconds: number): string {
  const minutes = Math.round(seconds / MINUTE);
  if (minutes < 60) return `あと${minutes}分`;
  const hours = Math.round(minutes / 60);
  if (hours < DAY_IN_HOURS) return `あと${hours}時間`;
  return `あと${Math.round(hours / DAY_IN_HOURS)}日`;
}

export function formatLocalDateTime(time: string): string {
  const date = new Date(time);
  if (Number.isNaN(date.getTime())) return '-';
  const day = [date.getFullYear(), twoDigits(date.getMonth() + 1), twoDigits(date.getDate())].join('/');
  return `${day} ${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
}

/** Month, day and time as people here write them, such as "3/5 09:07". */
export function formatDayAndTime(text: string): string {
  const date = new Date(text);
  if (Number.isNaN(date.getTime())) return text;
  return date.toLocaleString('ja-JP', { month: 'numeric', day: 'numeric', hour: '2-digit', minute: '2-digit' });
}

/** Hours and minutes. */
export function formatClock(time: string | null): string {
  const date = new Date(time ?? Number.NaN);
  if (Number.isNaN(date.getTime())) return '--:--';
  return `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
}

/** Hours, minutes and seconds of the last refresh. */
export function timeLabel(time: string | null): string {
  if (time === null) return '--:--:--';
  const date = new Date(time);
  return [date.getHours(), date.getMinutes(), date.getSeconds()].map(twoDigits).join(':');
}

export function isRecentlyUpdated(time: string, now = Date.now(), threshold = RECENT_MS): boolean {
  return now - Date.parse(time) < threshold;
}

/** The current time, renewed every `interval` milliseconds, for texts such as "3分前" that age on the screen. */
export function useNow(interval = 60_000): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), interval);
    return () => clearInterval(timer);
  }, [interval]);
  return now;
}
