import { useCallback, useEffect, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { TeamConfig } from '#shared/accounts/teamConfig';
import { createLatest } from '#shared/lib/async';
import { orRefusal } from '../shell';

/** How the project is set up on the ticket server. What was read stays while it is read again, and when that fails. */
export function useTeamConfig(teamName: string) {
  const [config, setConfig] = useState<TeamConfig | null>(null);
  const [loading, setLoading] = useState(true);
  const [error, setError] = useState<string | null>(null);
  const [latest] = useState(createLatest);

  const reload = useCallback(async () => {
    const isLatest = latest.begin();
    setLoading(true);
    setError(null);
    const reply = await orRefusal(quillmark.fetchTeamConfig(teamName), 'チーム構成の取得に失敗しました');
    if (!isLatest()) return;
    if (reply.ok) setConfig(reply.config);
    else setError(reply.error);
    setLoading(false);
  }, [latest, teamName]);

  useEffect(() => {
    reload();
  }, [reload]);

  /** Takes over what the server has just stored, so that it shows even when nothing can be read. */
  const adopt = (stored: Partial<TeamConfig>) => setConfig((current) => current && { ...current, ...stored });

  return { config, loading, error, reload, adopt };
}
