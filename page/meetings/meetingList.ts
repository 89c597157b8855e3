import { useEffect, useEffectEvent, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { BoardSnapshot, IssueFormOptions, TeamInfo, WorkflowState } from '#shared/board/board';
import { projectKeyFor } from '#shared/core/registry';
import { createLatest } from '#shared/lib/async';
import type { MeetingIssue, MeetingIssueFilters } from '#shared/meetings/meetingIssues';
import { orRefusal } from '../shell';

interface Listing {
  issues: readonly MeetingIssue[];
  /** Where the next page begins. */
  cursor: string | null;
  busy: boolean;
  /** A page has arrived for the present project and filters. */
  loaded: boolean;
  error: string | null;
}
const UNREAD: Listing = { issues: [], cursor: null, busy: true, loaded: false, error: null };

/** A ticket that moved on to the next page meanwhile stays in its place, with what is newest about it. */
const eachOnce = (issues: readonly MeetingIssue[]) => [...new Map(issues.map((issue) => [issue.id, issue])).values()];

/** The tickets of a project, or of all when its name is empty. They are read anew when `refreshKey` changes. */
export function useMeetingIssues(projectName: string, filters: MeetingIssueFilters, refreshKey: unknown) {
  const [listing, setListing] = useState(UNREAD);
  const [latest] = useState(createLatest);
  const question = JSON.stringify([projectName, filters]);
  const [asked, setAsked] = useState(question);
  if (asked !== question) {
    setAsked(question);
    setListing(UNREAD);
  }

  async function load(after?: string) {
    const isLatest = latest.begin();
    setListing((before) => ({ ...before, busy: true, error: null }));
    const wanted = {
      teamName: projectName || null,
      ...(after !== undefined && { after }),
      ...(Object.keys(filters).length > 0 && { filters }),
    };
    const reply = await orRefusal(quillmark.fetchMeetingIssues(wanted), 'チケットを取得できませんでした');
    if (!isLatest()) return;
    setListing((before) =>
      reply.ok
        ? {
            issues: eachOnce(after === undefined ? reply.issues : [...before.issues, ...reply.issues]),
            cursor: reply.pageInfo.hasNextPage ? reply.pageInfo.endCursor : null,
            busy: false,
            loaded: true,
            error: null,
          }
        : { ...before, busy: false, error: reply.error },
    );
  }
  const loadFirst = useEffectEvent(() => load());
  // Each of these asks for the tickets anew.
  useEffect(() => {
    loadFirst();
    return latest.invalidate;
  }, [question, refreshKey, latest]);

  const { cursor } = listing;
  return { ...listing, reload: () => load(), loadMore: cursor === null ? null : () => load(cursor) };
}

/** The projects of this login. */
export function useProjects() {
  const [projects, setProjects] = useState<readonly TeamInfo[]>([]);
  const [loading, setLoading] = useState(true);
  const [error, setError] = useState<string | null>(null);
  const [latest] = useState(createLatest);

  async function load() {
    const isLatest = latest.begin();
    setLoading(true);
    setError(null);
    const reply = await orRefusal(quillmark.listTeams(), 'プロジェクト一覧を取得できませんでした');
    if (!isLatest()) return;
    setLoading(false);
    if (reply.ok) setProjects(reply.teams);
    else setError(reply.error);
  }
  const loadFirst = useEffectEvent(load);
  useEffect(() => {
    loadFirst();
    return latest.invalidate;
  }, [latest]);
  return { projects, loading, error, load };
}

/** What a ticket's drawer needs to know about the ticket's project. */
export type ProjectContext = Pick<IssueFormOptions, 'teamId' | 'teamName' | 'states' | 'labels' | 'members'>;

const NO_CONTEXTS: readonly ProjectContext[] = [];

/** Of the chosen project, or of each in the list. Those that give no answer are left out. */
export function useProjectContexts(projectName: string, projects: readonly TeamInfo[]): readonly ProjectContext[] {
  const question = projectName || projects.map(({ id }) => id).join('\n');
  const [found, setFound] = useState({ question: '', contexts: NO_CONTEXTS });
  useEffect(() => {
    if (!question) return;
    let isWanted = true;
    const requests = question.split('\n').map((name) => quillmark.fetchIssueFormOptions(name).catch(() => null));
    Promise.all(requests).then((replies) => {
      const contexts = replies.flatMap((reply) => (reply?.ok ? [reply.options] : []));
      if (isWanted) setFound({ question, contexts });
    });
    return () => {
      isWanted = false;
    };
  }, [question]);
  return found.question === question ? found.contexts : NO_CONTEXTS;
}

export interface MeetingEntry {
  issue: MeetingIssue;
  state: WorkflowState | undefined;
}

/** The board hears of changes sooner than the list, but does not know what only the list tells. */
export function toEntry(
  listed: MeetingIssue,
  projectName: string,
  snapshot: BoardSnapshot | null,
  contexts: readonly ProjectContext[],
): MeetingEntry {
  const projectKey = listed.teamName ?? projectKeyFor(projectName);
  const board = snapshot?.teamName === projectKey ? snapshot : null;
  const onBoard = board?.issues.find(({ id, updatedAt }) => id === listed.id && updatedAt >= listed.updatedAt);
  const issue = { ...listed, ...onBoard };
  const context = board ?? contexts.find(({ teamName }) => teamName === projectKey);
  return { issue, state: context?.states.find(({ id }) => id === issue.stateId) };
}
