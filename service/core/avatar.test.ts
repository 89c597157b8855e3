/*
 * Draws small pictures with sharp and checks what `normalizeAvatar` makes of them: one that must
 * come out cropped and scaled, then one for each kind of refusal with its message.
 */
import sharp from 'sharp';
import { expect, test } from 'vitest';
import { normalizeAvatar } from './avatar';

const blank = (width: number, height: number) =>
  sharp({ create: { width, height, channels: 3, background: '#000000' } });

// The red square covers columns 250 to 749 of a black picture 1000 wide, exactly the centre that
// the crop should keep.
test('a wide picture becomes its own centre as a small square', async () => {
  const red = await sharp({ create: { width: 500, height: 500, channels: 3, background: '#ff0000' } })
    .png()
    .toBuffer();
  const wide = await blank(1000, 500)
    .composite([{ input: red, left: 250, top: 0 }])
    .jpeg({ quality: 100 })
    .toBuffer();
  const [type, data = ''] = (await normalizeAvatar(wide)).split(',');
  expect(type).toBe('data:image/png;base64');
  const avatar = sharp(Buffer.from(data, 'base64'));
  expect(await avatar.metadata()).toMatchObject({ format: 'png', width: 256, height: 256 });
  // The lowest red value of any pixel: one black pixel left at an edge would pull it towards 0.
  // The margin below 255 allows for JPEG loss and scaling.
  const { channels } = await avatar.stats();
  expect(channels[0]?.min).toBeGreaterThan(200);
});

// The cut-off pictures keep their first bytes, so they pass as PNG or JPEG and fail only when
// read. The large file is a valid PNG with 10 MiB of zeros behind it, over the limit by its own
// length. A side of 8193 is one pixel too many.
test.each([
  ['another kind of picture', () => blank(10, 10).gif().toBuffer(), '10MB以下のPNG・JPEG画像を選んでください'],
  [
    'a cut-off picture',
    async () => (await blank(10, 10).png().toBuffer()).subarray(0, 20),
    '画像を読み込めませんでした',
  ],
  [
    'a picture without its end',
    async () => (await blank(300, 300).jpeg().toBuffer()).subarray(0, -200),
    '画像を読み込めませんでした',
  ],
  ['too wide a picture', () => blank(8193, 1).png().toBuffer(), '画像は縦・横8192ピクセル以下にしてください'],
  [
    'too large a file',
    async () => Buffer.concat([await blank(10, 10).png().toBuffer(), Buffer.alloc(10 * 1024 * 1024)]),
    '10MB以下のPNG・JPEG画像を選んでください',
  ],
])('%s is refused', async (_name, make, message) => {
  await expect(normalizeAvatar(await make())).rejects.toThrow(message);
});
