import { afterEach, beforeEach, expect, test, vi } from 'vitest';

const onLinux = test.runIf(process.platform === 'linux');

/** A console of its own, which has read no key yet. */
async function startWith(environment: Record<string, string | undefined>) {
  for (const [name, value] of Object.entries(environment)) vi.stubEnv(name, value);
  vi.resetModules();
  return (await import('./secrets')).secrets;
}

const withKernel = (folder: string) => startWith({ QUILLMARK_KEYCHAIN: 'kernel', QUILLMARK_USER_DATA: folder });

let folder: string;
beforeEach(() => {
  folder = `/secrets-test/${process.pid}-${Math.random()}`;
});
afterEach(() => {
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
});

onLinux('a secret is read again after a restart, and by no other profile', async () => {
  const text = 'tvc_秘密のトークン';
  const first = await withKernel(folder);
  expect(await first.available()).toBe(true);
  const bytes = Buffer.from(await first.encrypt(text));
  expect(bytes.includes(text)).toBe(false);
  expect(Buffer.from(await first.encrypt(text)).equals(bytes)).toBe(false);

  expect(await (await withKernel(folder)).decrypt(bytes)).toBe(text);
  await expect((await withKernel(`${folder}-other`)).decrypt(bytes)).rejects.toThrow();
});

onLinux('altered, cut and foreign bytes are refused', async () => {
  const secrets = await withKernel(folder);
  const bytes = Buffer.from(await secrets.encrypt('token'));
  const altered = Buffer.from(bytes).fill(bytes.readUInt8(bytes.length - 1) ^ 1, bytes.length - 1);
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

onLinux('without a keychain nothing is encrypted, and a keychain that comes back is used', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const secrets = await startWith({
    QUILLMARK_KEYCHAIN: '',
    DBUS_SESSION_BUS_ADDRESS: 'unix:path=/nowhere',
    QUILLMARK_USER_DATA: folder,
  });
  expect(await secrets.available()).toBe(false);
  await expect(secrets.encrypt('token')).rejects.toThrow();
  vi.stubEnv('QUILLMARK_KEYCHAIN', 'kernel');
  expect(await secrets.available()).toBe(true);
});
