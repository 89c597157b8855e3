import type { AppSettings } from '#shared/core/settings';
import {
  type FixedMonthlyCost,
  fixedMonthlyCostSchema,
  type SharedFixedMonthlyCosts,
  sharedFixedMonthlyCostsSchema,
} from '#shared/costs/fixedMonthlyCost';
import { createChain } from '#shared/lib/async';
import { Failure } from '#shared/lib/failure';
import { changeSettings, loadSettings, requestCloudflareSharedState, requireApiKey } from '../core';

/**
 * The subscriptions that the whole team pays for, entered by hand. The platform keeps the list; the copy in
 * the settings is what this computer shows before it has read it.
 */
const FIXED_MONTHLY_COSTS_PATH = '/api/quillmark/fixed-monthly-costs';

/** A read must not bring back the list from before a save. */
const inOrder = createChain();

const fetchSharedFixedMonthlyCosts = (token: string): Promise<SharedFixedMonthlyCosts | null> =>
  requestCloudflareSharedState(token, FIXED_MONTHLY_COSTS_PATH, sharedFixedMonthlyCostsSchema.nullable());

const listBy = (updatedBy: string, costs: FixedMonthlyCost[]): SharedFixedMonthlyCosts => ({
  version: 1,
  costs,
  updatedAt: new Date().toISOString(),
  updatedBy,
});

const saveSharedFixedMonthlyCosts = (token: string, list: SharedFixedMonthlyCosts): Promise<SharedFixedMonthlyCosts> =>
  requestCloudflareSharedState(token, FIXED_MONTHLY_COSTS_PATH, sharedFixedMonthlyCostsSchema, {
    method: 'PUT',
    body: list,
  });

async function cacheFixedMonthlyCosts(settings: AppSettings, { costs }: SharedFixedMonthlyCosts): Promise<void> {
  if (JSON.stringify(settings.fixedMonthlyCosts) === JSON.stringify(costs)) return;
  await changeSettings({ fixedMonthlyCosts: costs });
}

async function session(): Promise<{ settings: AppSettings; token: string }> {
  const settings = await loadSettings();
  if (!settings) throw new Failure('設定が未完了です');
  return { settings, token: await requireApiKey() };
}

/** The first computer with a list of its own shares it, as long as there is no shared one. */
export const loadFixedMonthlyCosts = () =>
  inOrder(async () => {
    const { settings, token } = await session();
    const known = await fetchSharedFixedMonthlyCosts(token);
    const own = listBy(settings.userName, settings.fixedMonthlyCosts);
    if (!known && own.costs.length === 0) return { shared: own, source: 'local' as const };
    const shared = known ?? (await saveSharedFixedMonthlyCosts(token, own));
    await cacheFixedMonthlyCosts(settings, shared);
    return { shared, source: known ? ('shared' as const) : ('migrated' as const) };
  });

export async function saveFixedMonthlyCosts(input: unknown) {
  const costs = fixedMonthlyCostSchema.array().parse(input);
  return inOrder(async () => {
    const { settings, token } = await session();
    const shared = await saveSharedFixedMonthlyCosts(token, listBy(settings.userName, costs));
    await cacheFixedMonthlyCosts(settings, shared);
    return { shared, source: 'saved' as const };
  });
}
