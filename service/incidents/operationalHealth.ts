import { answer } from '#bridge/service';
import { cloudflareDeploymentProjectKeyFor } from '#shared/core/registry';
import { cloudflareOperationalHealthSchema } from '#shared/incidents/operationalHealth';
import { createCache } from '#shared/lib/async';
import { Failure, parseInput } from '#shared/lib/failure';
import { trimmedText } from '#shared/lib/schema';
import { requestCloudflareSharedState, requireApiKey, sharedStateProjectPath } from '../core';

const HEALTH_CACHE_MS = 300_000;

/** By token and path, joined by a blank that neither has. */
const healths = createCache(HEALTH_CACHE_MS, (key: string) => {
  const [token = '', path = ''] = key.split(' ');
  return requestCloudflareSharedState(token, path, cloudflareOperationalHealthSchema);
});

export function registerHealthHandlers(): void {
  answer('operations:health', '自動化ループを確認できませんでした', async (input) => {
    const teamName = parseInput(trimmedText(1, 50), input, 'プロジェクトの指定が不正です');
    const projectKey = cloudflareDeploymentProjectKeyFor(teamName);
    if (!projectKey) throw new Failure('Cloudflare基盤に未登録のプロジェクトです');
    const token = await requireApiKey('トークンが未設定です');
    const path = sharedStateProjectPath(projectKey, 'operations-health', 'Cloudflare基盤のプロジェクト指定が不正です');
    return { health: { teamName, ...(await healths.get(`${token} ${path}`)) } };
  });
}
