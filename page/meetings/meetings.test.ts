/*
 * Runs the meeting page's store and helpers against a practice service. The page is started and
 * the handlers are registered before the modules under test are imported, because the store reads
 * the remembered addresses while its module loads. The tests share one store and one list of
 * requests, so the session is reset before each of them and creations are counted from a mark.
 */
import { beforeEach, expect, test } from 'vitest';
import type { MeetingIssue } from '#shared/meetings/meetingIssues';
import { startTestPage } from '../../practice/testPage';
import { registerMeetingImportHandlers } from '../../service/meetings';

const { practice, stored } = await startTestPage();
registerMeetingImportHandlers();
const { useMeetingImportStore } = await import('./importStore');
const { loadMeetingUrlHistory } = await import('./urlHistory');
const { readMeetingViewPreferences } = await import('./viewPreferences');
const { parseDescriptionBlocks } = await import('./description');
const { groupMeetingDays } = await import('./dayGroups');

/**
 * Call this anew for each look at the store: a state object kept from before does not show later
 * changes.
 */
const session = useMeetingImportStore.getState;
const MATCH = '/api/meeting-import';
/**
 * `Object(body)` lets a request without a body pass through the filter instead of throwing.
 */
const creations = () =>
  practice.requests.filter(({ url, body }) => url === MATCH && Object(body).operation === 'create');
const url = (code: string) => `https://meet.google.com/abc-defg-${code}`;

/**
 * Types the address with blanks around it and asks twice at once. For a readable address, the
 * first call sets `busy` before it waits, so the second returns without a request.
 */
async function preview(code: string) {
  session().setMeetingUrl(` ${url(code)} `);
  await Promise.all([session().previewMeeting(), session().previewMeeting()]);
  return session().preview?.actions ?? [];
}
// Only the session starts anew: the address history is loaded again from storage, which this line
// does not clear.
beforeEach(() => session().resetSession());

test('what was chosen is created once, in the order of the preview', async () => {
  const actions = await preview('one');
  const [first, second, third] = actions.map(({ id }) => id) as [string, string, string];
  expect(session()).toMatchObject({ busy: null, meetingUrl: url('one'), meetingUrlHistory: [url('one')] });
  // One of them has no destination yet.
  expect(session().requestCreation()).toBe(false);
  expect(session().error).toBe('選択したチケットの登録先を選択してください');

  session().selectAll(false);
  expect(session().requestCreation()).toBe(false);
  expect(session().error).toBe('起票する候補を1件以上選択してください');
  // Chosen in reverse, so that the order checked in the request below can only come from the
  // preview.
  session().setActionSelected(second, true);
  session().setActionSelected(first, true);
  session().assignAll('QTM');
  // An empty value is no destination key, so the assignment is ignored and QTM stays.
  session().setAssignment(first, '');
  // The third to-do is not selected, so `assignAll` leaves it with its suggested destination.
  expect(session().assignments).toMatchObject({ [first]: 'QTM', [second]: 'QTM', [third]: 'FENDRAL' });
  expect(session().requestCreation()).toBe(true);

  const sent = creations().length;
  // The second call is turned away by `busy`, and the one after both by the `result` that the
  // first has left.
  expect(await Promise.all([session().createIssues(), session().createIssues()])).toEqual([true, false]);
  expect(await session().createIssues()).toBe(false);
  expect(creations().slice(sent)).toMatchObject([{ body: { actions: [{ id: first }, { id: second }] } }]);
  expect(session().result?.issues).toHaveLength(2);
});

// Walks through a refusal, a lost answer, another refusal and a success, and follows `uncertain`
// from one to the next.
test('a failure keeps what was chosen, and an unanswered creation is remembered until it is settled', async () => {
  const [action] = await preview('two');
  session().selectAll(false);
  // No destination is assigned here, so the attempts below rely on the suggested one; without it
  // `createIssues` would stop before sending.
  session().setActionSelected(action?.id ?? '', true);
  const { preview: shown, selectedActionIds, assignments } = session();
  const kept = { busy: null, preview: shown, selectedActionIds, assignments, result: null };

  practice.trouble({ match: MATCH, reply: { status: 500, error: '混み合っています' } });
  expect(await session().createIssues()).toBe(false);
  expect(session()).toMatchObject({ ...kept, error: '混み合っています', uncertain: false });
  practice.trouble({ match: MATCH, drop: 'answer' });
  await session().createIssues();
  expect(session()).toMatchObject({ ...kept, uncertain: true });
  // This refusal concerns only the new attempt, so the doubt left by the lost answer has to
  // survive it.
  practice.trouble({ match: MATCH, reply: { status: 500, error: '混み合っています' } });
  await session().createIssues();
  expect(session()).toMatchObject({ ...kept, uncertain: true });
  session().resetPreview();
  // Called directly, because the `preview` helper sets the address, and that alone would clear
  // `uncertain`.
  await session().previewMeeting();
  expect(session().uncertain).toBe(true);
  // The new preview selects all its to-dos again, so each needs a destination before creation can
  // start.
  session().assignAll('PELORIN');
  expect(await session().createIssues()).toBe(true);
  expect(session()).toMatchObject({ error: null, uncertain: false });
});

test('an address that cannot be read stays as it was typed', async () => {
  expect(await preview('x')).toEqual([]);
  // The trimmed address replaces the typed one only once both address and date have been accepted.
  expect(session()).toMatchObject({
    meetingUrl: ` ${url('x')} `,
    error: expect.stringContaining('URLを入力してください'),
  });
  // With a readable address the date's problem is the one shown; if both were wrong, the address
  // would come first.
  session().setMeetingDate('');
  await preview('two');
  expect(session().error).toBe('会議日を選択してください');
});

test('the remembered addresses are those that can be read, each once', () => {
  const key = 'quillmark.meeting-url-history.v1';
  const more = Array.from({ length: 12 }, (_, index) => url(`aa${String.fromCharCode(97 + index)}`));
  stored.set(key, JSON.stringify([` ${url('abc')} `, url('abc'), 'https://example.com/', 1, ...more]));
  // The two spellings of the first address become one, and the foreign address and the number drop
  // out. That leaves 1 + 12 addresses, of which the limit of 10 keeps the first and nine more.
  expect(loadMeetingUrlHistory()).toEqual([url('abc'), ...more.slice(0, 9)]);
  stored.set(key, '{"a":1}');
  expect(loadMeetingUrlHistory()).toEqual([]);
});

test('each preference that cannot be read falls back by itself', () => {
  const fallback = { tab: 'create', projectName: '', filters: { status: 'active' }, mode: 'cards', collapsed: false };
  for (const text of ['null', '[', '[]']) {
    stored.set('quillmark.meeting-view.v1', text);
    expect(readMeetingViewPreferences()).toEqual({ ...fallback, overrides: {} });
  }
  const filters = { createdFrom: '2025-02-02', createdTo: '2025-02-01' };
  // Each field but `tab` is wrong in its own way: an unknown mode, a range that ends before it
  // begins, a name of 51 characters where 50 are allowed, and one override that is no boolean,
  // which costs the valid one beside it too.
  const record = { tab: 'tickets', mode: 'grid', filters, projectName: 'x'.repeat(51), overrides: { a: true, b: 1 } };
  stored.set('quillmark.meeting-view.v1', JSON.stringify(record));
  expect(readMeetingViewPreferences()).toEqual({ ...fallback, tab: 'tickets', overrides: {} });
});

// Wide Japanese blanks separate like plain ones. A hyphen inside a word or at the very end starts
// no item, and "###" directly before a letter starts no heading.
test.each([
  ['A ### B C - D - E', ['paragraph A', 'heading B', 'paragraph C', 'list D,E']],
  ['A　###　B', ['paragraph A', 'heading B']],
  ['9-10時 -', ['paragraph 9-10時 -']],
  ['- x\n- y\n\nz ###w', ['list x,y', 'paragraph z ###w']],
])('the description %j gets its lines back', (text, blocks) => {
  const told = parseDescriptionBlocks(text).map(
    (block) => `${block.kind} ${'items' in block ? block.items : block.text}`,
  );
  expect(told).toEqual(blocks);
});

test('tickets stand under their day in Japan, newest first', () => {
  const entry = (identifier: string, createdAt: string) => ({
    issue: { identifier, createdAt } as MeetingIssue,
    state: undefined,
  });
  // Japan is nine hours ahead of UTC: 14:59:59Z is still 23:59:59 on the 4th, while 15:30Z is
  // already 00:30 on the 5th. A-2 and A-3 share a time, so the identifier decides between them.
  const groups = groupMeetingDays([
    entry('A-0', '?'),
    entry('A-1', '2025-01-04T14:59:59Z'),
    entry('A-2', '2025-01-04T15:30:00Z'),
    entry('A-3', '2025-01-04T15:30:00Z'),
  ]);
  expect(groups.map(({ day, entries }) => [day, ...entries.map(({ issue }) => issue.identifier)])).toEqual([
    ['2025-01-05', 'A-3', 'A-2'],
    ['2025-01-04', 'A-1'],
    ['', 'A-0'],
  ]);
});
