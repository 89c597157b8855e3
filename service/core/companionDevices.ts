/*
 * Keeps the list of paired phones in one JSON file, with hashes in place of the owner's login and
 * the phone's token. Issuing, finding and revoking go through one chain, because each reads the
 * whole file and two of them write it back. A token is shown once, when issued; later it can only
 * be compared by its hash.
 */
import { AsyncLocalStorage } from 'node:async_hooks';
import { createHash, randomBytes, timingSafeEqual } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { createChain } from '#shared/lib/async';
import { z } from '#shared/lib/schema';
import { dataPath, removeFile, writeFileWhole } from './files';

/** The owner's login token while a paired phone's request is served; empty everywhere else. */
export const companionSession = new AsyncLocalStorage<string>();

/**
 * Parsed as a whole: one record that does not fit makes the entire list unreadable, which
 * `readRecords` treats as empty.
 */
const recordsSchema = z.array(
  z.object({
    deviceId: z.string(),
    ownerHash: z.string(),
    tokenHash: z.string(),
  }),
);
type DeviceRecord = z.infer<typeof recordsSchema>[number];

const recordsPath = () => dataPath('mobile-companion-devices.json');
const hash = (token: string) => createHash('sha256').update(token).digest('hex');
/**
 * Shared by everything that touches the file. `readRecords`, `recordsWithout` and `writeRecords`
 * do not queue themselves, so call them only from inside a queued function.
 */
const serialize = createChain();

/** Takes equally long wherever two texts differ: the time of an answer tells nothing about a secret. */
export function isSameSecret(given: string, known: string): boolean {
  const [a, b] = [Buffer.from(given), Buffer.from(known)];
  // The length check must come first, since `timingSafeEqual` throws on buffers of different
  // length.
  return a.length === b.length && timingSafeEqual(a, b);
}

/**
 * A missing, torn or unfit file reads as no phones paired, and the next write replaces it.
 */
async function readRecords(): Promise<DeviceRecord[]> {
  try {
    return recordsSchema.parse(JSON.parse(await readFile(recordsPath(), 'utf8')));
  } catch {
    return [];
  }
}

async function recordsWithout(deviceId: string): Promise<DeviceRecord[]> {
  return (await readRecords()).filter((record) => record.deviceId !== deviceId);
}

const writeRecords = (records: DeviceRecord[]) => writeFileWhole(recordsPath(), JSON.stringify(records));

/** Makes the phone a new token, of which only the hash is kept. */
export const issueDeviceCompanionToken = (owner: string, deviceId: string): Promise<string> =>
  serialize(async () => {
    const token = randomBytes(32).toString('base64url');
    // Dropping the phone's old record first leaves it one valid token at most. The token is
    // returned only after the write, so no phone gets one that was not recorded.
    await writeRecords([
      ...(await recordsWithout(deviceId)),
      { deviceId, ownerHash: hash(owner), tokenHash: hash(token) },
    ]);
    return token;
  });

/**
 * Waits its turn too, so it sees the result of any pairing or removal queued before it. Both
 * hashes must match: a valid token under another owner gives null.
 */
export const findCompanionDevice = (owner: string, token: string): Promise<string | null> =>
  serialize(async () => {
    const [ownerHash, tokenHash] = [hash(owner), hash(token)];
    const found = (await readRecords()).find(
      (record) => isSameSecret(record.ownerHash, ownerHash) && isSameSecret(record.tokenHash, tokenHash),
    );
    return found?.deviceId ?? null;
  });

export const revokeDeviceCompanionToken = (deviceId: string): Promise<void> =>
  serialize(async () => writeRecords(await recordsWithout(deviceId)));

/**
 * Also fine when no phone was ever paired, because removing a missing file is no failure.
 */
export const clearDeviceCompanionTokens = (): Promise<void> => serialize(() => removeFile(recordsPath()));
