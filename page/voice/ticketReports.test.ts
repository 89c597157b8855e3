/*
 * Boards go in through the exported functions or the board's events, and the tests look at both
 * ways out: notices that reach the bridge and pieces that the voice says. The settings store, the
 * tracker and the speech queue live as long as their modules, so they carry over from test to
 * test. Before each test the settings are put back, the record is emptied and one board with both
 * tickets in 未対応 is recorded.
 */
import { beforeEach, expect, test } from 'vitest';
import { appSettingsSchema } from '#shared/core/settings';
import { board, issue } from '../board/fixtures';
import { installSystemVoice, settled } from './fixtures';

/** A service without a speech engine that shows every notice. */
const notices: unknown[] = [];
const request = async (channel: string, argument: unknown) => {
  if (channel !== 'notify:show') return { ok: false, error: '' };
  notices.push(argument);
  return { ok: true };
};
// Static imports run before this line, so the modules that are to find this bridge are imported
// dynamically after it.
Object.assign(globalThis, { desktopBridge: { request, listen: () => () => {} } });
const { boardEvents } = await import('../board');
const { useSettingsStore } = await import('../shell');
const reports = await import('./ticketReports');

/**
 * The speech setting is left to the schema, and the tests that listen need it to be on.
 */
const settings = appSettingsSchema.parse({
  version: 1,
  userName: '佐倉',
  themeId: 'light',
  onboardingCompleted: true,
  notifications: { enabled: true, humanAction: false, newAssignment: false, statusChange: true, urgentNew: false },
});
const change = (fields: Partial<typeof settings>) =>
  useSettingsStore.setState({ settings: { ...settings, ...fields } });
const boardIn = (stateId: string) =>
  board([1, 2].map((number) => issue(number, { stateId, assigneeId: 'sakura', assigneeName: '佐倉' })));

let voice = installSystemVoice();
beforeEach(() => {
  voice = installSystemVoice();
  notices.length = 0;
  change({});
  // The reset has to come before the board: the other way round the record would be empty, and a
  // test's first change would pass in silence.
  reports.resetTicketNotifications();
  reports.reportTicketStatusChanges(boardIn('未対応'));
});

test('a new state is told on the desktop and aloud, ticket by ticket', async () => {
  expect(notices).toEqual([]);
  const seen = reports.ticketNotificationRevision('pelorin');
  reports.reportTicketStatusChanges(boardIn('実装中'));
  // The revision is the recorded board object itself, so recording another board changes it.
  expect(reports.ticketNotificationRevision('pelorin')).not.toBe(seen);
  await settled();
  // One report is three pieces, and two finishes bring the third. The second ticket still waits
  // for its turn, while both notices are already out.
  await voice.finish();
  await voice.finish();
  expect(voice.said).toEqual(['PEL-1。', '題名1。', '実装中になりました。']);
  expect(notices).toMatchObject([{ identifier: 'PEL-1' }, { identifier: 'PEL-2' }]);
});

test('a change made here is told when it is confirmed, and not again by the refresh that shows it', async () => {
  reports.ticketReports.start();
  const before = boardIn('未対応');
  boardEvents.moveConfirmed.emit({ before, issueId: 'id-1', stateId: '完了' });
  // Ticket 1 stands in 完了, as the confirmed move has recorded it, so only ticket 2 differs from
  // the record.
  const issues = [...boardIn('完了').issues.slice(0, 1), ...boardIn('実装中').issues.slice(1)];
  boardEvents.snapshotReceived.emit(board(issues), before);
  await settled();
  expect(notices).toMatchObject([{ body: 'PEL-1 題名1 → 完了' }, { body: 'PEL-2 題名2 → 実装中' }]);
  for (let piece = 1; piece <= 6; piece += 1) await voice.finish();
  expect(voice.said.filter((piece) => piece.startsWith('PEL'))).toEqual(['PEL-1。', 'PEL-2。']);

  reports.ticketReports.stop();
  boardEvents.snapshotReceived.emit(boardIn('実装中'), null);
  // Two boards are needed: after the reset the first would be silent anyway, and only the second
  // would reveal a subscription left behind.
  boardEvents.snapshotReceived.emit(boardIn('完了'), null);
  expect(notices).toHaveLength(2);
});

test('switched off, speech stops at once and forgets what waited, while notices go on', async () => {
  reports.reportTicketStatusChanges(boardIn('実装中'));
  await settled();
  expect(voice.isSpeaking()).toBe(true);
  // Notices stay on, so this does not count as a new listener: speech is cleared but the record is
  // kept. The next board is therefore still compared, which makes 2 + 2 notices.
  change({ ticketStatusSpeech: false });
  expect(voice.isSpeaking()).toBe(false);
  await settled();
  reports.reportTicketStatusChanges(boardIn('完了'));
  reports.previewTicketStatusSpeech();
  await settled();
  expect(voice.said).toHaveLength(1);
  expect(notices).toHaveLength(4);
  change({});
  reports.previewTicketStatusSpeech();
  await settled();
  expect(voice.said).toEqual(['PEL-1。', 'PEL-123。']);
});

test.each([
  ['another name', () => change({ userName: '高梨' })],
  [
    'everything off and on again',
    () => {
      // Both have to be off, since either one alone counts as reporting and switching the other
      // back on would not reset the record.
      change({ ticketStatusSpeech: false, notifications: { ...settings.notifications, enabled: false } });
      change({});
    },
  ],
])('after %s the next board only sets the record', async (_name, switchOver) => {
  switchOver();
  reports.reportTicketStatusChanges(boardIn('実装中'));
  await settled();
  expect([...voice.said, ...notices]).toEqual([]);
});
