import { type ComponentType, useEffect, useEffectEvent, useLayoutEffect, useMemo, useState } from 'react';
import type { BoardIssue, BoardSnapshot, WorkflowState } from '#shared/board/board';
import { useNavHistoryStore, useWindowWidth } from '../shell';
import { useBoardStore } from './boardStore';
import {
  activeDrawerId,
  closeDrawer,
  type DetailPanelProps,
  type DrawerEntry,
  type EditRequest,
  openDrawer,
  placeDrawers,
  togglePinned,
} from './drawerStack';
import { mergeIssues } from './filters';
import { usePanelLayoutStore } from './panelLayout';

const closeUnpinned = (drawers: readonly DrawerEntry[]) => drawers.filter(({ pinned }) => pinned);

/**
 * The tickets that stand open beside the board. Their records are kept for as long as the board is shown: a
 * drawer must not close under somebody who writes in it because its ticket has left the board.
 */
export function useTicketDrawers() {
  const [drawers, setDrawers] = useState<readonly DrawerEntry[]>([]);
  const [opened, setOpened] = useState<readonly BoardIssue[]>([]);
  const [editRequest, setEditRequest] = useState<EditRequest | null>(null);

  const actions = useMemo(() => {
    const keep = (issue: BoardIssue) => setOpened((known) => mergeIssues([issue], known));
    const open = (issue: BoardIssue) => {
      keep(issue);
      setDrawers((current) => openDrawer(current, issue.id));
    };
    return {
      keep,
      open,
      openForEditing: (issue: BoardIssue) => {
        open(issue);
        setEditRequest((last) => ({ issueId: issue.id, seq: (last?.seq ?? 0) + 1 }));
      },
      endEditRequest: () => setEditRequest(null),
      close: (issueIds: readonly string[]) => setDrawers((current) => issueIds.reduce(closeDrawer, current)),
      closeUnpinned: () => setDrawers(closeUnpinned),
      togglePinned: (issueId: string) => setDrawers((current) => togglePinned(current, issueId)),
    };
  }, []);

  const requestedId = useBoardStore((store) => store.pendingOpenIssueId);
  useEffect(() => {
    if (requestedId === null) return;
    const { pendingOpenIssue, clearPendingOpen } = useBoardStore.getState();
    if (pendingOpenIssue?.id === requestedId) actions.keep(pendingOpenIssue);
    setDrawers((current) => openDrawer(current, requestedId));
    clearPendingOpen();
  }, [requestedId, actions]);

  // Only requests made while the board is shown count.
  useEffect(
    () =>
      useBoardStore.subscribe((store, before) => {
        if (store.closeIssueSignal !== before.closeIssueSignal) actions.closeUnpinned();
      }),
    [actions],
  );

  return { drawers, opened, editRequest, activeId: activeDrawerId(drawers), actions };
}

/**
 * The widths that people gave their drawers. Beside others a drawer reports the width that it was given here: taken
 * for its wish, it would shrink a little more with each ticket that comes and goes beside it.
 */
function useWantedWidths(standsAlone: boolean): ReadonlyMap<string, number> {
  const panels = usePanelLayoutStore((store) => store.detailPanels);
  const [wanted, setWanted] = useState<ReadonlyMap<string, number>>(new Map());
  useLayoutEffect(() => {
    if (standsAlone) setWanted(new Map(panels.map(({ issueId, width }) => [issueId, width])));
  }, [standsAlone, panels]);
  return wanted;
}

interface TicketDrawersProps {
  stack: ReturnType<typeof useTicketDrawers>;
  findIssue(issueId: string): BoardIssue | undefined;
  snapshot: BoardSnapshot;
  states: readonly WorkflowState[];
  DetailPanel: ComponentType<DetailPanelProps>;
}

/** Stands the open tickets side by side at the right edge of the window. */
export function TicketDrawers({ stack, findIssue, snapshot, states, DetailPanel }: TicketDrawersProps) {
  const { drawers, editRequest, actions } = stack;
  const windowWidth = useWindowWidth();
  const known = drawers.filter(({ issueId }) => findIssue(issueId));
  const { placements, dropped } = placeDrawers(known, useWantedWidths(known.length === 1), windowWidth);
  const droppedIds = dropped.join();
  useEffect(() => {
    if (droppedIds) actions.close(droppedIds.split(','));
  }, [droppedIds, actions]);

  const closeUnknown = useEffectEvent(() => {
    for (const drawer of drawers) if (!known.includes(drawer)) actions.close([drawer.issueId]);
  });
  // A ticket that the board turns out not to have must not open by itself some day. One that was only just written
  // comes with the next tickets.
  const issueCount = snapshot.issues.length;
  useEffect(closeUnknown, [issueCount]);

  const activeId = activeDrawerId(known);
  const recordVisit = useEffectEvent((issueId: string) => {
    const issue = findIssue(issueId);
    if (!issue) return;
    actions.keep(issue);
    const { identifier, title } = issue;
    useNavHistoryStore.getState().visit({ kind: 'issue', issueId, identifier, title });
  });
  useEffect(() => {
    if (activeId !== null) recordVisit(activeId);
  }, [activeId]);

  return placements.map(({ issueId, right, width, active }) => {
    const issue = findIssue(issueId);
    return (
      issue && (
        <DetailPanel
          key={issueId}
          issue={issue}
          teamName={snapshot.teamName}
          teamId={snapshot.teamId}
          states={states}
          members={snapshot.members}
          labels={snapshot.labels}
          onIssueUpdated={actions.keep}
          editRequest={editRequest?.issueId === issueId ? editRequest : null}
          onEditRequestConsumed={actions.endEditRequest}
          onOpenIssue={actions.open}
          onClose={() => actions.close([issueId])}
          rightOffset={right}
          widthOverride={placements.length > 1 ? width : undefined}
          pinned={drawers.some((drawer) => drawer.issueId === issueId && drawer.pinned)}
          onTogglePin={() => actions.togglePinned(issueId)}
          active={active}
        />
      )
    );
  });
}
