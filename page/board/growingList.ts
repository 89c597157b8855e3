import { type RefObject, useEffect, useState } from 'react';

/** An average card with the gap under it, in pixels. */
const CARD_HEIGHT = 140;

/**
 * Long columns draw their cards as people scroll to them: the first screenful at once, more whenever the end
 * of the drawn ones comes near. A blank of about the right height stands for the rest, so that the scroll
 * bar tells the truth. Drawn cards stay.
 */
export function useGrowingList(
  total: number,
  scroller: RefObject<HTMLElement | null>,
  rest: RefObject<HTMLElement | null>,
) {
  // A column is somewhat lower than the window.
  const [reach, setReach] = useState(() => Math.ceil((0.9 * window.innerHeight) / CARD_HEIGHT));
  const undrawn = Math.max(0, total - reach);

  // Each new length is looked at anew: the end may still be near.
  useEffect(() => {
    if (undrawn === 0 || !rest.current) return;
    const observer = new IntersectionObserver(
      ([entry]) => {
        if (!entry?.isIntersecting) return;
        const missing = entry.intersectionRect.bottom - entry.boundingClientRect.top;
        setReach(reach + Math.max(4, Math.ceil(missing / CARD_HEIGHT)));
      },
      { root: scroller.current, rootMargin: '0px 0px 30%' },
    );
    observer.observe(rest.current);
    return () => observer.disconnect();
  }, [undrawn, reach, scroller, rest]);

  return { drawn: Math.min(total, reach), restHeight: undrawn * CARD_HEIGHT };
}
