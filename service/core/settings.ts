import { readFile } from 'node:fs/promises';
import { answer, handle } from '#bridge/service';
import { desktop } from '#desktop';
import { type AppSettings, appSettingsSchema } from '#shared/core/settings';
import { createChain } from '#shared/lib/async';
import { dataPath, removeFile, writeFileWhole } from './files';
import { clearApiKey, clearGhToken, clearMobileCompanionToken } from './tokens';

export const settingsPath = () => dataPath('settings.json');

/** Saves and the reset follow each other, and nothing is saved after a reset. */
const inOrder = createChain();
let wiped = false;

export async function loadSettings(): Promise<AppSettings | null> {
  try {
    return appSettingsSchema.parse(JSON.parse(await readFile(settingsPath(), 'utf8')));
  } catch {
    return null;
  }
}

const writeSettings = (settings: AppSettings) => writeFileWhole(settingsPath(), JSON.stringify(settings, null, 2));

export async function saveSettings(input: unknown): Promise<AppSettings> {
  const settings = appSettingsSchema.parse(input);
  await inOrder(async () => {
    if (!wiped) await writeSettings(settings);
  });
  return settings;
}

/** Changes fields of the newest record, if there is one: a copy of the whole would undo what others save meanwhile. */
export const changeSettings = (fields: Partial<AppSettings>): Promise<void> =>
  inOrder(async () => {
    const newest = await loadSettings();
    if (newest && !wiped) await writeSettings({ ...newest, ...fields });
  });

/** Wipes what this computer keeps of the user. What was deleted before a failure stays deleted. */
async function reset(): Promise<void> {
  await inOrder(async () => {
    wiped = true;
    try {
      await removeFile(settingsPath());
      await clearApiKey();
      await clearGhToken();
      await clearMobileCompanionToken();
      for (const window of desktop.windows.all()) await window.clearStorage();
    } catch (error) {
      wiped = false;
      throw error;
    }
  });
  // The page gets its answer before the process ends.
  setTimeout(() => desktop.app.relaunch(), 300);
}

export function registerSettingsHandlers(): void {
  handle('settings:get', loadSettings);
  handle('settings:save', saveSettings);
  answer('app:reset', '初期化に失敗しました', reset);
}
