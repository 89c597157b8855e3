/*
 * Asks the bridge for the teams once they are wanted and keeps the answer, leaving out the given
 * team. A failed read gives an empty list, not null, so it is not tried again.
 */
import { useEffect, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { TeamInfo } from '#shared/board/board';

/** The other projects, read when they are first wanted; null until then. */
export function useCopyTargets(teamId: string, wanted: boolean): readonly TeamInfo[] | null {
  const [targets, setTargets] = useState<readonly TeamInfo[] | null>(null);
  useEffect(() => {
    if (!wanted || targets) return;
    let isWanted = true;
    const read = async () => {
      const reply = await quillmark.listTeams().catch(() => null);
      // An answer that arrives after the cleanup is dropped.
      if (isWanted) setTargets(reply?.ok ? reply.teams.filter(({ id }) => id !== teamId) : []);
    };
    read();
    return () => {
      isWanted = false;
    };
  }, [teamId, wanted, targets]);
  return targets;
}
