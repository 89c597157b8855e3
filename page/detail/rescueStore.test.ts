/*
 * Drives the rescue store and the background preparation against a test page with registered
 * handlers. The first tests follow one ticket through reading, ordering and remembering advice,
 * and count the requests made on the way. The last one replaces ensure and watches the order in
 * which rescuePreparation calls it. The board is fetched once at the top, and its tickets serve
 * all the tests.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { BoardSnapshot } from '#shared/board/board';
import { startTestPage } from '../../practice/testPage';
import { registerLinearHandlers } from '../../service/board';
import { registerPlanHandlers } from '../../service/implementation';

/**
 * The page and the handlers have to stand before the modules below are loaded, hence the dynamic
 * imports.
 */
const { practice, stored } = await startTestPage();
registerLinearHandlers();
registerPlanHandlers();
const { quillmark } = await import('#bridge/page');
const { boardEvents } = await import('../board');
const { buildRescueRequest, hasRescueData, useRescueStore } = await import('./rescueStore');
const { rescuePreparation } = await import('./rescuePreparation');

/**
 * Calling it gives the state of that moment, so entries have to be read through a new call after
 * each change.
 */
const store = useRescueStore.getState;
const board = async (): Promise<BoardSnapshot> => {
  const reply = await quillmark.fetchBoard('pelorin');
  if (!reply.ok) throw new Error(reply.error);
  return reply.snapshot;
};
const snapshot = await board();
const stuckId = snapshot.states.find(({ name }) => name === '要人間対応')?.id;
const stuck = snapshot.issues.filter(({ stateId }) => stateId === stuckId);
const issueNamed = (identifier: string) => {
  const found = snapshot.issues.find((issue) => issue.identifier === identifier);
  if (!found) throw new Error(`There is no ${identifier}`);
  return found;
};
/**
 * Another team name leads ensure down the path for projects that are not on the platform, with the
 * same ticket detail.
 */
async function requestFor(identifier: string, teamName = 'pelorin') {
  const issue = issueNamed(identifier);
  const reply = await quillmark.fetchIssueDetail(issue.id);
  if (!reply.ok) throw new Error(reply.error);
  return buildRescueRequest(teamName, issue, reply.detail);
}
const entryOf = (identifier: string) => store().entries[issueNamed(identifier).id];

// Both have to go: ensure skips a ticket whose entry has the same key, and the preparation passes
// over tickets with an entry or with remembered advice.
beforeEach(() => {
  useRescueStore.setState({ entries: {} });
  stored.clear();
});

test("the platform's advice is read once for each content, and stays in sight while it is read anew", async () => {
  const first = await requestFor('PEL-515');
  const reads = () => practice.requests.filter(({ url }) => url.endsWith('/rescue')).length;
  const before = reads();
  // The first call puts its entry before it awaits anything, so the second finds the same
  // sourceKey and returns.
  await Promise.all([store().ensure(first), store().ensure(first)]);
  expect(reads()).toBe(before + 1);
  expect(entryOf('PEL-515')).toMatchObject({ status: 'done', by: '高梨匠', readiness: { reviewed: true } });
  expect(hasRescueData(first.issueId)).toBe(true);

  // Comments are part of the sourceKey, so the request built next has a new one and ensure asks
  // again.
  await quillmark.addComment({ issueId: first.issueId, body: '補足です' });
  const again = store().ensure(await requestFor('PEL-515'));
  // The reply is still awaited here: the entry is the earlier one with just its sourceKey
  // replaced.
  expect(entryOf('PEL-515')?.recommendation).toBeTruthy();
  await again;
  expect(reads()).toBe(before + 2);
});

test('a comment on the ticket neither drops the advice that is being written nor has more of it written', async () => {
  const request = await requestFor('PEL-506');
  // A different key stands for content that changed while the advice was being written.
  const changed = { ...request, sourceKey: 'changed' };
  const orders = () => practice.requests.filter(({ method, url }) => method === 'POST' && url.endsWith('/rescue'));
  const before = orders().length;
  practice.trouble({ match: 'POST /api/issues', reply: { status: 500, error: '混み合っています' } });
  // It returns nothing to wait for, but the entry is already loading when it comes back, which
  // makes the ensure below return at once.
  store().regenerate(request);
  await store().ensure(changed);
  // Polls until the failed order has put the fallback in place of the loading entry.
  await vi.waitUntil(() => entryOf('PEL-506')?.status !== 'loading', 10_000);
  expect(orders()).toHaveLength(before + 1);
  expect(entryOf('PEL-506')).toMatchObject({
    sourceKey: request.sourceKey,
    source: 'fallback',
    error: 'CloudflareでのAI生成に失敗しました: 混み合っています',
  });
  // The fallback goes into the entry alone; storage is written just for advice that was really
  // received.
  expect(hasRescueData(request.issueId)).toBe(false);

  // The entry now has the status error and the old key, so nothing holds ensure back from asking
  // for the changed content.
  await store().ensure(changed);
  expect(entryOf('PEL-506')).toMatchObject({ sourceKey: 'changed', status: 'done', by: '高梨匠' });
});

test('elsewhere than on the platform, advice that this computer remembers is shown again', async () => {
  const request = await requestFor('PEL-515', '店頭キオスク');
  // This record has neither diagnosis nor by; the schema fills both with null, so it still reads
  // as advice.
  stored.set(`quillmark.rescue-recs.v2.${request.issueId}`, '{"recommendation":"直す","laps":3}');
  // Counted after requestFor, whose own fetch of the detail would otherwise be included.
  const before = practice.requests.length;
  await store().ensure(request);
  expect(entryOf('PEL-515')).toMatchObject({ status: 'done', recommendation: '直す', laps: 3, stale: true });
  expect(practice.requests.length).toBe(before);
});

test('tickets that come to wait are prepared before those that have waited, two at a time', async () => {
  const [first, second, third] = stuck;
  const newcomer = issueNamed('PEL-512');
  const order: string[] = [];
  const letGo: (() => void)[] = [];
  // Each call stays open until the test lets it go, which keeps its place among the two running
  // jobs taken. Nothing here sets the store's state, so the spied object stays the current one.
  vi.spyOn(store(), 'ensure').mockImplementation(({ identifier }) => {
    order.push(identifier);
    return new Promise((resolve) => letGo.push(resolve));
  });
  rescuePreparation.start();
  // With no previous snapshot, none of the waiting tickets counts as new, and they queue in board
  // order.
  boardEvents.snapshotReceived.emit(snapshot, null);
  const moved = [{ ...newcomer, stateId: stuckId ?? '' }, ...snapshot.issues.filter((issue) => issue !== newcomer)];
  // The previous snapshot shows the newcomer in another state, so it goes ahead of the third
  // ticket. Those already queued or running are not added twice.
  boardEvents.snapshotReceived.emit({ ...snapshot, issues: moved }, snapshot);
  // Two jobs begin by themselves; each one let go makes room for the next, so the count goes 2, 3,
  // 4.
  for (const begun of [2, 3, 4]) {
    await vi.waitUntil(() => order.length === begun, 10_000);
    letGo.shift()?.();
  }
  // Runs in the same turn as the last release, so the queue is emptied before a further job can
  // begin.
  rescuePreparation.stop();
  // Compared as sets, because the details of the two are fetched side by side and may arrive in
  // either order.
  expect(new Set(order.slice(0, 2))).toEqual(new Set([first?.identifier, second?.identifier]));
  expect(order.slice(2)).toEqual([newcomer.identifier, third?.identifier]);
});
