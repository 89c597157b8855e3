/*
 * Packages a tiny console for real, serves the resulting update feeds over local HTTP and runs
 * installed copies as child processes, judging them by the lines they print. One set-up makes the
 * feeds for all tests: a good one, an older one, one with foreign keys and one with damaged
 * archives. The tests only read these, and each works on its own installed copy, which is why they
 * can run concurrently.
 */
import { execFile } from 'node:child_process';
import { chmod, cp, mkdir, mkdtemp, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { build } from 'rolldown';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { makePackage } from './packaging';

vi.setConfig({ testTimeout: 30_000, hookTimeout: 30_000 });

const run = promisify(execFile);
const desktop = join(import.meta.dirname, '../desktop');

/** A console that says its version, looks for an update in the feed it is given, and tells what it hears. */
const program = `
  import { app } from '${desktop}/app.ts';
  import { updates } from '${desktop}/updates.ts';
  console.log('version ' + app.version);
  const [address, then] = process.argv.slice(2);
  if (address) {
    updates.configure({ address, fetch }, (event) => {
      if (event.kind !== 'progress') console.log([event.kind, event.version, event.message].join(' ').trim());
      if (event.kind === 'downloaded' && then === 'restart') updates.quitAndInstall();
    });
    updates.check().catch(() => {});
  }
`;

let folder: string;
let server: Server;

/**
 * The port is known only once the server listens, so call this inside tests. The path mirrors
 * where `makePackage` publishes below its output folder.
 */
const feed = (name: string) => `http://127.0.0.1:${(server.address() as AddressInfo).port}/${name}/updates/stable/`;

/** Packages the small console as a release of the given version. Each `output` has a feed of its own. */
async function release(version: string, output: string, keys = 'keys') {
  const source = join(folder, 'source');
  // `makePackage` takes the version from this one shared file, so releases must be made one after
  // another.
  await writeFile(
    join(source, 'package.json'),
    JSON.stringify({ name: 'small-console', productName: 'small', version }),
  );
  return makePackage({
    source,
    output: join(folder, output),
    node: join(folder, 'node'),
    externalPackages: [],
    keys: join(folder, keys),
  });
}

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'packaging-'));
  // `makePackage` copies these folders and would fail without them, even though they are empty
  // here.
  for (const part of ['build/page', 'assets']) await mkdir(join(folder, 'source', part), { recursive: true });
  await writeFile(join(folder, 'main.ts'), program);
  await build({
    input: join(folder, 'main.ts'),
    platform: 'node',
    external: ['koffi'],
    logLevel: 'silent',
    output: { dir: join(folder, 'source/build/service'), format: 'esm' },
  });
  // A small script stands in for the Node.js program, so packages needn't carry the real one.
  await writeFile(join(folder, 'node'), `#!/bin/sh\nexec '${process.execPath}' "$@"\n`);
  await chmod(join(folder, 'node'), 0o755);

  const first = await release('1.9.0', 'old');
  // The second release thus joins a feed that already offers 1.9.0, signed with the same keys.
  await cp(join(folder, 'old'), join(folder, 'new'), { recursive: true });
  await release('1.10.0', 'new');
  await release('1.10.0', 'forged', 'keys of somebody else');
  await cp(join(folder, 'new'), join(folder, 'altered'), { recursive: true });
  const packages = join(folder, 'altered/updates/stable/packages');
  for (const name of await readdir(packages)) {
    const archive = await readFile(join(packages, name));
    // 255 minus a byte never equals that byte (16 becomes 239), so the content changes while the
    // length and the signed metadata stay.
    archive.writeUInt8(255 - archive.readUInt8(100), 100);
    await writeFile(join(packages, name), archive);
  }
  await rename(first.folder, join(folder, 'first'));

  server = createServer(async (request, response) => {
    // Any failed read becomes a 404, which the feed named `missing` relies on.
    const file = await readFile(join(folder, request.url ?? '')).catch(() => null);
    response.writeHead(file ? 200 : 404).end(file);
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
});

afterAll(async () => {
  server.close();
  await rm(folder, { recursive: true });
});

/** Installs 1.9.0 anew. Answers how to start it: with a command line, for the lines that it prints. */
async function install() {
  const home = await mkdtemp(join(folder, 'home-'));
  await cp(join(folder, 'first'), join(home, 'small'), { recursive: true });
  const env = { ...process.env, QUILLMARK_USER_DATA: join(home, 'data') };
  return async (...commandLine: string[]) => {
    // This waits until the output is closed, so lines of a restarted console that inherits it
    // count too.
    const { stdout } = await run(join(home, 'small/small'), commandLine, { env });
    return stdout.trim().split('\n');
  };
}

test.concurrent('an installed console finds a newer release, and its next start is the new version', async () => {
  const start = await install();
  // Compared as text, 1.10.0 would come before 1.9.0; these versions show that the parts are
  // compared as numbers.
  const found = ['checking', 'available 1.10.0', 'downloaded 1.10.0'];
  expect(await start(feed('new'))).toEqual(['version 1.9.0', ...found]);
  expect(await start(feed('new'))).toEqual(['version 1.10.0', 'checking', 'none']);
});

test.concurrent('it restarts into the new version when asked to', async () => {
  const start = await install();
  expect((await start(feed('new'), 'restart')).slice(-2)).toEqual(['downloaded 1.10.0', 'version 1.10.0']);
});

test.concurrent.each([
  ['signed by other keys', 'forged', /signed by 0\/1 keys/],
  ['whose package was altered', 'altered', /hash|digest|length/i],
  ['that is not there', 'missing', /HTTP 404/],
])('a feed %s changes nothing', async (_, name, message) => {
  const start = await install();
  expect((await start(feed(name))).at(-1)).toMatch(message);
  // A start without an address checks nothing and shows which version is installed.
  expect(await start()).toEqual(['version 1.9.0']);
});

test.concurrent('a feed older than the last one seen is refused', async () => {
  const start = await install();
  // Feeds are numbered by the clock, so `old`, though properly signed, has a lower number than
  // `new`, seen here first.
  await start(feed('new'));
  expect((await start(feed('old'))).at(-1)).toMatch(/^error .*less than current version/);
});
