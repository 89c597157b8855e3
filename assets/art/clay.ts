/*
 * Models a still life of clay bodies and has it lit point by point. Each helper joins a colour, a
 * rectangle around the body and a function that gives the distance from a point in space to its
 * surface, below 0 inside. The function that relief makes from these bodies and the ground colour
 * is what lightPicture calls for each pixel, with colour steps of 3.
 */
import type { Sharp } from 'sharp';
import { colourOf, lightPicture, tokensOf } from './canvas';
import { type Body, relief } from './relief';

const tokens = tokensOf('clay');
const cream = '#eff2f2';
const mist = tokens.border;
const slate = '#8ea7b5';
const terracotta = '#c8695a';
const peach = '#e8b9a8';

/**
 * Bounds are left, top, right and bottom in picture points, and must enclose the body seen from
 * above.
 */
const body = (colour: string, bounds: Body['bounds'], distance: Body['distance']): Body => ({
  colour: colourOf(colour),
  bounds,
  distance,
});

/**
 * The centre lies 0.8 of the radius above the ground, so the ball sinks in a little: with radius
 * 74 it reaches from -14.8 to 133.2.
 */
const ball = (colour: string, x: number, y: number, radius: number): Body =>
  body(
    colour,
    [x - radius, y - radius, x + radius, y + radius],
    (px, py, pz) => Math.hypot(px - x, py - y, pz - radius * 0.8) - radius,
  );

/** A roll of clay from one point to another. */
const roll = (
  colour: string,
  [x1, y1]: readonly [number, number],
  [x2, y2]: readonly [number, number],
  radius: number,
): Body =>
  body(
    colour,
    [Math.min(x1, x2) - radius, Math.min(y1, y2) - radius, Math.max(x1, x2) + radius, Math.max(y1, y2) + radius],
    (px, py, pz) => {
      const [dx, dy] = [x2 - x1, y2 - y1];
      // The nearest place on the middle line, as a share from 0 to 1. Holding it within these
      // limits makes the ends round; the two points must differ, or this divides by 0.
      const t = Math.min(1, Math.max(0, ((px - x1) * dx + (py - y1) * dy) / (dx * dx + dy * dy)));
      return Math.hypot(px - x1 - dx * t, py - y1 - dy * t, pz - radius * 0.7) - radius;
    },
  );

/**
 * The inner distance is measured to a circle in the plane, and the outer one adds the height,
 * which gives a round tube. The ring on the slab passes a height of 90, so its lowest point, 36,
 * sinks into the slab's top at 60.
 */
const ring = (colour: string, x: number, y: number, radius: number, thick: number, height = thick * 0.8): Body => {
  const out = radius + thick;
  return body(
    colour,
    [x - out, y - out, x + out, y + out],
    (px, py, pz) => Math.hypot(Math.hypot(px - x, py - y) - radius, pz - height) - thick,
  );
};

/** A thick round slab with soft rims. */
const slab = (colour: string, x: number, y: number, radius: number, height: number, soft: number): Body =>
  body(colour, [x - radius, y - radius, x + radius, y + radius], (px, py, pz) => {
    // The slab is measured as if it were smaller by the soft amount, which is then taken off the
    // distance again. This rounds the rim without changing the outer size.
    const across = Math.hypot(px - x, py - y) - radius + soft;
    const up = Math.abs(pz) - height + soft;
    return Math.min(Math.max(across, up), 0) + Math.hypot(Math.max(across, 0), Math.max(up, 0)) - soft;
  });

/** A pebble, wider than high. */
const pebble = (colour: string, x: number, y: number, width: number, height: number): Body =>
  body(colour, [x - width, y - height, x + width, y + height], (px, py, pz) => {
    const [dx, dy, dz] = [(px - x) / width, (py - y) / height, (pz - height * 0.7) / (height * 1.15)];
    const near = Math.hypot(dx, dy, dz);
    // An estimate of the distance to an ellipsoid: near is 1 on the surface, and the divisor turns
    // that share back into picture points. At the exact centre both parts are 0, so the divisor
    // becomes 1 there to avoid NaN.
    return (near * (near - 1)) / (Math.hypot(dx / width, dy / height, dz / (height * 1.15)) || 1);
  });

export function clay(): Sharp {
  const bodies = [
    slab(mist, 2370, 300, 350, 60, 44),
    ring(terracotta, 2370, 300, 190, 54, 90),
    ball(cream, 2370, 300, 74),
    ball(peach, 2040, 560, 66),
    ring(slate, 2330, 1610, 480, 70),
    ring(peach, 2330, 1610, 340, 70),
    ring(terracotta, 2330, 1610, 200, 70),

    roll(slate, [-100, 120], [440, 110], 84),
    roll(terracotta, [-100, 282], [215, 286], 78),
    roll(cream, [-100, 442], [330, 436], 76),
    ball(peach, 372, 274, 58),

    pebble(slate, 250, 1490, 300, 104),
    pebble(cream, 230, 1306, 216, 82),
    pebble(terracotta, 262, 1160, 140, 66),
    pebble(peach, 246, 1050, 82, 46),
  ];
  return lightPicture(relief(colourOf(tokens.bg), bodies), 3);
}
