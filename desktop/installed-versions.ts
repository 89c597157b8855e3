import { execFile } from 'node:child_process';
import { existsSync } from 'node:fs';
import { access, constants, mkdtemp, open, readdir, rename, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { program } from './program';

const run = promisify(execFile);

/** A run from the repository has no versions to change. */
function versionsFolder(): string {
  if (!program.installation) throw new Error('Only an installed console can be updated');
  return join(program.installation, 'versions');
}

export const hasVersion = (version: string) => existsSync(join(versionsFolder(), version));

/** Fails where this user may not change the installation. */
export const checkWritable = () => access(versionsFolder(), constants.W_OK);

/**
 * Unpacks a package beside the running version. It gets its name only when it is complete, so what bears
 * a version's name can always be started. What a full disk could not take is removed again.
 */
export async function addVersion(version: string, archive: string): Promise<void> {
  const versions = versionsFolder();
  const fresh = await mkdtemp(join(versions, 'unpacking-'));
  try {
    await run('tar', ['-xzf', archive, '-C', fresh]).catch((error: Error) => {
      // A full disk gives a line for every file; people are told the first one.
      const [command, reason = command] = error.message.split('\n');
      throw new Error(`The update cannot be unpacked: ${reason}`);
    });
    await reachDisk(fresh);
    await rename(join(fresh, program.title, 'versions', version), join(versions, version));
  } finally {
    await rm(fresh, { recursive: true });
  }
}

/** After a power cut the disk must not hold the version's name without its files. */
async function reachDisk(folder: string): Promise<void> {
  // Windows flushes only files that are open for writing, which a package's files need not allow.
  if (process.platform === 'win32') return;
  for (const entry of await readdir(folder, { recursive: true, withFileTypes: true })) {
    if (!entry.isFile()) continue;
    const file = await open(join(entry.parentPath, entry.name), 'r');
    await file.sync().finally(() => file.close());
  }
}

/** From here on every start uses this version. One rename decides, so a crash leaves the old or the new one. */
export async function startNext(version: string): Promise<void> {
  const versions = versionsFolder();
  const current = join(versions, '../current');
  await writeFile(`${current}.new`, `${version}\n`, { flush: true });
  await rename(`${current}.new`, current);
  for (const other of await readdir(versions)) {
    if (other !== version && other !== program.version) await rm(join(versions, other), { recursive: true });
  }
}
