import { readFile } from 'node:fs/promises';
import { desktop } from '#desktop';
import { Failure } from '#shared/lib/failure';
import { clearDeviceCompanionTokens, companionSession } from './companionDevices';
import { dataPath, removeFile, writeFileWhole } from './files';

const apiKeyPath = () => dataPath('linear-api-key.bin');
const ghTokenPath = () => dataPath('github-token.bin');

async function load(path: string): Promise<string | null> {
  try {
    return await desktop.secrets.decrypt(await readFile(path));
  } catch {
    return null;
  }
}

async function requireSecrets(message: string): Promise<void> {
  if (!(await desktop.secrets.available())) throw new Failure(message);
}

/** Keeps the login token. Paired phones belong to the login they were paired under and end with it. */
export async function saveApiKey(token: string): Promise<void> {
  await requireSecrets('この環境では安全なキー保存が利用できません');
  if ((await load(apiKeyPath())) !== token) await clearDeviceCompanionTokens();
  await writeFileWhole(apiKeyPath(), await desktop.secrets.encrypt(token));
}

/** The login token, or null. A phone's request sees it only while the phone's owner is still logged in. */
export async function loadApiKey(): Promise<string | null> {
  const token = await load(apiKeyPath());
  const owner = companionSession.getStore();
  return owner === undefined || owner === token ? token : null;
}

export async function clearApiKey(): Promise<void> {
  try {
    await clearDeviceCompanionTokens();
  } finally {
    await removeFile(apiKeyPath());
  }
}

export async function saveGhToken(token: string): Promise<void> {
  await requireSecrets('この環境では安全なトークン保存が利用できません');
  await writeFileWhole(ghTokenPath(), await desktop.secrets.encrypt(token));
}

export const loadGhToken = (): Promise<string | null> => load(ghTokenPath());
export const clearGhToken = (): Promise<void> => removeFile(ghTokenPath());

/** Earlier versions kept a token of the phone companion here. */
export const clearMobileCompanionToken = (): Promise<void> => removeFile(dataPath('mobile-companion-token.bin'));

/** The login token, or a failure with the caller's text when nobody is logged in. */
export async function requireApiKey(message = 'トークンが未設定です'): Promise<string> {
  const token = await loadApiKey();
  if (!token) throw new Failure(message);
  return token;
}
