/*
 * Answers requests for a project's error log with views that are kept for a minute. The input is
 * checked and the project looked up before the token is required, so a bad request gets its own
 * message even when no token is set.
 */
import { answer } from '#bridge/service';
import { cloudflareMonitoringProjectKeyFor } from '#shared/core/registry';
import { cloudRunErrorsRequestSchema, cloudRunErrorsViewSchema } from '#shared/incidents/cloudRunErrors';
import { parseInput } from '#shared/lib/failure';
import { requireApiKey } from '../core';
import { createRecordCache, platformRecordPath } from './platformRecords';

const CACHE_MS = 60_000;
const readErrors = createRecordCache(CACHE_MS, cloudRunErrorsViewSchema);

export function registerMonitorHandlers(): void {
  answer('monitor:cloudRunErrors', 'エラーログを取得できませんでした', async (input) => {
    const { teamName, environment, hours, force } = parseInput(
      cloudRunErrorsRequestSchema,
      input,
      '監視の条件が不正です',
    );
    const path = platformRecordPath(cloudflareMonitoringProjectKeyFor(teamName), 'cloud-run-errors');
    // Without an environment the parameter is left out, not sent as the text null. Each
    // combination of hours and environment thus has its own address.
    const query = new URLSearchParams({ hours: String(hours), ...(environment && { environment }) });
    const token = await requireApiKey('トークンが未設定です。設定ページで指定してください');
    return { view: await readErrors(token, `${path}?${query}`, { force }) };
  });
}
