/*
 * Puts tickets under the Japanese calendar day of their creation. The entries are sorted once by
 * time and then dealt out to their days in that order, so the members of a group need no sort of
 * their own.
 */
import { japanDate } from '#shared/meetings/meetingDays';
import type { MeetingEntry } from './meetingList';

export interface DayGroup {
  /** In Japan, as YYYY-MM-DD; empty when nobody knows. */
  day: string;
  entries: MeetingEntry[];
}

function dayOf(time: string): string {
  const moment = new Date(time);
  return Number.isNaN(moment.getTime()) ? '' : japanDate(moment);
}

const falling = (a: string | number, b: string | number) => (a === b ? 0 : a < b ? 1 : -1);

/** The tickets by the day on which they were created, newest first. */
export function groupMeetingDays(entries: readonly MeetingEntry[]): DayGroup[] {
  const groups = new Map<string, MeetingEntry[]>();
  // Equal times fall back to the identifier compared as text, and a time that cannot be parsed
  // counts as 0.
  const sorted = entries.toSorted(
    ({ issue: a }, { issue: b }) =>
      falling(Date.parse(a.createdAt) || 0, Date.parse(b.createdAt) || 0) || falling(a.identifier, b.identifier),
  );
  for (const entry of sorted) {
    const day = dayOf(entry.issue.createdAt);
    const group = groups.get(day);
    if (group) group.push(entry);
    else groups.set(day, [entry]);
  }
  // An empty day compares lower than a written date, so tickets without a readable time come last.
  return Array.from(groups, ([day, members]) => ({ day, entries: members })).sort((a, b) => falling(a.day, b.day));
}
