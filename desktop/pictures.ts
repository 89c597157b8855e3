import type { Pictures } from './desktop';

/** Turned upright: cameras store a turned picture with a note on how to turn it. */
async function open(bytes: Uint8Array) {
  const { default: sharp } = await import('sharp');
  return sharp(bytes, { failOn: 'truncated' }).autoOrient();
}

export const pictures: Pictures = {
  async size(bytes) {
    try {
      const { autoOrient } = await (await open(bytes)).metadata();
      return { width: autoOrient.width, height: autoOrient.height };
    } catch {
      return null;
    }
  },

  async square(bytes, { left, top, side }, wanted) {
    const picture = await open(bytes);
    return picture.extract({ left, top, width: side, height: side }).resize(wanted, wanted).png().toBuffer();
  },
};
