import { answer } from '#bridge/service';
import { cloudflareMonitoringProjectKeyFor } from '#shared/core/registry';
import {
  type CloudRunErrorsRequest,
  cloudRunErrorsRequestSchema,
  cloudRunErrorsViewSchema,
} from '#shared/incidents/cloudRunErrors';
import { createCache } from '#shared/lib/async';
import { Failure, parseInput } from '#shared/lib/failure';
import { requestCloudflareSharedState, requireApiKey, sharedStateProjectPath } from '../core';

const CACHE_MS = 60_000;

/** Several readers ask for the same within minutes. By token and path, joined by a blank that neither has. */
const views = createCache(CACHE_MS, (key: string) => {
  const [token = '', path = ''] = key.split(' ');
  return requestCloudflareSharedState(token, path, cloudRunErrorsViewSchema);
});

function cloudRunErrorsPath(projectKey: string, { hours, environment }: CloudRunErrorsRequest): string {
  const path = sharedStateProjectPath(projectKey, 'cloud-run-errors', 'Cloudflare基盤のプロジェクト指定が不正です');
  const query = new URLSearchParams({ hours: String(hours), ...(environment && { environment }) });
  return `${path}?${query}`;
}

export function registerMonitorHandlers(): void {
  answer('monitor:cloudRunErrors', 'エラーログを取得できませんでした', async (input) => {
    const request = parseInput(cloudRunErrorsRequestSchema, input, '監視の条件が不正です');
    const projectKey = cloudflareMonitoringProjectKeyFor(request.teamName);
    if (!projectKey) throw new Failure('Cloudflare基盤に未登録のプロジェクトです');
    const token = await requireApiKey('トークンが未設定です。設定ページで指定してください');
    const { force } = request;
    return { view: await views.get(`${token} ${cloudRunErrorsPath(projectKey, request)}`, { force }) };
  });
}
