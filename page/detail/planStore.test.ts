/*
 * Runs plan decisions through the store against handlers on a test page, losing first the request
 * and then the answer.
 */
import { expect, test } from 'vitest';
import { startTestPage } from '../../practice/testPage';
import { registerLinearHandlers } from '../../service/board';
import { registerPlanHandlers } from '../../service/implementation';

/**
 * Static imports would run before this line, so the bridge and the store are imported dynamically,
 * once the page and its handlers are set up.
 */
const { practice } = await startTestPage();
registerLinearHandlers();
registerPlanHandlers();
const { quillmark } = await import('#bridge/page');
const { usePlanStore } = await import('./planStore');

test('an approval is sent once, and counts as given though its answer got lost', async () => {
  const board = await quillmark.fetchBoard('pelorin');
  const issue = board.ok && board.snapshot.issues.find(({ identifier }) => identifier === 'PEL-492');
  if (!issue) throw new Error('There is no PEL-492');
  const { load, decide } = usePlanStore.getState();
  const ticket = { issueId: issue.id, teamName: 'pelorin' };
  await load(ticket);

  // The decision does not arrive, so the plan that decide reads again is not approved and the
  // error stays.
  practice.trouble({ match: '/plan/decision', drop: 'request' });
  expect(await decide({ ...ticket, decision: 'approve' })).toBe(false);
  expect(usePlanStore.getState().deciding[issue.id]).toEqual({ sending: false, error: expect.any(String) });

  // Here the plan read again is already approved, which makes decide give true and clear the
  // error.
  practice.trouble({ match: '/plan/decision', drop: 'answer' });
  const before = practice.requests.length;
  const first = decide({ ...ticket, decision: 'approve' });
  // The first call has set sending before its first await, so this one returns false without a
  // request.
  expect(await decide({ ...ticket, decision: 'reject', note: 'やめます' })).toBe(false);
  expect(await first).toBe(true);
  const sent = practice.requests.slice(before).filter(({ url }) => url.endsWith('/plan/decision'));
  expect(sent).toHaveLength(1);
  expect(usePlanStore.getState().deciding[issue.id]).toEqual({ sending: false, error: null });
});
