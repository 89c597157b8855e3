import { chmod, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { links } from './links';

const onLinux = test.runIf(process.platform === 'linux');
let folder: string;

/** Stands first on PATH and writes down how it was called. */
async function programNamed(name: string) {
  // `printf` repeats its format for each argument, so a call with three arguments adds three
  // lines, and `>>` keeps those of earlier calls.
  await writeFile(join(folder, name), `#!/bin/sh\nprintf '%s\\n' "$@" >>'${folder}/called'\n`);
  await chmod(join(folder, name), 0o755);
}
const called = async () => (await readFile(join(folder, 'called'), 'utf8')).trim().split('\n');

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'links-'));
  vi.stubEnv('PATH', `${folder}:${process.env.PATH}`);
});
afterEach(async () => {
  vi.unstubAllEnvs();
  await rm(folder, { recursive: true });
});

onLinux('only web and mail addresses leave the console, and no shell reads them', async () => {
  await programNamed('xdg-open');
  for (const refused of [
    'file:///etc/passwd',
    'javascript:alert(1)',
    'tavincorvel://t/PEL-1',
    '/etc/passwd',
    '--help',
  ]) {
    // The last two do not parse as URLs at all; the first three do, but their protocols are not on
    // the list.
    await expect(links.openOutside(refused)).rejects.toThrow('Not an address');
  }
  const address = 'https://example.com/?a=$(id)&b=;ls';
  await links.openOutside(address);
  // `openOutside` resolves once the program has started, perhaps before it has written its log,
  // hence the polling.
  await expect.poll(called).toEqual([address]);
  await links.openOutside('mailto:hana@example.com');
  await expect.poll(async () => (await called()).at(-1)).toBe('mailto:hana@example.com');
});

onLinux('the registered scheme starts this console with the address', async () => {
  await programNamed('xdg-mime');
  vi.stubEnv('XDG_DATA_HOME', folder);
  vi.stubEnv('QUILLMARK_USER_DATA', folder);
  await links.registerScheme('tavincorvel');
  // No polling here, because registering waits for `xdg-mime` to finish.
  expect(await called()).toEqual(['default', 'tavin-corvel.desktop', 'x-scheme-handler/tavincorvel']);

  const entry = await readFile(join(folder, 'applications/tavin-corvel.desktop'), 'utf8');
  expect(entry).toContain('MimeType=x-scheme-handler/tavincorvel;\n');
  const starter = /^Exec=(\S+) %u$/m.exec(entry)?.[1] ?? '';
  expect(await readFile(starter, 'utf8')).toContain(`exec '${process.execPath}'`);

  await links.registerScheme('tavincorvel');
  // An unchanged entry ends the second registration early, so the log still holds just the three
  // lines of the first.
  expect(await called()).toHaveLength(3);
});
