/*
 * Tests the background reading of boards that are not on screen, with a stubbed service, a stubbed
 * document and fake time. Settings changes, visibility events and elapsed time are the inputs; the
 * calls sent to the service and the notification revision are what is checked. PelorinTeam is the
 * chosen project in most cases, which leaves kiosk-lab as the one to be read.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { board, issue } from '../board/fixtures';
import { installService, settingsWith, teamsList } from './fixtures';

const service = installService();
const { useSettingsStore } = await import('../shell');
const { resetTicketNotifications, ticketNotificationRevision } = await import('../voice');
const { projectNotifications } = await import('./projectNotifications');

/**
 * A real EventTarget, so the listener added by start is called by dispatchEvent; visibilityState
 * can be changed by hand.
 */
const page = Object.assign(new EventTarget(), { visibilityState: 'visible' });
vi.stubGlobal('document', page);

const quiet = { ticketStatusSpeech: false, teamName: 'PelorinTeam' };
const prefs = { enabled: true, humanAction: false, newAssignment: false, statusChange: true, urgentNew: false };
const listening = { ...quiet, notifications: prefs };
/**
 * Compared with quiet, this switches status notifications on, which makes the module start a pass
 * at once instead of waiting for its timer.
 */
const change = (fields: object) => useSettingsStore.setState({ settings: settingsWith({ ...listening, ...fields }) });
const passTime = (ms: number) => vi.advanceTimersByTimeAsync(ms);

let state = '未対応';
/** The project's only ticket belongs to the user. */
const boardOf = (argument: unknown) => {
  // The requested project must come back as teamId, because a snapshot that names another project
  // is discarded.
  const { teamName: teamId } = argument as { teamName: string };
  const snapshot = board([issue(1, { stateId: state, assigneeId: 'sakura', assigneeName: '佐倉' })]);
  return { ok: true, snapshot: { ...snapshot, teamId, fetchedAt: new Date().toISOString() } };
};

beforeEach(() => {
  vi.useFakeTimers();
  state = '未対応';
  resetTicketNotifications();
  service.answer('teams:list', () => teamsList({ pelorin: 'PelorinTeam', 'kiosk-lab': '店頭キオスク' }));
  service.answer('board:fetch', boardOf);
  service.answer('notify:show', () => ({ ok: true }));
  // Nobody listens yet when start is called, so its immediate pass returns before making a call.
  useSettingsStore.setState({ settings: settingsWith(quiet) });
  projectNotifications.start();
  service.takeCalls();
  return () => {
    // Must come before the real timers return, since the interval belongs to the fake clock.
    projectNotifications.stop();
    vi.useRealTimers();
  };
});

test('other projects are read while anybody wants to know, each once, and their changes told', async () => {
  await passTime(20_000);
  expect(service.takeCalls()).toEqual([]);
  change({});
  await passTime(0);
  // The chosen project is on the list but its board is not fetched. This first board only sets the
  // baseline, so nothing is told.
  expect(service.takeCalls()).toEqual(['teams:list', 'board:fetch kiosk-lab']);
  state = '実装中';
  await passTime(10_000);
  // Ten seconds later the project list is still fresh and is not requested again; the changed
  // state brings the notification.
  expect(service.takeCalls()).toEqual(['board:fetch kiosk-lab', 'notify:show']);

  service.answer('teams:list', () => ({ ok: false, error: '' }));
  // Brings the list to exactly 60 seconds of age, where it counts as expired. The refused request
  // does not renew its time, so the next pass asks again, while the old list still supplies
  // kiosk-lab.
  await passTime(50_000);
  expect(service.takeCalls('teams')).toHaveLength(1);
  await passTime(10_000);
  expect(service.takeCalls()).toEqual(['teams:list', 'board:fetch kiosk-lab']);
});

test('a hidden window looks less often, and at once when people come back', async () => {
  change({});
  await passTime(0);
  const show = (visibilityState: string) => {
    page.visibilityState = visibilityState;
    page.dispatchEvent(new Event('visibilitychange'));
  };
  service.takeCalls();
  show('hidden');
  // Hiding the window rearms the timer with the longer interval, so nothing happens until a full
  // 60 seconds have passed.
  await passTime(59_000);
  expect(service.takeCalls()).toEqual([]);
  await passTime(1000);
  expect(service.takeCalls('board')).toHaveLength(1);
  show('visible');
  await passTime(0);
  expect(service.takeCalls('board')).toHaveLength(1);
});

test.each<[string, () => void]>([
  ['the project is chosen', () => change({ teamName: 'kiosk-lab' })],
  ['another person signs in', () => change({ userName: '高梨' })],
  ['everything is switched off', () => useSettingsStore.setState({ settings: settingsWith(quiet) })],
  ['a newer board is reported', resetTicketNotifications],
  ['the work is stopped', () => projectNotifications.stop()],
])('a board that arrives after %s leaves no trace', async (_name, happens) => {
  change({});
  await passTime(0);
  let answerLate = (_reply: unknown) => {};
  service.answer('board:fetch', () => new Promise((resolve) => (answerLate = resolve)));
  await passTime(10_000);
  // Fetches started by the event itself are refused, so only the late board could alter the
  // record.
  service.answer('board:fetch', () => ({ ok: false, error: '' }));
  happens();
  // Read after the event, because the event may move the revision itself; only a change caused by
  // the late answer should fail the test.
  const recorded = ticketNotificationRevision('kiosk-lab');
  // Gives the late board a different state, so that it would be a real change if it were reported.
  state = '実装中';
  answerLate(boardOf({ teamName: 'kiosk-lab' }));
  await passTime(0);
  expect(ticketNotificationRevision('kiosk-lab')).toBe(recorded);
});
