import { create } from 'zustand';
import { quillmark } from '#bridge/page';
import {
  type BoardIssue,
  type BoardSnapshot,
  COMPLETED_VISIBLE_DAYS,
  moveIssueInSnapshot,
  TEAM_NAME,
  type TeamInfo,
} from '#shared/board/board';
import type { BulkUpdateIssuesInput } from '#shared/board/issue';
import { createLatest } from '#shared/lib/async';
import { memberPictures, orRefusal, pollInterval, useSettingsStore } from '../shell';
import { boardEvents } from './boardEvents';
import { copyIssues } from './copyIssues';
import { keepKnownRecords } from './keepRecords';

/**
 * The board of the chosen project, as every page sees it. No action throws: what went well ends in `notice`,
 * what failed in `syncError` or `actionError`.
 */
interface BoardStore {
  /** Unchanged records stay the same objects from one refresh to the next. */
  snapshot: BoardSnapshot | null;
  syncStatus: 'idle' | 'syncing' | 'ok' | 'error';
  syncError: string | null;
  lastSyncAt: string | null;
  /** What the last action that failed tells people. */
  actionError: string | null;
  /** What the last action that succeeded tells people. */
  notice: string | null;
  /** A ticket that another page asks the board to open, with its record when the other page has it. */
  pendingOpenIssueId: string | null;
  pendingOpenIssue: BoardIssue | null;
  /** Goes up each time another page asks the board to close its tickets. */
  closeIssueSignal: number;

  refresh(): Promise<void>;
  /** After a change: a running refresh may have read what was there before it, so a new one takes its place. */
  refreshAnew(): void;
  startPolling(): void;
  stopPolling(): void;
  /** Shows the ticket in its new state at once, and puts it back when the server refuses. */
  moveIssue(issueId: string, stateId: string): Promise<void>;
  bulkUpdate(change: BulkUpdateIssuesInput): Promise<void>;
  copyToTeam(copy: { issues: readonly BoardIssue[]; team: TeamInfo }): Promise<void>;
  bulkDelete(issueIds: readonly string[]): Promise<void>;
  requestOpenIssue(issueId: string, issue?: BoardIssue): void;
  clearPendingOpen(): void;
  requestCloseIssue(): void;
  setNotice(notice: string): void;
  clearNotice(): void;
  clearActionError(): void;
  /** Forgets the board and reads the one of the project that is chosen now. */
  reset(): void;
}

const findIssue = (snapshot: BoardSnapshot, issueId: string) => snapshot.issues.find(({ id }) => id === issueId);

const withFailures = (text: string, failed: number) => (failed > 0 ? `${text}(${failed} 件は失敗)` : text);

const refreshes = createLatest();
/** Raised with each change of project: moves begun before concern another board. */
let boardGeneration = 0;
/** The newest move of each ticket, while the server works on it. */
const latestMoves = new Map<string, symbol>();

export const useBoardStore = create<BoardStore>()((set, get) => {
  function refreshAnew(): void {
    set({ syncStatus: 'idle' });
    get().refresh();
  }

  const isStillShown = (board: BoardSnapshot | null) => board !== null && get().snapshot?.teamId === board.teamId;

  /** Puts back what the refused move has written, unless a refresh or another move has replaced it since. */
  function rollBack(written: BoardIssue | undefined, original: BoardIssue | undefined): void {
    const { snapshot } = get();
    if (!snapshot || !written || !original) return;
    const index = snapshot.issues.indexOf(written);
    if (index >= 0) set({ snapshot: { ...snapshot, issues: snapshot.issues.with(index, original) } });
  }

  function reportMoves(before: BoardSnapshot, { issueIds, stateId, assigneeId }: BulkUpdateIssuesInput): void {
    if (stateId === undefined) return;
    const assigneeName = before.members.find(({ id }) => id === assigneeId)?.displayName ?? null;
    for (const issueId of issueIds) {
      const issue = assigneeId === undefined ? undefined : findIssue(before, issueId);
      const changed = issue && { ...issue, assigneeId: assigneeId ?? null, assigneeName };
      boardEvents.moveConfirmed.emit({ before, issueId, stateId, changed });
    }
  }

  return {
    snapshot: null,
    syncStatus: 'idle',
    syncError: null,
    lastSyncAt: null,
    actionError: null,
    notice: null,
    pendingOpenIssueId: null,
    pendingOpenIssue: null,
    closeIssueSignal: 0,

    refresh: async () => {
      if (get().syncStatus === 'syncing') return;
      const isLatest = refreshes.begin();
      set({ syncStatus: 'syncing' });
      const { settings } = useSettingsStore.getState();
      const completedVisibleDays = settings?.completedVisibleDays ?? COMPLETED_VISIBLE_DAYS;
      const reply = await orRefusal(
        quillmark.fetchBoard(settings?.teamName ?? TEAM_NAME, { completedVisibleDays }),
        '同期結果の形式が不正です',
      );
      if (!isLatest()) return;
      if (!reply.ok) {
        set({ syncStatus: 'error', syncError: reply.error });
        return;
      }
      const previous = get().snapshot;
      // A ticket on the move takes the server's record even if it reads the same: a refused move puts back
      // only what it wrote itself, and knows that by its identity.
      const snapshot = keepKnownRecords(previous, reply.snapshot, (issueId) => latestMoves.has(issueId));
      set({ snapshot, syncStatus: 'ok', syncError: null, lastSyncAt: reply.snapshot.fetchedAt });
      boardEvents.snapshotReceived.emit(snapshot, previous);
    },

    refreshAnew,

    startPolling: () => {
      if (timer !== undefined) return;
      get().refresh();
      armTimer();
      document.addEventListener('visibilitychange', armTimer);
    },
    stopPolling: () => {
      clearInterval(timer);
      timer = undefined;
      document.removeEventListener('visibilitychange', armTimer);
    },

    moveIssue: async (issueId, stateId) => {
      const before = get().snapshot;
      if (!before) return;
      const generation = boardGeneration;
      const move = Symbol(issueId);
      latestMoves.set(issueId, move);
      const moved = moveIssueInSnapshot(before, issueId, stateId);
      set({ snapshot: moved });

      const reply = await orRefusal(quillmark.moveIssue({ issueId, stateId }), 'ステータスの変更に失敗しました');
      const isLatest = latestMoves.get(issueId) === move;
      if (isLatest) latestMoves.delete(issueId);
      if (generation !== boardGeneration || !isStillShown(before)) return;
      if (!isLatest) {
        get().refresh();
        return;
      }
      const original = findIssue(before, issueId);
      if (!reply.ok) {
        set({ actionError: reply.error });
        rollBack(findIssue(moved, issueId), original);
        get().refresh();
        return;
      }
      boardEvents.moveConfirmed.emit({ before, issueId, stateId });
      const target = before.states.find(({ id }) => id === stateId);
      if (original && target) set({ notice: `${original.identifier} を「${target.name}」へ移動しました` });
      refreshAnew();
    },

    bulkUpdate: async (change) => {
      if (change.issueIds.length === 0) return;
      const before = get().snapshot;
      const reply = await orRefusal(quillmark.bulkUpdateIssues(change), 'まとめて更新できませんでした');
      if (reply.ok) {
        const { updated, failed } = reply;
        if (before && isStillShown(before)) {
          reportMoves(before, { ...change, issueIds: change.issueIds.filter((id) => !failed.includes(id)) });
        }
        set({ notice: withFailures(`${updated} 件を更新しました`, failed.length) });
        if (failed.length > 0) set({ actionError: `${failed.length} 件の更新に失敗しました` });
      } else {
        set({ actionError: reply.error });
      }
      refreshAnew();
    },

    bulkDelete: async (issueIds) => {
      if (issueIds.length === 0) return;
      let deleted = 0;
      for (const issueId of issueIds) {
        const { ok } = await orRefusal(quillmark.deleteIssue(issueId), '');
        if (ok) deleted += 1;
      }
      const failed = issueIds.length - deleted;
      if (deleted > 0) set({ notice: withFailures(`${deleted} 件を削除しました`, failed) });
      set({ actionError: failed > 0 ? `${failed} 件の削除に失敗しました` : null });
      refreshAnew();
    },

    copyToTeam: async ({ issues, team }) => {
      if (issues.length === 0) return;
      const reporterName = useSettingsStore.getState().settings?.userName ?? 'tavin-dev-ops利用者';
      set(await copyIssues(issues, team, reporterName));
    },

    requestOpenIssue: (issueId, issue) => set({ pendingOpenIssueId: issueId, pendingOpenIssue: issue ?? null }),
    clearPendingOpen: () => set({ pendingOpenIssueId: null, pendingOpenIssue: null }),
    requestCloseIssue: () => set(({ closeIssueSignal }) => ({ closeIssueSignal: closeIssueSignal + 1 })),
    setNotice: (notice) => set({ notice }),
    clearNotice: () => set({ notice: null }),
    clearActionError: () => set({ actionError: null }),

    reset: () => {
      boardGeneration += 1;
      latestMoves.clear();
      set({ snapshot: null, syncError: null, lastSyncAt: null, actionError: null, notice: null });
      refreshAnew();
    },
  };
});

let timer: ReturnType<typeof setInterval> | undefined;

/** Starts the interval anew, at the pace for a window that people see or do not see. */
function armTimer(): void {
  clearInterval(timer);
  timer = setInterval(() => useBoardStore.getState().refresh(), pollInterval());
}

memberPictures.find = (memberId) =>
  useBoardStore.getState().snapshot?.members.find(({ id }) => id === memberId)?.avatarUrl;
