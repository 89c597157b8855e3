/*
 * Creates, lists and revokes API tokens on the ticket server, where a phone is a token of kind
 * 'mobile'. Functions that take a token act with the caller's key, while the two for mobile
 * devices load the key themselves and build on the others.
 */
import { type ApiToken, apiCreatedTokenSchema, apiRevokedTokenSchema, apiTokenSchema } from '#shared/board/wire';
import type { MobileDevice } from '#shared/companion/pairing';
import { Failure, parseInput } from '#shared/lib/failure';
import { trimmedText, z } from '#shared/lib/schema';
import { pathSegment } from '../board';
import { callTicketsApi, requireApiKey, revokeDeviceCompanionToken, TicketsApiError } from '../core';

export const SETUP_INCOMPLETE = 'デスクトップ版のセットアップが完了していません';

const TOKEN_LABEL_MAX = 80;
const TOKENS_PER_PAGE = 200;

export async function createApiToken(token: string, { kind, label }: { kind: ApiToken['kind']; label: string }) {
  const name = parseInput(trimmedText(1, TOKEN_LABEL_MAX), label, 'トークンの名前は1〜80文字にしてください');
  return callTicketsApi(token, 'POST', '/api/tokens', apiCreatedTokenSchema, { json: { kind, label: name } });
}

/** All tokens of the account. Only a page that is not full tells that it is the last one. */
export async function listApiTokens(token: string): Promise<ApiToken[]> {
  const tokens: ApiToken[] = [];
  const cursors = new Set<string>();
  for (let path = '/api/tokens'; ; ) {
    const page = await callTicketsApi(token, 'GET', path, z.array(apiTokenSchema));
    tokens.push(...page);
    const cursor = page.at(-1)?.id;
    // With 450 tokens the pages hold 200, 200 and 50, and the last ends the loop. With exactly
    // 400, a third, empty page does, which has no cursor.
    if (cursor === undefined || page.length < TOKENS_PER_PAGE) return tokens;
    // A cursor seen before would fetch the same pages forever.
    if (cursors.has(cursor)) throw new Failure('端末一覧の続きを取得できませんでした');
    cursors.add(cursor);
    path = `/api/tokens?before=${encodeURIComponent(cursor)}`;
  }
}

/** Shuts a phone out of this console at once, and of the ticket server also when that failed. */
export async function revokeDevice(token: string, id: string): Promise<void> {
  try {
    await revokeDeviceCompanionToken(id);
  } finally {
    // Runs in either case, but a failure above still reaches the caller afterwards, unless this
    // call fails too: then its error replaces the first.
    await callTicketsApi(token, 'DELETE', `/api/tokens/${pathSegment(id)}`, apiRevokedTokenSchema);
  }
}

/** The phones that somebody paired and nobody removed. */
export async function listMobileDevices(): Promise<MobileDevice[]> {
  const tokens = await listApiTokens(await requireApiKey(SETUP_INCOMPLETE));
  return tokens
    .filter(({ kind, revokedAt }) => kind === 'mobile' && revokedAt === null)
    .map(({ kind, current, ...device }) => device);
}

export async function revokeMobileDevice(given: unknown): Promise<void> {
  const id = parseInput(z.string().max(100).regex(/\S/), given, '失効させる端末が正しくありません');
  const token = await requireApiKey(SETUP_INCOMPLETE);
  // The server's list decides, not the caller, so an id of another kind is refused before anything
  // is revoked. Entries already revoked still pass, as revokedAt is not looked at.
  const isDevice = (await listApiTokens(token)).some((entry) => entry.id === id && entry.kind === 'mobile');
  if (!isDevice) throw new Failure('端末のトークンではありません');
  await revokeDevice(token, id).catch((error) => {
    const isOwnToken = error instanceof TicketsApiError && error.status === 400;
    throw isOwnToken ? new Failure('このMacで使っているトークンは失効できません') : error;
  });
}
