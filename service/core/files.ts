import { mkdir, rename, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { desktop } from '#desktop';
import { createChain } from '#shared/lib/async';

/** The path of a file in the per-user data folder. */
export const dataPath = (...names: string[]) => join(desktop.app.dataFolder(), ...names);

/** One at a time, so that each file needs a single temporary name and a crash leaves at most that behind. */
const inOrder = createChain();
const temporary = (path: string) => `${path}.tmp`;

/**
 * Writes a file so that a reader, or a crash at any moment, meets the old content or the new, never a
 * piece. Readable by its owner only: what the console keeps is nobody else's business.
 */
export const writeFileWhole = (path: string, content: string | Uint8Array): Promise<void> =>
  inOrder(async () => {
    await mkdir(dirname(path), { recursive: true });
    try {
      await writeFile(temporary(path), content, { mode: 0o600, flush: true });
      await rename(temporary(path), path);
    } catch (error) {
      await rm(temporary(path), { force: true });
      throw error;
    }
  });

/** Deletes a file, and what a crash left of it; a missing one is no failure. */
export const removeFile = (path: string): Promise<void> =>
  inOrder(async () => {
    await rm(path, { force: true });
    await rm(temporary(path), { force: true });
  });
