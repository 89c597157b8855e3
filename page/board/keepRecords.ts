import type { BoardSnapshot } from '#shared/board/board';
import { isSameJson } from '#shared/lib/json';

/** The new list, with the known record wherever nothing about it has changed, or the known list itself. */
function keepUnchanged<Entry extends { id: string }>(
  known: Entry[],
  next: Entry[],
  isReplaced: (id: string) => boolean = () => false,
): Entry[] {
  let byId: Map<string, Entry> | undefined;
  /** Nearly always the one in the same place. */
  function knownAs(entry: Entry, place: number): Entry | undefined {
    if (known[place]?.id === entry.id) return known[place];
    byId ??= new Map(known.map((other) => [other.id, other]));
    return byId.get(entry.id);
  }
  const merged = next.map((entry, place) => {
    const same = knownAs(entry, place);
    return same && !isReplaced(entry.id) && isSameJson(same, entry) ? same : entry;
  });
  return merged.length === known.length && merged.every((entry, index) => entry === known[index]) ? known : merged;
}

/**
 * The new board, made of the known one's records as far as they are unchanged, so that the screen draws only
 * what has changed. A board that brings nothing new is the known one itself, with its earlier `fetchedAt`.
 */
export function keepKnownRecords(
  known: BoardSnapshot | null,
  next: BoardSnapshot,
  /** Tickets that take the new record in any case. */
  isReplaced: (issueId: string) => boolean,
): BoardSnapshot {
  if (known?.teamId !== next.teamId) return next;
  const kept: BoardSnapshot = {
    ...next,
    states: keepUnchanged(known.states, next.states),
    issues: keepUnchanged(known.issues, next.issues, isReplaced),
    labels: keepUnchanged(known.labels, next.labels),
    members: keepUnchanged(known.members, next.members),
  };
  const isKnown =
    kept.teamName === known.teamName &&
    kept.states === known.states &&
    kept.issues === known.issues &&
    kept.labels === known.labels &&
    kept.members === known.members;
  return isKnown ? known : kept;
}
