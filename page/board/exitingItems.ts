import { useEffect, useState } from 'react';

/** How long what leaves stays on the screen to fade out. */
export const EXIT_MS = 260;
/** When more go at once, as after a change of the filter, they make room for what comes instead. */
const MOST_LEAVING = 4;

interface Leaving<Item> {
  item: Item;
  place: number;
}

interface ShownItem<Item> {
  item: Item;
  leaving: boolean;
}

const isSameList = <Item>(a: readonly Item[], b: readonly Item[]) =>
  a.length === b.length && a.every((item, index) => item === b[index]);

/**
 * The items, with those that have just gone still in their old places for as long as they fade out. An item
 * whose key is in `present` has not gone, even if it is not among the items.
 */
export function useExitingItems<Item>(
  items: readonly Item[],
  keyOf: (item: Item) => string,
  present: ReadonlySet<string>,
): ShownItem<Item>[] {
  const [shown, setShown] = useState(items);
  const [leaving, setLeaving] = useState<readonly Leaving<Item>[]>([]);
  if (!isSameList(items, shown)) {
    const isGone = ({ item }: Leaving<Item>) => !present.has(keyOf(item));
    const gone = shown.map((item, place) => ({ item, place })).filter(isGone);
    const all = [...leaving.filter(isGone), ...gone];
    setShown(items);
    if (all.length > 0 || leaving.length > 0) setLeaving(all.length > MOST_LEAVING ? [] : all);
  }

  useEffect(() => {
    if (leaving.length === 0) return;
    const timer = setTimeout(() => setLeaving([]), EXIT_MS);
    return () => clearTimeout(timer);
  }, [leaving]);

  const all = items.map((item) => ({ item, leaving: false }));
  for (const { item, place } of leaving) all.splice(place, 0, { item, leaving: true });
  return all;
}
