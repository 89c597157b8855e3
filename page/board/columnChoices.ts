/*
 * Keeps the user's column order, hidden columns and the choice to hide empty ones in React state,
 * and saves each change as it is made. Order and hidden columns are stored per team, the choice
 * about empty columns without one.
 */
import { useEffect, useMemo, useState } from 'react';
import { type BoardSnapshot, visibleStates } from '#shared/board/board';
import {
  applyColumnOrder,
  loadColumnOrder,
  loadHiddenColumns,
  loadHideEmpty,
  reorderColumns,
  saveColumnOrder,
  saveHiddenColumns,
  saveHideEmpty,
  toggleHiddenColumn,
} from './boardPreferences';

/** Empty columns fade out before they go. */
const FOLD_MS = 230;

/** Which columns the user wants to see, and in which order. */
export function useColumnChoices({ teamId, states }: BoardSnapshot) {
  const [order, setOrder] = useState(() => loadColumnOrder(teamId));
  const [hidden, setHidden] = useState(() => loadHiddenColumns(teamId));
  const [hideEmpty, setHideEmpty] = useState(loadHideEmpty);
  const [folding, setFolding] = useState(false);
  useEffect(() => {
    if (!folding) return;
    const timer = setTimeout(() => setFolding(false), FOLD_MS);
    // Changing the choice back within the 230 ms, or leaving the page, cancels the timer.
    return () => clearTimeout(timer);
  }, [folding]);

  const ordered = useMemo(() => applyColumnOrder(visibleStates(states), order), [states, order]);
  const hiddenIds = useMemo(() => new Set(hidden), [hidden]);

  function changeHidden(ids: string[]) {
    setHidden(ids);
    saveHiddenColumns(teamId, ids);
  }
  return {
    states: ordered,
    hiddenIds,
    hideEmpty,
    /** Empty columns are on their way out. */
    folding,
    toggle: (stateId: string) => changeHidden(toggleHiddenColumn(hidden, stateId)),
    showAll: () => changeHidden([]),
    changeHideEmpty: (hide: boolean) => {
      setHideEmpty(hide);
      // Only hiding starts a fold; showing empty columns again ends it at once.
      setFolding(hide);
      saveHideEmpty(hide);
    },
    move: (draggedId: string, targetId: string) => {
      // Works on all ordered columns, hidden ones included, so that these keep a place in the
      // saved order for when they are shown again.
      const ids = reorderColumns(
        ordered.map(({ id }) => id),
        draggedId,
        targetId,
      );
      setOrder(ids);
      saveColumnOrder(teamId, ids);
    },
  };
}
