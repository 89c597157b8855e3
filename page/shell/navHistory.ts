import { create } from 'zustand';
import type { PageId } from './pageIds';

/** What the user has seen, stepped through like a browser's history. It lives as long as the page. */

interface PageVisit {
  kind: 'page';
  page: PageId;
  label: string;
}
export interface IssueVisit {
  kind: 'issue';
  issueId: string;
  identifier: string;
  title: string;
}
export type HistoryEntry = PageVisit | IssueVisit;

interface NavHistory {
  /** Oldest first. */
  entries: readonly HistoryEntry[];
  /** The current entry; -1 while there is none. */
  index: number;
}

const HISTORY_CAP = 50;
const RECENT_CAP = 20;
export const EMPTY_NAV_HISTORY: NavHistory = { entries: [], index: -1 };

/** A ticket stays the same entry when its title changes. */
const entryKey = (entry: HistoryEntry) => (entry.kind === 'issue' ? `issue:${entry.issueId}` : `page:${entry.page}`);

function visitEntry(history: NavHistory, entry: HistoryEntry, cap = HISTORY_CAP): NavHistory {
  const current = history.entries[history.index];
  if (current && entryKey(current) === entryKey(entry)) return history;
  const entries = [...history.entries.slice(0, history.index + 1), entry].slice(-cap);
  return { entries, index: entries.length - 1 };
}

export const canGoBack = (history: NavHistory) => history.index > 0;
export const canGoForward = (history: NavHistory) => history.index >= 0 && history.index < history.entries.length - 1;

function step(history: NavHistory, by: 1 | -1): { history: NavHistory; entry: HistoryEntry } | null {
  const index = history.index + by;
  const entry = history.index >= 0 ? history.entries[index] : undefined;
  return entry ? { history: { entries: history.entries, index }, entry } : null;
}
const goBack = (history: NavHistory) => step(history, -1);
const goForward = (history: NavHistory) => step(history, 1);

function pushRecent(recent: readonly IssueVisit[], entry: IssueVisit, cap = RECENT_CAP): IssueVisit[] {
  return [entry, ...recent.filter((other) => other.issueId !== entry.issueId)].slice(0, cap);
}

interface NavHistoryStore {
  history: NavHistory;
  /** The tickets seen last, newest first. */
  recent: readonly IssueVisit[];
  visit(entry: HistoryEntry): void;
  /** Moves one step and answers the entry to show, or null at the end. */
  back(): HistoryEntry | null;
  forward(): HistoryEntry | null;
}

export const useNavHistoryStore = create<NavHistoryStore>()((set, get) => {
  function move(stepped: ReturnType<typeof step>): HistoryEntry | null {
    if (stepped) set({ history: stepped.history });
    return stepped?.entry ?? null;
  }
  return {
    history: EMPTY_NAV_HISTORY,
    recent: [],
    visit: (entry) => {
      const { history, recent } = get();
      const visited = visitEntry(history, entry);
      const isNewest = entry.kind !== 'issue' || recent[0]?.issueId === entry.issueId;
      if (visited !== history || !isNewest) {
        set({ history: visited, recent: isNewest ? recent : pushRecent(recent, entry) });
      }
    },
    back: () => move(goBack(get().history)),
    forward: () => move(goForward(get().history)),
  };
});

let suppressed = false;

/** The coming change of page is part of a jump through the history, not a new visit. */
export function suppressNextPageVisit(): void {
  suppressed = true;
}

export function consumeSuppressedPageVisit(): boolean {
  const answer = suppressed;
  suppressed = false;
  return answer;
}
