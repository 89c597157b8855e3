/*
 * Builds a poster of discs, rings, bars and a checkerboard as strings of SVG and gives it to
 * printedPicture, which draws it with a margin, trims it and makes a PNG with a palette. The small
 * helpers return markup, and their place in one long template decides what lies on top. Coloured
 * shapes mostly pass through the print filter, while pen lines and the two pale rings do not.
 */
import type { Sharp } from 'sharp';
import { printedPicture, tokensOf } from './canvas';

const { bg, bgDeep: shade, text: ink, accent: blue } = tokensOf('bauhaus');
const red = '#d8432c';
const yellow = '#f5b52e';

/** Printing ink on rough paper: where two colours overlap they mix, and the paper shows through in small specks. */
const print = `<filter id="print" x="0" y="0" width="100%" height="100%" filterUnits="userSpaceOnUse" color-interpolation-filters="sRGB">
  <feTurbulence type="fractalNoise" baseFrequency="0.55" numOctaves="2" seed="7"/>
  <feColorMatrix values="0 0 0 0 0  0 0 0 0 0  0 0 0 0 0  0 -7 0 0 5.4"/>
  <feComposite in="SourceGraphic" operator="in"/>
</filter>`;

const disc = (x: number, y: number, radius: number, colour: string) =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="${colour}"/>`;
/**
 * The stroke lies half inside and half outside the radius, so radius 470 with width 60 covers 440
 * to 500, and the next ring at 370 leaves a gap of 40.
 */
const ring = (x: number, y: number, radius: number, width: number, colour: string) =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="none" stroke="${colour}" stroke-width="${width}"/>`;
const bar = (x: number, y: number, width: number, height: number, colour: string) =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" fill="${colour}"/>`;

/** One colour through the press: it covers what is below it, or lets it through. Lines are drawn by pen, and clean. */
const cover = (content: string) => `<g filter="url(#print)">${content}</g>`;
/**
 * The filter works first and the blending is on the outer group, so the specks are already holes
 * when the colour multiplies with the shapes below it.
 */
const glaze = (content: string) => `<g style="mix-blend-mode:multiply">${cover(content)}</g>`;

/**
 * Cells are numbered row by row, and only those whose column and row add up to an even number are
 * drawn: 8 of 16 in a 4 by 4 field, starting with the top left one. The others stay open and show
 * what lies below.
 */
const checks = (x: number, y: number, size: number, columns: number, rows: number, colour: string) =>
  Array.from({ length: columns * rows }, (_, index) => [index % columns, Math.floor(index / columns)] as const)
    .filter(([column, row]) => (column + row) % 2 === 0)
    .map(([column, row]) => bar(x + column * size, y + row * size, size, size, colour))
    .join('');

export function bauhaus(): Sharp {
  // Inside this group 0,0 is the centre of the yellow disc, and the turn is around that point.
  // Bars with negative coordinates therefore reach across the disc.
  const lean = (content: string) => `<g transform="translate(2330 330) rotate(-38)">${content}</g>`;
  // The ground and the shapes that touch a rim go beyond 2560 by 1600, because printedPicture
  // draws 40 more on every side. The ground runs from -50 to 2610 across, just past that margin.
  return printedPicture(
    print,
    `${bar(-50, -50, 2660, 1700, bg)}
    <g opacity="0.7">${ring(2330, 330, 1330, 140, shade)}${ring(2330, 330, 1600, 6, shade)}</g>
    ${cover(disc(2330, 330, 360, yellow))}
    ${cover(lean(bar(-560, -40, 1100, 100, blue) + bar(-300, 110, 900, 24, blue)))}
    ${glaze(lean(bar(-470, -230, 44, 560, red)) + disc(2470, 660, 170, red))}
    ${lean(bar(-640, -92, 1300, 6, ink) + bar(-4, -600, 6, 1260, ink))}${ring(2330, 330, 420, 5, ink)}${ring(2330, 330, 446, 5, ink)}
    ${cover([470, 370, 270].map((radius) => ring(2560, 1600, radius, 60, blue)).join('') + disc(2560, 1600, 200, yellow))}

    ${cover(disc(0, 1600, 400, yellow) + bar(0, 100, 200, 100, yellow))}
    ${cover(disc(0, 800, 400, blue))}
    ${cover(`${disc(300, 1200, 100, red)}<path d="M-1 800 400 800 -1 400Z" fill="${red}"/>`)}
    ${cover(checks(0, 200, 50, 4, 4, ink))}${bar(400, -50, 6, 1700, ink)}
    ${[0, 1, 2, 3, 4, 5].map((line) => bar(400, 1500 + line * 18, 500 - line * 80, 5, ink)).join('')}`,
  );
}
