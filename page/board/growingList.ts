import { type RefObject, useEffect, useLayoutEffect, useReducer, useRef, useState } from 'react';

/** Marks the elements in which such lists scroll. */
export const scrollerMark = { 'data-scroller': true };

interface GrowingListOptions {
  /** The average height of an item, in pixels. */
  itemHeight: number;
  /** How many fill the screen. */
  first: number;
}

interface GrowingList<Item> {
  drawn: readonly Item[];
  /** False while more follow with the next frame. */
  settled: boolean;
  /** The height of what is not drawn, in pixels. */
  restHeight: number;
}

/** As many of the items as may join those on the screen in one frame. */
function nextStep<Item extends { id: string }>(
  items: readonly Item[],
  onScreen: ReadonlySet<string>,
  first: number,
): readonly Item[] {
  const fresh = items.filter(({ id }) => !onScreen.has(id));
  const last = fresh[Math.max(3, Math.ceil(first / 4), Math.ceil(fresh.length / 4))];
  return last ? items.slice(0, items.indexOf(last)) : items;
}

/**
 * Long lists draw their items as people scroll to them: the first screenful at once, more whenever the end of
 * the drawn ones comes near. A blank of about the right height stands for the rest, so that the scroll bar
 * tells the truth. Where many are new at once, they come in steps of a frame each, and whoever types or drags
 * meanwhile need not wait for all of them.
 */
export function useGrowingList<Item extends { id: string }>(
  items: readonly Item[],
  rest: RefObject<HTMLElement | null>,
  { itemHeight, first }: GrowingListOptions,
): GrowingList<Item> {
  const [reach, setReach] = useState(first);
  const [, drawNextStep] = useReducer((steps: number) => steps + 1, 0);
  const onScreen = useRef<ReadonlySet<string>>(new Set());
  const wanted = items.slice(0, reach);
  const drawn = nextStep(wanted, onScreen.current, first);
  const settled = drawn.length === wanted.length;
  const undrawn = items.length - drawn.length;

  useLayoutEffect(() => {
    onScreen.current = new Set(drawn.map(({ id }) => id));
    if (settled) return;
    const frame = requestAnimationFrame(drawNextStep);
    return () => cancelAnimationFrame(frame);
  });

  // Each new length is looked at anew: the end may still be near.
  useEffect(() => {
    if (undrawn === 0 || !settled || !rest.current) return;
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
  }, [undrawn, settled, reach, rest, itemHeight]);

  return { drawn, settled, restHeight: undrawn * itemHeight };
}
