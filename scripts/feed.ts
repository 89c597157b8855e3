import { createHash, createPrivateKey, createPublicKey, generateKeyPairSync, type KeyObject, sign } from 'node:crypto';
import { copyFile, mkdir, readFile, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import {
  Key,
  Metadata,
  MetadataKind,
  MetaFile,
  Root,
  Signature,
  Snapshot,
  TargetFile,
  Targets,
  Timestamp,
} from '@tufjs/models';

const YEAR_MS = 365 * 24 * 60 * 60 * 1000;
const specVersion = '1.0.31';
const expiresIn = (years: number) => `${new Date(Date.now() + years * YEAR_MS).toISOString().slice(0, 19)}Z`;

type Signed = Root | Targets | Snapshot | Timestamp;

/**
 * Two keys sign the update feed: one the list of keys, which every package carries and trusts, the other each
 * release. They are made at the first packaging; whoever loses them can no longer update installed consoles.
 */
export async function releaseKeys(folder: string) {
  await mkdir(folder, { recursive: true, mode: 0o700 });
  const root = await privateKey(join(folder, 'root.pem'));
  const release = await privateKey(join(folder, 'release.pem'));
  const listPath = join(folder, 'root.json');
  const list = (await readIfThere(listPath)) ?? signed(keyList(root, release), root);
  await writeFile(listPath, list);
  return { release, list };
}

type ReleaseKeys = Awaited<ReturnType<typeof releaseKeys>>;

async function privateKey(path: string): Promise<KeyObject> {
  const stored = await readIfThere(path);
  if (stored) return createPrivateKey(stored);
  const { privateKey } = generateKeyPairSync('ed25519');
  await writeFile(path, privateKey.export({ type: 'pkcs8', format: 'pem' }), { mode: 0o600, flag: 'wx' });
  return privateKey;
}

function keyList(root: KeyObject, release: KeyObject): Root {
  const list = new Root({ version: 1, specVersion, expires: expiresIn(30) });
  list.addKey(publicPart(root), MetadataKind.Root);
  for (const role of [MetadataKind.Targets, MetadataKind.Snapshot, MetadataKind.Timestamp]) {
    list.addKey(publicPart(release), role);
  }
  return list;
}

function publicPart(key: KeyObject): Key {
  const pem = createPublicKey(key).export({ type: 'spki', format: 'pem' }).toString();
  const keyID = createHash('sha256').update(pem).digest('hex');
  return new Key({ keyID, keyType: 'ed25519', scheme: 'ed25519', keyVal: { public: pem } });
}

function signed(content: Signed, key: KeyObject): string {
  const metadata = new Metadata(content);
  const { keyID } = publicPart(key);
  metadata.sign((data) => new Signature({ keyID, sig: sign(null, data, key).toString('hex') }));
  return JSON.stringify(metadata.toJSON());
}

export interface Release {
  version: string;
  /** Markdown. */
  notes: string;
  archive: string;
  /** The kind of machine, such as "linux-x64". */
  machine: string;
}

/**
 * Puts a release into the feed, a folder of static files. What the feed offers other kinds of machines stays.
 * Every file but the last two has a name of its own, so copying the folder to its server in any order harms nobody
 * as long as `timestamp.json` comes last.
 */
export async function publish(feed: string, keys: ReleaseKeys, { version, notes, archive, machine }: Release) {
  await mkdir(join(feed, 'packages'), { recursive: true });
  const sha256 = createHash('sha256')
    .update(await readFile(archive))
    .digest('hex');
  const name = `${machine}.tar.gz`;
  await copyFile(archive, join(feed, 'packages', `${sha256}.${name}`));

  const { size: length } = await stat(archive);
  const targets = await publishedTargets(feed, keys);
  targets[name] = new TargetFile({
    path: name,
    length,
    hashes: { sha256 },
    unrecognizedFields: { custom: { version } },
  });

  // The clock numbers the releases, so a feed made anew from nothing still counts as newer than the last one.
  const number = Date.now();
  const common = { version: number, specVersion, expires: expiresIn(1) };
  const meta = new MetaFile({ version: number });
  const write = (file: string, text: string) => writeFile(join(feed, file), text);
  await write('1.root.json', keys.list);
  await write(`${number}.targets.json`, signed(new Targets({ ...common, targets }), keys.release));
  await write(
    `${number}.snapshot.json`,
    signed(new Snapshot({ ...common, meta: { 'targets.json': meta } }), keys.release),
  );
  await write('release-notes.json', JSON.stringify({ version, notes }));
  await write('timestamp.json', signed(new Timestamp({ ...common, snapshotMeta: meta }), keys.release));
}

/** What the feed offers so far, if these keys have signed it. */
async function publishedTargets(feed: string, keys: ReleaseKeys): Promise<Record<string, TargetFile>> {
  const timestamp = await readIfThere(join(feed, 'timestamp.json'));
  if (!timestamp) return {};
  const { version } = Metadata.fromJSON(MetadataKind.Timestamp, JSON.parse(timestamp)).signed;
  const text = await readFile(join(feed, `${version}.targets.json`), 'utf8');
  const targets = Metadata.fromJSON(MetadataKind.Targets, JSON.parse(text));
  Metadata.fromJSON(MetadataKind.Root, JSON.parse(keys.list)).verifyDelegate(MetadataKind.Targets, targets);
  return { ...targets.signed.targets };
}

async function readIfThere(path: string): Promise<string | null> {
  try {
    return await readFile(path, 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return null;
    throw error;
  }
}
