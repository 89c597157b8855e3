/*
 * Draws the icon on a grid of 1024 points and renders it at the size asked for: a white wave in
 * three columns on a rounded blue square.
 */
import sharp, { type Sharp } from 'sharp';

/** The mark: a wave, cut into the three columns of a board. */
function mark(): string {
  // One full wave would take 800 points, and the columns span 768 of them, from 128 to 896.
  const wave = (x: number) => 512 + 112 * Math.sin(((x - 512) / 800) * Math.PI * 2);
  // Each path is drawn smaller by soft on every side, and a stroke of 68, twice soft, with round
  // joins fills it out again with round corners. The first path runs from 162 to 316 and shows
  // from 128 to 350. Change both numbers together.
  const [left, width, gap, half, soft] = [128, 222, 51, 168, 34];
  return [0, 1, 2]
    .map((column) => {
      const from = left + column * (width + gap) + soft;
      const xs = Array.from({ length: 25 }, (_, step) => from + ((width - 2 * soft) * step) / 24);
      const upper = xs.map((x) => `${x.toFixed(1)} ${(wave(x) - half + soft).toFixed(1)}`);
      const lower = xs.map((x) => `${x.toFixed(1)} ${(wave(x) + half - soft).toFixed(1)}`).reverse();
      return `M${upper.join('L')}L${lower.join('L')}Z`;
    })
    .map(
      (path) => `<path d="${path}" fill="url(#foam)" stroke="url(#foam)" stroke-width="68" stroke-linejoin="round"/>`,
    )
    .join('');
}

export function icon(size: number): Sharp {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}" viewBox="0 0 1024 1024">
    <linearGradient id="sea" x2="0" y2="1"><stop stop-color="#3f83f8"/><stop offset="1" stop-color="#1d4fd7"/></linearGradient>
    <linearGradient id="foam" gradientUnits="userSpaceOnUse" y1="240" x2="0" y2="800"><stop stop-color="#fff"/><stop offset="1" stop-color="#d3e3ff"/></linearGradient>
    <rect width="1024" height="1024" rx="228" fill="url(#sea)"/>
    ${mark()}
  </svg>`;
  return sharp(Buffer.from(svg)).png({ compressionLevel: 9 });
}
