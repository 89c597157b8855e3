import { setTimeout as wait } from 'node:timers/promises';
import { answer, handle } from '#bridge/service';
import { accountSchema, changePasswordInputSchema, loginInputSchema, sessionSchema } from '#shared/accounts/login';
import { Failure } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import { callTicketsApi, clearApiKey, loadApiKey, requireApiKey, saveApiKey, TicketsApiError } from '../core';

const FAILED = 'ログインの処理に失敗しました';
const NOT_LOGGED_IN = 'ログインしてください';
/** The console shows nothing until it knows whether somebody is logged in. */
const STATUS_PATIENCE_MS = 5000;

/** The page learns who logged in, never the session's token. */
async function keepSession(answered: z.output<typeof sessionSchema>) {
  if (answered.passwordChangeRequired) return { data: { passwordChangeRequired: true as const } };
  const { session, viewerName, loginId } = answered;
  await saveApiKey(session).catch((cause) => {
    throw new Error('The session cannot be kept', { cause });
  });
  return {
    data: { passwordChangeRequired: false as const, viewerName, loginId },
  };
}

async function login(input: unknown) {
  const given = loginInputSchema.safeParse(input);
  if (!given.success) {
    throw new Failure('IDとパスワードを確認してください。新しいパスワードは12〜128文字で設定します');
  }
  return keepSession(
    await callTicketsApi('', 'POST', '/api/auth/login', sessionSchema, {
      json: given.data,
    }),
  );
}

async function account() {
  const token = await requireApiKey(NOT_LOGGED_IN);
  return {
    data: await callTicketsApi(token, 'GET', '/api/auth/account', accountSchema),
  };
}

async function changePassword(input: unknown) {
  const given = changePasswordInputSchema.safeParse(input);
  if (!given.success) throw new Failure('パスワードは12〜128文字で設定してください');
  const token = await requireApiKey(NOT_LOGGED_IN);
  return keepSession(
    await callTicketsApi(token, 'POST', '/api/auth/password', sessionSchema, {
      json: given.data,
    }),
  );
}

/** Ends the login here even when the server cannot be told. */
async function logout(): Promise<void> {
  const token = await loadApiKey();
  if (token) {
    const reply = z.object({ loggedOut: z.boolean() });
    await callTicketsApi(token, 'POST', '/api/auth/logout', reply, {
      json: {},
    }).catch(() => {});
  }
  await clearApiKey();
}

/** Whether a usable login is stored. Only the server's own refusal counts against it, no fault or silence of the network. */
async function status(): Promise<{ saved: boolean }> {
  const token = await loadApiKey();
  if (!token) return { saved: false };
  const me = z.object({ member: z.object({ id: z.string() }) });
  const refusal = callTicketsApi(token, 'GET', '/api/me', me).then(
    () => false,
    (error) => error instanceof TicketsApiError && error.status === 401,
  );
  const refused = await Promise.race([refusal, wait(STATUS_PATIENCE_MS, false)]);
  // A login or logout that finished meanwhile is the newer truth.
  const current = await loadApiKey();
  return { saved: current !== null && !(refused && current === token) };
}

export function registerPasswordAuthHandlers(): void {
  answer('auth:login', FAILED, login);
  answer('auth:account', FAILED, account);
  answer('auth:password', FAILED, changePassword);
  answer('auth:logout', FAILED, logout);
  handle('auth:status', status);
}
