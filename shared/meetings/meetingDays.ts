/** Days of meetings and their tickets are days in Japan, wherever the computer stands. Japan has no summer time. */

export const DAY_MS = 86_400_000;
const JAPAN_AHEAD_MS = 9 * 3_600_000;

/** The day in Japan at a moment, or so many days later, as YYYY-MM-DD. */
export const japanDate = (moment: Date, days = 0): string =>
  new Date(moment.getTime() + JAPAN_AHEAD_MS + days * DAY_MS).toISOString().slice(0, 10);

/** When a day begins in Japan, in milliseconds. */
export const startOfJstDay = (date: string): number => Date.parse(`${date}T00:00:00+09:00`);
