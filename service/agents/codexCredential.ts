import { parseJson } from '#shared/lib/json';
import { z } from '#shared/lib/schema';

/**
 * A Codex credential is the text of the `auth.json` that the Codex tool keeps. It is a secret: what is
 * read from it here is only whose account it is.
 */
export interface CodexIdentity {
  email: string | null;
  accountId: string | null;
}

const credentialSchema = z.object({
  tokens: z.object({
    account_id: z.string().min(1).nullable().catch(null),
    id_token: z.string().catch(''),
  }),
});
const objectSchema = z.record(z.string(), z.unknown());

/** The JSON object inside a signed token, its signature unchecked, or null. */
export function readJwtPayload(token: string): Record<string, unknown> | null {
  const payload = Buffer.from(token.split('.')[1] ?? '', 'base64url').toString('utf8');
  return objectSchema.safeParse(parseJson(payload)).data ?? null;
}

/** Whose credential it is, as far as the text tells. */
export function readCodexCredentialIdentity(credential: string): CodexIdentity {
  const tokens = credentialSchema.safeParse(parseJson(credential)).data?.tokens;
  const email = tokens && readJwtPayload(tokens.id_token)?.email;
  return { email: typeof email === 'string' ? email : null, accountId: tokens?.account_id ?? null };
}
