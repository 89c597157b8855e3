import type { BoardIssue, TeamLabel, TeamMember, WorkflowState } from '#shared/board/board';
import { SIDEBAR_WIDTH } from './panelLayout';

export const MIN_DRAWER_WIDTH = 460;
const DEFAULT_DRAWER_WIDTH = 720;
const MAX_DRAWERS = 4;

/** Asks the drawer of a ticket to show its edit form. A repeated request has a higher `seq`. */
export interface EditRequest {
  issueId: string;
  seq: number;
}

/** What a page gives the ticket drawer that it opens. */
export interface DetailPanelProps {
  issue: BoardIssue;
  teamName: string;
  teamId: string;
  states: readonly WorkflowState[];
  members: readonly TeamMember[];
  labels: readonly TeamLabel[];
  /** Told the saved record after an edit. */
  onIssueUpdated?: (issue: BoardIssue) => void;
  editRequest?: EditRequest | null;
  onEditRequestConsumed?: () => void;
  onOpenIssue?: (issue: BoardIssue) => void;
  onClose(): void;
  /** From the window's right edge, in pixels. */
  rightOffset?: number;
  /** In place of the width that the user gave the drawer. */
  widthOverride?: number;
  pinned?: boolean;
  /** Absent: the drawer shows no pin. */
  onTogglePin?: () => void;
  /** Lies above the other drawers and closes on Escape. */
  active?: boolean;
}

/** One open ticket. In a list of them the last is the newest and the active one; only it can be unpinned. */
export interface DrawerEntry {
  issueId: string;
  pinned: boolean;
}
type Drawers = readonly DrawerEntry[];

export const activeDrawerId = (drawers: Drawers): string | null => drawers.at(-1)?.issueId ?? null;

const isOpen = (drawers: Drawers, issueId: string) => drawers.some((drawer) => drawer.issueId === issueId);

export function openDrawer(drawers: Drawers, issueId: string): Drawers {
  if (isOpen(drawers, issueId)) return drawers;
  const kept = drawers.at(-1)?.pinned === false ? drawers.slice(0, -1) : drawers;
  return [...kept, { issueId, pinned: false }].slice(-MAX_DRAWERS);
}

export const closeDrawer = (drawers: Drawers, issueId: string): Drawers =>
  drawers.filter((drawer) => drawer.issueId !== issueId);

export function togglePinned(drawers: Drawers, issueId: string): Drawers {
  const drawer = drawers.find((entry) => entry.issueId === issueId);
  if (!drawer) return drawers;
  if (!drawer.pinned) return drawers.map((entry) => (entry === drawer ? { issueId, pinned: true } : entry));
  const others = drawers.filter((entry) => entry.pinned && entry !== drawer);
  return [...others, { issueId, pinned: false }];
}

interface DrawerPlacement {
  issueId: string;
  /** From the window's right edge, in pixels. */
  right: number;
  width: number;
  active: boolean;
}

/** Stands the drawers side by side from the right edge, the newest first. The oldest give way in a narrow window. */
export function placeDrawers(
  drawers: Drawers,
  preferredWidths: ReadonlyMap<string, number>,
  windowWidth: number,
  defaultWidth = DEFAULT_DRAWER_WIDTH,
): { placements: DrawerPlacement[]; dropped: string[] } {
  const available = Math.max(0, windowWidth - SIDEBAR_WIDTH);
  const fitting = Math.max(1, Math.floor(available / MIN_DRAWER_WIDTH));
  const placed = drawers.slice(-fitting);
  const dropped = drawers.slice(0, -fitting).map(({ issueId }) => issueId);

  const wanted = placed.map(({ issueId }) => preferredWidths.get(issueId) ?? defaultWidth);
  const total = wanted.reduce((sum, width) => sum + width, 0);
  const scale = total > available ? available / total : 1;
  const widths = wanted.map((width) => Math.max(MIN_DRAWER_WIDTH, Math.floor(width * scale)));

  const placements = placed.map(({ issueId }, index) => ({
    issueId,
    right: widths.slice(index + 1).reduce((sum, width) => sum + width, 0),
    width: widths[index] as number,
    active: index === placed.length - 1,
  }));
  return { placements, dropped };
}
