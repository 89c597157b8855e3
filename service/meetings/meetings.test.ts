/*
 * Drives the meeting import and the list of its tickets through the bridge, as a caller would,
 * against a practice world that is started once for all tests. The tests read that world's
 * requests and tickets, and put troubles into its answers. Creating needs the token of an earlier
 * preview, so most tests begin with one. The filter itself is tested at the end as a plain
 * function.
 */
import { beforeEach, expect, test } from 'vitest';
import { dispatch } from '#bridge/service';
import {
  MEETING_SOURCE_URL_MESSAGE,
  type MeetingImportResult,
  type MeetingPreview,
  meetingSourceUrlSchema,
} from '#shared/meetings/meetingImport';
import type { MeetingIssueFilters, MeetingIssuesPage } from '#shared/meetings/meetingIssues';
import { startTestProfile } from '../../practice/testProfile';
import { apiTicket } from '../board/fixtures';
import { clearApiKey } from '../core';
import { registerMeetingImportHandlers } from './handlers';
import { matchesMeetingFilters } from './meetingIssues';

/**
 * The clock stands at noon of 10 March in Japan, so a createdFrom of that day finds the tickets
 * that a test has just made.
 */
const { practice, signIn } = await startTestProfile({ now: () => new Date('2026-03-10T03:00:00Z') });
registerMeetingImportHandlers();
// One test clears the key, so each test has to sign in anew.
beforeEach(() => signIn());

const caller = { send: () => {} };
const ask = (input: unknown) => dispatch('meetingImport:create', input, caller) as Promise<MeetingImportResult>;
const list = (input: unknown) =>
  dispatch('meetingImport:issues', input, caller) as Promise<({ ok: true } & MeetingIssuesPage) | { ok: false }>;

const MEET = 'https://meet.google.com';
const DOCS = 'https://docs.google.com';
/**
 * The address has blanks at both ends and a query, both of which the schema takes.
 */
const meeting = { operation: 'preview', meetingUrl: ` ${MEET}/abc-defg-hij?pli=1 `, meetingDate: '2026-03-09' };

/**
 * Asks for a preview and builds from it the input that creates tickets: the same token, address,
 * date and space, with the first two actions sent to one project.
 */
async function previewed(input: object = meeting) {
  const preview = (await ask(input)) as MeetingPreview;
  const { previewToken, meetingUrl, meetingDate, meetingSpaceName, actions } = preview;
  const chosen = actions.slice(0, 2).map((action) => ({ ...action, destinationKey: 'PELORIN' }));
  return {
    preview,
    creation: { operation: 'create', previewToken, meetingUrl, meetingDate, meetingSpaceName, actions: chosen },
  };
}
const ticketCount = () => practice.world.tickets.size;

test('only addresses of meetings and of their notes are taken', () => {
  // Pads an address to an exact length to test the limits: 200 characters pass for a meeting and
  // 201 do not; for a document the limit lies between 400 and 401.
  const long = (start: string, length: number) => start.padEnd(length, 'x');
  const good = [
    'HTTPS://Meet.Google.com/abc-defg-hij/#x',
    long(`${MEET}/abc-defg-hij?`, 200),
    long(`${DOCS}/document/d/`, 400),
    `${DOCS}/document/u/1/d/a_B-1/edit?tab=t.0`,
  ];
  const bad = [
    `${MEET}/ABC-defg-hij`,
    `${MEET}/ab-defg-hij`,
    `${MEET}/abc-defg-hij//`,
    'http://meet.google.com/abc-defg-hij',
    'https://meet.google.com.example/abc-defg-hij',
    long(`${MEET}/abc-defg-hij?`, 201),
    long(`${DOCS}/document/d/`, 401),
    `${DOCS}/spreadsheets/d/a`,
    '',
    undefined,
  ];
  // A plain blank stands before the address and a full-width one after it. Both must go, while the
  // rest comes back as typed, capitals included.
  for (const url of good) expect(meetingSourceUrlSchema.safeParse(` ${url}　`).data).toBe(url);
  for (const url of bad) {
    // Comparing the whole list proves that there is exactly one message, also for an empty or
    // absent address.
    expect(meetingSourceUrlSchema.safeParse(url).error?.issues.map(({ message }) => message)).toEqual([
      MEETING_SOURCE_URL_MESSAGE,
    ]);
  }
});

test('to-dos become tickets that wait with the label of meetings, once, also when asked again', async () => {
  const { preview, creation } = await previewed();
  expect(preview).toMatchObject({ success: true, phase: 'preview', sourceKind: 'meet', transcriptCount: 1 });
  // Counted after the preview, so that the difference below comes from the creation alone.
  const before = ticketCount();
  const made = await ask(creation);
  expect(made).toMatchObject({ success: true, phase: 'create', issues: { length: 2 } });
  // Asking again with the same token gives the same answer, and the count has grown by two, not
  // four.
  expect(await ask(creation)).toEqual(made);
  expect(ticketCount()).toBe(before + 2);
  expect(practice.requests.at(-1)).toMatchObject({ body: { actions: creation.actions } });

  const newest = await list({ teamName: 'PelorinTeam', filters: { createdFrom: '2026-03-10' } });
  expect(newest).toMatchObject({
    ok: true,
    issues: creation.actions
      .toReversed()
      .map(({ title }) => ({ title, stateName: '課題発生', assigneeId: null, delegateId: null })),
  });
  const again = await previewed();
  // Two actions have become tickets by now, so a new preview of the same meeting offers two fewer.
  expect(again.preview.actions).toHaveLength(preview.actions.length - 2);
});

test('a failure tells whether tickets may have been created', async () => {
  // Another source than in the test before, where two actions of the meeting were already used up.
  const { creation } = await previewed({ ...meeting, meetingUrl: `${DOCS}/document/d/notes` });
  const match = '/api/meeting-import';
  // Each row holds a trouble, the expected text and whether a creation is uncertain after it. Only
  // the 500 that brings its own error text is a clear refusal. A lost answer, an unreadable body
  // or a redirect leaves open whether tickets were made.
  const troubles = [
    [{ drop: 'answer' }, '会議起票サービスに接続できませんでした', true],
    [{ reply: { status: 502 }, body: '<html>' }, '会議起票サービスでエラーが発生しました(HTTP 502)', true],
    [{ body: '{"success":true}' }, '会議起票サービスから不正な応答を受信しました', true],
    [{ reply: { status: 500, error: '混み合っています' } }, '混み合っています', false],
    [{ reply: { status: 307, headers: { location: '/' } } }, '会議起票サービスに接続できませんでした', true],
  ] as const;
  // The trouble is set again for the second request. A preview creates nothing, so its failure is
  // certain in all five cases.
  for (const [trouble, error, uncertain] of troubles) {
    practice.trouble({ match, ...trouble });
    expect(await ask(creation)).toEqual({ success: false, error, uncertain });
    practice.trouble({ match, ...trouble });
    expect(await ask(meeting)).toEqual({ success: false, error, uncertain: false });
  }
});

test('what cannot be asked for is refused before anything is sent', async () => {
  const { creation } = await previewed({ ...meeting, meetingUrl: `${DOCS}/document/d/other` });
  // Compared with the count at the end, which shows that none of the refusals below reached the
  // service.
  const sent = practice.requests.length;
  const action = creation.actions[0];
  expect(await ask({ ...meeting, meetingUrl: 'x' })).toMatchObject({ error: MEETING_SOURCE_URL_MESSAGE });
  expect(await ask({ ...meeting, meetingDate: '3月9日' })).toMatchObject({ error: '会議日を選択してください' });
  // No action at all, 31 of them, and a destination that does not exist.
  for (const actions of [[], Array(31).fill(action), [{ ...action, destinationKey: 'UNKNOWN' }]]) {
    expect(await ask({ ...creation, actions })).toMatchObject({ success: false, uncertain: false });
  }
  expect(await list({ teamName: ' ' })).toEqual({ ok: false, error: '会議起票チケットの取得条件が不正です' });
  // From here on the key is missing. Even an input without an operation is answered with that, so
  // the key is looked at before the input.
  await clearApiKey();
  expect(await ask({})).toMatchObject({ success: false, error: 'トークンが未設定です' });
  expect(await list({ teamName: null })).toEqual({ ok: false, error: 'トークンが未設定です' });
  expect(practice.requests).toHaveLength(sent);
});

test('tickets of all projects are listed in pages, newest first', async () => {
  // Takes the first project that has the meeting label, because the tickets below need the id of
  // the label in their own project.
  const [labelled] = [...practice.world.projects.values()].flatMap(({ key, labels }) =>
    labels.filter(({ name }) => name === '会議起票').map(({ id }) => ({ key, id })),
  );
  const [sample] = practice.world.tickets.values();
  for (let number = 1; number <= 60; number++) {
    // Days beyond 31 roll over into February: number 60 becomes 29 February 2020. A higher number
    // is thus a newer ticket, and "old-60" must come first.
    const createdAt = new Date(Date.UTC(2020, 0, number)).toISOString();
    const own = { id: `old-${number}`, number: 9000 + number, createdAt, labelIds: [labelled?.id] };
    practice.world.tickets.set(own.id, { ...sample, projectKey: labelled?.key, ...own } as never);
  }
  // Keeps out whatever other tests have created in 2026, so that exactly the 60 old tickets match.
  const filters = { createdTo: '2021-01-01' };
  const first = await list({ teamName: null, filters });
  expect(first).toMatchObject({
    issues: { length: 50, 0: { id: 'old-60' } },
    pageInfo: { hasNextPage: true, endCursor: '50' },
  });
  expect(await list({ teamName: null, filters, after: '50' })).toMatchObject({
    issues: { length: 10, 9: { id: 'old-1' } },
    pageInfo: { hasNextPage: false, endCursor: null },
  });
  expect(await list({ teamName: null, after: '-1' })).toEqual({
    ok: false,
    error: '会議起票の一覧の続きの位置が正しくありません',
  });
});

/**
 * Created at midnight of 5 January in Japan, in a closed state, and delegated to an agent without
 * having an assignee.
 */
const ticket = apiTicket(12, {
  title: 'CSVの取り込み',
  description: '単価表',
  createdAt: '2025-01-04T15:00:00Z',
  type: 'duplicate',
  aiDelegated: true,
});
// A state id beats the status in the third row. "ABC-012" finds number 12 by its value, but "1"
// does not, since numbers are compared whole.
test.each<[MeetingIssueFilters | undefined, boolean]>([
  [undefined, true],
  [{ status: 'active' }, false],
  [{ status: 'active', stateId: 'duplicate' }, true],
  [{ status: 'canceled' }, false],
  [{ assigneeId: null }, true],
  [{ assigneeId: 'somebody' }, false],
  [{ createdFrom: '2025-01-05', createdTo: '2025-01-05' }, true],
  [{ createdTo: '2025-01-04' }, false],
  [{ createdFrom: '2025-01-06' }, false],
  [{ query: ' csv ' }, true],
  [{ query: '単価' }, true],
  [{ query: 'ABC-012' }, true],
  [{ query: 'abc 12' }, false],
  [{ query: '1' }, false],
])('the filter %j passes: %s', (filters, passes) => {
  expect(matchesMeetingFilters(ticket, filters)).toBe(passes);
});
