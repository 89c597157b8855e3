/*
 * Looks for a newer version in the feed and installs it beside the running one, telling each step
 * through `emit`. `configure` has to come before the first check, since the feed and the listener
 * have no value until then. A check ends once the answer is known, while the installation goes on
 * by itself.
 */
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { app, restart } from './app';
import type { UpdateEvent, UpdateFeed, Updates } from './desktop';
import { addVersion, checkWritable, hasVersion, startNext } from './installed-versions';
import { newestPackage, type Package } from './update-feed';

let feed: UpdateFeed;
let emit: (event: UpdateEvent) => void;
let checking: Promise<void> | null = null;
let installing = false;

async function check(): Promise<void> {
  emit({ kind: 'checking' });
  try {
    const folder = join(app.dataFolder(), 'updates');
    const newest = await newestPackage(feed, folder, (percent) => emit({ kind: 'progress', percent }));
    if (!newest || !isNewer(newest.version)) return emit({ kind: 'none' });
    emit({ kind: 'available', version: newest.version });
    // Not awaited, so the check does not last as long as the download. `install` reports its own
    // errors as events, and the flag keeps a later check from starting a second one.
    if (!installing) void install(newest);
  } catch (error) {
    emitError(error);
    throw error;
  }
}

/**
 * Numbers are compared as numbers: 1.10.0 is newer than 1.9.0, which plain text order would deny.
 * An equal version gives 0 and is not newer.
 */
const isNewer = (version: string) => version.localeCompare(app.version, 'en', { numeric: true }) > 0;

/** Works while the console goes on running: only its next start uses the new version. */
async function install({ version, download }: Package): Promise<void> {
  installing = true;
  try {
    await checkWritable();
    if (!hasVersion(version)) {
      const archive = await download();
      // The archive is removed whether or not unpacking it succeeded.
      await addVersion(version, archive).finally(() => rm(archive));
    }
    await startNext(version);
    emit({ kind: 'downloaded', version });
  } catch (error) {
    emitError(error);
  } finally {
    installing = false;
  }
}

function emitError(error: unknown): void {
  emit({ kind: 'error', message: error instanceof Error ? error.message : String(error) });
}

export const updates: Updates = {
  configure(newFeed, onEvent) {
    feed = newFeed;
    emit = onEvent;
  },
  check() {
    // Calls the function of this module, not this method. Callers that come meanwhile share one
    // promise, which is cleared after a failure too, so that the next call looks again.
    checking ??= check().finally(() => {
      checking = null;
    });
    return checking;
  },
  quitAndInstall: restart,
};
