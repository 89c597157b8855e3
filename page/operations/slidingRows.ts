import { type RefObject, useLayoutEffect, useRef } from 'react';

/** For a list that is put in another order while people read it: its rows slide to their new places. */
export function useSlidingRows(order: string): RefObject<HTMLDivElement | null> {
  const list = useRef<HTMLDivElement>(null);
  const lastOrder = useRef(order);
  const places = useRef(new Map<Element, number>());
  useLayoutEffect(() => {
    const before = places.current;
    const rows = Array.from(list.current?.children ?? []) as HTMLElement[];
    places.current = new Map(rows.map((row) => [row, row.offsetTop]));
    const hasChanged = lastOrder.current !== order;
    lastOrder.current = order;
    if (!hasChanged || matchMedia('(prefers-reduced-motion: reduce)').matches) return;
    for (const row of rows) {
      const way = (before.get(row) ?? row.offsetTop) - row.offsetTop;
      if (way === 0) continue;
      row.animate([{ transform: `translateY(${way}px)` }, { transform: 'none' }], {
        duration: 200,
        easing: 'ease-out',
      });
    }
  });
  return list;
}
