import { useState } from 'react';
import { quillmark } from '#bridge/page';
import type { BoardIssue } from '#shared/board/board';
import { useBoardStore } from '../board';
import { orRefusal } from '../shell';
import type { NgTicket, NgTicketCase } from './ngTicket';

const nameOf = ({ name, caseKey }: NgTicketCase) => name || caseKey;

export type TicketSpecFix = ReturnType<typeof useTicketSpecFix>;

/**
 * Has the spec follow what a finding observed. The drawer keeps it, not a tab: people look at the video or the comments
 * meanwhile, and must not ask for the same again when they come back.
 */
export function useTicketSpecFix({ id, identifier }: BoardIssue, teamName: string) {
  const [progress, setProgress] = useState<'idle' | 'sending' | 'requested'>('idle');
  const [error, setError] = useState<string | null>(null);

  async function request({ unitId, cases, observed }: NgTicket): Promise<void> {
    const [main, ...extras] = cases;
    setError(null);
    setProgress('sending');
    const reply = await orRefusal(
      quillmark.markSpecOk({
        teamName,
        unitId,
        // The ticket does not tell the unit's name.
        unitName: unitId,
        specDoc: main.specPath,
        caseId: main.caseKey,
        caseName: nameOf(main),
        details: observed,
        issue: { id, identifier },
        extraCases: extras.map((entry) => ({ caseId: entry.caseKey, caseName: nameOf(entry) })),
      }),
      '仕様書修正を依頼できませんでした',
    );
    setProgress(reply.ok ? 'requested' : 'idle');
    if (!reply.ok) return setError(reply.error);
    useBoardStore
      .getState()
      .setNotice(`${identifier} の仕様書修正を依頼しました。push できると数分でチケットが完了になります`);
  }
  return { progress, error, request };
}
