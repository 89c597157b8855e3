/*
 * Pins how project names and keys resolve to repositories and project keys, with the built-in
 * tables and small settings objects made inside the tests. Table lookups normalize spacing and
 * keys first, while repositories from the settings are found by the exact name only.
 */
import { expect, test } from 'vitest';
import {
  cloudflareDeploymentTeams,
  cloudflareMonitoringProjectKeyFor,
  cloudflareProjectKeyFor,
  cloudflareQaProjectKeyFor,
  configuredRepositoryForTeam,
  normalizedProjectName,
  projectKeyFor,
  qaRepoFor,
  storedProjectName,
  workflowControlRepoFor,
} from './registry';

test.each([
  [' Pelorin ', 'PelorinTeam'],
  ['QTM　 新VALMO', 'QTM 新VALMO'],
  ['pelorinteam', 'pelorinteam'],
  ['constructor', 'constructor'],
])('"%s" means "%s"', (text, name) => {
  // "pelorinteam" stays as it is because only keys such as "pelorin" ignore case; display names do
  // not.
  expect(normalizedProjectName(text)).toBe(name);
});

test('a project is found by name and by key, and nothing else is', () => {
  expect(configuredRepositoryForTeam('qtm')).toBe('tavinlab/tavin-erp');
  expect(cloudflareQaProjectKeyFor('モルヴァ  新VALMO')).toBe('morva');
  expect(cloudflareProjectKeyFor('fendral')).toBe('fendral');
  // This project has a QA key but no entry in the test table, so null is right here.
  expect(cloudflareProjectKeyFor('QTM 新VALMO')).toBeNull();
  expect(cloudflareMonitoringProjectKeyFor(' QTM-Nebrin ')).toBe('qtm-nebrin');
  expect(cloudflareMonitoringProjectKeyFor('qtm')).toBe('qtm');
  // These names exist on every plain object's prototype, or are empty; a lookup that read
  // inherited properties would return a function or object instead of null.
  for (const name of ['constructor', '__proto__', 'toString', '']) {
    expect(configuredRepositoryForTeam(name)).toBeNull();
    expect(cloudflareMonitoringProjectKeyFor(name)).toBeNull();
    expect(qaRepoFor({ teamRepos: {}, repoSlug: null }, name)).toBeNull();
  }
  // The order is that of the entries in the table, so reordering them breaks this.
  expect(cloudflareDeploymentTeams().map(({ projectKey }) => projectKey)).toEqual([
    'pelorin',
    'fendral',
    'qtm',
    'tavin-hr',
    'morva',
  ]);
});

test('a project of the user’s own has the repository entered for it; only questions fall back to the general one', () => {
  const settings = { teamRepos: { 'My Project': 'me/project', PelorinTeam: 'me/other' }, repoSlug: 'me/general' };
  // The built-in repository wins over the "me/other" entered for the same name.
  expect(qaRepoFor(settings, 'PelorinTeam')).toBe('tavinlab/pelorin');
  expect(qaRepoFor(settings, 'My Project')).toBe('me/project');
  // Two spaces miss the entered "My Project", which leaves the general repository for questions
  // and null for workflow control.
  expect(qaRepoFor(settings, 'My  Project')).toBe('me/general');
  expect(workflowControlRepoFor(settings, 'My  Project')).toBeNull();
});

test('settings keep a project’s name where it leads back to the project, otherwise its key', () => {
  expect(storedProjectName({ id: 'pelorin', name: 'PelorinTeam' })).toBe('PelorinTeam');
  // The unknown name would resolve to itself, not to "pelorin", so the key is stored.
  expect(storedProjectName({ id: 'pelorin', name: 'ペロリン' })).toBe('pelorin');
  expect(projectKeyFor(storedProjectName({ id: 'newproject', name: 'New Project' }))).toBe('newproject');
});
