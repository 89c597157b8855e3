import { resultOf, z } from '../lib/schema';

/** A paired phone: the token of the ticket server that it got at its pairing. */
export const mobileDeviceSchema = z.object({
  id: z.string().min(1),
  /** Null for a token that was made elsewhere. */
  label: z.string().nullable(),
  createdAt: z.string(),
  lastUsedAt: z.string().nullable(),
  expiresAt: z.string().nullable(),
  revokedAt: z.string().nullable(),
});
export type MobileDevice = z.infer<typeof mobileDeviceSchema>;

export const mobileDeviceListResultSchema = resultOf({ devices: z.array(mobileDeviceSchema) });

/** An offer that one phone can take by reading the QR code. */
export const mobilePairingSchema = z.object({
  qrDataUrl: z.string().startsWith('data:image/png;base64,'),
  /** In seconds since 1970. */
  expiresAt: z.int().positive(),
  /** For whom and for which project the phone will work. */
  userName: z.string().min(1),
  projectKey: z.string().min(1),
  projectName: z.string().min(1),
  /** The phone can read machines and costs by itself while this computer is off. */
  standaloneEnabled: z.boolean().default(false),
  /** The token that waits for the phone: among the account's tokens it is no paired device yet. */
  tokenId: z.string().min(1),
});
export type MobilePairing = z.infer<typeof mobilePairingSchema>;

export const mobilePairingResultSchema = resultOf(mobilePairingSchema.shape);
