/*
 * Composes a collage of cut paper and two stickers as SVG for printedPicture. Helpers such as
 * star, wave and seaweed give plain outlines; paper cuts them by hand, colours them and picks one
 * of two filters, while sticker takes a finished path and stacks its layers. A counter shared by
 * paper and sheet supplies the seeds, so the order of the calls is part of the picture.
 */
import type { Sharp } from 'sharp';
import { printedPicture, randomFrom, tokensOf } from './canvas';
import { around, cut, type Point, pathOf } from './outlines';

const { bg, bgDeep, surface, border: ink, accent } = tokensOf('pop');
const sun = '#ffc93f';
const blush = '#f9aebb';
const petal = '#fcd3d3';

/**
 * Goes up by one for each outline and once more for each sheet. A piece added in the middle
 * therefore changes the cuts of those after it.
 */
let piece = 0;

/** A piece of coloured paper, cut by hand and laid on what is below it. */
function paper(colour: string, outlines: readonly (readonly Point[])[], step = 24): string {
  // Must run before the next line, which reads the counter after the last outline. An even count
  // takes the filter with brush marks across, an odd one the filter with upright marks.
  const path = outlines.map((outline) => pathOf(cut(outline, ++piece, step))).join('');
  return `<g filter="url(#paper-${piece % 2})"><path d="${path}" fill="${colour}"/></g>`;
}

/** A four-sided sheet that no ruler has touched. */
function sheet(colour: string, left: number, top: number, right: number, bottom: number): string {
  // Each corner moves by up to 13 points either way. Step 1 in the call below keeps all four
  // corners, as they lie much farther apart.
  const random = randomFrom(++piece + 40);
  const corner = (x: number, y: number): Point => [x + (random() - 0.5) * 26, y + (random() - 0.5) * 26];
  return paper(colour, [[corner(left, top), corner(right, top), corner(right, bottom), corner(left, bottom)]], 1);
}

/** Seaweed: a bent stem with fingers on both sides, longest below the middle. */
function seaweed([x, y]: Point, length: number, turn: number, reach: number, pairs: number): Point[][] {
  const finger = (height: number, angle: number, size: number, width: number): Point[] =>
    Array.from({ length: 120 }, (_, step) => {
      // One turn goes from the root along one side to the tip, reached at half the turn, and back
      // along the other side. The sine changes its sign there, which puts the second half on the
      // other side.
      const round = (step / 120) * Math.PI * 2;
      const along = size * (0.5 - 0.5 * Math.cos(round));
      // The first part makes the finger fuller towards its tip, from 0.55 to 1.15 times the width
      // before the sine closes it. The second grows with the square of the way along and curls the
      // tip upwards on both sides of the stem; at angle 0 it is nothing.
      const across =
        width * Math.sin(round) * (0.55 + 0.6 * (along / size)) - Math.sin(angle) * along * (along / size) * 0.22;
      const right = Math.sin(angle) * along + Math.cos(angle) * across;
      const up = height + Math.cos(angle) * along - Math.sin(angle) * across;
      // Bows the whole plant sideways, by 6% of its length at half height and not at all at the
      // foot. Stem and fingers share this bend, so they stay joined.
      const bent = right + Math.sin((up / length) * Math.PI) * length * 0.06;
      // Only here is the plant turned around its foot and put in place; up becomes a smaller y.
      return [x + bent * Math.cos(turn) + up * Math.sin(turn), y + bent * Math.sin(turn) - up * Math.cos(turn)];
    });
  const width = (length / pairs) * 0.3;
  const fingers = Array.from({ length: pairs }, (_, pair) => {
    const t = (pair + 0.5) / pairs;
    // The sine peaks at t = 0.42. With 6 pairs that is the third pair, and a reach of 190 gives
    // fingers of 228 there.
    const size = reach * (0.45 + 0.75 * Math.sin(Math.PI * (0.2 + 0.72 * t)));
    // Fingers stand at 1.15 radians from the stem near the foot and close in towards 0.65 at the
    // top. In each pair the left one sits 0.4 of a gap higher, so the sides alternate.
    const angle = 1.15 - t * 0.5;
    return [
      finger(t * length * 0.86, angle, size, width),
      finger((t + 0.4 / pairs) * length * 0.86, -angle, size, width),
    ];
  });
  // The stem starts 30 below the foot, and a last upright finger covers its upper end. Six pairs
  // make 14 outlines, and paper gives each its own seed.
  return [
    finger(-30, 0, length * 1.04, length * 0.022),
    finger(length * 0.86, 0, length * 0.24, width),
    ...fingers.flat(),
  ];
}

const rays = ([x, y]: Point, size: number, count: number): Point[][] =>
  Array.from({ length: count }, (_, ray): Point[] => {
    const spoke = (radius: number, turn: number): Point => {
      const angle = ((ray + turn) / count) * Math.PI * 2;
      return [x + Math.cos(angle) * radius, y + Math.sin(angle) * radius];
    };
    // Long and short rays take turns, so the count should be even for the circle to close without
    // two long ones side by side.
    const end = size * (ray % 2 ? 0.9 : 1.06);
    // Rays begin at 0.68 of the size. For 262 that is 178, which leaves a gap of 26 around the
    // disc of 152.
    return [spoke(size * 0.68, -0.3), spoke(end, -0.1), spoke(end * 0.98, 0.12), spoke(size * 0.68, 0.3)];
  });

const zigzag = (left: number, right: number, y: number, width: number, thick: number): Point[] => {
  const edge = (shift: number) =>
    Array.from(
      { length: Math.floor((right - left) / width) },
      (_, step): Point => [left + step * width, y + shift + (step % 2) * width * 0.8],
    );
  // The second edge is reversed, so that the outline goes there and back; in the same direction
  // the band would cross itself.
  return [...edge(0), ...edge(thick).reverse()];
};

const star = ([x, y]: Point, size: number, turn = 0): Point[] =>
  Array.from({ length: 10 }, (_, index): Point => {
    // Without a turn the first tip points straight up; a positive turn goes clockwise. Even points
    // are tips, odd ones the notches between them.
    const angle = turn + (index * Math.PI) / 5 - Math.PI / 2;
    const radius = index % 2 ? size * 0.48 : size;
    return [x + Math.cos(angle) * radius, y + Math.sin(angle) * radius];
  });

const crescent = ([x, y]: Point, size: number): Point[] => {
  const arc = (shift: number, radius: number, half: number) =>
    Array.from({ length: 60 }, (_, step): Point => {
      // Runs from one end of the arc to the other in 60 points, around a middle at 2.4 radians,
      // the lower left.
      const angle = 2.4 + half * (step / 29.5 - 1);
      return [x + shift * 0.74 + Math.cos(angle) * radius, y - shift * 0.68 + Math.sin(angle) * radius];
    });
  // The inner arc has its centre moved to the upper right by half the size. With these radii and
  // spans the ends nearly meet in sharp tips, while the middle is about 0.64 of the size thick.
  return [...arc(0, size, 2.1), ...arc(size * 0.5, size * 0.865, 1.62).reverse()];
};

const wave = (left: number, right: number, y: number, swell: number, length: number, thick: number): Point[] => {
  const edge = (shift: number) =>
    Array.from({ length: 120 }, (_, step): Point => {
      const x = left + ((right - left) * step) / 119;
      // The phase comes from x itself, so both edges run parallel, and bands with the same length
      // of wave line up.
      return [x, y + shift + Math.sin((x / length) * Math.PI * 2) * swell];
    });
  return [...edge(0), ...edge(thick).reverse()];
};

/** A sticker: white rim, ink outline and a hard shadow like that of the theme's cards. */
function sticker(place: string, outline: string, colour: string, inside: string): string {
  // Half of the stroke lies outside the outline: 44 gives a rim of 22 and 10 an ink line of 5. The
  // shift moves a layer right and down.
  const layer = (width: number, paint: string, shift = 0) =>
    `<path d="${outline}" transform="translate(${shift} ${shift})" fill="${paint}" stroke="${paint}" stroke-width="${width}" stroke-linejoin="round"/>`;
  // Layers go from the bottom up: white rim with its soft shadow, hard shadow, ink, colour, then
  // the drawing inside. Outlines are centred on 0,0, so that the place turns them around their
  // middle.
  return `<g transform="${place}"><g filter="url(#sticker)">${layer(44, surface)}</g>${layer(10, ink, 7)}${layer(10, ink)}${layer(0, colour)}${inside}</g>`;
}

/**
 * Gouached paper a little above the ground: brush marks, a wide soft shadow, a narrow one where it nearly touches,
 * and a light upper edge.
 */
function lifted(id: string, near: number, far: number, brush: string): string {
  // Height sets both the offset and the blur: 16 moves the shadow 8 right and 16 down with a blur
  // of 14.4, and 4 gives a narrow one. The name keeps the results of the two shadows apart.
  const cast = (name: string, height: number, opacity: number) =>
    `<feOffset in="SourceAlpha" dx="${height * 0.5}" dy="${height}"/><feGaussianBlur stdDeviation="${height * 0.9}" result="${name}-shape"/>
    <feFlood flood-color="#5a2c22" flood-opacity="${opacity}"/><feComposite in2="${name}-shape" operator="in" result="${name}"/>`;
  // The light edge is what remains of the shape once a copy moved by 2 and 3 is taken away, so it
  // lies at the upper left. Brush marks take their opacity from the red noise, with nothing below
  // about 0.43, and are cut to the shape. The region is larger than the piece, to leave room for
  // its shadows.
  return `<filter id="${id}" x="-20%" y="-60%" width="140%" height="220%" color-interpolation-filters="sRGB">
    ${cast('far', far, 0.2)}${cast('near', near, 0.3)}
    <feOffset in="SourceAlpha" dx="2" dy="3" result="moved"/>
    <feComposite in="SourceAlpha" in2="moved" operator="out" result="rim"/>
    <feFlood flood-color="#fff" flood-opacity="0.4"/><feComposite in2="rim" operator="in" result="edge"/>
    <feTurbulence type="fractalNoise" baseFrequency="${brush}" numOctaves="3" seed="4"/>
    <feColorMatrix values="0 0 0 0 1  0 0 0 0 0.9  0 0 0 0 0.75  0.9 0 0 0 -0.39"/>
    <feComposite in2="SourceAlpha" operator="in" result="brushed"/>
    <feMerge><feMergeNode in="far"/><feMergeNode in="near"/><feMergeNode in="SourceGraphic"/><feMergeNode in="brushed"/><feMergeNode in="edge"/></feMerge>
  </filter>`;
}

export function pop(): Sharp {
  // Without this a second call in the same run would go on counting and cut every piece
  // differently.
  piece = 0;
  const grid = (columns: number, rows: number, place: (column: number, row: number) => Point[]) =>
    Array.from({ length: columns * rows }, (_, index) => place(index % columns, Math.floor(index / columns)));
  // The template is worked out from top to bottom, which fixes both the layers and the counter.
  // The ids passed to lifted must match those that paper and sticker refer to. In the blush grid
  // the radius is 52 above the centre and 4 below, which makes half discs with a nearly flat
  // underside.
  return printedPicture(
    lifted('paper-0', 4, 16, '0.003 0.045') + lifted('paper-1', 4, 16, '0.04 0.003') + lifted('sticker', 3, 8, '0.001'),
    `<rect x="-5%" y="-5%" width="110%" height="110%" fill="${bg}"/>
    ${sheet(bgDeep, 330, 1300, 800, 1700)}
    ${paper(
      sun,
      grid(5, 4, (column, row) => around([470 + column * 70 + (row % 2) * 35, 1370 + row * 62], () => 17, 20)),
      12,
    )}
    ${sheet(blush, 430, -60, 850, 190)}
    ${paper(
      accent,
      grid(3, 1, (column) => [
        [560 + column * 90, -60],
        [600 + column * 90, -60],
        [590 + column * 90, 150 - column * 22],
        [556 + column * 90, 146 - column * 20],
      ]),
      1,
    )}
    ${sheet(sun, -60, -60, 500, 520)}
    ${sheet(ink, -60, 490, 330, 1040)}
    ${sheet(accent, -60, 1010, 440, 1700)}
    ${paper(accent, rays([225, 235], 262, 18), 1)}
    ${paper(accent, [around([225, 235], () => 152)], 34)}
    ${paper(petal, seaweed([110, 1090], 520, 0.1, 190, 6))}
    ${[0, 1, 2, 3].map((row) => paper(row % 2 ? petal : sun, [wave(-80, 520 - row * 30, 1190 + row * 105, 22, 190, 44)], 18)).join('')}

    ${sheet(sun, 1760, -60, 2190, 150)}
    ${paper(ink, [zigzag(1800, 2140, 36, 34, 30), zigzag(1790, 2140, 92, 34, 30)], 1)}
    ${sheet(accent, 1800, 1400, 2240, 1700)}
    ${paper(
      blush,
      grid(3, 2, (column, row) =>
        around([1890 + column * 130, 1480 + row * 110], (angle) => (Math.sin(angle) > 0 ? 4 : 52), 60),
      ),
      12,
    )}
    ${sheet(ink, 2120, -60, 2650, 430)}
    ${sheet(blush, 2270, 400, 2650, 980)}
    ${sheet(sun, 2170, 950, 2650, 1700)}
    ${paper(sun, [crescent([2410, 170], 118)], 26)}
    ${paper(sun, [star([2230, 250], 46, 0.2), star([2520, 320], 34, -0.2), star([2290, 70], 22, 0.4)], 1)}
    ${paper(accent, seaweed([2470, 1040], 560, -0.12, 190, 6))}
    ${paper(ink, seaweed([2380, 1690], 680, 0.08, 230, 7))}

    ${sticker('translate(412 560) rotate(-9)', pathOf(around([0, 0], (angle) => 84 + 7 * Math.cos(angle * 12))), accent, `<path d="M-36 2-10 30 40-28" fill="none" stroke="${surface}" stroke-width="20" stroke-linecap="round" stroke-linejoin="round"/>`)}
    ${sticker('translate(2184 524) rotate(7)', 'M-70-62H70Q96-62 96-36V28Q96 54 70 54H-6L-46 92V54H-70Q-96 54-96 28V-36Q-96-62-70-62Z', sun, `<path d="M-44-4h.1M0-4h.1M44-4h.1" stroke="${ink}" stroke-width="24" stroke-linecap="round"/>`)}`,
  );
}
