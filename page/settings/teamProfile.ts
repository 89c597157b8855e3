import { useEffect, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { SaveTeamProfileInput, TeamProfile } from '#shared/accounts/teamProfile';
import { orRefusal, useTeamProfilesStore } from '../shell';

export type ProfileFields = Omit<Required<SaveTeamProfileInput>, 'teamName'>;

/** The project's operation profile, which everybody shares. Each project has a page of its own. */
export function useTeamProfile(teamName: string) {
  const [profile, setProfile] = useState<TeamProfile | null>(null);
  const [loading, setLoading] = useState(true);
  const [error, setError] = useState<string | null>(null);

  useEffect(() => {
    let isLatest = true;
    orRefusal(quillmark.fetchTeamProfile(teamName), 'チーム情報の共有データを取得できません').then((reply) => {
      if (!isLatest) return;
      if (reply.ok) setProfile(reply.profile);
      else setError(reply.error);
      setLoading(false);
    });
    return () => {
      isLatest = false;
    };
  }, [teamName]);

  /** True when the profile stands. */
  async function save(fields: ProfileFields): Promise<boolean> {
    setError(null);
    const reply = await orRefusal(
      quillmark.saveTeamProfile({ teamName, ...fields }),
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

  return { profile, loading, error, save };
}
