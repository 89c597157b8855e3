import { beforeEach, expect, test, vi } from 'vitest';
import type { CloudRunErrorsView } from '#shared/incidents/cloudRunErrors';
import { installSystemVoice } from '../voice/fixtures';
import { installService, settingsWith, teamsList } from './fixtures';

/**
 * Installed before the dynamic imports, since those modules import the bridge as they load.
 */
const service = installService();
const { useProfileStore, useSettingsStore } = await import('../shell');
const { productionErrorReports } = await import('./productionErrorReports');
const { createProductionErrorSpeechTracker } = await import('./productionErrorTracker');

const START = Date.parse('2026-01-10T12:00:00.000Z');
const minute = (after: number) => new Date(START + after * 60_000).toISOString();

interface Seen {
  key?: string;
  lastSeen: string;
  count?: number;
}

/** The report of the hour that ends so many minutes after the start. */
function view(end: number, groups: readonly Seen[], fields: object = {}): CloudRunErrorsView {
  const console = { consoleUrl: 'https://console.cloud.google.com/logs' };
  const group = { service: 'api', key: 'a', title: '', severity: 'ERROR', count: 1, firstSeen: '', ...console };
  const lists = { httpStatuses: [], paths: [], revisions: [], samples: [] };
  // The window is one hour and `checkedAt` equals its end. Two views with the same `end` therefore
  // count as the same report, and the tracker passes over the second.
  const times = { startTime: minute(end - 60), endTime: minute(end), checkedAt: minute(end) };
  const sums = { gcpProjectId: 'p', hours: 1 as const, total: 1, truncated: false, services: [], buckets: [] };
  return {
    projectKey: 'pelorin',
    environment: 'production',
    hours: 1,
    environments: [],
    state: 'ok',
    setup: null,
    report: { ...sums, ...times, ...console, groups: groups.map((seen) => ({ ...group, ...lists, ...seen })) },
    ...fields,
  };
}

const said = (project: string) => `${project}の本番環境で、新しいエラーを検出しました。監視画面を確認してください。`;

test.each<[string, CloudRunErrorsView, boolean]>([
  ['one that happened again', view(5, [{ lastSeen: minute(3) }]), true],
  ['one of another kind, once for all', view(5, [{ lastSeen: minute(1) }, { key: 'b', lastSeen: minute(2) }]), true],
  ['one from before the first report', view(5, [{ key: 'b', lastSeen: minute(-1) }]), false],
  ['one without a count', view(5, [{ lastSeen: minute(3), count: 0 }]), false],
  ['one after the end of the report', view(5, [{ lastSeen: minute(6) }]), false],
  ['one without a time', view(5, [{ lastSeen: '' }]), false],
  ['the same report again', view(0, [{ lastSeen: minute(0) }]), false],
  ['one elsewhere', view(5, [{ lastSeen: minute(3) }], { environment: 'staging' }), false],
])('after a first report, %s: new %s', (_name, next, isNew) => {
  const tracker = createProductionErrorSpeechTracker();
  // This report ends at minute 0, which becomes the baseline. Group `a`, last seen at -5, is
  // recorded as 0, so in the next report minute 3 is new. Group `b` at -1 has no record, is
  // measured against the baseline and is old.
  expect(tracker.observe('P', view(0, [{ lastSeen: minute(-5) }, { key: 'c', lastSeen: minute(-30) }]))).toEqual([]);
  expect(tracker.observe('P', next)).toEqual(isNew ? [said('P')] : []);
  // A repeated `checkedAt` yields nothing, also in the rows that were new a moment ago.
  expect(tracker.observe('P', next)).toEqual([]);
});

test('an error that has left the hour is new when it comes back, and so is a project for which it is the first', () => {
  const tracker = createProductionErrorSpeechTracker();
  tracker.observe('P', view(0, []));
  expect(tracker.observe('P', view(5, [{ lastSeen: minute(4) }]))).toEqual([said('P')]);
  // This window starts at minute 30, which moves the baseline there and drops the error seen at 4.
  // At 94 the same group is measured against 30 and is new again.
  expect(tracker.observe('P', view(90, []))).toEqual([]);
  expect(tracker.observe('P', view(95, [{ lastSeen: minute(94) }]))).toEqual([said('P')]);
  // P is forgotten, so its next report is a first one and only sets the record.
  tracker.retain(['Q']);
  expect(tracker.observe('P', view(100, [{ lastSeen: minute(99) }]))).toEqual([]);
});

const signIn = (memberId: string | null) =>
  useProfileStore.setState({ profile: memberId === null ? null : { memberId, displayName: '', avatarVersion: null } });
/**
 * With 0 the clock stays where it is, but waiting promises get their turn.
 */
const passTime = (ms: number) => vi.advanceTimersByTimeAsync(ms);
/**
 * Has to equal PRODUCTION_ERROR_POLL_MS, which its module does not export.
 */
const POLL_MS = 300_000;
const minutesNow = () => (Date.now() - START) / 60_000;
/** Something new in every report. */
const alwaysNew = () => ({ ok: true, view: view(minutesNow(), [{ lastSeen: minute(minutesNow()) }]) });

let voice = installSystemVoice();
beforeEach(() => {
  // Faked before start(), or the interval would run on the real clock.
  vi.useFakeTimers({ now: START });
  voice = installSystemVoice();
  service.answer('teams:list', () => teamsList({ pelorin: '受発注', fendral: 'FendralTeam' }));
  service.answer('monitor:cloudRunErrors', alwaysNew);
  useSettingsStore.setState({ settings: settingsWith() });
  signIn(null);
  productionErrorReports.start();
  service.takeCalls();
  // Vitest runs the returned function after the test.
  return () => {
    productionErrorReports.stop();
    vi.useRealTimers();
  };
});

test('who signs in during a look gets a look of their own, which starts from nothing', async () => {
  signIn('a');
  await passTime(0);
  let answerLate = (_reply: unknown) => {};
  // The second look of `a` hangs on its first project until answerLate is called, which happens
  // before the deadline of 35 seconds.
  service.answer('monitor:cloudRunErrors', () => new Promise((resolve) => (answerLate = resolve)));
  await passTime(POLL_MS);
  service.takeCalls();
  service.answer('monitor:cloudRunErrors', alwaysNew);
  signIn('b');
  await passTime(0);
  expect(service.takeCalls('monitor')).toHaveLength(2);
  // This answer reaches a look that the change of listener has abandoned. isCurrent() is false
  // there, so nothing is said and the second project is not asked.
  answerLate(alwaysNew());
  await passTime(1000);
  expect([...voice.said, ...service.takeCalls()]).toEqual([]);
});

test('errors are looked for once somebody is known to listen, and told from the second look on', async () => {
  await passTime(POLL_MS);
  expect(service.takeCalls()).toEqual([]);
  signIn('a');
  await passTime(0);
  expect(service.takeCalls()).toEqual([
    'teams:list',
    'monitor:cloudRunErrors pelorin',
    'monitor:cloudRunErrors FendralTeam',
  ]);
  expect(voice.said).toEqual([]);
  await passTime(POLL_MS);
  // Both projects have something new at minute 10, but only the first sentence about the first
  // project has been started by now.
  expect(voice.said).toEqual(['受発注の本番環境で、新しいエラーを検出しました。']);
  useSettingsStore.setState({ settings: settingsWith({ productionErrorSpeech: false }) });
  expect(voice.isSpeaking()).toBe(false);
  service.takeCalls();
  await passTime(2 * POLL_MS);
  expect(service.takeCalls()).toEqual([]);
  expect(voice.said).toHaveLength(1);
});

test('a project that does not answer holds up nobody for long, and a stop ends the look', async () => {
  service.answer('monitor:cloudRunErrors', () => new Promise(() => {}));
  signIn('a');
  // One second short of DEADLINE_MS. At 35 seconds the silent project counts as null and the look
  // moves on to the next.
  await passTime(34_000);
  expect(service.takeCalls('monitor')).toEqual(['monitor:cloudRunErrors pelorin']);
  await passTime(1000);
  expect(service.takeCalls('monitor')).toEqual(['monitor:cloudRunErrors FendralTeam']);
  productionErrorReports.stop();
  await passTime(2 * POLL_MS);
  // stop() has unsubscribed from both stores, so a new listener starts no look.
  signIn('b');
  await passTime(0);
  expect(service.takeCalls()).toEqual([]);
});
