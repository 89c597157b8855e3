/*
 * Turns a team's name into what the maintenance calls need: credentials, project key and names. An
 * unregistered project fails before the token is asked for.
 */
import { cloudflareQaProjectKeyFor, normalizedProjectName } from '#shared/core/registry';
import { Failure } from '#shared/lib/failure';
import { loadSettings, requireApiKey } from '../core';

/** In whose name, and for which project, data is maintained. */
export interface MaintenanceContext {
  token: string;
  projectKey: string;
  projectName: string;
  userName: string;
}

export async function resolveMaintenanceContext(teamName: string): Promise<MaintenanceContext> {
  const projectKey = cloudflareQaProjectKeyFor(teamName);
  if (!projectKey) throw new Failure('このプロジェクトはCloudflare基盤(データ保守)に未登録です');
  const token = await requireApiKey('トークンが未設定です。設定ページで指定してください');
  // Missing settings and a blank name both fall back to a general word, so `userName` is never
  // empty in ticket texts.
  const userName = (await loadSettings())?.userName.trim() || '利用者';
  return { token, projectKey, projectName: normalizedProjectName(teamName), userName };
}
