/*
 * Checks `pictures` on images drawn here: sizes as shown, null for broken bytes, and a square cut
 * from a turned photo.
 */
import sharp from 'sharp';
import { expect, test } from 'vitest';
import { pictures } from './pictures';

const red = { r: 255, g: 0, b: 0 };
const blue = { r: 0, g: 0, b: 255 };

/** Red on the left, blue on the right half. */
const twoColours = sharp({ create: { width: 400, height: 200, channels: 3, background: red } }).composite([
  { input: { create: { width: 200, height: 200, channels: 3, background: blue } }, left: 200, top: 0 },
]);

test('the size is what people see, also of a photo that is stored on its side', async () => {
  // Orientation 6 asks for a quarter turn clockwise on display: the stored 400×200 shows as
  // 200×400, with red on top and blue below.
  const lyingPhoto = await twoColours.clone().withMetadata({ orientation: 6 }).jpeg().toBuffer();
  expect(await pictures.size(await twoColours.clone().png().toBuffer())).toEqual({ width: 400, height: 200 });
  expect(await pictures.size(lyingPhoto)).toEqual({ width: 200, height: 400 });
  expect(await pictures.size(Buffer.from('\x89PNG\r\n\x1a\n and then nonsense', 'latin1'))).toBeNull();

  // From top 200 the square covers just the blue half; a cut before turning would not fit the 200
  // stored rows.
  const lower = sharp(await pictures.square(lyingPhoto, { left: 0, top: 200, side: 200 }, 64));
  const { width, height, format } = await lower.metadata();
  const { dominant } = await lower.stats();
  expect({ width, height, format }).toEqual({ width: 64, height: 64, format: 'png' });
  expect(dominant.b).toBeGreaterThan(dominant.r);
});
