/*
 * Runs the cost store against a practice page with the real cost handlers registered. Both tests
 * share one store and one request log, so counts and state carry over from step to step.
 */
import { expect, test, vi } from 'vitest';
import { startTestPage } from '../../practice/testPage';
import { registerCostHandlers } from '../../service/costs';

const { practice, stored } = await startTestPage({ settings: { gcpCostProjects: [] } });
registerCostHandlers();
/**
 * Imported only now because the store reads its stored snapshot as the module loads; a static
 * import would run before the test page is set up.
 */
const { useCostStore } = await import('./costStore');
const store = useCostStore.getState;
const reads = () => practice.requests.filter(({ url }) => url === '/api/costs/cloudflare').length;

test('costs are read anew when they are old or incomplete, and once at a time', async () => {
  practice.trouble({ match: '/api/costs/cloudflare', reply: { status: 500, error: '休止中です' } });
  await store().refreshIfStale();
  expect(store()).toMatchObject({ snapshot: null, error: expect.stringContaining('休止中です'), loading: false });

  // Both calls find no snapshot, but the first sets `loading` before it waits, so the second
  // returns at once. One failed and one good read make 2.
  await Promise.all([store().refreshIfStale(), store().refresh()]);
  expect(reads()).toBe(2);
  expect(store()).toMatchObject({ error: null, snapshot: { cloudflareError: null } });
  expect(stored.get('quillmark.cost-snapshot.v2')).toContain('タヴィン開発基盤');
  // The refresh does not wait for the history, so the test has to.
  await vi.waitUntil(() => store().history.length === 1);
  await store().refreshIfStale();
  expect(reads()).toBe(2);

  const { snapshot } = store();
  // One minute past the hour after which a snapshot counts as old.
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
  // The second save meets the first still running and is refused.
  expect(await Promise.all([store().saveFixedMonthlyCosts([]), store().saveFixedMonthlyCosts([])])).toEqual([
    true,
    false,
  ]);
  expect(store()).toMatchObject({ fixedMonthlyCosts: { costs: [] }, fixedMonthlyCostsError: null });
});
