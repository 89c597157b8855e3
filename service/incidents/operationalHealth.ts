/*
 * Answers `operations:health` with the platform's health record of a project. The name is checked
 * and turned into a path before the token is asked for, so an unregistered project fails first.
 */
import { answer } from '#bridge/service';
import { cloudflareDeploymentProjectKeyFor } from '#shared/core/registry';
import { cloudflareOperationalHealthSchema } from '#shared/incidents/operationalHealth';
import { parseInput } from '#shared/lib/failure';
import { trimmedText } from '#shared/lib/schema';
import { requireApiKey } from '../core';
import { createRecordCache, platformRecordPath } from './platformRecords';

const HEALTH_CACHE_MS = 300_000;
/**
 * Made once for the process, because the five-minute memory lives in this reader.
 */
const readHealth = createRecordCache(HEALTH_CACHE_MS, cloudflareOperationalHealthSchema);

export function registerHealthHandlers(): void {
  answer('operations:health', '自動化ループを確認できませんでした', async (input) => {
    const teamName = parseInput(trimmedText(1, 50), input, 'プロジェクトの指定が不正です');
    const path = platformRecordPath(cloudflareDeploymentProjectKeyFor(teamName), 'operations-health');
    const token = await requireApiKey('トークンが未設定です');
    return { health: { teamName, ...(await readHealth(token, path)) } };
  });
}
