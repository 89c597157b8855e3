import { resultOf, z } from '../lib/schema';

/** The AI accounts with which the automation works. The platform keeps their credentials and measures them. */

/** The places for Codex accounts, in their order before anybody changed it. */
export const CODEX_SLOTS = ['codex-1', 'codex-2', 'codex-3', 'codex-4'] as const;
export const codexSlotSchema = z.enum(CODEX_SLOTS);
export type CodexSlot = z.infer<typeof codexSlotSchema>;

const percent = z.number().nullable();
const text = z.string().nullable();

/**
 * An account as the platform measured it. What is optional is unknown to older platforms: absent says
 * nothing about an account, null says that there is none.
 */
export const cloudflareAccountUsageSchema = z.object({
  slot: z.string().min(1),
  /** Tells the Claude accounts apart. */
  secretName: z.string().optional(),
  /** 1 is the account used first. */
  order: z.int().min(1).optional(),
  provider: z.enum(['claude', 'codex']),
  remainingPercent: percent,
  /** Used shares: of the five-hour window, and of the week. */
  sessionPercent: percent,
  sessionResetsAt: text,
  weekPercent: percent,
  weekResetsAt: text,
  planType: text.optional(),
  creditsBalanceDollars: z.number().nullable().optional(),
  /** "unauthorized" marks a credential that has expired. */
  status: z.string(),
  unavailableUntil: text,
  capturedAt: text,
  error: text,
  email: text.optional(),
  organizationId: text.optional(),
  fablePercent: percent.optional(),
  fableResetsAt: text.optional(),
  accountId: text.optional(),
  /** Whether a credential is registered. */
  configured: z.boolean().optional(),
});
export type CloudflareAccountUsage = z.infer<typeof cloudflareAccountUsageSchema>;

export const cloudflareAccountUsageResultSchema = resultOf({
  accounts: z.array(cloudflareAccountUsageSchema),
  /** Whether the platform measured anew; a plain read does not say. */
  refreshed: z.boolean().optional(),
  nextRefreshAt: text.optional(),
});

/** A credential is the text of an `auth.json`, a few thousand characters long. */
export const CODEX_CREDENTIAL_MAX_LENGTH = 32_000;

/** For a sign-in in the browser, and for a file that people choose. */
export const codexReloginInputSchema = z.object({ slot: codexSlotSchema });
export type CodexReloginInput = z.infer<typeof codexReloginInputSchema>;
export const codexCredentialInputSchema = z.object({
  slot: codexSlotSchema,
  credential: z.string().min(1).max(CODEX_CREDENTIAL_MAX_LENGTH),
});
export type CodexCredentialInput = z.infer<typeof codexCredentialInputSchema>;

/** What became of a credential that was to be registered. */
export const codexReloginResultSchema = z.discriminatedUnion('ok', [
  z.object({
    ok: z.literal(true),
    /** People chose no file, and nothing was registered. */
    canceled: z.boolean().optional(),
    slot: z.string(),
    email: text,
    accountId: text.optional(),
    /** Measured right after; null when that failed. */
    usage: cloudflareAccountUsageSchema.nullable(),
  }),
  z.object({
    ok: z.literal(false),
    error: z.string(),
    /** Whose credential was refused. */
    email: text.optional(),
  }),
]);
export type CodexReloginResult = z.infer<typeof codexReloginResultSchema>;
