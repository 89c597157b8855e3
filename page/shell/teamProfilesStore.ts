import { create } from 'zustand';
import { quillmark } from '#bridge/page';
import type { SharedTeamProfiles, TeamProfile } from '#shared/accounts/teamProfile';
import { normalizedProjectName } from '#shared/core/registry';

interface TeamProfilesStore {
  shared: SharedTeamProfiles;
  /** The first load has finished, well or badly. */
  loaded: boolean;
  error: string | null;
  load(): Promise<void>;
  /** Takes over a profile that was just saved. */
  upsert(teamName: string, profile: TeamProfile): void;
  isInProduction(teamName: string): boolean;
}

const spaced = (name: string) => name.replace(/\s+/gu, ' ').trim();

/**
 * The name under which a project's profile stands. The project switcher names projects by key while
 * profiles stand under display names, so the registry's name has the last word.
 */
function storedName(shared: SharedTeamProfiles, teamName: string): string | undefined {
  const names = Object.keys(shared.teams);
  return (
    names.find((name) => name === teamName) ??
    names.find((name) => spaced(name) === spaced(teamName)) ??
    names.find((name) => normalizedProjectName(name) === normalizedProjectName(teamName))
  );
}

function profileForTeam(shared: SharedTeamProfiles, teamName: string): TeamProfile | undefined {
  const name = storedName(shared, teamName);
  return name === undefined ? undefined : shared.teams[name];
}

/** Whether tickets that a person has verified merge by themselves. Never in production. */
export const effectiveAutoMergeHumanVerified = (profile: TeamProfile | null | undefined): boolean =>
  !profile || (!profile.inProduction && profile.autoMergeHumanVerified);

export const useTeamProfilesStore = create<TeamProfilesStore>()((set, get) => ({
  shared: { version: 1, teams: {} },
  loaded: false,
  error: null,
  load: async () => {
    try {
      const reply = await quillmark.fetchTeamProfiles();
      set(reply.ok ? { shared: reply.shared, loaded: true, error: null } : { loaded: true, error: reply.error });
    } catch {
      set({ loaded: true, error: 'チーム情報の共有データを取得できません' });
    }
  },
  upsert: (teamName, profile) =>
    set(({ shared }) => ({
      shared: { version: 1, teams: { ...shared.teams, [storedName(shared, teamName) ?? teamName]: profile } },
    })),
  isInProduction: (teamName) => profileForTeam(get().shared, teamName)?.inProduction ?? false,
}));
