/*
 * Runs the overview store against the practice server, with the real service handlers registered
 * in front of it. The tests hold back or spoil single replies to see what the store shows in the
 * middle of a refresh, after a failure and after a change of member. All of them share the one
 * store of the module.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { startTestPage } from '../../practice/testPage';
import { registerAgentHandlers } from '../../service/agents';
import { registerLinearHandlers } from '../../service/board';
import { registerCostHandlers } from '../../service/costs';
import { registerHealthHandlers, registerMonitorHandlers } from '../../service/incidents';
import { registerDeployHandlers } from '../../service/operations';

const { practice } = await startTestPage();
registerAgentHandlers();
registerLinearHandlers();
registerCostHandlers();
registerHealthHandlers();
registerMonitorHandlers();
registerDeployHandlers();
/**
 * Imported only now because static imports would be evaluated before the test page has started.
 */
const { useOverviewStore } = await import('./overviewStore');
const { useProfileStore } = await import('../shell');

const store = useOverviewStore.getState;
const names = () => store().projects.map(({ name }) => name);

// Also makes a refresh that is still running stale, so it cannot write into the next test.
beforeEach(() => store().reset());

test('each project shows as soon as it is read, and one that cannot be read holds nobody up', async () => {
  const answer = practice.hold('/api/deploy/fendral/status', { reply: { status: 500, error: '休止中です' } });
  const refreshed = store().refresh();
  // Returns at once, since a refresh is already loading. A second reading would wait for the held
  // reply and never get past this line.
  await store().refresh();
  await vi.waitUntil(() => names().length === 1, 10_000);
  expect(names()).toEqual(['PelorinTeam']);
  expect(store()).toMatchObject({ loading: true, checkedAt: null });
  answer();
  await refreshed;
  expect(store()).toMatchObject({ loading: false, error: null, lastAttemptAt: expect.any(Number) });
  expect(names()).toEqual(store().teams.map(({ name }) => name));
  expect(store().projects[1]).toMatchObject({ deployment: null, errors: ['デプロイ'], service: { state: 'ok' } });
  // With all three sources refused the project is still listed, with their names as errors.
  expect(store().projects.at(-1)?.errors).toEqual(['デプロイ', 'AI稼働', '本番ログ']);

  // What is known stays while nothing new can be read.
  practice.trouble({ match: /GET \/api\/projects$/, reply: { status: 503, error: '休止中です' } });
  const known = store().projects;
  await store().refresh();
  expect(store()).toMatchObject({ loading: false, error: expect.stringContaining('休止中です'), projects: known });
});

test('nothing that was read for one member reaches the next', async () => {
  const refreshed = store().refresh();
  await vi.waitUntil(() => names().length > 0, 10_000);
  const profile = { memberId: crypto.randomUUID(), displayName: '水原みずほ', avatarVersion: null };
  // Another memberId resets the store at once, in the middle of the reading.
  useProfileStore.setState({ profile });
  expect(store()).toMatchObject({ projects: [], teams: [], loading: false });
  // The old refresh runs to its end but is no longer the latest, so even lastAttemptAt stays null.
  await refreshed;
  expect(store()).toMatchObject({ projects: [], usageError: null, checkedAt: null, lastAttemptAt: null });
});
