/**
 * Builds the three bundles: the service process, the page and the practice platform. A bundle whose
 * sources and site constants are as they were at its last build stays as it is.
 */
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { main, root } from './setup.mjs';

const output = join(root, 'build');

/** Packages with programs of their own inside: they stay packages and are loaded from `node_modules`. */
export const externalPackages = ['sharp', 'koffi', '@napi-rs/keyring'];

/** Each bundle with the rooms it is made from. A Node.js bundle lists its entries: one file comes out for each. */
const bundles = [
  {
    name: 'service',
    rooms: ['shared', 'bridge', 'service', 'desktop'],
    entries: { main: 'service/main.ts', 'voicevox-worker': 'service/voice/worker.ts' },
  },
  { name: 'page', rooms: ['shared', 'bridge', 'page', 'assets'] },
  {
    name: 'practice',
    rooms: ['shared', 'practice'],
    entries: { main: 'practice/main.ts', server: 'practice/server.ts' },
  },
];

/** What every bundle depends on besides its rooms. */
const common = ['package.json', 'package-lock.json', 'tsconfig.json', 'vite.config.ts', 'scripts/build.mjs'];

export async function build() {
  const outdated = bundles.filter((bundle) => !isCurrent(bundle));
  if (outdated.length === 0) return;
  const started = performance.now();
  const site = await readSite();
  await Promise.all(outdated.map((bundle) => buildOne(bundle, site)));
  const names = outdated.map((bundle) => bundle.name).join(', ');
  console.log(`Built ${names} in ${((performance.now() - started) / 1000).toFixed(1)} s.`);
}

/** A site constant as the environment sets it; null leaves it at its default. */
const fromEnvironment = (name) => process.env[`QUILLMARK_${name}`] || null;

async function readSite() {
  const { tsImport } = await import('tsx/esm/api');
  const { site } = await tsImport('../shared/site.ts', import.meta.url);
  const names = Object.keys(site);
  return {
    values: Object.fromEntries(names.map((name) => [name, fromEnvironment(name) ?? site[name]])),
    environment: Object.fromEntries(names.map((name) => [name, fromEnvironment(name)])),
  };
}

/** Beside each bundle lies a stamp with what it was made from. */
const stampPath = (bundle) => join(output, `${bundle.name}.stamp.json`);

function isCurrent(bundle) {
  if (!existsSync(stampPath(bundle)) || !existsSync(join(output, bundle.name))) return false;
  const stamp = JSON.parse(readFileSync(stampPath(bundle), 'utf8'));
  const sameSite = Object.entries(stamp.site).every(([name, value]) => fromEnvironment(name) === value);
  return sameSite && stamp.sources === digest(bundle);
}

function digest(bundle) {
  const hash = createHash('sha256');
  for (const path of [...common, ...bundle.rooms.flatMap(sourcesIn)]) {
    hash.update(`${path}\0`).update(readFileSync(join(root, path)));
  }
  return hash.digest('hex');
}

function sourcesIn(folder) {
  return readdirSync(join(root, folder), { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile() && !/\.test\.tsx?$/.test(entry.name))
    .map((entry) => join(entry.parentPath ?? entry.path, entry.name).slice(root.length))
    .sort();
}

/**
 * The new bundle is made beside the old one and takes its place at the end, so a console that starts in
 * the meantime never meets half a bundle. A page that is open keeps to the old one's files, though, and no
 * longer finds those that it has not loaded yet: it wants a new start.
 */
async function buildOne(bundle, site) {
  const sources = digest(bundle);
  const fresh = join(output, `${bundle.name}.${process.pid}`);
  const define = { __SITE__: JSON.stringify(site.values) };
  try {
    await (bundle.entries ? buildForNode(bundle.entries, fresh, define) : buildPage(fresh, define));
    takePlace(fresh, join(output, bundle.name));
  } finally {
    rmSync(fresh, { recursive: true, force: true });
  }
  mkdirSync(output, { recursive: true });
  writeFileSync(stampPath(bundle), JSON.stringify({ sources, site: site.environment }));
}

function takePlace(fresh, target) {
  for (;;) {
    rmSync(target, { recursive: true, force: true });
    try {
      renameSync(fresh, target);
      return;
    } catch (error) {
      // Another build has put its own bundle here in between.
      if (!['ENOTEMPTY', 'EEXIST'].includes(error.code)) throw error;
    }
  }
}

export async function buildForNode(entries, folder, define) {
  const { build: bundleWith } = await import('rolldown');
  await bundleWith({
    input: entries,
    cwd: root,
    platform: 'node',
    external: externalPackages,
    tsconfig: 'tsconfig.json',
    transform: { define },
    logLevel: 'warn',
    output: { dir: folder, format: 'esm', entryFileNames: '[name].js', sourcemap: true },
  });
}

async function buildPage(folder, define) {
  const { build: bundleWith } = await import('vite');
  await bundleWith({
    root: join(root, 'page'),
    configFile: join(root, 'vite.config.ts'),
    define,
    logLevel: 'warn',
    build: { outDir: folder },
  });
}

if (process.argv[1] === fileURLToPath(import.meta.url)) await main(build);
