import sharp, { type Sharp } from 'sharp';
import { THEMES, type ThemeArtwork, type ThemeTokens } from '#shared/shell/themes';

/** Every theme picture has this size: sharp on a large screen, and 16:10 like most windows. */
export const WIDTH = 2560;
export const HEIGHT = 1600;

export function tokensOf(id: ThemeArtwork): ThemeTokens {
  const theme = THEMES.find((entry) => entry.id === id);
  if (!theme) throw new Error(`No theme "${id}"`);
  return theme.tokens;
}

/** Numbers from 0 to 1 that are the same in every run, so that a picture drawn again is the same file. */
export function randomFrom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296;
  };
}

/** A drawing, with a margin on every side. */
export function svgOf(definitions: string, content: string, margin = 0): Buffer {
  const [width, height] = [WIDTH + 2 * margin, HEIGHT + 2 * margin];
  return Buffer.from(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="${-margin} ${-margin} ${width} ${height}"><defs>${definitions}</defs>${content}</svg>`,
  );
}

/**
 * A picture of flat colours, which a palette holds well. Filters smear what touches the rim of a drawing, so a little
 * more than the picture is drawn, and trimmed.
 */
export function printedPicture(definitions: string, content: string): Sharp {
  const margin = 40;
  return sharp(svgOf(definitions, content, margin))
    .extract({ left: margin, top: margin, width: WIDTH, height: HEIGHT })
    .png({ palette: true, effort: 10 });
}

export type Colour = readonly [red: number, green: number, blue: number];

export function colourOf(hex: string): Colour {
  const value = Number.parseInt(hex.slice(1), 16);
  return [value >> 16, (value >> 8) & 255, value & 255];
}

export const mix = (from: number, to: number, share: number) => from + (to - from) * share;

/** 0 below the first limit, 1 above the second, and a soft step in between. */
export function step(from: number, to: number, value: number): number {
  const t = Math.min(1, Math.max(0, (value - from) / (to - from)));
  return t * t * (3 - 2 * t);
}

/** Limits from 0 to 1, spread evenly over a square of 8 by 8 points. */
const limits = Array.from({ length: 64 }, (_, index) => {
  const [x, y] = [index % 8, index >> 3];
  const order = [0, 1, 2].reduce((sum, bit) => sum * 4 + (((x ^ y) >> bit) & 1) * 2 + ((y >> bit) & 1), 0);
  return (order + 0.5) / 64;
});

/**
 * A picture of light, worked out point by point. Rounded colours would show as bands in long soft gradients, so each
 * point of a small square has a limit of its own for rounding up; unlike chance, that stays small in the file, and the
 * smaller the coarser the colour steps are.
 */
export function lightPicture(colourAt: (x: number, y: number) => Colour, coarse: number): Sharp {
  const pixels = new Uint8ClampedArray(WIDTH * HEIGHT * 3);
  let index = 0;
  for (let y = 0; y < HEIGHT; y += 1) {
    for (let x = 0; x < WIDTH; x += 1) {
      const limit = limits[(y % 8) * 8 + (x % 8)] ?? 0;
      for (const channel of colourAt(x, y)) pixels[index++] = Math.floor(channel / coarse + limit) * coarse;
    }
  }
  return sharp(pixels, { raw: { width: WIDTH, height: HEIGHT, channels: 3 } }).png({ compressionLevel: 9 });
}
