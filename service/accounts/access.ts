/*
 * Serves the channel that reads the logged-in member's user management access: it demands the
 * stored key first, then sends it with a GET request.
 */
import { answer } from '#bridge/service';
import { userManagementAccessSchema } from '#shared/accounts/access';
import { callTicketsApi, requireApiKey } from '../core';

const ROOT = '/api/user-management';

async function access() {
  const token = await requireApiKey('本人のアカウントでログインしてください');
  return { data: await callTicketsApi(token, 'GET', `${ROOT}/access`, userManagementAccessSchema) };
}

export function registerUserManagementHandlers(): void {
  answer('userManagement:access', 'ユーザー管理の処理に失敗しました', access);
}
