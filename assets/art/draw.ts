/**
 * Draws the pictures that ship with the console into the folder above: `npx tsx assets/art/draw.ts`, or with names
 * (`… draw.ts pop icon`) only those. Drawing a picture again gives the same file, so a changed file is a changed picture.
 */
import { fileURLToPath } from 'node:url';
import { aurora } from './aurora';
import { bauhaus } from './bauhaus';
import { clay } from './clay';
import { editorial } from './editorial';
import { icon } from './icon';
import { noir } from './noir';
import { pop } from './pop';
import { ribbonsPicture } from './ribbons';

const pictures = {
  pop,
  editorial,
  bauhaus,
  clay,
  noir,
  aurora,
  'delivery-ribbons': ribbonsPicture,
  icon: () => icon(1024),
  'icon-64': () => icon(64),
};
const wanted = process.argv.slice(2);

for (const [name, draw] of Object.entries(pictures)) {
  if (wanted.length > 0 && !wanted.includes(name)) continue;
  const file = new URL(`../${name}.png`, import.meta.url);
  const { size } = await draw().toFile(fileURLToPath(file));
  console.log(`${name}.png: ${Math.round(size / 1024)} KB`);
}
