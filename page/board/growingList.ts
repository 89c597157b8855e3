import { type RefObject, useEffect, useState } from 'react';

/** Marks the elements in which such lists scroll. */
export const scrollerMark = { 'data-scroller': true };

interface GrowingList {
  /** The average height of an item, in pixels. */
  itemHeight: number;
  /** How many are drawn at once. */
  first: number;
}

/**
 * Long lists draw their items as people scroll to them: the first screenful at once, more whenever the end of
 * the drawn ones comes near. A blank of about the right height stands for the rest, so that the scroll bar
 * tells the truth. Drawn items stay.
 */
export function useGrowingList(
  total: number,
  rest: RefObject<HTMLElement | null>,
  { itemHeight, first }: GrowingList,
): { drawn: number; restHeight: number } {
  const [reach, setReach] = useState(first);
  const undrawn = Math.max(0, total - reach);

  // Each new length is looked at anew: the end may still be near.
  useEffect(() => {
    if (undrawn === 0 || !rest.current) return;
    const observer = new IntersectionObserver(
      ([entry]) => {
        if (!entry?.isIntersecting) return;
        const missing = entry.intersectionRect.bottom - entry.boundingClientRect.top;
        setReach(reach + Math.max(4, Math.ceil(missing / itemHeight)));
      },
      { root: rest.current.closest('[data-scroller]'), rootMargin: '0px 0px 30%' },
    );
    observer.observe(rest.current);
    return () => observer.disconnect();
  }, [undrawn, reach, rest, itemHeight]);

  return { drawn: Math.min(total, reach), restHeight: undrawn * itemHeight };
}
