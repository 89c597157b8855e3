/*
 * Writes the settings a team shares to a JSON file and reads such a file back into the local
 * settings. Both ways begin with a file dialog, and choosing nothing ends them without a change.
 * An import passes through JSON parsing, the bundle schema and the settings' own check in that
 * order, and saves only at the end, so a bad file leaves the settings as they were.
 */
import { readFile } from 'node:fs/promises';
import { answer } from '#bridge/service';
import { desktop } from '#desktop';
import {
  bundleExportInputSchema,
  SETUP_BUNDLE_FILENAME,
  setupBundleSchema,
  sharedSetupSchema,
} from '#shared/accounts/setupBundle';
import { PROJECT_REPOSITORIES, projectKeyFor } from '#shared/core/registry';
import { Failure, parseInput } from '#shared/lib/failure';
import { loadSettings, saveSettings, writeFileWhole } from '../core';

const filters = [{ name: 'JSON', extensions: ['json'] }];

async function exportBundle(input: unknown) {
  const { repoSlug } = parseInput(bundleExportInputSchema, input, '入力内容が不正です');
  const settings = await loadSettings();
  if (!settings) throw new Failure('設定が見つかりません');
  const path = await desktop.dialogs.saveFile({
    title: '共通設定ファイルを書き出す',
    proposedName: SETUP_BUNDLE_FILENAME,
    filters,
  });
  if (!path) return { saved: false };
  // The registry is spread last, so its repository wins where the settings name another for the
  // same project.
  const setup = sharedSetupSchema.parse({
    kind: 'tavin-dev-ops-setup',
    version: 2,
    repoSlug,
    teamRepos: { ...settings.teamRepos, ...PROJECT_REPOSITORIES },
    teamName: settings.teamName,
  });
  await writeFileWhole(path, JSON.stringify(setup, null, 2));
  return { saved: true };
}

async function importBundle() {
  const path = await desktop.dialogs.openFile({ title: '共通設定ファイルを読み込む', filters });
  if (!path) return { canceled: true, teamName: null, repoSlug: null };
  const content: unknown = JSON.parse(await readFile(path, 'utf8'));
  const setup = parseInput(setupBundleSchema, content, '共通設定ファイルの形式が正しくありません');
  const { repoSlug, teamRepos } = setup;
  const teamName = projectKeyFor(setup.teamName);
  const settings = await loadSettings();
  // Without stored settings nothing is saved, but the caller still receives what the file says.
  if (settings) {
    // An empty map counts as no statement about repositories, so the stored ones stay.
    const repositories = Object.keys(teamRepos).length > 0 ? teamRepos : settings.teamRepos;
    await saveSettings({ ...settings, teamName, repoSlug, teamRepos: repositories }).catch((cause) => {
      throw new Error('The settings do not take what the file says', { cause });
    });
  }
  return { canceled: false, teamName, repoSlug, teamRepos };
}

export function registerBundleHandlers(): void {
  answer('bundle:export', '不明なエラーが発生しました', exportBundle);
  answer('bundle:import', '共通設定ファイルを読み込めませんでした。形式と保存場所を確認してください', importBundle);
}
