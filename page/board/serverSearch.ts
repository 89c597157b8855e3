import { useEffect, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { BoardIssue } from '#shared/board/board';

/** Shorter texts filter only what the board has. */
const SHORTEST_TERM = 2;
const TYPING_PAUSE_MS = 400;

interface Answer {
  teamName: string;
  term: string;
  issues: readonly BoardIssue[];
}
const NO_ISSUES: readonly BoardIssue[] = [];
const NO_ANSWER: Answer = { teamName: '', term: '', issues: NO_ISSUES };

export const isServerSearched = (query: string): boolean => query.trim().length >= SHORTEST_TERM;

/** What the whole project, however far back, has for the text in the search field. */
export function useServerSearch(
  teamName: string,
  query: string,
): { issues: readonly BoardIssue[]; searching: boolean } {
  const term = isServerSearched(query) ? query.trim() : '';
  const [answer, setAnswer] = useState(NO_ANSWER);

  useEffect(() => {
    if (!term) {
      setAnswer(NO_ANSWER);
      return;
    }
    let isWanted = true;
    const pause = setTimeout(async () => {
      const reply = await quillmark.searchIssues({ teamName, query: term }).catch(() => null);
      if (isWanted) setAnswer({ teamName, term, issues: reply?.ok ? reply.issues : NO_ISSUES });
    }, TYPING_PAUSE_MS);
    return () => {
      isWanted = false;
      clearTimeout(pause);
    };
  }, [teamName, term]);

  // Until the new answer comes, the one for the term before stays.
  return {
    issues: term && answer.teamName === teamName ? answer.issues : NO_ISSUES,
    searching: term !== '' && (answer.term !== term || answer.teamName !== teamName),
  };
}
