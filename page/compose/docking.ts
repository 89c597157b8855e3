/*
 * Works out where the new-ticket dialog stands from the window's width, the open ticket drawers
 * and the width it was dragged to. The hook gathers these and leaves the choice to the plain
 * function above it. While mounted it also publishes how far the dialog reaches from the right
 * edge, as `newTicketReach` in the panel store, and sets that back to 0 at the end.
 */
import { type PointerEvent, useLayoutEffect } from 'react';
import { detailPanelsSummary, MIN_DOCKED_WIDTH, SIDEBAR_WIDTH, usePanelLayoutStore } from '../board';
import { useResizableWidth, useWindowWidth } from '../shell';

const MAX_RATIO = 0.92;

/** Stands the dialog beside the open ticket drawers, or over them where there is too little room. */
export function dockNewIssuePanel(room: { windowWidth: number; detailWidth: number | null; preferredWidth: number }) {
  const { windowWidth, detailWidth, preferredWidth } = room;
  const left = detailWidth === null ? 0 : windowWidth - detailWidth - SIDEBAR_WIDTH;
  // Without enough room the dialog keeps its preferred width over the drawers; exactly
  // MIN_DOCKED_WIDTH still docks.
  if (detailWidth === null || left < MIN_DOCKED_WIDTH) return { docked: false, right: 0, width: preferredWidth };
  return { docked: true, right: detailWidth, width: Math.min(preferredWidth, left) };
}

/** Where the new-ticket dialog stands, and the tickets that can be read beside it. */
export function useDocking() {
  const { width, resizing, startResize } = useResizableWidth({
    storageKey: 'new-issue-drawer-width',
    defaultWidth: 660,
    minWidth: 480,
    maxRatio: MAX_RATIO,
  });
  const windowWidth = useWindowWidth();
  const details = detailPanelsSummary(usePanelLayoutStore((store) => store.detailPanels));
  // In a window 600 wide, a width of 660 becomes 552.
  const preferredWidth = Math.min(width, windowWidth * MAX_RATIO);
  const place = dockNewIssuePanel({ windowWidth, detailWidth: details?.totalWidth ?? null, preferredWidth });
  const newTicketReach = place.right + place.width;
  useLayoutEffect(() => {
    usePanelLayoutStore.setState({ newTicketReach });
    return () => usePanelLayoutStore.setState({ newTicketReach: 0 });
  }, [newTicketReach]);
  return {
    width: place.width,
    offset: place.right,
    besideTickets: place.docked && details ? details.identifiers : [],
    resizing,
    // A drag begins at the width on screen, which docking may have made smaller than the preferred
    // one.
    startResize: (press: PointerEvent) => startResize(press, place.width),
  };
}
