/*
 * Gathers the month's costs from GitHub, GCP and Cloudflare into one snapshot. The sources are
 * read side by side, and one that fails is represented by its reason; only when none delivers does
 * the whole call fail. A finished snapshot goes into the local history first and is then published
 * with the login token, if there is one.
 */
import type { AppSettings } from '#shared/core/settings';
import type { CostSnapshot } from '#shared/costs/costSnapshot';
import { Failure, failureText } from '#shared/lib/failure';
import { loadApiKey, loadSettings, requireApiKey } from '../core';
import { recordHistory } from './costHistory';
import { fetchAllGcpCosts } from './gcpCosts';
import { BILLING_FAILED, fetchGithubCostDetailWithFallback, NO_ORGANISATION, organisationOf } from './githubBilling';
import { fetchCloudflareCost, publishCloudflareCostSnapshot } from './platformCosts';

/** A source that fails leaves its reason, and the others still count. */
async function orReason<Detail>(
  read: () => Promise<Detail>,
  fallback: string,
): Promise<[Detail, null] | [null, string]> {
  try {
    // Exactly one half of the pair is null, so a caller can tell success from failure by either.
    return [await read(), null];
  } catch (error) {
    return [null, failureText(error, fallback)];
  }
}

async function readGithub(settings: AppSettings) {
  const organisation = organisationOf(settings);
  // Thrown inside orReason, so it ends up as githubError and does not stop the other sources.
  if (!organisation) throw new Failure(NO_ORGANISATION);
  return fetchGithubCostDetailWithFallback(organisation);
}

async function fetchLocally(settings: AppSettings): Promise<CostSnapshot> {
  const now = new Date();
  // The GCP call has no orReason around it: its results carry `ok` and `error` for each project.
  // If the call itself rejected, the whole snapshot would fail.
  const [[github, githubError], gcpProjects, [cloudflare, cloudflareError]] = await Promise.all([
    orReason(() => readGithub(settings), BILLING_FAILED),
    fetchAllGcpCosts(settings.gcpCostProjects, now),
    orReason(async () => fetchCloudflareCost(await requireApiKey()), 'Cloudflare費用を取得できませんでした'),
  ]);
  // One project that succeeded is enough to go on. With no projects configured, `some` is false
  // and there is no first error, so the general text is used.
  if (!github && !cloudflare && !gcpProjects.some(({ ok }) => ok)) {
    const gcpError = gcpProjects[0]?.error ?? 'GCPの使用量を取得できませんでした';
    throw new Failure(`GitHub: ${githubError} / GCP: ${gcpError} / Cloudflare: ${cloudflareError}`);
  }
  // Year and month are taken in UTC like capturedAt, whose first ten characters become the day in
  // the history. A local month could disagree with it around midnight at a month's end.
  return {
    capturedAt: now.toISOString(),
    year: now.getUTCFullYear(),
    month: now.getUTCMonth() + 1,
    github,
    githubError,
    cloudflare,
    cloudflareError,
    gcpProjects,
    via: 'local',
  };
}

/** What the month has cost until now, read anew from every source. The phone companion asks for it too. */
export async function fetchCostSnapshotForCompanion(): Promise<CostSnapshot> {
  const settings = await loadSettings();
  if (!settings) throw new Failure('設定が未完了です');
  const snapshot = await fetchLocally(settings);
  await recordHistory(snapshot);
  const token = await loadApiKey();
  if (token) {
    // A failed publication is only logged; the caller still gets the snapshot, which the history
    // step has already handled.
    await publishCloudflareCostSnapshot(token, snapshot).catch((error) =>
      console.warn(`Cloudflareへの費用スナップショット保存に失敗しました: ${error.message || 'unknown'}`),
    );
  }
  return snapshot;
}
