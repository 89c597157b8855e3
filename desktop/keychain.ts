/** One secret in the system's keychain. Both functions fail when the keychain is missing or stays locked. */
interface KeychainEntry {
  read(): Promise<Buffer | null>;
  write(secret: Buffer): Promise<void>;
}

/**
 * The data folder is part of the name, so consoles with folders of their own never overwrite each other's
 * secret. `QUILLMARK_KEYCHAIN=kernel` chooses the kernel's key ring instead, for machines without a desktop
 * session; it forgets at the latest when the machine restarts, and is therefore never chosen by itself.
 */
export async function keychainEntry(program: string, dataFolder: string): Promise<KeychainEntry> {
  return process.env.QUILLMARK_KEYCHAIN === 'kernel'
    ? kernelEntry(program, dataFolder)
    : systemEntry(program, dataFolder);
}

async function systemEntry(program: string, dataFolder: string): Promise<KeychainEntry> {
  const { AsyncEntry } = await import('@napi-rs/keyring');
  // Without a named store the package falls back to the kernel's key ring silently.
  const entry = new AsyncEntry(program, dataFolder, { linux: { store: 'secret-service' } });
  return {
    read: async () => toBuffer(await entry.getSecret()),
    write: (secret) => entry.setSecret(secret),
  };
}

async function kernelEntry(program: string, dataFolder: string): Promise<KeychainEntry> {
  const { default: koffi } = await import('koffi');
  const join = koffi.load('libkeyutils.so.1').func('int keyctl_join_session_keyring(const char *name)');
  // Without a session ring of its own the process may write keys but not read them.
  if (join(program) < 0) throw new Error('The kernel refuses a session key ring');
  const { Entry } = await import('@napi-rs/keyring');
  const entry = new Entry(program, dataFolder, { linux: { store: 'keyutils' } });
  return {
    read: async () => toBuffer(entry.getSecret()),
    write: async (secret) => entry.setSecret(secret),
  };
}

const toBuffer = (secret: number[] | null) => secret && Buffer.from(secret);
