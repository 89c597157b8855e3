import { open } from 'node:fs/promises';
import { answer } from '#bridge/service';
import { desktop } from '#desktop';
import {
  addManagedUserInputSchema,
  deleteManagedUserInputSchema,
  issuedUserTokenSchema,
  issueManagedTokenInputSchema,
  listManagedUsersInputSchema,
  managedDirectorySchema,
  managedTokenSaveInputSchema,
  managedTokensInputSchema,
  managedTokensSchema,
  managedUserSchema,
  membershipChangeSchema,
  renameManagedUserInputSchema,
  resetPasswordInputSchema,
  revokeManagedTokenInputSchema,
  setLoginIdInputSchema,
  systemRoleChangeSchema,
  userManagementAccessSchema,
} from '#shared/accounts/userManagement';
import { parseInput } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import { callTicketsApi, requireApiKey } from '../core';

const FAILED = 'ユーザー管理の処理に失敗しました';
const DAY_MS = 86_400_000;

const updatedSchema = z.object({ updated: z.boolean() });
const unread = z.unknown();

const given = <Schema extends z.ZodType>(schema: Schema, input: unknown) =>
  parseInput(schema, input, '名前・ユーザーID・権限などの入力を確認してください');

/** One request in the name of whoever is logged in. The ticket server refuses what they may not do. */
async function ask<Data extends z.ZodType>(
  method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE',
  path: string,
  schema: Data,
  json?: object,
) {
  const token = await requireApiKey('本人のアカウントでログインしてください');
  return { data: await callTicketsApi(token, method, `/api/user-management${path}`, schema, json && { json }) };
}

/** Puts a token where the user chooses, readable by nobody else, also when the file was there before. */
async function saveToken(input: unknown) {
  const { token } = parseInput(managedTokenSaveInputSchema, input, 'トークンの形式が正しくありません');
  const path = await desktop.dialogs.saveFile({
    title: '本人専用トークンを保存する',
    proposedName: 'tavin-dev-ops-personal-token.txt',
    filters: [{ name: 'Text', extensions: ['txt'] }],
  });
  if (!path) return { data: { saved: false } };
  const file = await open(path, 'w', 0o600);
  try {
    await file.chmod(0o600);
    await file.writeFile(`${token}\n`);
  } finally {
    await file.close();
  }
  return { data: { saved: true } };
}

export function registerUserManagementHandlers(): void {
  answer('userManagement:access', FAILED, () => ask('GET', '/access', userManagementAccessSchema));

  answer('userManagement:list', FAILED, (input) => {
    const { search, offset } = given(listManagedUsersInputSchema, input);
    return ask('GET', `/users?q=${encodeURIComponent(search)}&offset=${offset}`, managedDirectorySchema);
  });

  answer('userManagement:add', FAILED, (input) =>
    ask('POST', '/users', managedUserSchema, given(addManagedUserInputSchema, input)),
  );

  answer('userManagement:rename', FAILED, (input) => {
    const { userId, displayName } = given(renameManagedUserInputSchema, input);
    return ask('PATCH', `/users/${userId}`, updatedSchema, { displayName });
  });

  answer('userManagement:delete', FAILED, (input) => {
    const { userId } = given(deleteManagedUserInputSchema, input);
    return ask('DELETE', `/users/${userId}`, updatedSchema);
  });

  answer('userManagement:password', FAILED, (input) => {
    const { userId, password } = given(resetPasswordInputSchema, input);
    return ask('POST', `/users/${userId}/password`, updatedSchema, { password });
  });

  answer('userManagement:identity', FAILED, (input) => {
    const { userId, loginId } = given(setLoginIdInputSchema, input);
    return ask('POST', `/users/${userId}/identity`, updatedSchema, { loginId });
  });

  answer('userManagement:membership', FAILED, (input) => {
    const { userId, projectKey, role } = given(membershipChangeSchema, input);
    const path = `/users/${userId}/memberships/${projectKey}`;
    return role === null ? ask('DELETE', path, unread) : ask('PUT', path, unread, { role });
  });

  answer('userManagement:systemRole', FAILED, (input) => {
    const { userId, systemAdmin } = given(systemRoleChangeSchema, input);
    return ask('PUT', `/users/${userId}/system-role`, updatedSchema, { systemAdmin });
  });

  answer('userManagement:tokens', FAILED, (input) => {
    const { userId, before } = given(managedTokensInputSchema, input);
    const query = before === undefined ? '' : `?before=${before}`;
    return ask('GET', `/users/${userId}/tokens${query}`, managedTokensSchema);
  });

  answer('userManagement:issue', FAILED, (input) => {
    const { userId, label, days } = given(issueManagedTokenInputSchema, input);
    const expiresAt = new Date(Date.now() + days * DAY_MS).toISOString();
    return ask('POST', `/users/${userId}/tokens`, issuedUserTokenSchema, { label, expiresAt });
  });

  answer('userManagement:revoke', FAILED, (input) => {
    const { userId, tokenId } = given(revokeManagedTokenInputSchema, input);
    return ask('DELETE', `/users/${userId}/tokens/${tokenId}`, unread);
  });

  answer('userManagement:saveToken', 'トークンを保存できませんでした', saveToken);
}
