import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import type { BoardIssue, BoardSnapshot } from '#shared/board/board';
import type { AppSettings } from '#shared/core/settings';

/** Every page that the console can have, in the sidebar's order. */
export const PAGE_IDS = [
  'dashboard',
  'board',
  'flow',
  'qa',
  'test',
  'deploy',
  'incident',
  'monitor',
  'maintenance',
  'meeting',
  'team',
  'users',
  'settings',
  'cost',
] as const;
export type PageId = (typeof PAGE_IDS)[number];

/** What the main layout gives the page that it shows. */
export interface Frame {
  settings: AppSettings;
  openPage(id: PageId): void;
  /** Shows the ticket on the board. */
  openIssue(issue: BoardIssue): void;
  /** Shows a page of another project, which becomes the chosen one. */
  openProjectPage(project: { id: string; name: string }, id: PageId): void;
}

interface PageRow {
  id: PageId;
  /** Under the icon in the sidebar. */
  label: string;
  /** In the navigation history. */
  title: string;
  icon: LucideIcon;
}

/** A page either stands on the project's board, and waits for it, or needs nothing but the frame. */
export type PageEntry = PageRow &
  (
    | { onBoard: true; render(frame: Frame, snapshot: BoardSnapshot): ReactNode }
    | { onBoard?: false; render(frame: Frame): ReactNode }
  );

let entries: readonly PageEntry[] = [];

/** Called once, before the first drawing, with the pages that exist. */
export function registerPages(pages: readonly PageEntry[]): void {
  entries = PAGE_IDS.flatMap((id) => pages.filter((page) => page.id === id));
}

export const registeredPages = (): readonly PageEntry[] => entries;
export const pageEntry = (id: PageId): PageEntry | undefined => entries.find((page) => page.id === id);
