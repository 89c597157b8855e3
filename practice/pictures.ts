import sharp from 'sharp';

/** Pictures drawn on demand: faces for the sample people, and screens for the sample tickets. */

const png = (svg: string): Promise<Buffer> => sharp(Buffer.from(svg)).png().toBuffer();

const BACKGROUNDS = ['#f6d5c8', '#cfe3d4', '#cddcf0', '#f3e3b8', '#e0d3ee', '#f2cfd8', '#cfe6e8'];
const HAIR = ['#2b2430', '#4a3428', '#6b4a34', '#33363f', '#7a5a45'];
const CLOTHES = ['#4f6d8f', '#b4644f', '#5d7f63', '#8a6a9c', '#c08a3e', '#3f7c82', '#7a4f5f'];
const SKIN = ['#f4cfb0', '#eebf9c', '#f8dac2'];
/** What lies behind the head, and where the fringe runs from the right temple to the left one. */
const HAIR_SHAPES = [
  ['<path d="M62 118a66 66 0 0 1 132 0v62H62z"/>', 'C170 106 150 102 136 88C122 104 100 110 77 122z'],
  ['<circle cx="128" cy="104" r="60"/>', 'C168 100 150 94 128 94S88 100 77 122z'],
  ['<circle cx="128" cy="100" r="58"/><circle cx="128" cy="40" r="22"/>', 'C160 94 96 94 77 122z'],
  [
    '<path d="M66 116a62 62 0 0 1 124 0c6 26 2 44-8 56H74c-10-12-14-30-8-56z"/>',
    'C176 108 168 96 156 86C140 106 108 114 77 122z',
  ],
] as const;

const pick = <Item>(items: readonly Item[], seed: number): Item => items[Math.floor(seed) % items.length] as Item;

/** A friendly face that always looks the same for the same seed. */
export function portrait(seed: number): Promise<Buffer> {
  const [behind, fringe] = pick(HAIR_SHAPES, seed);
  const hair = pick(HAIR, seed / 5);
  const skin = pick(SKIN, seed / 11);
  return png(`<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256">
    <rect width="256" height="256" fill="${pick(BACKGROUNDS, seed / 17)}"/>
    <g fill="${hair}">${behind}</g>
    <path d="M40 256c4-46 42-62 88-62s84 16 88 62z" fill="${pick(CLOTHES, seed / 29)}"/>
    <path d="M108 160h40v34a20 20 0 0 1-40 0z" fill="${skin}"/>
    <ellipse cx="128" cy="122" rx="48" ry="54" fill="${skin}"/>
    <path d="M77 122C66 34 190 34 179 122${fringe}" fill="${hair}"/>
    <g fill="#2b2430"><circle cx="109" cy="128" r="5"/><circle cx="147" cy="128" r="5"/></g>
    <path d="M114 150q14 12 28 0" fill="none" stroke="#a8543f" stroke-width="5" stroke-linecap="round"/>
    <g fill="#e8927c" opacity=".45"><circle cx="96" cy="142" r="9"/><circle cx="160" cy="142" r="9"/></g>
  </svg>`);
}

const row = (index: number, isWrong: boolean) => {
  const y = 124 + index * 34;
  const bars = [40, 150, 400, 540].map(
    (x, column) =>
      `<rect x="${x}" y="${y}" width="${[70, 210 - ((index * 37) % 90), 90, 60][column]}" height="10" rx="5"/>`,
  );
  const mark = isWrong
    ? `<rect x="28" y="${y - 12}" width="584" height="34" rx="6" fill="none" stroke="#e5484d" stroke-width="3"/>`
    : '';
  return `<g fill="#aab2c0">${bars.join('')}</g><path d="M28 ${y + 22}h584" stroke="#e6e9ef"/>${mark}`;
};

/** A screen of a business application with one row marked in red. */
export const screenshot = (seed: number): Promise<Buffer> =>
  png(`<svg xmlns="http://www.w3.org/2000/svg" width="640" height="400">
    <rect width="640" height="400" fill="#fff"/>
    <rect width="640" height="44" fill="${pick(CLOTHES, seed)}"/>
    <g fill="#fff" opacity=".85"><rect x="28" y="17" width="96" height="10" rx="5"/><rect x="520" y="17" width="92" height="10" rx="5"/></g>
    <rect x="28" y="64" width="180" height="16" rx="8" fill="#3c4454"/>
    <rect x="532" y="60" width="80" height="24" rx="12" fill="${pick(CLOTHES, seed)}"/>
    ${Array.from({ length: 8 }, (_, index) => row(index, index === seed % 6)).join('')}
  </svg>`);

/** A number that stays the same for the same text. */
export const seedOf = (text: string) =>
  [...text].reduce((sum, character) => (sum * 31 + (character.codePointAt(0) ?? 0)) >>> 0, 7);
