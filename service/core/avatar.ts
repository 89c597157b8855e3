/*
 * Turns an uploaded picture into a profile avatar. The cheap checks come first, on signature, file
 * size and dimensions, and only then is the picture decoded, cropped and scaled by the desktop
 * layer. Each refusal is a `Failure` with text for the user.
 */
import { desktop } from '#desktop';
import { Failure } from '#shared/lib/failure';

export const MAX_PICTURE_BYTES = 10 * 1024 * 1024;
const MAX_SIDE = 8192;
const AVATAR_SIDE = 256;
const MAX_AVATAR_BYTES = 300 * 1024;

const PNG = [137, 80, 78, 71, 13, 10, 26, 10];
const JPEG = [255, 216, 255];

/**
 * Data shorter than the signature gives undefined at the missing places and so does not match.
 */
const startsWith = (bytes: Uint8Array, signature: number[]) => signature.every((byte, index) => bytes[index] === byte);

/**
 * Typed `never`, so it can stand in for a value, both in a `return` and as a `catch` handler.
 */
function unreadable(): never {
  throw new Failure('画像を読み込めませんでした');
}

/** A picture file as the data URL that profiles take: its centre, as a small square PNG. */
export async function normalizeAvatar(bytes: Uint8Array): Promise<string> {
  const isPicture = startsWith(bytes, PNG) || startsWith(bytes, JPEG);
  if (!isPicture || bytes.length > MAX_PICTURE_BYTES) {
    throw new Failure('10MB以下のPNG・JPEG画像を選んでください');
  }
  const size = await desktop.pictures.size(bytes);
  if (!size) return unreadable();
  const { width, height } = size;
  if (Math.max(width, height) > MAX_SIDE) throw new Failure('画像は縦・横8192ピクセル以下にしてください');
  const side = Math.min(width, height);
  // For 1000 × 500 the side is 500, left 250 and top 0. An odd remainder is rounded down, so the
  // cut stays on whole pixels inside the picture.
  const cut = { left: Math.floor((width - side) / 2), top: Math.floor((height - side) / 2), side };
  const avatar = await desktop.pictures.square(bytes, cut, AVATAR_SIDE).catch(unreadable);
  // Measures the PNG before base64, which makes it a third longer: 300 KiB become 400 KiB of text.
  if (avatar.length > MAX_AVATAR_BYTES) throw new Failure('画像を小さくして選び直してください');
  return `data:image/png;base64,${Buffer.from(avatar).toString('base64')}`;
}
