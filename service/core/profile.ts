/*
 * Answers the page's requests to read and change the user's profile. Every handler takes the
 * stored token, calls the ticket server and returns the profile the server replies with, so the
 * page shows what was stored and not what was typed. Only the picture takes a longer way, through
 * a file dialog, a size check and normalizeAvatar.
 */
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { buffer } from 'node:stream/consumers';
import { answer } from '#bridge/service';
import { desktop } from '#desktop';
import { profileNameInputSchema, profileSchema } from '#shared/core/profile';
import { Failure } from '#shared/lib/failure';
import { MAX_PICTURE_BYTES, normalizeAvatar } from './avatar';
import { callTicketsApi } from './ticketsClient';
import { loadApiKey, requireApiKey } from './tokens';

const FAILED = 'プロフィールを保存できませんでした';
const login = () => requireApiKey('ログインしてください');

async function get() {
  return { data: await callTicketsApi(await login(), 'GET', '/api/profile', profileSchema) };
}

async function rename(input: unknown) {
  // Checked before the token is asked for, so a bad name is reported even without a login. What
  // gets sent is the parsed value, in which the name is trimmed.
  const given = profileNameInputSchema.safeParse(input);
  if (!given.success) throw new Failure('名前は1〜30文字で入力してください');
  return { data: await callTicketsApi(await login(), 'PATCH', '/api/profile', profileSchema, { json: given.data }) };
}

async function removeAvatar() {
  return { data: await callTicketsApi(await login(), 'DELETE', '/api/profile/avatar', profileSchema) };
}

async function chooseAvatar() {
  // Read before the dialog opens: without a login no dialog appears, and this token is the one to
  // compare with afterwards.
  const token = await login();
  const path = await desktop.dialogs.openFile({
    title: 'プロフィール画像を選ぶ',
    filters: [{ name: '画像 (PNG・JPEG)', extensions: ['png', 'jpg', 'jpeg'] }],
  });
  // A cancelled choice answers with the current profile, so the page gets the same shape either
  // way.
  if (!path) return get();
  const imageDataUrl = await normalizeAvatar(await readPicture(path));
  // Somebody else may have logged in while the dialog was open.
  if ((await loadApiKey()) !== token) throw new Failure('アカウントが変更されました。選び直してください');
  const json = { imageDataUrl };
  return { data: await callTicketsApi(token, 'POST', '/api/profile/avatar', profileSchema, { json }) };
}

/** Never reads more than one byte too many, even when the file grows meanwhile. */
async function readPicture(path: string): Promise<Buffer> {
  if ((await stat(path)).size > MAX_PICTURE_BYTES) throw new Failure('10MB以下の画像を選んでください');
  // `end` is inclusive, so up to MAX_PICTURE_BYTES + 1 bytes are read. A file that grew after the
  // size check thus arrives one byte over the limit and cannot pass for a whole picture within it.
  return buffer(createReadStream(path, { end: MAX_PICTURE_BYTES }));
}

export function registerProfileHandlers(): void {
  answer('profile:get', FAILED, get);
  answer('profile:name', FAILED, rename);
  answer('profile:chooseAvatar', FAILED, chooseAvatar);
  answer('profile:removeAvatar', FAILED, removeAvatar);
}
