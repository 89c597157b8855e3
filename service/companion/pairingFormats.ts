import { createCipheriv, randomBytes } from 'node:crypto';
import { fixedMonthlyCostSchema } from '#shared/costs/fixedMonthlyCost';
import { Failure } from '#shared/lib/failure';
import { trimmedText, z } from '#shared/lib/schema';
import { site } from '#shared/site';

/** What the console hands to a phone at its pairing. The phone's app reads all of it: nothing here may change alone. */

export const PAIRING_KEY_BYTES = 32;
const NONCE_BYTES = 12;

export const REPO_PATTERN = /^[A-Za-z0-9_.-]+\/[A-Za-z0-9_.-]+$/;

const addressSchema = z.url().max(300);
/** Bytes as base64url without padding, in a text of this length. */
const encoded = (length: number) => z.string().regex(new RegExp(`^[A-Za-z0-9_-]{${length}}$`));

/** Travels in the QR code: where the credentials wait, and the key that opens them. */
const mobilePairingInvitationSchema = z.object({
  kind: z.literal('quillmark-mobile-invitation'),
  version: z.literal(1),
  endpoint: addressSchema,
  sessionId: z.string().regex(/^[0-9a-f]{32}$/),
  secret: encoded(43),
  /** In seconds since 1970. */
  expiresAt: z.int().positive(),
});
export type MobilePairingInvitation = z.infer<typeof mobilePairingInvitationSchema>;

/** The sealed credentials, as the phone fetches them. */
const mobilePairingEnvelopeSchema = z.object({
  kind: z.literal('quillmark-mobile-envelope'),
  version: z.literal(1),
  nonce: encoded(16),
  ciphertext: z.string().regex(/^[A-Za-z0-9_-]+$/),
  mac: encoded(22),
});
export type MobilePairingEnvelope = z.infer<typeof mobilePairingEnvelopeSchema>;

const tavinCorvelTokenSchema = z.string().regex(new RegExp(`^${site.TOKEN_PREFIX}[A-Za-z0-9_-]{20,200}$`));

const mobilePairingCredentialsSchema = z.object({
  kind: z.literal('tavin-corvel-mobile-credentials'),
  version: z.literal(2),
  /** Where the phone asks the ticket server by itself, with a token that is its own. */
  apiBaseUrl: addressSchema.startsWith('https://'),
  apiToken: tavinCorvelTokenSchema,
  tokenId: trimmedText(1, 100),
  userName: trimmedText(1, 30),
  projectKey: trimmedText(1, 50),
  projectName: trimmedText(1, 80),
  fixedMonthlyCosts: z.array(fixedMonthlyCostSchema).optional(),
  /** How the phone reaches this console. */
  companion: z.object({ endpoint: addressSchema, token: encoded(43) }).optional(),
  /** With these the phone reads machines and costs while the console is closed. */
  standalone: z
    .object({
      githubToken: trimmedText(20, 500),
      teamRepos: z.record(trimmedText(1, 50), z.string().regex(REPO_PATTERN)),
    })
    .optional(),
});
export type MobilePairingCredentials = z.infer<typeof mobilePairingCredentialsSchema>;

/** Seals the credentials with the key of the invitation. */
export function encryptMobilePairingPayload(
  credentials: MobilePairingCredentials,
  key: Buffer,
  nonce = randomBytes(NONCE_BYTES),
): MobilePairingEnvelope {
  if (key.length !== PAIRING_KEY_BYTES || nonce.length !== NONCE_BYTES) {
    throw new Failure('端末連携の暗号鍵またはnonceが不正です');
  }
  const text = JSON.stringify(mobilePairingCredentialsSchema.parse(credentials));
  const cipher = createCipheriv('aes-256-gcm', key, nonce).setAAD(Buffer.from(site.PAIRING_LABEL));
  const ciphertext = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
  return mobilePairingEnvelopeSchema.parse({
    kind: 'quillmark-mobile-envelope',
    version: 1,
    nonce: nonce.toString('base64url'),
    ciphertext: ciphertext.toString('base64url'),
    mac: cipher.getAuthTag().toString('base64url'),
  });
}

/** The link that opens the phone's app with an invitation. */
export function createMobilePairingCode(invitation: MobilePairingInvitation): string {
  const text = JSON.stringify(mobilePairingInvitationSchema.parse(invitation));
  return `quillmark://pair?data=${Buffer.from(text).toString('base64url')}`;
}

/** A picture of the link for the phone's camera, as a data URL. */
export async function drawPairingQr(link: string): Promise<string> {
  const { toDataURL } = await import('qrcode');
  const color = { dark: '#07111B', light: '#FFFFFF' };
  return toDataURL(link, { errorCorrectionLevel: 'M', margin: 2, width: 360, color });
}
