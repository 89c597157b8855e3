/*
 * Exports and imports the shared setup file through its two channels, with zenity replaced by a
 * small script that answers the file dialog. Before each test the settings return to the same
 * start and the script prints the same path, so an export writes the very file that an import
 * would read. The tests therefore run on Linux only. They compare the stored settings before and
 * after, since an import must change either what the file names or nothing.
 */
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { call, startTestProfile } from '../../practice/testProfile';
import { loadSettings, saveSettings } from '../core';
import { registerBundleHandlers } from './setupBundle';

const { folder, installProgram } = await startTestProfile();
registerBundleHandlers();
const path = join(folder, 'setup.json');
/** Files are chosen with a program that the tests replace. */
const onLinux = test.runIf(process.platform === 'linux');

/**
 * PelorinTeam points to a repository other than the registry's, so that an export shows which of
 * the two wins.
 */
const settings = {
  version: 1,
  userName: '佐倉さぎり',
  themeId: 'dark',
  onboardingCompleted: true,
  teamName: 'FendralTeam',
  repoSlug: 'own/default',
  teamRepos: { 'kiosk-lab': 'tavinlab/kiosk-lab', PelorinTeam: 'someone/else' },
};
const current = { kind: 'tavin-dev-ops-setup', version: 2 };
/**
 * The team has its display name here; an import must store the key 'qtm' instead.
 */
const common = { repoSlug: null, teamRepos: { 'kiosk-lab': 'new/kiosk' }, teamName: 'QTM 新VALMO' };

beforeEach(async () => {
  await saveSettings(settings);
  await installProgram('zenity', `echo '${path}'`);
});

onLinux('what one member exports sets another member up, and says nothing personal', async () => {
  expect(await call('bundle:export', { repoSlug: 'tavinlab/fendral' })).toEqual({ ok: true, saved: true });
  const written = JSON.parse(await readFile(path, 'utf8'));
  // The exact list of keys is compared, so a user name or theme that slipped into the file would
  // fail here.
  expect(Object.keys(written)).toEqual(['kind', 'version', 'repoSlug', 'teamRepos', 'teamName']);
  // The registry replaced 'someone/else', while the entry for kiosk-lab came through from the
  // settings.
  expect(written.teamRepos).toMatchObject({ 'kiosk-lab': 'tavinlab/kiosk-lab', PelorinTeam: 'tavinlab/pelorin' });

  // Now another member with a different team and no repositories. The import must bring the file's
  // values and leave this name and the theme alone.
  await saveSettings({ ...settings, userName: '若林楓', teamName: 'pelorin', teamRepos: {} });
  const { teamRepos } = written;
  const imported = { teamName: 'fendral', repoSlug: 'tavinlab/fendral', teamRepos };
  expect(await call('bundle:import')).toEqual({ ok: true, canceled: false, ...imported });
  expect(await loadSettings()).toMatchObject({ ...imported, userName: '若林楓', themeId: 'dark' });
});

// An unknown field is tolerated, the earlier kind with version 1 is still read, and an empty
// `teamRepos` keeps the repositories already stored instead of wiping them.
onLinux.each<[string, object, object]>([
  ['a file', { ...current, ...common, extra: true }, { ...common, teamName: 'qtm' }],
  ['an earlier console’s file', { ...common, kind: 'quillmark-setup', version: 1 }, { ...common, teamName: 'qtm' }],
  [
    'a file without repositories of its own',
    { ...current, ...common, teamRepos: {} },
    { repoSlug: null, teamRepos: settings.teamRepos, teamName: 'qtm' },
  ],
])('%s changes what it names', async (_, file, changed) => {
  await writeFile(path, JSON.stringify(file));
  expect(await call('bundle:import')).toMatchObject({ ok: true, teamName: 'qtm' });
  expect(await loadSettings()).toMatchObject({ ...settings, ...changed });
});

const notOurs = '共通設定ファイルの形式が正しくありません';
const unusable = '共通設定ファイルを読み込めませんでした。形式と保存場所を確認してください';

// The two errors tell the stages apart. A wrong version or an absent `repoSlug` (null would do)
// fails the file's schema. Broken JSON fails before it, and the name of 51 characters gets past it
// and fails later, so both end in the channel's general text.
onLinux.each<[string, string, string]>([
  ['another version', JSON.stringify({ ...common, ...current, version: 1 }), notOurs],
  ['no word on the repository', JSON.stringify({ ...current, teamName: 'qtm' }), notOurs],
  ['no JSON', '{', unusable],
  ['a name that no project has', JSON.stringify({ ...current, ...common, teamName: 'x'.repeat(51) }), unusable],
])('a file with %s changes nothing', async (_, content, error) => {
  const before = await loadSettings();
  await writeFile(path, content);
  expect(await call('bundle:import')).toEqual({ ok: false, error });
  expect(await loadSettings()).toEqual(before);
});

onLinux('who chooses no file changes and writes none', async () => {
  // Ending with code 1 and printing no path is how the dialog reports that nothing was chosen.
  await installProgram('zenity', 'exit 1');
  expect(await call('bundle:export', { repoSlug: null })).toEqual({ ok: true, saved: false });
  expect(await call('bundle:import')).toMatchObject({ ok: true, canceled: true, teamName: null });
  // The unknown field is refused before the dialog opens; otherwise this would answer `saved:
  // false` like the export above.
  expect(await call('bundle:export', { repoSlug: null, token: 'x' })).toEqual({
    ok: false,
    error: '入力内容が不正です',
  });
});
