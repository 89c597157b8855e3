import { useCallback, useLayoutEffect, useRef, useState } from 'react';

export interface CardSelection {
  checked: ReadonlySet<string>;
  /** Where the next range starts. */
  anchorId: string | null;
}

type Mode = 'only' | 'range' | 'toggle';
/** The ids of each shown column's tickets, as they stand on the screen. */
type Columns = readonly (readonly string[])[];

export const EMPTY_SELECTION: CardSelection = { checked: new Set(), anchorId: null };

/** The tickets between two of the same column, both included, or null when no column holds both. */
function rangeBetween(columns: Columns, from: string, to: string): readonly string[] | null {
  const column = columns.find((ids) => ids.includes(from) && ids.includes(to));
  if (!column) return null;
  const [first, last] = [column.indexOf(from), column.indexOf(to)].toSorted((a, b) => a - b) as [number, number];
  return column.slice(first, last + 1);
}

export function nextSelection(selection: CardSelection, issueId: string, mode: Mode, columns: Columns): CardSelection {
  const { checked, anchorId } = selection;
  if (mode === 'only') return { checked: new Set([issueId]), anchorId: issueId };
  if (mode === 'range' && anchorId !== null) {
    const range = rangeBetween(columns, anchorId, issueId);
    // The anchor stays, so that further clicks range from the same start.
    if (range) return { checked: new Set([...checked, ...range]), anchorId };
  }
  const next = new Set(checked);
  if (!next.delete(issueId)) next.add(issueId);
  return { checked: next, anchorId: issueId };
}

/** The keys held during a click: Shift, and Ctrl or Cmd. */
export interface ClickModifiers {
  range: boolean;
  toggle: boolean;
}

/** The selected cards of one board page. The functions stay the same, so that cards need not be drawn anew. */
export function useCardSelection(columns: Columns) {
  const [selection, setSelection] = useState(EMPTY_SELECTION);
  const shown = useRef(columns);
  useLayoutEffect(() => {
    shown.current = columns;
  });

  const step = useCallback((issueId: string, mode: Mode) => {
    const current = shown.current;
    setSelection((selected) => nextSelection(selected, issueId, mode, current));
  }, []);

  const clickCard = useCallback(
    (issueId: string, { range, toggle }: ClickModifiers, open: (issueId: string) => void) => {
      if (range) return step(issueId, 'range');
      if (toggle) return step(issueId, 'toggle');
      step(issueId, 'only');
      open(issueId);
    },
    [step],
  );

  /** Before a menu opens on a card: it acts on the whole selection, or on this card alone. */
  const ensureSelected = useCallback((issueId: string) => {
    setSelection((selected) =>
      selected.checked.has(issueId) ? selected : nextSelection(selected, issueId, 'only', []),
    );
  }, []);

  const clearSelection = useCallback(() => setSelection(EMPTY_SELECTION), []);

  return { checkedIds: selection.checked, clickCard, ensureSelected, clearSelection };
}
