/*
 * Drives the schedule, the store and the loader together against a stubbed service and a fake
 * clock. The assertions look at two things: which service calls went out, and what the store holds
 * afterwards. Schedule and store are module singletons shared by all tests, so each test begins by
 * stopping the timers and restoring the store's initial state. Storage is a plain map, which lets
 * a test play a new session by resetting the store while keeping the records.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { installService, settingsWith, teamsList } from './fixtures';

const service = installService();
const stored = new Map<string, string>();
vi.stubGlobal('localStorage', {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, value: string) => void stored.set(key, value),
});
/**
 * Imported dynamically, after the service and localStorage are in place, because static imports
 * would be evaluated before those stubs exist.
 */
const { useSettingsStore } = await import('../shell');
const { projectNames } = await import('./projectHealthLoader');
const { PROJECT_HEALTH_STORAGE_KEY, PROJECT_MANAGER_COMMENT_STORAGE_KEY, useProjectHealthCheckStore } = await import(
  './projectHealthStore'
);
const { projectHealthSchedule, shouldRunDailyProjectComment } = await import('./projectHealthSchedule');

/**
 * Without a zone suffix the time is read as local, matching the local hour that the schedule sets
 * for its daily boundary.
 */
const at = (time: string) => new Date(`2026-01-10T${time}`);
const HEALTH_CHECK = ['workflowControl:get', 'test:itv2Progress', 'test:runs', 'test:campaigns', 'operations:health'];
const FRESH = useProjectHealthCheckStore.getInitialState();
const minutes = (count: number) => vi.advanceTimersByTimeAsync(count * 60_000);
const { getState } = useProjectHealthCheckStore;

beforeEach(() => {
  // Stopped before the settings change below, otherwise the subscription left by the previous test
  // would start a check.
  projectHealthSchedule.stop();
  useProjectHealthCheckStore.setState(FRESH, true);
  stored.clear();
  service.answer('teams:list', () => teamsList({ pelorin: 'PelorinTeam' }));
  useSettingsStore.setState({ settings: settingsWith({ teamName: 'PelorinTeam' }) });
  service.takeCalls();
  return () => vi.useRealTimers();
});

// The boundary counts on both sides: at exactly 08:00:00 the assessment is due, and one made at
// exactly 08:00:00 settles the day. An unparsable time such as 'never' gives NaN, which compares
// as false, so it counts as not done.
test.each([
  ['07:59:59', null, false],
  ['08:00:00', null, true],
  ['09:00:00', '08:00:00', false],
  ['09:00:00', '07:59:59', true],
  ['09:00:00', 'never', true],
])('at %s, after an assessment at %s, the next is due: %s', (now, last, due) => {
  const lastAt = last && (last === 'never' ? last : at(last).toISOString());
  expect(shouldRunDailyProjectComment(lastAt, at(now))).toBe(due);
});

test('projects come from the ticket server, the settings and the choice, each spelling once', () => {
  const settings = { teamRepos: { 'kiosk-lab': 'a/b', ' ': 'c/d' }, teamName: 'PelorinTeam' };
  const { teams } = teamsList({ pelorin: 'PelorinTeam', 'kiosk-lab': '店頭キオスク', morva: 'モルヴァ 新VALMO' });
  // kiosk-lab is in the settings and on the server under another label, yet is listed once; the
  // blank key is dropped.
  expect(projectNames(settings, teams)).toEqual(['kiosk-lab', 'PelorinTeam', 'モルヴァ 新VALMO']);
});

test('health is checked every five minutes, and assessed once at eight', async () => {
  vi.useFakeTimers({ now: at('07:52:30') });
  projectHealthSchedule.start();
  await minutes(0);
  expect(service.takeCalls()).toEqual(['teams:list', ...HEALTH_CHECK.map((channel) => `${channel} PelorinTeam`)]);
  expect(getState()).toMatchObject({
    checking: false,
    snapshot: { trigger: 'initial', projects: [{ overall: 'unknown', management: null }] },
  });
  // 07:57:30, the first five-minute poll. A snapshot exists by now, so the trigger is no longer
  // 'initial'.
  await minutes(5);
  expect(getState().snapshot?.trigger).toBe('poll');
  expect(service.takeCalls('board:fetch')).toEqual([]);
  // Minute ticks fall on the half minute, so the one at 07:59:30 is too early and the one at
  // 08:00:30 makes the assessment.
  await minutes(3);
  expect(service.takeCalls('board:fetch')).toEqual(['board:fetch PelorinTeam']);
  expect(getState().commentSnapshot?.projects).toMatchObject([{ assessment: { status: 'insufficient' } }]);
  await minutes(60);
  expect(service.takeCalls('board:fetch')).toEqual([]);

  projectHealthSchedule.stop();
  // Plays a reload: memory is reset while storage stays. The health record no longer fits its
  // schema and is dropped, but the comment record is still read and keeps today's assessment from
  // running twice.
  useProjectHealthCheckStore.setState(FRESH, true);
  stored.set(PROJECT_HEALTH_STORAGE_KEY, '{"version":2}');
  projectHealthSchedule.start();
  expect(getState()).toMatchObject({ snapshot: null, commentSnapshot: { version: 1 }, commenting: false });
  await minutes(0);
  expect(getState().snapshot?.trigger).toBe('initial');
});

test('a failed assessment is not tried again that day, and leaves what was known', async () => {
  vi.useFakeTimers({ now: at('08:30:00') });
  service.answer('teams:list', () => ({ ok: false, error: '混み合っています' }));
  projectHealthSchedule.start();
  await minutes(0);
  expect(getState()).toMatchObject({ error: '混み合っています', commentError: '混み合っています', snapshot: null });
  expect(stored.has(PROJECT_MANAGER_COMMENT_STORAGE_KEY)).toBe(false);
  service.answer('teams:list', () => teamsList({ pelorin: 'PelorinTeam' }));
  // The minute ticks see an attempt from 08:30 and stay quiet; the five-minute poll then succeeds.
  // Its trigger is 'initial' because no snapshot has ever been stored.
  await minutes(5);
  expect(getState()).toMatchObject({ error: null, commentSnapshot: null, snapshot: { trigger: 'initial' } });
});

test('another project in the settings starts a check at once, but never a second one beside another', async () => {
  vi.useFakeTimers({ now: at('07:00:00') });
  let answerTeams = (_reply: unknown) => {};
  service.answer('teams:list', () => new Promise((resolve) => (answerTeams = resolve)));
  projectHealthSchedule.start();
  useSettingsStore.setState({ settings: settingsWith({ teamName: 'FendralTeam' }) });
  // Asks for an assessment while the plain check waits for the project list, so it receives that
  // check's promise and no assessment is made.
  const joined = getState().generateDailyComment(settingsWith());
  await minutes(6);
  expect(service.takeCalls()).toEqual(['teams:list']);
  answerTeams(teamsList({}));
  await joined;
  expect(getState()).toMatchObject({ checking: false, commentSnapshot: null });
  // The running check keeps the settings it was started with, so PelorinTeam is read although
  // FendralTeam has been chosen since.
  expect(service.takeCalls('health')).toEqual(['operations:health PelorinTeam']);

  useSettingsStore.setState({ settings: settingsWith({ teamName: 'kiosk-lab' }) });
  expect(service.takeCalls()).toEqual(['teams:list']);
  answerTeams(teamsList({}));
  await minutes(0);
  // A project that the platform does not know is not asked about.
  expect(service.takeCalls()).toEqual([]);
  // Same project names, other theme and speech rate: the timers are not restarted.
  useSettingsStore.setState({ settings: settingsWith({ teamName: 'kiosk-lab', themeId: 'dark', speechRate: 2 }) });
  expect(service.takeCalls()).toEqual([]);
  useSettingsStore.setState({ settings: null });
  await minutes(10);
  expect(service.takeCalls()).toEqual([]);
});
