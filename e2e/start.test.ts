/*
 * Checks how the console starts and what it leaves on disk. One test runs the start script as a
 * child process without a display and reads the picture whose path it prints. The other kills a
 * console, starts a second on the same data folder and expects it to be signed in and set up. It
 * then searches the files of that folder for the password and for the token seen in the practice
 * server's requests.
 */
import { execFile } from 'node:child_process';
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { afterAll, expect, test } from 'vitest';
import { startPractice } from '../practice/server';
import { site } from '../shared/site';
import { startConsole } from './console';
import { finishSetup, signIn, usualLogin } from './steps';

const root = join(import.meta.dirname, '..');
const folder = await mkdtemp(join(tmpdir(), 'start-'));
afterAll(() => rm(folder, { recursive: true, force: true }));

test('a newcomer without a display gets a picture of the first screen', async () => {
  // Leaves both display variables out of a copy of the environment; this process keeps its own.
  const { DISPLAY: _, WAYLAND_DISPLAY: __, ...env } = process.env;
  const { stdout } = await promisify(execFile)(process.execPath, ['scripts/start.mjs'], { cwd: root, env });
  // If the output names no picture, the path stays empty and reading it fails the test.
  const [path = ''] = /\/.*\.png/.exec(stdout) ?? [];
  const picture = await readFile(path);
  // A PNG file carries these three letters in its bytes 1 to 3, after a first byte that is not
  // text.
  expect(picture.subarray(1, 4).toString()).toBe('PNG');
  // A blank screen would need a few kilobytes at most.
  expect(picture.length).toBeGreaterThan(20_000);
});

test('login and settings survive a killed console, and no secret lies in a file in the clear', async () => {
  const practice = await startPractice();
  const login = usualLogin(practice);
  const first = await startConsole({ practice: practice.origin, dataFolder: folder });
  await signIn(first.page, login);
  await finishSetup(first.page);
  await first.page.getByText('PelorinTeam').first().waitFor();
  // SIGKILL gives the process no chance to save on its way out, so whatever the second console
  // finds was written before.
  first.process.kill('SIGKILL');

  const second = await startConsole({ practice: practice.origin, dataFolder: folder });
  await second.page.getByText('PelorinTeam').first().waitFor();
  await second.close();

  const headers = practice.requests.map((request) => String(request.headers.authorization));
  const [token = ''] = new RegExp(`${site.TOKEN_PREFIX}\\S+`).exec(headers.join('\n')) ?? [];
  // Makes sure that a token was really sent; otherwise the search below would prove nothing about
  // it.
  expect(token).not.toBe('');
  for (const path of await filesIn(folder)) {
    const content = await readFile(path);
    for (const secret of [login.password, token]) {
      // Looks for the plain bytes and for the same text at two bytes per character, as some stores
      // write it. The path is the message on failure, naming the file.
      expect(content.includes(secret) || content.includes(Buffer.from(secret, 'utf16le')), path).toBe(false);
    }
  }
  await practice.close();
});

async function filesIn(path: string): Promise<string[]> {
  const entries = await readdir(path, { recursive: true, withFileTypes: true });
  return entries.filter((entry) => entry.isFile()).map((entry) => join(entry.parentPath, entry.name));
}
