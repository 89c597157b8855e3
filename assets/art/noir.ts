/*
 * Lights a turned metal dial point by point and lays fine lines over it. For each pixel
 * lightPicture asks dial for a colour, in steps of 1, and the SVG with ticks, ruler and arc is
 * then composited on top. Both layers share the centre, and the SVG has no margin, so their
 * coordinates agree.
 */
import type { Sharp } from 'sharp';
import { type Colour, colourOf, lightPicture, mix, randomFrom, step, svgOf, tokensOf } from './canvas';

const tokens = tokensOf('noir');
const night = colourOf(tokens.bgDeep);
const graphite = colourOf(tokens.bg);
const steel = colourOf('#4a5056');
const lime = tokens.accent;

const centre = { x: 2440, y: 420 };

/** The turned steps of the dial, from the middle outwards: radius, height of the sheen, and where the light lies on it. */
const steps = [
  { radius: 120, sheen: 0.42, turn: 0.2 },
  { radius: 131, sheen: 0.1, turn: 1.8 },
  { radius: 344, sheen: 0.3, turn: 0.75 },
  { radius: 357, sheen: 0.62, turn: 2.4 },
  { radius: 512, sheen: 0.16, turn: 0.55 },
  { radius: 522, sheen: 0.5, turn: 2.3 },
  { radius: 690, sheen: 0.2, turn: 0.9 },
];

/**
 * One fixed value from -0.5 to 0.5 for each groove, made once because dial runs for some four
 * million points. The value depends on the radius alone, so the grooves are full circles.
 */
const grooves = (() => {
  const random = randomFrom(5);
  return Array.from({ length: 3000 }, () => random() - 0.5);
})();

function dial(x: number, y: number): Colour {
  const [dx, dy] = [x - centre.x, y - centre.y];
  const radius = Math.hypot(dx, dy);
  const angle = Math.atan2(dy, dx);
  // Light in the room, brightest above the upper rim at 1500, -200. Added to 0.45 it can pass 1,
  // and mix then goes beyond graphite: at 1500, 0 the share is about 1.22.
  const room = 0.9 * Math.exp(-Math.hypot(x - 1500, (y + 200) * 1.2) / 1500);
  const ground = night.map((channel, index) => mix(channel, graphite[index] ?? 0, 0.45 + room)) as unknown as Colour;

  let light = 0;
  let inner = 0;
  for (const ring of steps) {
    // A ring reaches from the radius of the one before to its own, so the steps must be listed
    // from small to large. Both neighbours use the same soft edge of 1.6 points, so their shares
    // add up to 1 where they meet.
    const inside = step(inner - 0.8, inner + 0.8, radius) * (1 - step(ring.radius - 0.8, ring.radius + 0.8, radius));
    if (inside > 0) {
      // The absolute cosine puts the sheen on two opposite sides, as on turned metal. The higher
      // power makes the second pair narrower; it is also weaker and turned by 1.25 radians.
      const lobe =
        Math.abs(Math.cos(angle - ring.turn)) ** 5 + 0.35 * Math.abs(Math.cos(angle - ring.turn - 1.25)) ** 14;
      const groove = grooves[Math.floor(radius / 1.5)] ?? 0;
      light += inside * 1.3 * ring.sheen * (0.12 + lobe * (1 + groove * 0.16));
    }
    // This stands outside the condition, because the next ring needs the limit even when this one
    // does not hold the point.
    inner = ring.radius;
  }
  // The shadow of the dial falls to the lower right, as y grows downwards. On its darkest side the
  // brightness is 0.4 at the rim and about 0.78 at 60 points from it.
  const shadow = radius > 690 ? 1 - 0.6 * Math.exp(-(radius - 690) / 60) * step(-0.6, 0.9, Math.sin(angle + 0.5)) : 1;
  return ground.map((channel, index) => mix(channel, steel[index] ?? 0, light) * shadow) as unknown as Colour;
}

const at = (radius: number, angle: number) =>
  `${(centre.x + Math.cos(angle) * radius).toFixed(2)} ${(centre.y + Math.sin(angle) * radius).toFixed(2)}`;

/**
 * Marks start at the right and go clockwise: 360 stand one degree apart, 72 five and 12 thirty.
 * The longer sets are drawn later and cover the shorter ones where they coincide.
 */
function ticks(count: number, from: number, to: number, colour: string, width: number): string {
  const marks = Array.from({ length: count }, (_, index) => {
    const angle = (index / count) * Math.PI * 2;
    return `M${at(from, angle)}L${at(to, angle)}`;
  });
  return `<path d="${marks.join('')}" stroke="${colour}" stroke-width="${width}"/>`;
}

/** A ruler down the left side, level with the dial. */
function scale(x: number, pitch: number, height: number): string {
  const marks = Array.from({ length: height / pitch }, (_, index) => {
    // Remainder 1 puts a long mark level with the centre of the dial: 420 / 20 is 21, and 21 % 5
    // is 1.
    const long = index % 5 === 1 ? 34 : 16;
    return `M${x} ${index * pitch}h${-long}`;
  });
  return `<path d="${marks.join('')}" stroke="${tokens.border}" stroke-width="2"/>`;
}

/**
 * The flags choose the shorter way round, clockwise, so an arc must stay below half a turn. From
 * 2.62 to 3.49 is about 150 to 200 degrees.
 */
const arc = (radius: number, from: number, to: number, colour: string, width: number) =>
  `<path d="M${at(radius, from)}A${radius} ${radius} 0 0 1 ${at(radius, to)}" fill="none" stroke="${colour}" stroke-width="${width}"/>`;

export function noir(): Sharp {
  const lines = svgOf(
    `<linearGradient id="level">
      <stop offset="0.1" stop-color="${tokens.border}"/><stop offset="0.36" stop-color="${tokens.border}" stop-opacity="0"/>
      <stop offset="0.84" stop-color="${tokens.border}" stop-opacity="0"/><stop offset="1" stop-color="${tokens.border}"/>
    </linearGradient>
    <filter id="glow" x="-50%" y="-50%" width="200%" height="200%"><feGaussianBlur stdDeviation="14"/></filter>`,
    `<path d="M300 0V1600" stroke="${tokens.surfaceRaised}" stroke-width="2"/>
    <rect x="0" y="419" width="1750" height="2" fill="url(#level)"/>
    ${scale(300, 20, 1600)}
    <circle cx="300" cy="420" r="9" fill="${lime}"/><circle cx="300" cy="420" r="24" fill="none" stroke="${lime}" stroke-width="2" opacity="0.5"/>
    ${ticks(360, 560, 577, '#767d84', 1.5)}${ticks(72, 560, 596, '#9aa2a6', 2)}${ticks(12, 560, 632, '#c3cac8', 2.6)}
    <g filter="url(#glow)" opacity="0.5">${arc(632, 2.62, 3.49, lime, 10)}</g>
    ${arc(632, 2.62, 3.49, lime, 4)}<path d="M${at(536, 3.49)}L${at(648, 3.49)}" stroke="${lime}" stroke-width="5"/>`,
  );
  return lightPicture(dial, 1).composite([{ input: lines }]);
}
