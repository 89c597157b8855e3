/*
 * Checks the wording of times at the edges between units, against a fixed present that is passed
 * in.
 */
import { expect, test } from 'vitest';
import { formatLocalDateTime, isRecentlyUpdated, relativeTime, timeLabel } from './time';

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
/** Local, because the dates are shown in the machine's time zone. */
const NOW = new Date(2026, 3, 6, 12).getTime();
/**
 * A negative argument gives a time in the future.
 */
const ago = (ms: number) => new Date(NOW - ms).toISOString();

// The past is rounded down and the future to the nearest unit: 45 seconds ago read as 0 minutes,
// 45 seconds ahead as 1. Likewise 23.5 hours ahead round to 24 and so become one day.
test.each([
  [44 * SECOND, 'たった今'],
  [45 * SECOND, '0分前'],
  [60 * SECOND, '1分前'],
  [59 * MINUTE, '59分前'],
  [60 * MINUTE, '1時間前'],
  [DAY - MINUTE, '23時間前'],
  [DAY, '1日前'],
  [29 * DAY, '29日前'],
  [30 * DAY, '3/7'],
  [-44 * SECOND, 'たった今'],
  [-45 * SECOND, 'あと1分'],
  [-90 * SECOND, 'あと2分'],
  [-3570 * SECOND, 'あと1時間'],
  [-89 * MINUTE, 'あと1時間'],
  [-90 * MINUTE, 'あと2時間'],
  [-23.5 * HOUR, 'あと1日'],
  [-36 * HOUR, 'あと2日'],
])('%i ms ago reads "%s"', (ms, text) => {
  expect(relativeTime(ago(ms), NOW)).toBe(text);
});

test('dates and times have fixed widths, and a dash for what is no time', () => {
  const time = new Date(2026, 0, 3, 9, 5, 3).toISOString();
  expect(formatLocalDateTime(time)).toBe('2026/01/03 09:05');
  expect(['', 'not a date'].map(formatLocalDateTime)).toEqual(['-', '-']);
  expect([time, null].map(timeLabel)).toEqual(['09:05:03', '--:--:--']);
});

test('recent means less than 15 seconds old', () => {
  // The limit itself is no longer recent, while a future time has a negative age and passes.
  const recent = [14_900, 15_000, -DAY].map((ms) => isRecentlyUpdated(ago(ms), NOW));
  expect(recent).toEqual([true, false, true]);
  expect(isRecentlyUpdated('not a date', NOW)).toBe(false);
});
