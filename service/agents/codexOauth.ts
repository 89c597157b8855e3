import { createHash } from 'node:crypto';
import { Failure, parseInput } from '#shared/lib/failure';
import { parseJson } from '#shared/lib/json';
import { z } from '#shared/lib/schema';
import { site } from '#shared/site';
import { fetchOutside } from '../core';
import { readJwtPayload } from './codexCredential';

/** What the console and the issuer of Codex logins say to each other (OAuth 2.0 with PKCE). */

export const CODEX_OAUTH_CALLBACK_PATH = '/auth/callback';
const CODEX_OAUTH_SCOPE = 'openid profile email offline_access api.connectors.read api.connectors.invoke';

const codexRedirectUri = (port: number) => `http://localhost:${port}${CODEX_OAUTH_CALLBACK_PATH}`;

/** One sign-in. Its secrets go to nobody but the issuer. */
export interface SignIn {
  port: number;
  state: string;
  verifier: string;
}

export function buildCodexAuthorizeUrl({ port, state, verifier }: SignIn): string {
  const query = new URLSearchParams({
    response_type: 'code',
    client_id: site.CODEX_OAUTH_CLIENT_ID,
    redirect_uri: codexRedirectUri(port),
    scope: CODEX_OAUTH_SCOPE,
    code_challenge: createHash('sha256').update(verifier).digest('base64url'),
    code_challenge_method: 'S256',
    id_token_add_organizations: 'true',
    codex_cli_simplified_flow: 'true',
    state,
    originator: 'codex_cli_rs',
  });
  return `${site.CODEX_OAUTH_ISSUER}/oauth/authorize?${query}`;
}

/** The authorisation code that the browser brought back, or a failure that says what it brought instead. */
export function parseCodexCallback({ pathname, searchParams }: URL, state: string): string {
  if (pathname !== CODEX_OAUTH_CALLBACK_PATH) throw new Failure('コールバック先が違います');
  const error = searchParams.get('error');
  if (error) throw new Failure(`ログインが拒否されました（${searchParams.get('error_description') || error}）`);
  if (searchParams.get('state') !== state) {
    throw new Failure('ログイン応答のstateが一致しません。もう一度お試しください');
  }
  const code = searchParams.get('code');
  if (!code) throw new Failure('ログイン応答に認可コードがありません');
  return code;
}

const token = z.string().min(1);
const tokensSchema = z.object({ id_token: token, access_token: token, refresh_token: token });
type Tokens = z.infer<typeof tokensSchema>;

export async function exchangeCodexAuthorizationCode(code: string, { port, verifier }: SignIn): Promise<Tokens> {
  const form = new URLSearchParams({
    grant_type: 'authorization_code',
    code,
    redirect_uri: codexRedirectUri(port),
    client_id: site.CODEX_OAUTH_CLIENT_ID,
    code_verifier: verifier,
  });
  const reply = await fetchOutside(`${site.CODEX_OAUTH_ISSUER}/oauth/token`, {
    method: 'POST',
    headers: { 'content-type': 'application/x-www-form-urlencoded' },
    body: form.toString(),
    redirect: 'manual',
  }).catch(() => {
    throw new Failure('OpenAIに接続できません。ネットワークを確認してください');
  });
  const text = await reply.text();
  if (!reply.ok) {
    throw new Failure(`OpenAIのtoken交換に失敗しました（HTTP ${reply.status}: ${text.slice(0, 200)}）`);
  }
  const answer = parseJson(text);
  if (answer === undefined) throw new Failure('OpenAIのtoken交換の応答がJSONではありません');
  return parseInput(
    tokensSchema,
    answer,
    'OpenAIのtoken交換の応答にid_token / access_token / refresh_tokenがありません',
  );
}

const authClaimSchema = z.object({ chatgpt_account_id: z.string().min(1) });

/** The text of the `auth.json` that the Codex tool would write after the same sign-in. */
export function buildCodexAuthJson({ id_token, access_token, refresh_token }: Tokens): string {
  const claim = authClaimSchema.safeParse(readJwtPayload(id_token)?.[site.CODEX_AUTH_CLAIM]);
  const credential = {
    auth_mode: 'chatgpt',
    OPENAI_API_KEY: null,
    tokens: { id_token, access_token, refresh_token, account_id: claim.data?.chatgpt_account_id ?? null },
    last_refresh: new Date().toISOString(),
  };
  return JSON.stringify(credential, null, 2);
}
