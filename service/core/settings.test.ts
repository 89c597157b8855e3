/*
 * Checks that settings survive old files, bad input, many saves at once and a reset, using real
 * files in a test profile. Some tests go through dispatch as the page would, others call the
 * functions directly. The reset has to stay last: once it succeeds, this process saves no settings
 * any more.
 */
import { readdir, writeFile } from 'node:fs/promises';
import { expect, test, vi } from 'vitest';
import { dispatch } from '#bridge/service';
import { desktop } from '#desktop';
import type { AppSettings } from '#shared/core/settings';
import { startTestProfile } from '../../practice/testProfile';
import { loadSettings, registerSettingsHandlers, saveSettings, settingsPath } from './settings';
import { loadApiKey, saveApiKey, saveGhToken } from './tokens';

const { folder } = await startTestProfile();
registerSettingsHandlers();
const page = { send: () => {} };
const least = { version: 1, userName: '佐倉', themeId: 'light', onboardingCompleted: true };

test('a file of an earlier version reads with the later fields filled in and its old theme renamed', async () => {
  // Written past saveSettings, so that loading alone has to fill the gaps and rename the theme.
  await writeFile(settingsPath(), JSON.stringify({ ...least, themeId: 'kuroshio' }));
  expect(await loadSettings()).toMatchObject({
    themeId: 'midnight',
    teamName: 'PelorinTeam',
    completedVisibleDays: 7,
    notifications: { enabled: false, humanAction: true },
  });
});

// Each value lies just outside its rule, such as 31 characters or 366 days. "constructor" is a
// name that plain objects inherit, so a careless lookup in a table of themes would find it.
test.each([
  ['a name too long', { userName: 'あ'.repeat(31) }],
  ['more days than a year', { completedVisibleDays: 366 }],
  ['a branch with a blank', { deployBranches: { PelorinTeam: { dev: 'my branch' } } }],
  ['a theme that is none', { themeId: 'constructor' }],
])('%s is refused and leaves the file alone', async (_name, fields) => {
  const before = await saveSettings(least);
  await expect(dispatch('settings:save', { ...least, ...fields }, page)).rejects.toThrow();
  expect(await loadSettings()).toEqual(before);
});

test('a reader meets a whole record while many saves run, and the last save stays', async () => {
  // The records grow from 0 to 39,000 extra characters. A reader that met a half-written file
  // would fail to parse it and get null, which the check below rules out.
  const saves = Array.from({ length: 40 }, (_, index) =>
    saveSettings({ ...least, userName: `名前${index}`, teamRepos: { large: 'x'.repeat(index * 1000) } }),
  );
  const reads: (AppSettings | null)[] = [];
  let saving = true;
  const reading = (async () => {
    while (saving) reads.push(await loadSettings());
  })();
  await Promise.all(saves);
  saving = false;
  await reading;
  expect(reads.length).toBeGreaterThan(1);
  expect(reads).not.toContain(null);
  expect((await loadSettings())?.userName).toBe('名前39');
  // No temporary file may be left beside the record.
  expect(await readdir(folder)).toEqual(['settings.json']);
});

test('a reset leaves nothing of the user, not even a save that comes right after it', async () => {
  await saveApiKey('token');
  await saveGhToken('token');
  const relaunched = new Promise<void>((resolve) => {
    // Replaced because a real relaunch would end the test; the promise tells when it was asked
    // for.
    vi.spyOn(desktop.app, 'relaunch').mockImplementation(resolve);
  });
  // Not awaited on purpose: the save then queues behind the reset, finds the profile wiped and
  // writes nothing, though it resolves as usual.
  const reset = dispatch('app:reset', undefined, page);
  await dispatch('settings:save', least, page);
  expect(await reset).toEqual({ ok: true });
  expect(await loadApiKey()).toBeNull();
  expect(await readdir(folder)).toEqual([]);
  // The relaunch follows the answer by 300 ms, so the test waits for it before it ends.
  await relaunched;
});
