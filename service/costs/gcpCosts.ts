/*
 * Reads what each Google Cloud project has used this month and prices it. The accounts known to
 * gcloud are ranked for each project and tried in turn until one can read everything; that one is
 * written to a file and goes first the next time. Errors about access lead to the next account,
 * while other monitoring errors end the search. A project that cannot be read becomes a row with
 * an error, so the remaining projects still get their figures.
 */
import { readFile } from 'node:fs/promises';
import { estimateGcpDollars, type GcpProjectCost, type GcpServiceUsage } from '#shared/costs/gcpCosts';
import { createChain, mapWithConcurrency } from '#shared/lib/async';
import { failureText } from '#shared/lib/failure';
import { parseJson } from '#shared/lib/json';
import { ownEntry } from '#shared/lib/lookup';
import { z } from '#shared/lib/schema';
import { dataPath, writeFileWhole } from '../core';
import {
  createTokenMinter,
  fetchArtifactGibAcross,
  type GcloudAccount,
  listGcloudAccounts,
  type TokenMinter,
} from './gcloud';
import { fetchMetricSum, fetchVmMetricUnitHours, MonitoringError } from './monitoring';

/**
 * Each project can have nine reads under way by itself, so the load is a multiple of this number.
 */
const PROJECTS_AT_ONCE = 3;
const GIB = 1024 ** 3;
/**
 * Stays the message when no account yields a token, and is the fallback for errors without a text
 * of their own.
 */
const FAILED = 'GCPの使用量を取得できませんでした';

/**
 * These sums are used as they come, unlike the memory and disk figures of VM_METRICS, which
 * fetchUsage converts.
 */
const METRICS = {
  firestoreReads: 'firestore.googleapis.com/document/read_count',
  firestoreWrites: 'firestore.googleapis.com/document/write_count',
  firestoreDeletes: 'firestore.googleapis.com/document/delete_count',
  runCpuSeconds: 'run.googleapis.com/container/cpu/allocation_time',
  runMemoryGibSeconds: 'run.googleapis.com/container/memory/allocation_time',
  runRequests: 'run.googleapis.com/request_count',
};
/** Measured in cores and bytes. */
const VM_METRICS = {
  vmCoreHours: 'compute.googleapis.com/instance/cpu/reserved_cores',
  vmRamGibHours: 'compute.googleapis.com/instance/memory/balloon/ram_size',
  vmDiskGibHours: 'compute.googleapis.com/instance/disk/provisioning/size',
};

/** Which account could read a project last time. */
const rememberedAccountsPath = () => dataPath('gcp-accounts.json');
const rememberedAccountsSchema = z.object({ accounts: z.record(z.string(), z.string()) });
/**
 * Projects finish side by side, and each update reads the file, adds an entry and writes it all
 * back. Without the queue, two updates could start from the same content and one entry would be
 * lost.
 */
const inOrder = createChain();

async function loadRememberedAccounts(): Promise<Record<string, string>> {
  const text = await readFile(rememberedAccountsPath(), 'utf8').catch(() => '');
  // A file that is missing or malformed counts as nothing remembered, which costs some extra tries
  // but no result.
  return rememberedAccountsSchema.safeParse(parseJson(text)).data?.accounts ?? {};
}

const rememberAccount = (projectId: string, account: string): Promise<void> =>
  inOrder(async () => {
    // Read again inside the queue, since the copy loaded by fetchAllGcpCosts may lack what other
    // projects have added since.
    const accounts = await loadRememberedAccounts();
    if (ownEntry(accounts, projectId) === account) return;
    await writeFileWhole(rememberedAccountsPath(), JSON.stringify({ accounts: { ...accounts, [projectId]: account } }));
  });

/** The accounts in the order in which they are likely to be let in. */
export function orderGcpAccounts(
  accounts: readonly GcloudAccount[],
  projectId: string,
  remembered: string | null,
): string[] {
  // Lower goes first: 0 for the account that worked last time, 1 for a service account of this
  // very project, 2 for the active login, 3 for the rest.
  const rank = ({ account, active }: GcloudAccount) => {
    if (account === remembered) return 0;
    if (account.endsWith(`@${projectId}.iam.gserviceaccount.com`)) return 1;
    return active ? 2 : 3;
  };
  // The sort is stable, so accounts of equal rank stay in the order gcloud listed them.
  return accounts.toSorted((a, b) => rank(a) - rank(b)).map(({ account }) => account);
}

/** `accounts` begins with the one that the token is of. */
async function fetchUsage(
  token: string,
  projectId: string,
  accounts: readonly string[],
  now: Date,
): Promise<GcpServiceUsage> {
  const counter = (field: keyof typeof METRICS) => fetchMetricSum(token, projectId, METRICS[field], now);
  const unitHours = (field: keyof typeof VM_METRICS) =>
    fetchVmMetricUnitHours(token, projectId, VM_METRICS[field], now);
  // Alone, so that an account without access costs one request.
  const firestoreReads = await counter('firestoreReads');
  // The names must stand in the same order as the calls below. All the values are numbers, so the
  // type check would not notice two that are swapped. One failed metric fails the whole read with
  // this account.
  const [
    firestoreWrites,
    firestoreDeletes,
    runCpuSeconds,
    runMemoryGibSeconds,
    runRequests,
    artifactStorageGib,
    vmCoreHours,
    ramByteHours,
    diskByteHours,
  ] = await Promise.all([
    counter('firestoreWrites'),
    counter('firestoreDeletes'),
    counter('runCpuSeconds'),
    counter('runMemoryGibSeconds'),
    counter('runRequests'),
    fetchArtifactGibAcross(projectId, accounts),
    unitHours('vmCoreHours'),
    unitHours('vmRamGibHours'),
    unitHours('vmDiskGibHours'),
  ]);
  // Memory and disk arrive in byte-hours: 2 GiB held for 10 hours comes as 20 × 1024³ and is
  // returned as 20.
  return {
    firestoreReads,
    firestoreWrites,
    firestoreDeletes,
    runCpuSeconds,
    runMemoryGibSeconds,
    runRequests,
    artifactStorageGib,
    vmCoreHours,
    vmRamGibHours: ramByteHours / GIB,
    vmDiskGibHours: diskByteHours / GIB,
  };
}

/**
 * Usage and dollars are null rather than 0, so that a failure does not look like a project that
 * cost nothing.
 */
const failedRow = (projectId: string, error: string): GcpProjectCost => ({
  projectId,
  ok: false,
  error,
  usage: null,
  estimatedDollars: null,
});

/** One project, read with the first account that may. */
async function fetchGcpProjectCost(
  projectId: string,
  accounts: readonly string[],
  now: Date,
  mintToken: TokenMinter,
): Promise<GcpProjectCost> {
  // The list is also empty when gcloud is missing or fails, so those cases get this message too.
  if (accounts.length === 0) {
    return failedRow(projectId, 'gcloud CLIにログインしていません(ターミナルで gcloud auth login を実行してください)');
  }
  let lastError = FAILED;
  for (const account of accounts) {
    const token = await mintToken(account);
    if (token === null) continue;
    try {
      // The account in use moves to the front, and the others follow as a fallback for the image
      // storage, which may need a different one.
      const usage = await fetchUsage(
        token,
        projectId,
        [account, ...accounts.filter((other) => other !== account)],
        now,
      );
      // Caught here, because a failed write would otherwise land in the catch below and discard
      // usage that was read successfully.
      await rememberAccount(projectId, account).catch(console.error);
      return { projectId, ok: true, error: null, usage, estimatedDollars: estimateGcpDollars(usage).totalDollars };
    } catch (error) {
      // Each failure replaces the one before, so the row tells of the last account that got as far
      // as a request.
      lastError = failureText(error, FAILED);
      // A disabled API or a server error would meet the next account as well. Errors of other
      // kinds do not stop the loop.
      if (error instanceof MonitoringError && !error.authFailure) break;
    }
  }
  return failedRow(projectId, lastError);
}

/** What the projects have used this month, priced; each tells of its own failure. */
export async function fetchAllGcpCosts(projectIds: readonly string[], now: Date): Promise<GcpProjectCost[]> {
  const [accounts, remembered] = await Promise.all([listGcloudAccounts(), loadRememberedAccounts()]);
  // Made anew for each call, so tokens and failures are shared between these projects but not
  // carried over to the next reading.
  const mintToken = createTokenMinter();
  return mapWithConcurrency(projectIds, PROJECTS_AT_ONCE, (projectId) => {
    const candidates = orderGcpAccounts(accounts, projectId, ownEntry(remembered, projectId) ?? null);
    return fetchGcpProjectCost(projectId, candidates, now, mintToken);
  });
}
