import { create } from 'zustand';
import { quillmark } from '#bridge/page';
import type { TeamInfo } from '#shared/board/board';
import { normalizedProjectName, PROJECT_REPOSITORIES, projectKeyFor, storedProjectName } from '#shared/core/registry';
import type { AppSettings } from '#shared/core/settings';
import {
  QA_BASE_ENVIRONMENTS,
  QA_TENANT_ENVIRONMENTS,
  type QaDataTarget,
  type QaEnvironment,
} from '#shared/voice/environments';

interface QaDataTargetsStore {
  /** Whose real data the platform can read; empty while nobody knows. */
  targets: readonly QaDataTarget[];
  /** The first read has finished, well or badly. */
  loaded: boolean;
  load(force?: boolean): Promise<void>;
}

export const useQaDataTargetsStore = create<QaDataTargetsStore>()((set) => ({
  targets: [],
  loaded: false,
  load: async (force = false) => {
    const reply = await quillmark.fetchQaDataTargets(force).catch(() => null);
    set(reply?.ok ? { targets: reply.targets, loaded: true } : { loaded: true });
  },
}));

/** The environments that a project can have, and the chosen one in any case. */
export function qaEnvironmentOptionsFor(
  projectKey: string | null,
  targets: readonly QaDataTarget[],
  chosen: QaEnvironment | null,
): QaEnvironment[] {
  const hasTenant = (tenant: QaEnvironment) =>
    targets.some((target) => target.projectKey === projectKey && target.environment === tenant);
  const offered: QaEnvironment[] = [...QA_BASE_ENVIRONMENTS, ...QA_TENANT_ENVIRONMENTS.filter(hasTenant)];
  return chosen === null || offered.includes(chosen) ? offered : [...offered, chosen];
}

interface ProjectOption {
  /** As questions and settings name it. */
  name: string;
  label: string;
}

/** Every project that anything here knows of, each once, whichever way it is written. */
export function projectOptionsFor(
  chosen: string,
  settings: Pick<AppSettings, 'teamName' | 'teamRepos'>,
  teams: readonly TeamInfo[],
): ProjectOption[] {
  const names = [
    chosen,
    settings.teamName,
    ...teams.map(storedProjectName),
    ...Object.keys(settings.teamRepos),
    ...Object.keys(PROJECT_REPOSITORIES),
  ];
  const byKey = new Map<string, string>();
  for (const name of names) {
    const key = projectKeyFor(normalizedProjectName(name));
    if (!byKey.has(key)) byKey.set(key, name);
  }
  return [...byKey].map(([key, name]) => ({ name, label: teams.find(({ id }) => id === key)?.name || name }));
}
