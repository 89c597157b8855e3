/*
 * Opens a ticket's details beside a list that may span several projects. `open` first finds the
 * states, labels and members of the ticket's project, from what is already loaded or by a request,
 * and only then shows the panel. An answer counts only while its request is the latest; closing,
 * deactivating, unmounting or opening another ticket makes it void.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { BoardIssue } from '#shared/board/board';
import { projectKeyFor } from '#shared/core/registry';
import { createLatest } from '#shared/lib/async';
import { useBoardStore } from '../board';
import { DetailPanel } from '../detail';
import { orRefusal } from '../shell';
import type { ProjectContext } from './meetingList';

interface MeetingDrawerOptions {
  projectName: string;
  contexts: readonly ProjectContext[];
  /** False closes the drawer and drops one that is on its way. */
  active: boolean;
  /** Tickets may have changed. */
  onChanged(): void;
}

interface Drawer {
  node: ReactNode;
  shownId: string | null;
  openingId: string | null;
  error: string | null;
  open(issue: BoardIssue & { teamName?: string }): void;
  close(): void;
}

const NOT_OPENED = '詳細を開けませんでした';

/** Opens tickets of any project: each needs the states and people of its own. */
export function useMeetingDrawer({ projectName, contexts, active, onChanged }: MeetingDrawerOptions): Drawer {
  const [shown, setShown] = useState<{ issue: BoardIssue; context: ProjectContext } | null>(null);
  const [openingId, setOpeningId] = useState<string | null>(null);
  const [error, setError] = useState<string | null>(null);
  const [latest] = useState(createLatest);

  function close() {
    latest.invalidate();
    setShown(null);
    setOpeningId(null);
    setError(null);
  }
  // Adjusted during rendering, so a drawer that was closed this way does not reappear when
  // `active` turns true again. The condition is false after the reset, which ends the extra
  // renders.
  if (!active && (shown || openingId)) {
    setShown(null);
    setOpeningId(null);
  }
  useEffect(() => latest.invalidate, [latest]);
  useEffect(() => {
    if (!active) latest.invalidate();
  }, [active, latest]);

  // A ticket opened from inside the panel may lack a `teamName`; it is then looked up under the
  // project of the ticket shown, not the one chosen on the page.
  async function open(issue: BoardIssue & { teamName?: string }, ticketsProject = projectName) {
    const isLatest = latest.begin();
    setOpeningId(issue.id);
    setError(null);
    const projectKey = issue.teamName ?? projectKeyFor(ticketsProject);
    const reply = projectKey
      ? await contextOf(projectKey, contexts)
      : { ok: false as const, error: 'チケットのプロジェクト情報を取得できませんでした。一覧を更新してください。' };
    // Until here a ticket already shown stays in place, and it also stays when the answer is a
    // refusal.
    if (!isLatest()) return;
    setOpeningId(null);
    if (reply.ok) setShown({ issue, context: reply.options });
    else setError(reply.error);
  }

  const node = shown && active && (
    <DetailPanel
      {...shown.context}
      issue={shown.issue}
      onOpenIssue={(issue) => open(issue, shown.context.teamName)}
      onIssueUpdated={(issue) => {
        // Only the ticket is replaced; the project's context is kept, as no new one is fetched.
        setShown({ ...shown, issue });
        onChanged();
      }}
      onClose={() => {
        close();
        onChanged();
      }}
    />
  );
  return { node, shownId: shown?.issue.id ?? null, openingId, error, open: (issue) => open(issue), close };
}

/**
 * Prefers the board's snapshot, then the contexts given, and sends a request only when neither
 * belongs to the project.
 */
async function contextOf(projectKey: string, contexts: readonly ProjectContext[]) {
  const { snapshot } = useBoardStore.getState();
  const isWanted = ({ teamName }: ProjectContext) => teamName === projectKey;
  const known = snapshot && isWanted(snapshot) ? snapshot : contexts.find(isWanted);
  return known
    ? { ok: true as const, options: known }
    : orRefusal(quillmark.fetchIssueFormOptions(projectKey), NOT_OPENED);
}
