/*
 * Plays through restarts of the console to check how secrets are encrypted. Each simulated start
 * stubs the environment with a profile folder and imports the module afresh, so bytes from one
 * start can be handed to the next, or to a start with a different folder. Every test gets a folder
 * name of its own, and the case without a keychain runs in a separate process.
 */
import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { withKeychain } from '../scripts/keychain.mjs';

const onLinux = test.runIf(process.platform === 'linux');

/** Never the keychain of whoever runs the tests. */
const keychain: Record<string, string> = withKeychain({});

/** A console of its own, which has read no key yet. */
async function startIn(folder: string) {
  for (const [name, value] of Object.entries({ ...keychain, QUILLMARK_USER_DATA: folder })) vi.stubEnv(name, value);
  // The module keeps its key in a variable after the first read. Without this reset the second
  // start would decrypt with the remembered key and never ask the keychain.
  vi.resetModules();
  return (await import('./secrets')).secrets;
}

let folder: string;
beforeEach(() => {
  folder = `/secrets-test/${process.pid}-${Math.random()}`;
});
afterEach(() => {
  vi.unstubAllEnvs();
});

onLinux('a secret is read again after a restart, and by no other profile', async () => {
  const text = 'tvc_秘密のトークン';
  const first = await startIn(folder);
  expect(await first.available()).toBe(true);
  const bytes = Buffer.from(await first.encrypt(text));
  expect(bytes.includes(text)).toBe(false);
  // Twelve fresh random bytes go into each encryption, so the same text gives different bytes each
  // time.
  expect(Buffer.from(await first.encrypt(text)).equals(bytes)).toBe(false);

  expect(await (await startIn(folder)).decrypt(bytes)).toBe(text);
  await expect((await startIn(`${folder}-other`)).decrypt(bytes)).rejects.toThrow();
});

onLinux('altered, cut and foreign bytes are refused', async () => {
  const secrets = await startIn(folder);
  const bytes = Buffer.from(await secrets.encrypt('token'));
  // Flips the lowest bit of the last byte and keeps the length, so only the seal can tell the
  // difference.
  const altered = Buffer.from(bytes).fill(bytes.readUInt8(bytes.length - 1) ^ 1, bytes.length - 1);
  // For 'token' the whole is 12 + 16 + 5 = 33 bytes. Cutting at 20 leaves only 8 bytes of the
  // seal, and cutting one byte off the end leaves a seal that no longer fits the text.
  for (const wrong of [
    altered,
    bytes.subarray(0, 20),
    bytes.subarray(0, -1),
    Buffer.alloc(0),
    Buffer.from('tvc_plain'),
  ]) {
    await expect(secrets.decrypt(wrong)).rejects.toThrow();
  }
});

onLinux('without a keychain nothing is encrypted', async () => {
  // The keychain's package connects once for a whole process, so this takes one of its own.
  const program = `
    import { secrets } from './desktop/secrets.ts';
    console.log(await secrets.available(), await secrets.encrypt('token').catch(() => 'refused'));
  `;
  const environment = { ...process.env, QUILLMARK_KEYCHAIN: '', DBUS_SESSION_BUS_ADDRESS: 'unix:path=/nowhere' };
  const words = ['--import', 'tsx', '--input-type=module', '--eval', program];
  const { stdout } = await promisify(execFile)(process.execPath, words, { env: environment });
  // The failed key read becomes false in `available`, but passes through `encrypt` as a rejection.
  expect(stdout.trim()).toBe('false refused');
});
