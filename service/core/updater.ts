/*
 * Connects the desktop's updater with the page. Events of the updater become an UpdateStatus,
 * which is remembered and pushed to every window; the page can also ask for the remembered one,
 * start a check or an install, and read the release notes. Checks run by timer too, but only in a
 * packaged app. registerUpdaterHandlers sets the address and the event callback, and without that
 * callback no check would change the status.
 */
import { answer, handle, push } from '#bridge/service';
import { desktop, type UpdateEvent } from '#desktop';
import type { UpdateStatus } from '#shared/core/updates';
import { Failure } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import { site } from '#shared/site';
import { fetchOutside } from './outside';

const FIRST_CHECK_MS = 4000;
const CHECK_INTERVAL_MS = 6 * 60 * 60 * 1000;
const NOTES_FAILED = '取得できませんでした';

/**
 * Kept for a page that loads after the last push and asks with updater:getStatus.
 */
let lastStatus: UpdateStatus = { state: 'idle' };

function broadcast(status: UpdateStatus): void {
  lastStatus = status;
  for (const window of desktop.windows.all()) push(window, 'updater:status', status);
}

function statusOf(event: UpdateEvent): UpdateStatus {
  switch (event.kind) {
    case 'progress':
      return { state: 'downloading', percent: Math.round(event.percent) };
    case 'available':
    case 'downloaded':
      return { state: event.kind, version: event.version };
    case 'error':
      return { state: 'error', message: event.message };
    // The remaining kinds carry no data, and their name serves as the state unchanged.
    default:
      return { state: event.kind };
  }
}

async function check(): Promise<void> {
  if (!desktop.app.packaged) throw new Failure('開発モードでは更新を確認できません');
  await desktop.updates.check();
}

/** The page gets its answer before the console quits. */
function install(): void {
  setTimeout(() => desktop.updates.quitAndInstall(), 300);
}

/**
 * Absent and null both become an empty text, so a reply of {} passes the schema below, while a
 * number as version fails it.
 */
const text = z
  .string()
  .nullish()
  .transform((value) => value ?? '');
const publishedNotesSchema = z.object({ version: text, notes: text });

async function releaseNotes() {
  // Resolved relative to the address: with a final slash, /app/ gives /app/release-notes.json, but
  // /app gives /release-notes.json.
  const reply = await fetchOutside(new URL('release-notes.json', site.UPDATE_URL).href);
  if (!reply.ok) throw new Failure(`HTTP ${reply.status}`);
  const published = publishedNotesSchema.safeParse(await reply.json());
  if (!published.success) throw new Failure(NOTES_FAILED);
  return published.data;
}

export function registerUpdaterHandlers(): void {
  desktop.updates.configure({ address: site.UPDATE_URL, fetch: fetchOutside }, (event) => broadcast(statusOf(event)));
  handle('updater:getStatus', () => lastStatus);
  handle('app:getVersion', () => desktop.app.version);
  answer('updater:check', '更新を確認できませんでした', check);
  answer('updater:install', '更新を開始できませんでした', install);
  answer('updater:releaseNotes', NOTES_FAILED, releaseNotes);
}

export function startUpdateChecks(): void {
  // Without this, each timed check would only throw the error of an unpackaged run.
  if (!desktop.app.packaged) return;
  // The page learns of a failure from the updater's own event.
  const checkQuietly = () => check().catch(console.error);
  setTimeout(checkQuietly, FIRST_CHECK_MS);
  // Counted from the start and not from the first check, so the second check comes six hours after
  // this call.
  setInterval(checkQuietly, CHECK_INTERVAL_MS);
}
