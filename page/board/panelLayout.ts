import { create } from 'zustand';

/** The navigation rail at the left, which drawers leave free. */
export const SIDEBAR_WIDTH = 84;
/** The new-ticket dialog docks beside the open ticket drawers when it has at least this much room there. */
export const MIN_DOCKED_WIDTH = 480;

interface DetailPanelLayout {
  width: number;
  /** The ticket's identifier. */
  identifier: string;
}
interface OpenDetailPanel extends DetailPanelLayout {
  issueId: string;
}

interface PanelLayoutStore {
  /** The ticket drawers that are open, in the order in which they said so. */
  detailPanels: readonly OpenDetailPanel[];
  /** How far the new-ticket dialog reaches in from the window's right edge, in pixels; 0 while it is closed. */
  newTicketReach: number;
  /** Called by each drawer while it is open; null when it closes. */
  setDetailPanel(issueId: string, layout: DetailPanelLayout | null): void;
}

export const usePanelLayoutStore = create<PanelLayoutStore>()((set) => ({
  detailPanels: [],
  newTicketReach: 0,
  setDetailPanel: (issueId, layout) =>
    set(({ detailPanels }) => {
      if (!layout) return { detailPanels: detailPanels.filter((panel) => panel.issueId !== issueId) };
      const place = detailPanels.findIndex((panel) => panel.issueId === issueId);
      const panel = { issueId, ...layout };
      return { detailPanels: place < 0 ? [...detailPanels, panel] : detailPanels.with(place, panel) };
    }),
}));

/** What the open drawers take together, or null when none is open. */
export function detailPanelsSummary(
  panels: readonly OpenDetailPanel[],
): { totalWidth: number; identifiers: string[] } | null {
  if (panels.length === 0) return null;
  return {
    totalWidth: panels.reduce((total, { width }) => total + width, 0),
    identifiers: panels.map(({ identifier }) => identifier),
  };
}
