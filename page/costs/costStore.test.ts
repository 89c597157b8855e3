import { expect, test, vi } from 'vitest';
import { dispatch } from '#bridge/service';
import { startTestProfile } from '../../practice/testProfile';
import { saveApiKey, saveSettings } from '../../service/core';
import { registerCostHandlers } from '../../service/costs';

const { practice } = await startTestProfile();
await saveApiKey(practice.logins[0]?.token ?? '');
await saveSettings({ version: 1, userName: '佐倉', themeId: 'light', onboardingCompleted: true, gcpCostProjects: [] });
registerCostHandlers();

/** The page's end is joined to the service's, so that every reply is a real one. */
const request = async (channel: string, argument?: unknown) =>
  dispatch(channel, argument && JSON.parse(JSON.stringify(argument)), { send: () => {} });
const kept = new Map<string, string>();
const localStorage = {
  getItem: (key: string) => kept.get(key) ?? null,
  setItem: (key: string, value: string) => kept.set(key, value),
};
Object.assign(globalThis, { desktopBridge: { request, listen: () => () => {} }, localStorage });

const { useCostStore } = await import('./costStore');
const store = useCostStore.getState;
const reads = () => practice.requests.filter(({ url }) => url === '/api/costs/cloudflare').length;

test('costs are read anew when they are old or incomplete, and once at a time', async () => {
  practice.trouble({ match: '/api/costs/cloudflare', reply: { status: 500, error: '休止中です' } });
  await store().refreshIfStale();
  expect(store()).toMatchObject({ snapshot: null, error: expect.stringContaining('休止中です'), loading: false });

  await Promise.all([store().refreshIfStale(), store().refresh()]);
  expect(reads()).toBe(2);
  expect(store()).toMatchObject({ error: null, snapshot: { cloudflareError: null } });
  expect(kept.get('quillmark.cost-snapshot.v2')).toContain('タヴィン開発基盤');
  await vi.waitUntil(() => store().history.length === 1);
  await store().refreshIfStale();
  expect(reads()).toBe(2);

  const { snapshot } = store();
  const hourAgo = new Date(Date.now() - 61 * 60_000).toISOString();
  for (const stale of [{ capturedAt: hourAgo }, { cloudflareError: '失敗' }]) {
    const before = reads();
    useCostStore.setState({ snapshot: snapshot && { ...snapshot, ...stale } });
    await store().refreshIfStale();
    expect(reads()).toBe(before + 1);
  }
});

test('a list that could not be stored leaves the shown one as it is', async () => {
  await store().loadFixedMonthlyCosts();
  expect(store()).toMatchObject({ fixedMonthlyCostsSource: 'shared', fixedMonthlyCostsLoading: false });
  const shown = store().fixedMonthlyCosts;
  practice.trouble({ match: 'PUT /api/quillmark/fixed', reply: { status: 500, error: '休止中です' } });
  expect(await store().saveFixedMonthlyCosts([])).toBe(false);
  expect(store()).toMatchObject({ fixedMonthlyCosts: shown, fixedMonthlyCostsError: '休止中です' });
  expect(await Promise.all([store().saveFixedMonthlyCosts([]), store().saveFixedMonthlyCosts([])])).toEqual([
    true,
    false,
  ]);
  expect(store()).toMatchObject({ fixedMonthlyCosts: { costs: [] }, fixedMonthlyCostsError: null });
});
