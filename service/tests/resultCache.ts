import { createHash } from 'node:crypto';
import { readdir, readFile, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { z } from '#shared/lib/schema';
import { type IntegrationRunResult, integrationUnitResultSchema } from '#shared/tests/records';
import { dataPath, writeFileWhole } from '../core';

/** The result of a run that has ended never changes: it is read from the test centre once. */

const MAX_CACHE_FILES = 300;

export const resultCacheDir = () => dataPath('test-result-cache');

const cachedRunResultSchema = z.object({
  runUrl: z.string(),
  target: z.string(),
  units: z.array(integrationUnitResultSchema),
  screenshotData: z.record(z.string(), z.string()),
});

const safe = (text: string) => text.replace(/[^\w.-]/g, '_');

/** The file name of a run. Ids that read the same once made safe are told apart by the digits at the end. */
export function resultCacheKey(slug: string, runId: number, requestId: string): string {
  const hash = createHash('sha256').update(`${slug}\n${runId}\n${requestId}`).digest('hex');
  return `${safe(slug)}-${runId}-${safe(requestId)}-${hash.slice(0, 8)}.json`;
}

/** Null when there is none that can be read. */
export async function readCachedRunResult(folder: string, name: string): Promise<IntegrationRunResult | null> {
  try {
    return cachedRunResultSchema.parse(JSON.parse(await readFile(join(folder, name), 'utf8')));
  } catch {
    return null;
  }
}

export async function writeCachedRunResult(
  folder: string,
  name: string,
  { runUrl, target, units, screenshotData }: IntegrationRunResult,
  limit = MAX_CACHE_FILES,
): Promise<void> {
  await writeFileWhole(join(folder, name), JSON.stringify({ runUrl, target, units, screenshotData }));
  await pruneOldFiles(folder, limit);
}

async function pruneOldFiles(folder: string, limit: number): Promise<void> {
  const names = (await readdir(folder)).filter((name) => name.endsWith('.json'));
  if (names.length <= limit) return;
  const files = await Promise.all(
    names.map(async (name) => {
      const path = join(folder, name);
      // Another write may have taken the file away meanwhile.
      const found = await stat(path).catch(() => null);
      return { path, time: found?.mtimeMs ?? 0 };
    }),
  );
  files.sort((a, b) => a.time - b.time);
  for (const { path } of files.slice(0, names.length - limit)) await rm(path, { force: true });
}
