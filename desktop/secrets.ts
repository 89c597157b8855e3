import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { app } from './app';
import type { Secrets } from './desktop';
import { keychainEntry } from './keychain';

/** Encrypted bytes are: the number used once, the seal, the encrypted text. */
const CIPHER = 'aes-256-gcm';
const KEY_BYTES = 32;
const ONCE_BYTES = 12;
const SEAL_BYTES = 16;

let key: Promise<Buffer> | null = null;

/**
 * The key that only the keychain holds, read once. A locked keychain asks the user, so callers that come
 * meanwhile share the question; a refusal is not remembered.
 */
function readKey(): Promise<Buffer> {
  key ??= loadKey().catch((error: unknown) => {
    key = null;
    throw error;
  });
  return key;
}

async function loadKey(): Promise<Buffer> {
  const entry = await keychainEntry(app.name, app.dataFolder());
  const stored = await entry.read();
  if (stored) return stored;
  const fresh = randomBytes(KEY_BYTES);
  await entry.write(fresh);
  return fresh;
}

export const secrets: Secrets = {
  async available() {
    try {
      await readKey();
      return true;
    } catch (error) {
      console.error('The keychain cannot be used:', error instanceof Error ? error.message : error);
      return false;
    }
  },

  async encrypt(text) {
    const once = randomBytes(ONCE_BYTES);
    const cipher = createCipheriv(CIPHER, await readKey(), once);
    const encrypted = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
    return Buffer.concat([once, cipher.getAuthTag(), encrypted]);
  },

  async decrypt(bytes) {
    const once = bytes.subarray(0, ONCE_BYTES);
    const seal = bytes.subarray(ONCE_BYTES, ONCE_BYTES + SEAL_BYTES);
    const decipher = createDecipheriv(CIPHER, await readKey(), once, { authTagLength: SEAL_BYTES });
    decipher.setAuthTag(seal);
    return Buffer.concat([decipher.update(bytes.subarray(ONCE_BYTES + SEAL_BYTES)), decipher.final()]).toString('utf8');
  },
};
