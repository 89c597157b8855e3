import { readFile, rename } from 'node:fs/promises';
import { type CostHistoryEntry, costHistoryFileSchema } from '#shared/costs/costHistory';
import { type CostSnapshot, snapshotGcpDollars, snapshotVariableDollars } from '#shared/costs/costSnapshot';
import { sumArtifactDollars } from '#shared/costs/gcpCosts';
import { createChain } from '#shared/lib/async';
import { parseJson } from '#shared/lib/json';
import { dataPath, writeFileWhole } from '../core';
import { recordCostSnapshotDiagnostic } from './usageDiagnostics';

/** Days. */
const COST_HISTORY_LIMIT = 90;

const historyPath = () => dataPath('cost-history.json');
const inOrder = createChain();

/** Null when there is a file that cannot be read. */
async function readHistory(): Promise<CostHistoryEntry[] | null> {
  try {
    const file = parseJson(await readFile(historyPath(), 'utf8'));
    return costHistoryFileSchema.safeParse(file).data?.entries ?? null;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'ENOENT' ? [] : null;
  }
}

export const loadCostHistory = async (): Promise<CostHistoryEntry[]> => (await readHistory()) ?? [];

/** Each day keeps its latest entry. */
export const appendCostHistory = (entry: CostHistoryEntry): Promise<void> =>
  inOrder(async () => {
    const known = await readHistory();
    // Perhaps somebody can still make sense of it.
    if (!known) await rename(historyPath(), `${historyPath()}.unreadable`);
    const entries = [...(known ?? []).filter(({ date }) => date !== entry.date), entry]
      .sort((a, b) => (a.date < b.date ? -1 : 1))
      .slice(-COST_HISTORY_LIMIT);
    await writeFileWhole(historyPath(), JSON.stringify({ version: 1, entries }, null, 2));
  }).catch(console.error);

/** Keeps the sums of a snapshot as this day's, and its items in the log of outside calls. */
export async function recordHistory(snapshot: CostSnapshot): Promise<void> {
  recordCostSnapshotDiagnostic(snapshot);
  const { capturedAt, github, gcpProjects } = snapshot;
  const hasGcp = gcpProjects.some(({ ok }) => ok);
  await appendCostHistory({
    date: capturedAt.slice(0, 10),
    githubDollars: github?.totalDollars ?? null,
    gcpDollars: hasGcp ? snapshotGcpDollars(snapshot) : null,
    ...(hasGcp && { gcpArtifactDollars: sumArtifactDollars(gcpProjects) }),
    totalDollars: snapshotVariableDollars(snapshot),
  });
}
