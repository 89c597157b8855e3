import sharp, { type Sharp } from 'sharp';
import { type Colour, colourOf, mix, step } from './canvas';

/** Much wider than high, and good in any strip of it: it lies behind headings of every shape. */
const WIDTH = 2880;
const HEIGHT = 480;

/** A band of silk that turns on its way: its colour, where it runs, and how often it shows its edge. */
interface Ribbon {
  colour: Colour;
  /** The height at the left and at the right end, in parts of the picture. */
  from: number;
  to: number;
  wave: number;
  phase: number;
  turns: number;
  width: number;
  /** How little shows through. */
  density: number;
}

/** From back to front. Neighbours in the circle of colours: where two overlap, both stay clean. */
const ribbons: readonly Ribbon[] = [
  { colour: colourOf('#5eead4'), from: 0.52, to: 0.66, wave: 0.13, phase: 0.5, turns: 1.3, width: 120, density: 0.34 },
  { colour: colourOf('#38bdf8'), from: 0.48, to: 0.36, wave: 0.12, phase: 4.3, turns: 1.1, width: 132, density: 0.34 },
  { colour: colourOf('#6366f1'), from: 0.5, to: 0.56, wave: 0.15, phase: 1.6, turns: 1.5, width: 104, density: 0.4 },
  { colour: colourOf('#a78bfa'), from: 0.47, to: 0.4, wave: 0.16, phase: 5.6, turns: 1.2, width: 84, density: 0.36 },
  { colour: colourOf('#ff6b95'), from: 0.52, to: 0.52, wave: 0.17, phase: 3, turns: 1.4, width: 22, density: 0.8 },
];

interface Slice extends Pick<Ribbon, 'colour' | 'density'> {
  centre: number;
  half: number;
  /** How far the ribbon has turned here. */
  turn: number;
  slope: number;
}

function sliceAt({ from, to, wave, phase, turns, width, ...rest }: Ribbon, x: number): Slice {
  const way = x / WIDTH;
  const centreAt = (at: number) =>
    HEIGHT *
    (mix(from, to, step(0, 1, at)) +
      wave * (0.4 + 0.6 * at) * Math.sin(at * 6 + phase) +
      0.025 * Math.sin(at * 13 + phase * 2));
  const turn = phase + way * turns * Math.PI * 2;
  const slope = (centreAt(way + 0.001) - centreAt(way)) / (0.001 * WIDTH);
  const half = width * (0.06 + 0.94 * Math.abs(Math.cos(turn))) * Math.hypot(1, slope);
  return { ...rest, centre: centreAt(way), half, turn, slope };
}

/** The ribbons lie on nothing, so that they suit every theme. */
export function ribbonsPicture(): Sharp {
  const pixels = new Uint8ClampedArray(WIDTH * HEIGHT * 4);
  for (let x = 0; x < WIDTH; x += 1) {
    const slices = ribbons.map((ribbon) => sliceAt(ribbon, x));
    for (let y = 0; y < HEIGHT; y += 1) {
      let [red, green, blue, cover] = [0, 0, 0, 0];
      for (const { colour, density, centre, half, turn, slope } of slices) {
        const away = Math.abs(y - centre);
        const soft = 0.9 * Math.hypot(1, slope);
        const inside = 1 - step(half - soft, half + soft, away);
        if (inside === 0) continue;
        const across = (y - centre) / half;
        // The silk is a little hollow, so the light wanders over it as it turns.
        const light = Math.cos(turn * 2 + across * 1.5 - 0.6);
        const thread = 0.5 + 0.5 * Math.sin(across * 60);
        const rim = Math.abs(across) ** 10;
        const gleam = 0.46 * Math.max(0, light) ** 3 + 0.2 * rim;
        const shade = 0.12 * Math.max(0, -light);
        const alpha = inside * Math.min(1, density + 0.26 * Math.max(0, light) + 0.4 * rim + 0.1 * thread);
        const lit = colour.map((channel) => mix(channel * (1 - shade), 255, gleam)) as unknown as Colour;
        red = mix(red, lit[0], alpha);
        green = mix(green, lit[1], alpha);
        blue = mix(blue, lit[2], alpha);
        cover = mix(cover, 1, alpha);
      }
      if (cover > 0) pixels.set([red / cover, green / cover, blue / cover, cover * 255], (y * WIDTH + x) * 4);
    }
  }
  return sharp(pixels, { raw: { width: WIDTH, height: HEIGHT, channels: 4 } }).png({
    compressionLevel: 9,
    adaptiveFiltering: true,
  });
}
