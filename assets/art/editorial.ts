/*
 * Lays out a sheet with an engraved landscape, a red disc, grey columns in place of text and
 * printer's marks, all as SVG for printedPicture. Filters and the clip for the plate go in as
 * definitions, the drawing as content. The hills are painted from the farthest to the nearest, and
 * each hides what is behind it. Their shapes come from fixed seeds, so a new run gives the same
 * lines.
 */
import type { Sharp } from 'sharp';
import { printedPicture, randomFrom, tokensOf } from './canvas';

const { bg, bgDeep, surface, border: grey, text: ink, textMuted: muted, accent: vermilion } = tokensOf('editorial');

/** The plate bleeds off the right side of the sheet. */
const plate = { left: 1960, top: 170, right: 2660, bottom: 1240 };

const line = (x1: number, y1: number, x2: number, y2: number, colour: string, width = 2) =>
  `<path d="M${x1} ${y1}L${x2} ${y2}" stroke="${colour}" stroke-width="${width}"/>`;

/** A hill is engraved in lines that follow its crest, and grow finer and more level as it sinks into the mist. */
function hill(seed: number, colour: string, height: number, swing: number, depth: number, weight: number): string {
  const random = randomFrom(seed);
  // Five sine waves make the crest; the faster a wave, the smaller it is. With a swing of 120 the
  // first has size 120, the second about 50 and the fourth about 10. The random turn shifts each
  // wave, so the seed alone gives a hill its form.
  const waves = [1, 2.3, 4.9, 11, 23].map((pitch) => ({ pitch, turn: random() * 7, size: swing / pitch ** 1.05 }));
  const crest = (x: number) =>
    waves.reduce((sum, wave) => sum + wave.size * Math.sin((x / 260) * wave.pitch + wave.turn), 0);
  // The 176 points lie 4 apart and end exactly at the right of the plate: 1960 + 175 * 4 = 2660. A
  // plate of another width needs another count.
  const xs = Array.from({ length: 176 }, (_, step) => plate.left + step * 4);
  const strokes: string[] = [];
  // Lines go on below the plate by the swing, so that a raised part of a line still fills its
  // lower rim; the clip path cuts off the rest. A hill at 560 with swing 120 gets 107 lines.
  for (let down = 0; height + down < plate.bottom + swing; down += 7.5) {
    // The crest flattens more slowly than the lines thin out. At depth 90 and 90 points down, 54%
    // of the crest is left, but only 37% of the weight.
    const level = Math.exp(-down / (depth * 1.6));
    // Half a line is at least 0.45, so that even the lowest lines stay 0.9 wide and do not vanish.
    const half = Math.max(0.45, (weight * Math.exp(-down / depth)) / 2);
    const at = (x: number) => height + down - crest(x) * level;
    const upper = xs.map((x) => `${x} ${(at(x) - half).toFixed(1)}`);
    const lower = xs.map((x) => `${x} ${(at(x) + half).toFixed(1)}`).reverse();
    // The lower edge runs backwards, so that both edges join into one closed band that can be
    // filled.
    strokes.push(`M${upper.join('L')}L${lower.join('L')}Z`);
  }
  // The ground of the hill, from its crest to the bottom of the plate. It must come before the
  // strokes, and it covers the lines of the hills painted earlier.
  const body = `M${xs.map((x) => `${x} ${(height - crest(x)).toFixed(1)}`).join('L')}V${plate.bottom}H${plate.left}Z`;
  return `<path d="${body}" fill="${surface}"/><path d="${strokes.join('')}" fill="${colour}"/>`;
}

/** A rule that ends like a horizontal stroke in a Mincho face: thin, with a small scale at its end. */
function brushed(left: number, right: number, y: number, size: number, colour: string): string {
  // Measures from the right end in units of size, with up as positive. For right 600, y 250 and
  // size 62, point(0.62, 0.74) is 561.6 204.1; a negative x goes past the end.
  const point = (x: number, up: number) => `${(right - x * size).toFixed(1)} ${(y - up * size).toFixed(1)}`;
  return `<path d="M${left} ${y - 3}H${right - size * 1.5}L${point(0.62, 0.74)}Q${point(0.52, 0.82)} ${point(0.42, 0.7)}Q${point(0.24, 0.36)} ${point(0, 0.1)}Q${point(-0.06, -0.04)} ${point(0.1, -0.06)}L${left} ${y + 3}Z" fill="${colour}"/>`;
}

/** Two paragraphs of upright text, seen from so far that only their grey is left; each begins a character lower. */
function textBlock(right: number, top: number, height: number): string {
  // Where each column starts and ends, as shares of the height, counted from the right. The fourth
  // and the last stop early, as the ends of the two paragraphs.
  const columns = [
    [0.04, 1],
    [0, 1],
    [0, 1],
    [0, 0.62],
    [0.04, 1],
    [0, 1],
    [0, 1],
    [0, 1],
    [0, 0.34],
  ] as const;
  return columns
    .map(
      ([from, to], column) =>
        `<rect x="${right - column * 46}" y="${top + from * height}" width="13" height="${(to - from) * height}" fill="${bgDeep}"/>`,
    )
    .join('');
}

const register = (x: number, y: number) =>
  `<circle cx="${x}" cy="${y}" r="15" fill="none" stroke="${grey}" stroke-width="2"/>${line(x - 28, y, x + 28, y, grey)}${line(x, y - 28, x, y + 28, grey)}`;

export function editorial(): Sharp {
  // For the tooth of the paper, the red channel of the noise becomes the opacity, and the table of
  // 20 steps cuts it into levels: nothing below 0.6, then 0.05, then 0.07. A few flat tones suit a
  // palette better than a smooth range.
  return printedPicture(
    `<filter id="sheet" x="-5%" y="-5%" width="110%" height="110%" color-interpolation-filters="sRGB">
      <feOffset in="SourceAlpha" dx="-4" dy="8"/><feGaussianBlur stdDeviation="16" result="shape"/>
      <feFlood flood-color="${ink}" flood-opacity="0.13"/><feComposite in2="shape" operator="in" result="shadow"/>
      <feMerge><feMergeNode in="shadow"/><feMergeNode in="SourceGraphic"/></feMerge>
    </filter>
    <filter id="tooth" color-interpolation-filters="sRGB">
      <feTurbulence type="fractalNoise" baseFrequency="0.24" numOctaves="2" seed="2"/>
      <feColorMatrix values="0 0 0 0 0.3  0 0 0 0 0.28  0 0 0 0 0.22  1 0 0 0 0"/>
      <feComponentTransfer><feFuncA type="discrete" tableValues="0 0 0 0 0 0 0 0 0 0 0 0 0.05 0.07 0.07 0.07 0.07 0.07 0.07 0.07"/></feComponentTransfer>
    </filter>
    <clipPath id="plate"><path d="M${plate.left} ${plate.top}H${plate.right}V${plate.bottom}H${plate.left}Z"/></clipPath>`,
    `<rect x="-5%" y="-5%" width="110%" height="110%" fill="${bg}"/>
    <g filter="url(#sheet)"><path d="M1780-100H2700V1440H1780Z" fill="${surface}"/></g>
    <rect x="-5%" y="-5%" width="110%" height="110%" filter="url(#tooth)"/>
    ${textBlock(500, 420, 780)}
    <g clip-path="url(#plate)">
      ${hill(3, '#a3a098', 560, 120, 90, 3)}${hill(14, '#85837b', 730, 90, 110, 4)}${hill(5, muted, 900, 70, 130, 4.5)}${hill(9, '#4a4a44', 1070, 50, 170, 5)}
    </g>
    <circle cx="1960" cy="400" r="112" fill="${vermilion}"/>
    ${line(plate.left, plate.bottom + 44, 2330, plate.bottom + 44, grey)}${line(plate.left, plate.bottom + 68, 2180, plate.bottom + 68, grey)}
    ${brushed(-60, 600, 250, 62, ink)}
    ${register(130, 1500)}${line(1780, 1470, 1780, 1530, grey)}${line(1690, 1440, 1750, 1440, grey)}`,
  );
}
