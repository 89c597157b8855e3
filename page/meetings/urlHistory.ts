/*
 * Keeps the addresses of read meetings in the browser's storage.
 */
import { z } from '#shared/lib/schema';
import { meetingSourceUrlSchema } from '#shared/meetings/meetingImport';
import { readStoredRecord, writeStorage } from '../shell';

const MEETING_URL_HISTORY_KEY = 'quillmark.meeting-url-history.v1';
const MEETING_URL_HISTORY_LIMIT = 10;

/**
 * Duplicates go before the cut, so they take no place from other addresses; a repeated one keeps
 * its first position.
 */
const newest = (urls: readonly string[]) => [...new Set(urls)].slice(0, MEETING_URL_HISTORY_LIMIT);

/** The meetings that were read last, newest first. */
export function loadMeetingUrlHistory(): string[] {
  const stored = readStoredRecord(MEETING_URL_HISTORY_KEY, z.array(z.unknown())) ?? [];
  // Entries that fail the schema vanish one by one, without costing the rest.
  return newest(stored.flatMap((url) => meetingSourceUrlSchema.safeParse(url).data ?? []));
}

export function rememberMeetingUrl(url: string): string[] {
  // Put in front, so a known address moves to the top.
  const history = newest([url, ...loadMeetingUrlHistory()]);
  writeStorage(MEETING_URL_HISTORY_KEY, JSON.stringify(history));
  return history;
}
