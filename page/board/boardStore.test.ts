/*
 * Runs the board store against a practice server and checks the shown board, its messages and the
 * moves it announces. Tests hold, refuse or drop chosen requests, so that replies arrive in an
 * order that matters, and sometimes change tickets past the store, as another person would. The
 * store and the practice world are shared by the whole file, so each test starts from a reset
 * board and picks its tickets from what is shown then.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { TEAM_NAME } from '#shared/board/board';
import { startTestPage } from '../../practice/testPage';
import { registerLinearHandlers } from '../../service/board';

/**
 * The page and the handlers are set up before the modules below are loaded; static imports of
 * those would be evaluated first.
 */
const { practice, settings } = await startTestPage();
registerLinearHandlers();
const { quillmark } = await import('#bridge/page');
const { boardEvents, useBoardStore } = await import('.');
const { useSettingsStore } = await import('../shell');

/**
 * The getter itself, so each `board()` reads the state of that moment. A result kept in a variable
 * does not follow later changes.
 */
const board = useBoardStore.getState;
const shown = () => {
  const { snapshot } = board();
  if (!snapshot) throw new Error('no board is shown');
  return snapshot;
};
const stateId = (name: string) => shown().states.find((state) => state.name === name)?.id ?? '';
const stateOf = (issueId: string) => {
  const { stateId: id } = shown().issues.find((issue) => issue.id === issueId) ?? {};
  return shown().states.find((state) => state.id === id)?.name;
};
const open = () => shown().issues.filter((issue) => issue.stateId === stateId('未対応'));
const firstOpen = () => {
  const [issue] = open();
  if (!issue) throw new Error('no open ticket');
  return issue;
};
/** The machine may be busy with other things. */
const PATIENCE = { timeout: 10_000 };
/**
 * Store actions start their follow-up refresh without awaiting it, so tests wait here before they
 * read what it brought.
 */
const settled = () => vi.waitUntil(() => board().syncStatus !== 'syncing', PATIENCE);

/**
 * `from` is the number of requests made before the step under test; earlier ones that match do not
 * count.
 */
const hasArrived = (match: string, from: number) =>
  vi.waitUntil(
    () => practice.requests.slice(from).some(({ method, url }) => `${method} ${url}`.includes(match)),
    PATIENCE,
  );

const confirmed: string[] = [];
// Names both states from the board before the move, so an entry reads as "old → new".
boardEvents.moveConfirmed.subscribe(({ before, issueId, stateId: id }) => {
  const from = before.issues.find((issue) => issue.id === issueId)?.stateId;
  confirmed.push([from, id].map((state) => before.states.find((entry) => entry.id === state)?.name).join(' → '));
});

beforeEach(async () => {
  useSettingsStore.setState({ settings: { ...settings, teamName: TEAM_NAME } });
  // Lets a refresh left over from the previous test finish first. `reset` sets 'syncing' before it
  // returns, so the second wait cannot pass too early.
  await settled();
  board().reset();
  await settled();
  // Emptied in place, because the listener above keeps pushing to this same array.
  confirmed.length = 0;
});

test('a refresh that brings nothing new keeps the board, one that brings a change keeps the rest', async () => {
  const received = vi.fn();
  const stop = boardEvents.snapshotReceived.subscribe(received);
  const before = shown();
  const { lastSyncAt } = board();
  await board().refresh();
  // Compared by identity: the same snapshot object must survive, although `lastSyncAt` moves on
  // with each reply.
  expect(shown()).toBe(before);
  expect(board().lastSyncAt).not.toBe(lastSyncAt);
  expect(received.mock.calls).toEqual([[before, before]]);
  stop();

  const { id } = firstOpen();
  const ticket = practice.world.tickets.get(id);
  // Goes past the store, so the board learns of this move only through the refresh below.
  await quillmark.moveIssue({ issueId: id, stateId: stateId('実装中') });
  expect(ticket?.stateId).toBe(stateId('実装中'));
  await board().refresh();
  expect(shown().states).toBe(before.states);
  expect(
    shown()
      .issues.filter((issue) => !before.issues.includes(issue))
      .map((issue) => issue.id),
  ).toEqual([id]);
});

test('a move shows at once; a refresh from before it neither undoes it nor holds up the next one', async () => {
  const { id, identifier } = firstOpen();
  const sent = practice.requests.length;
  const letMoveGo = practice.hold('PATCH');
  const moving = board().moveIssue(id, stateId('実装中'));
  // Needs no await: the store writes the new state before it waits for the server.
  expect(stateOf(id)).toBe('実装中');

  await hasArrived('PATCH', sent);
  const received = vi.fn();
  const stop = boardEvents.snapshotReceived.subscribe(received);
  const letRefreshGo = practice.hold('/board');
  const refreshing = board().refresh();
  await hasArrived('/board', sent);
  letMoveGo();
  await moving;
  expect(board().notice).toBe(`${identifier} を「実装中」へ移動しました`);
  expect(confirmed).toEqual(['未対応 → 実装中']);
  // This is already the refresh that the confirmed move started. The held one is no longer the
  // latest, so its reply is dropped.
  expect(board().syncStatus).toBe('syncing');
  letRefreshGo();
  await Promise.all([refreshing, settled()]);
  // Two refreshes were sent, but only the newer one gets as far as announcing its snapshot.
  expect(received).toHaveBeenCalledOnce();
  expect(stateOf(id)).toBe('実装中');
  expect(board().syncStatus).toBe('ok');
  stop();
});

test.each([
  ['refused', { reply: { status: 400, error: 'この状態へは移せません' } }, 'この状態へは移せません'],
  ['cut off', { drop: 'request' as const }, expect.any(String)],
])('a move that is %s goes back, with the reason', async (_name, trouble, error) => {
  const issue = firstOpen();
  practice.trouble({ match: 'PATCH', ...trouble });
  await board().moveIssue(issue.id, stateId('実装中'));
  // `toContain` compares by identity: the original record itself is put back, not a copy.
  expect(shown().issues).toContain(issue);
  expect(board()).toMatchObject({ actionError: error, notice: null });
  expect(confirmed).toEqual([]);
});

test('a refused move leaves what a refresh has brought meanwhile', async () => {
  const { id } = firstOpen();
  const sent = practice.requests.length;
  const letGo = practice.hold('PATCH', { reply: { status: 400 } });
  const moving = board().moveIssue(id, stateId('実装中'));
  await hasArrived('PATCH', sent);
  // Somebody else moves the ticket to the very same state, at what reads as the very same moment.
  const ticket = practice.world.tickets.get(id);
  // The record that the store wrote for the pending move. A rollback looks for exactly this
  // object.
  const written = shown().issues.find((issue) => issue.id === id);
  await quillmark.moveIssue({ issueId: id, stateId: stateId('実装中') });
  // With equal times the server's record reads like the written one. The refresh must still
  // replace the object, or the refusal would undo the other person's move.
  if (ticket && written) ticket.updatedAt = written.updatedAt;
  await board().refresh();
  letGo();
  await moving;
  expect(stateOf(id)).toBe('実装中');
});

test('of two moves of one ticket only the later one counts', async () => {
  const issue = firstOpen();
  const sent = practice.requests.length;
  const letFirstGo = practice.hold('PATCH');
  const first = board().moveIssue(issue.id, stateId('実装中'));
  await hasArrived('PATCH', sent);
  await board().moveIssue(issue.id, stateId('レビュー中'));
  expect(board().notice).toBe(`${issue.identifier} を「レビュー中」へ移動しました`);
  // Cleared so that a message from the first move, which ends only now, would show up.
  board().clearNotice();
  letFirstGo();
  await first;
  expect(board()).toMatchObject({ notice: null, actionError: null });
  // The later move starts from the state that the first had already shown, hence 実装中 and not 未対応.
  expect(confirmed).toEqual(['実装中 → レビュー中']);
});

test('a move that ends after the project has changed says and changes nothing', async () => {
  const { id } = firstOpen();
  const sent = practice.requests.length;
  const letGo = practice.hold('PATCH', { reply: { status: 400 } });
  const moving = board().moveIssue(id, stateId('実装中'));
  await hasArrived('PATCH', sent);
  // The refusal is still held while the project changes. When it arrives, the raised board
  // generation keeps it from rolling back or reporting anything.
  useSettingsStore.setState({ settings: { ...settings, teamName: 'fendral' } });
  board().reset();
  expect(board().snapshot).toBeNull();
  await settled();
  const other = shown();
  expect(other.teamId).toBe('fendral');
  letGo();
  await moving;
  expect(shown()).toBe(other);
  expect(board()).toMatchObject({ notice: null, actionError: null });
  expect(confirmed).toEqual([]);
});

test('a failed refresh keeps the board and says why, until one succeeds', async () => {
  const before = shown();
  practice.trouble({ match: '/board', reply: { status: 500, error: '混み合っています' } });
  await board().refresh();
  expect(shown()).toBe(before);
  expect(board()).toMatchObject({ syncStatus: 'error', syncError: '混み合っています' });
  await board().refresh();
  expect(board()).toMatchObject({ syncStatus: 'ok', syncError: null });
});

test('a bulk change that is cut off halfway reports only what was done', async () => {
  const [first, second, third] = open().map(({ id }) => id);
  if (!first || !second || !third) throw new Error('too few open tickets');
  practice.trouble({ match: `PATCH /api/tickets/${second}`, drop: 'request', times: 9 });
  await board().bulkUpdate({ issueIds: [first, second, third], stateId: stateId('レビュー中') });
  expect(board()).toMatchObject({ notice: '2 件を更新しました(1 件は失敗)', actionError: '1 件の更新に失敗しました' });
  // The failed ticket is filtered out before moves are announced, so three requested changes give
  // two entries.
  expect(confirmed).toEqual(['未対応 → レビュー中', '未対応 → レビュー中']);
  // A bulk change is not shown ahead of the reply; the new states come with the refresh that
  // follows.
  await settled();
  expect([first, second, third].map(stateOf)).toEqual(['レビュー中', '未対応', 'レビュー中']);
});

test('deletions go on past a failure', async () => {
  const issueIds = open()
    .slice(0, 3)
    .map(({ id }) => id);
  practice.trouble({ match: 'DELETE', drop: 'request' });
  await board().bulkDelete(issueIds);
  expect(board()).toMatchObject({ notice: '2 件を削除しました(1 件は失敗)', actionError: '1 件の削除に失敗しました' });
  // The first id is the one whose deletion failed above. Deleting it now also clears the earlier
  // error.
  await board().bulkDelete(issueIds.slice(0, 1));
  expect(board()).toMatchObject({ notice: '1 件を削除しました', actionError: null });
});

test('copies name where they come from; a ticket that cannot be read is not copied', async () => {
  const [unread, copied] = open();
  if (!unread || !copied) throw new Error('too few open tickets');
  const tickets = () => [...practice.world.tickets.values()].filter(({ projectKey }) => projectKey === 'fendral');
  const before = new Set(tickets());
  const source = practice.world.tickets.get(copied.id);
  // The last line looks like the header but belongs to the body. The copy must put its source line
  // after the real header and leave this quote alone.
  if (source) source.description = '> 起票者: 高梨(tavin-dev-ops より登録)\n\n本文\n> 起票者: 引用';
  practice.trouble({ match: `GET /api/tickets/${unread.id}`, reply: { status: 500, error: '読めません' } });
  await board().copyToTeam({ issues: [unread, copied], team: { id: 'fendral', name: 'FendralTeam' } });

  const [copy, ...others] = tickets().filter((ticket) => !before.has(ticket));
  expect(others).toEqual([]);
  expect(copy?.title).toBe(copied.title);
  // The pattern is anchored only at its end, so the start of the header is not checked.
  expect(copy?.description).toMatch(
    new RegExp(`より登録\\)\n\nコピー元: ${copied.identifier} \\(https.*\\)\n\n本文\n> 起票者: 引用$`),
  );
  expect(board()).toMatchObject({
    notice: '1 件を FendralTeam へコピーしました(1 件は失敗)',
    actionError: '1 件のコピーに失敗しました: 読めません',
  });
});
