import type { Sharp } from 'sharp';
import { type Colour, colourOf, lightPicture, mix, step, tokensOf } from './canvas';

const tokens = tokensOf('aurora');
const deep = colourOf(tokens.bgDeep);
const ground = colourOf(tokens.bg);
const mint = colourOf(tokens.accent);
const teal = colourOf('#2c8c92');

/** One curtain of light: a sharp lower hem, a long fade upwards, and folds. */
function curtain(x: number, y: number, hem: number, height: number, fold: number): number {
  const line = hem + 70 * Math.sin(x / 310 + fold) + 38 * Math.sin(x / 137 + fold * 2.3);
  const above = line - y;
  const folds =
    0.72 + 0.2 * Math.sin(x / 47 + fold + Math.sin(x / 83)) + 0.12 * Math.sin(x / 19 + 3 * Math.sin(x / 140));
  return above > 0 ? folds * Math.exp(-above / (height * (0.8 + 0.3 * folds))) : folds * Math.exp(above / 52);
}

/** The light behind the glass, strong at the sides and faint in the middle, where people read. */
function lightAt(x: number, y: number): number {
  const side = 0.1 + 0.9 * step(1500, 2300, x) + 0.75 * (1 - step(120, 800, x));
  return side * (curtain(x, y, 640, 420, 0.4) + 0.55 * curtain(x + 240, y, 980, 300, 2.1));
}

/** Panes of glass, from back to front: left edge at the top, width, lean, how far they bend the light, and their tint. */
const panes = [
  { left: 1830, width: 520, lean: -0.16, bend: 130, tint: 0.1 },
  { left: 2180, width: 330, lean: 0.1, bend: -170, tint: 0.12 },
  { left: 2470, width: 420, lean: -0.2, bend: 210, tint: 0.1 },
  { left: -160, width: 400, lean: 0.14, bend: -150, tint: 0.1 },
  { left: 130, width: 260, lean: -0.1, bend: 180, tint: 0.1 },
];

function colourAt(x: number, y: number): Colour {
  let bend = 0;
  let tint = 0;
  let edge = 0;
  for (const pane of panes) {
    const from = x - (pane.left + pane.lean * y);
    const to = pane.width - from;
    const inside = step(-0.9, 0.9, from) * step(-0.9, 0.9, to);
    if (inside === 0) continue;
    bend += inside * pane.bend;
    tint += inside * pane.tint * (1 - y / 2600);
    edge += inside * (0.8 * Math.exp(-from / 2.4) + 0.16 * Math.exp(-from / 46) + 0.1 * Math.exp(-to / 24));
  }
  const depth = step(-200, 1700, y);
  return [0, 1, 2].map((channel) => {
    const light = lightAt(x + bend * (0.92 + channel * 0.08), y + bend * 0.5);
    const base = mix(ground[channel] ?? 0, deep[channel] ?? 0, depth);
    const shine = 1 - Math.exp(-light * 1.05);
    const glow = mix(base, mix(teal[channel] ?? 0, mint[channel] ?? 0, shine), shine * 0.92);
    return mix(glow, mint[channel] ?? 0, 1 - Math.exp(-tint * 0.7 - edge * (0.3 + light)));
  }) as unknown as Colour;
}

export function aurora(): Sharp {
  return lightPicture(colourAt, 3);
}
