/*
 * Makes outlines as lists of points, roughens them as scissors would and writes them as SVG paths.
 * Each list counts as closed, with its last point joined to its first, so no point is repeated at
 * the end.
 */
import { randomFrom } from './canvas';

export type Point = readonly [x: number, y: number];

/**
 * An index may run past either end: -1 is the last point. With an empty list the remainder is NaN,
 * no point is found, and this throws.
 */
const at = (points: readonly Point[], index: number): Point => {
  const point = points[(index + points.length) % points.length];
  if (!point) throw new Error('An outline needs points');
  return point;
};

/** A closed curve through all the points, as many short steps. */
export function through(points: readonly Point[], steps = 24): Point[] {
  return points.flatMap((_, index) => {
    // The curve runs from b to c, and a and d only set its direction there. It passes through each
    // given point.
    const [a, b, c, d] = [at(points, index - 1), at(points, index), at(points, index + 1), at(points, index + 2)];
    return Array.from({ length: steps }, (_, step): Point => {
      // Stays below 1, since the next piece starts with that point.
      const t = step / steps;
      const along = (i: 0 | 1) =>
        b[i] +
        0.5 * t * (c[i] - a[i] + t * (2 * a[i] - 5 * b[i] + 4 * c[i] - d[i] + t * (3 * (b[i] - c[i]) + d[i] - a[i])));
      return [along(0), along(1)];
    });
  });
}

/** An outline around a centre; the radius is a function of the angle. */
export function around([x, y]: Point, radius: (angle: number) => number, steps = 360): Point[] {
  return Array.from({ length: steps }, (_, step): Point => {
    const angle = (step / steps) * Math.PI * 2;
    return [x + Math.cos(angle) * radius(angle), y + Math.sin(angle) * radius(angle)];
  });
}

/** What scissors make of an outline: short straight cuts of uneven length. */
export function cut(outline: readonly Point[], seed: number, length = 46): Point[] {
  const random = randomFrom(seed);
  const corners: Point[] = [];
  // The way left until the next cut. It starts at 0, so the first point becomes a corner at once.
  let left = 0;
  let last = at(outline, -1);
  for (const point of outline) {
    left -= Math.hypot(point[0] - last[0], point[1] - last[1]);
    if (left <= 0) {
      corners.push([point[0] + (random() - 0.5) * 3, point[1] + (random() - 0.5) * 3]);
      // A length of 46 gives cuts of 20.7 to 66.7. Corners are taken only near points of the
      // outline, so a length of 1 keeps every corner of a coarse shape.
      left = length * (0.45 + random());
    }
    last = point;
  }
  return corners;
}

export function pathOf(outline: readonly Point[]): string {
  return `M${outline.map(([x, y]) => `${x.toFixed(1)} ${y.toFixed(1)}`).join('L')}Z`;
}
