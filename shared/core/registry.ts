import { ownEntry } from '../lib/lookup';
import type { AppSettings } from './settings';

/** The projects that the console is built for, by display name. Lookups accept spacing variants and project keys. */
export const PROJECT_REPOSITORIES: Readonly<Record<string, string>> = {
  'モルヴァ 新VALMO': 'tavinlab/morva',
  TavinHR: 'tavinlab/tavin-hr',
  'QTM 新VALMO': 'tavinlab/tavin-erp',
  PelorinTeam: 'tavinlab/pelorin',
  FendralTeam: 'tavinlab/fendral',
};

const LEGACY_TEAM_NAME_BY_PROJECT_KEY: Readonly<Record<string, string>> = {
  pelorin: 'PelorinTeam',
  fendral: 'FendralTeam',
  qtm: 'QTM 新VALMO',
  'tavin-hr': 'TavinHR',
  morva: 'モルヴァ 新VALMO',
};

/** Projects whose implementation runs on the platform. */
const CLOUDFLARE_NATIVE_EXECUTION_TEAMS: ReadonlySet<string> = new Set(Object.keys(PROJECT_REPOSITORIES));

const CLOUDFLARE_TEST_PROJECT_KEYS: Readonly<Record<string, string>> = {
  FendralTeam: 'fendral',
  PelorinTeam: 'pelorin',
};

const CLOUDFLARE_QA_PROJECT_KEYS: Readonly<Record<string, string>> = {
  PelorinTeam: 'pelorin',
  FendralTeam: 'fendral',
  'QTM 新VALMO': 'qtm',
  TavinHR: 'tavin-hr',
  'モルヴァ 新VALMO': 'morva',
};

const CLOUDFLARE_DEPLOYMENT_PROJECT_KEYS = CLOUDFLARE_QA_PROJECT_KEYS;

/** A tenant of the QTM project that has a monitoring project of its own. */
const TENANT_MONITORING_KEY = 'qtm-nebrin';

export function normalizedProjectName(text: string): string {
  const name = text.replace(/\s+/gu, ' ').trim();
  return ownEntry(LEGACY_TEAM_NAME_BY_PROJECT_KEY, name.toLowerCase()) ?? name;
}

const lookUp = (table: Readonly<Record<string, string>>, name: string): string | null =>
  ownEntry(table, normalizedProjectName(name)) ?? null;

export const configuredRepositoryForTeam = (name: string) => lookUp(PROJECT_REPOSITORIES, name);
export const cloudflareQaProjectKeyFor = (name: string) => lookUp(CLOUDFLARE_QA_PROJECT_KEYS, name);
export const cloudflareDeploymentProjectKeyFor = (name: string) => lookUp(CLOUDFLARE_DEPLOYMENT_PROJECT_KEYS, name);
export const cloudflareProjectKeyFor = (name: string) => lookUp(CLOUDFLARE_TEST_PROJECT_KEYS, name);
export const isCloudflareTestCenterTeam = (name: string) => cloudflareProjectKeyFor(name) !== null;
export const isCloudflareNativeExecutionTeam = (name: string) =>
  CLOUDFLARE_NATIVE_EXECUTION_TEAMS.has(normalizedProjectName(name));

export function cloudflareMonitoringProjectKeyFor(name: string): string | null {
  const isTenant = name.trim().toLowerCase() === TENANT_MONITORING_KEY;
  return isTenant ? TENANT_MONITORING_KEY : cloudflareDeploymentProjectKeyFor(name);
}

export const cloudflareDeploymentTeams = () =>
  Object.entries(CLOUDFLARE_DEPLOYMENT_PROJECT_KEYS).map(([teamName, projectKey]) => ({ teamName, projectKey }));

/** The repository whose automation is paused and resumed: never the general reference repository. */
export const workflowControlRepoFor = (settings: Pick<AppSettings, 'teamRepos'>, name: string): string | null =>
  configuredRepositoryForTeam(name) ?? ownEntry(settings.teamRepos, name) ?? null;

/** The repository that questions, specs and GitHub checks of a project refer to. */
export const qaRepoFor = (settings: Pick<AppSettings, 'teamRepos' | 'repoSlug'>, name: string): string | null =>
  workflowControlRepoFor(settings, name) ?? settings.repoSlug;

/** The ticket server's key of a project, given by name or by key. */
export const projectKeyFor = (teamName: string): string =>
  cloudflareDeploymentProjectKeyFor(teamName) ?? teamName.trim().toLowerCase();

/** Whether a project name as the settings hold it means the project with this key. */
export const isSameProject = (teamName: string, projectKey: string): boolean => projectKeyFor(teamName) === projectKey;

/**
 * How the settings name a project picked from a list: by its name where that leads back to the same
 * project, otherwise by its key. A project that was renamed, or is not built in, has a name that no
 * lookup knows.
 */
export const storedProjectName = (project: { id: string; name: string }): string =>
  isSameProject(project.name, project.id) ? project.name : project.id;
