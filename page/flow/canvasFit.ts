import { type RefCallback, type RefObject, useCallback, useLayoutEffect, useState } from 'react';

/** Diagrams are drawn at a fixed size. These rules and measurements say how far each is scaled to be seen whole. */

interface FitHeight {
  baseHeight: number;
  /** Null while nobody has measured it: then the width alone counts. */
  availableHeight: number | null;
}

interface Fit extends Partial<FitHeight> {
  baseWidth: number;
  width: number;
  minScale: number;
  maxScale: number;
}

export function computeFitScale({ baseWidth, baseHeight, width, availableHeight, minScale, maxScale }: Fit): number {
  const heightFactor =
    baseHeight === undefined || availableHeight === undefined || availableHeight === null
      ? Number.POSITIVE_INFINITY
      : Math.max(0, availableHeight) / baseHeight;
  return Math.min(maxScale, Math.max(minScale, Math.min(width / baseWidth, heightFactor)));
}

/** The scale at which a diagram fits the element that is given the reference. */
export function useFitScale(
  baseWidth: number,
  minScale: number,
  maxScale: number,
  fit?: FitHeight,
): [container: RefCallback<HTMLElement>, scale: number] {
  const [width, setWidth] = useState(baseWidth);
  const container = useCallback((element: HTMLElement | null) => {
    if (!element) return;
    const measure = () => {
      const { paddingLeft, paddingRight } = getComputedStyle(element);
      const inner = element.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight);
      // A hidden container has no width of its own to tell.
      if (inner > 0) setWidth(inner);
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return [container, computeFitScale({ baseWidth, width, minScale, maxScale, ...fit })];
}

interface Room {
  viewportHeight: number;
  top: number;
  reserved: number;
  gap: number;
}

export const availableHeightBelow = ({ viewportHeight, top, reserved, gap }: Room): number =>
  Math.max(0, Math.floor(viewportHeight - top - reserved - gap));

/** Where the page's layout puts an element, whatever is scrolled or on its way in. */
const layoutTop = (element: Element | null): number =>
  element instanceof HTMLElement
    ? element.offsetTop + (element.offsetParent?.clientTop ?? 0) + layoutTop(element.offsetParent)
    : 0;

/**
 * The height that the window leaves from the top of the target on, when the reserved element below it is to stay in
 * sight too. Both stay the same elements for as long as the caller is shown. Null before the first measurement, which
 * comes before anything is seen.
 */
export function useAvailableHeight(
  target: RefObject<HTMLElement | null>,
  reserved: RefObject<HTMLElement | null>,
  gap: number,
): number | null {
  const [height, setHeight] = useState<number | null>(null);
  useLayoutEffect(() => {
    const start = target.current;
    if (!start) return;
    const scrollRoot = start.closest('[data-scroll-root]') ?? start.offsetParent;
    const measure = () =>
      setHeight(
        availableHeightBelow({
          viewportHeight: scrollRoot?.clientHeight ?? window.innerHeight,
          top: layoutTop(start) - layoutTop(scrollRoot),
          reserved: reserved.current?.offsetHeight ?? 0,
          gap,
        }),
      );
    measure();
    const observer = new ResizeObserver(measure);
    for (const element of [document.documentElement, scrollRoot, reserved.current]) {
      if (element) observer.observe(element);
    }
    return () => observer.disconnect();
  }, [target, reserved, gap]);
  return height;
}
