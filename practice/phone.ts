import { createDecipheriv } from 'node:crypto';
import jsQR from 'jsqr';
import sharp from 'sharp';
import { site } from '#shared/site';

/** The phone's app, as far as the console meets it. Tests give it the picture that a camera would see. */

export interface Credentials {
  apiToken: string;
  tokenId: string;
  companion: { endpoint: string; token: string };
  [more: string]: unknown;
}

/** The address as it is on this computer, which may not be in the network that a phone would use. */
export function onThisComputer(address: string): string {
  const url = new URL(address);
  url.hostname = '127.0.0.1';
  return url.href;
}

export async function readInvitation(qrDataUrl: string) {
  const picture = sharp(Buffer.from(qrDataUrl.split(',')[1] ?? '', 'base64'))
    .ensureAlpha()
    .raw();
  const { data, info } = await picture.toBuffer({ resolveWithObject: true });
  const code = jsQR(new Uint8ClampedArray(data), info.width, info.height);
  const link = new URL(code?.data ?? 'nothing:');
  if (link.protocol !== 'quillmark:' || link.host !== 'pair') throw new Error('This is no pairing code');
  const text = Buffer.from(link.searchParams.get('data') ?? '', 'base64url').toString();
  return JSON.parse(text) as { endpoint: string; secret: string; sessionId: string; expiresAt: number };
}

/** Takes the offer behind a QR code. */
export async function pairPhone(qrDataUrl: string): Promise<Credentials> {
  const { endpoint, secret } = await readInvitation(qrDataUrl);
  const reply = await fetch(onThisComputer(endpoint));
  if (!reply.ok) throw new Error(`The console refused: ${await reply.text()}`);
  const { nonce, ciphertext, mac } = (await reply.json()) as Record<string, string>;
  const bytes = (text = '') => Buffer.from(text, 'base64url');
  const opener = createDecipheriv('aes-256-gcm', bytes(secret), bytes(nonce))
    .setAAD(Buffer.from(site.PAIRING_LABEL))
    .setAuthTag(bytes(mac));
  return JSON.parse(Buffer.concat([opener.update(bytes(ciphertext)), opener.final()]).toString());
}

/** Asks the console as a paired phone does. */
export async function askConsole({ companion }: Pick<Credentials, 'companion'>, path: string, body?: unknown) {
  const reply = await fetch(onThisComputer(`${companion.endpoint}${path}`), {
    method: 'POST',
    headers: { authorization: `Bearer ${companion.token}` },
    body: body === undefined ? undefined : JSON.stringify(body),
  });
  return { status: reply.status, ...((await reply.json()) as { ok: boolean; data?: unknown; error?: string }) };
}
