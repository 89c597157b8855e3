import { randomUUID } from 'node:crypto';
import { mkdir, open, rename, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { desktop } from '#desktop';

/** The path of a file in the per-user data folder. */
export const dataPath = (...names: string[]) => join(desktop.app.dataFolder(), ...names);

/**
 * Writes a file so that a reader, or a crash at any moment, meets the old content or the new, never a
 * piece. Readable by its owner only: what the console keeps is nobody else's business.
 */
export async function writeFileWhole(path: string, content: string | Uint8Array): Promise<void> {
  await mkdir(dirname(path), { recursive: true });
  const temporary = `${path}.${randomUUID()}.tmp`;
  try {
    const file = await open(temporary, 'wx', 0o600);
    try {
      await file.writeFile(content);
      await file.sync();
    } finally {
      await file.close();
    }
    await rename(temporary, path);
  } catch (error) {
    await rm(temporary, { force: true });
    throw error;
  }
}

/** Deletes a file; a missing one is no failure. */
export const removeFile = (path: string) => rm(path, { force: true });
