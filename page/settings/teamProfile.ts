import { useEffect, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { SaveTeamProfileInput, TeamProfile } from '#shared/accounts/teamProfile';
import { orRefusal, useTeamProfilesStore } from '../shell';

export type ProfileFields = Omit<Required<SaveTeamProfileInput>, 'teamName'>;

const readProfile = (teamName: string) =>
  orRefusal(quillmark.fetchTeamProfile(teamName), 'チーム情報の共有データを取得できません');

/** The project's operation profile, which everybody shares. Each project has a page of its own. */
export function useTeamProfile(teamName: string) {
  /** Undefined until it could be read: null is the project that has none. */
  const [profile, setProfile] = useState<TeamProfile | null>();
  const [loading, setLoading] = useState(true);
  const [error, setError] = useState<string | null>(null);

  useEffect(() => {
    let isLatest = true;
    readProfile(teamName).then((reply) => {
      if (!isLatest) return;
      if (reply.ok) setProfile(reply.profile);
      else setError(reply.error);
      setLoading(false);
    });
    return () => {
      isLatest = false;
    };
  }, [teamName]);

  /**
   * True when the profile stands. The platform replaces the whole of it: one that could not be read is read
   * first, or a note typed meanwhile would take the project out of production.
   */
  async function save(change: Partial<ProfileFields>): Promise<boolean> {
    setError(null);
    const known = profile === undefined ? await readProfile(teamName) : { ok: true as const, profile };
    if (!known.ok) {
      setError(known.error);
      return false;
    }
    const reply = await orRefusal(
      quillmark.saveTeamProfile({ teamName, inProduction: false, ...known.profile, ...change }),
      'チーム情報の共有データを保存できません',
    );
    if (!reply.ok) {
      setError(reply.error);
      return false;
    }
    setProfile(reply.profile);
    // Badges all over the console tell who is in production.
    if (reply.profile) useTeamProfilesStore.getState().upsert(teamName, reply.profile);
    return true;
  }

  return { profile: profile ?? null, loading, error, save };
}
