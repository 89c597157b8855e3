/*
 * Drives the dialog's order store and the shared plan store against a practice service whose
 * failures and delays the tests set. The page modules are imported after the test page has started
 * and the handlers are registered. A save in the dialog makes the plan store read again, so the
 * tests follow an order from one store into the other. The plan store outlives each test, and a
 * later test begins with the project that the one before it loaded.
 */
import { expect, test, vi } from 'vitest';
import { startTestPage } from '../../practice/testPage';
import { registerOrderHandlers } from '../../service/compose';

const { practice } = await startTestPage();
registerOrderHandlers();
const { createOrderEdit } = await import('./orderEdit');
const { addToOrder } = await import('./orderRules');
const { useOrderPlanStore } = await import('./orderPlanStore');

const plan = useOrderPlanStore.getState;
/**
 * Counts the readings of all projects since the page started, so a test compares two counts.
 */
const plansRead = () =>
  practice.requests.filter(({ method, url }) => method === 'GET' && url.endsWith('/order')).length;

test('an order that could not be read cannot be replaced, and the next reading opens it', async () => {
  const edit = createOrderEdit('pelorin');
  practice.trouble({ match: '/order', reply: { status: 500, error: '混み合っています' } });
  await edit.getState().read();
  expect(edit.getState()).toMatchObject({ status: 'failed', error: expect.stringContaining('混み合っています') });
  edit.getState().change({ mode: 'parallel' });
  // A refused save sends no PUT: an order built on empty panes would replace the real one.
  expect(await edit.getState().save()).toBe(false);
  expect(practice.requests.some(({ method }) => method === 'PUT')).toBe(false);

  await edit.getState().read();
  const { ordered, pool, changed } = edit.getState();
  expect([ordered.length > 0, pool.length > 0, changed]).toEqual([true, true, false]);
});

test('a save writes the order as it stands, and the console knows it at once', async () => {
  await plan().load('pelorin');
  const edit = createOrderEdit('pelorin');
  await edit.getState().read();
  const first = edit.getState().pool[0];
  edit.getState().change(addToOrder(edit.getState(), { pane: 'pool', index: 0 }, 0));
  practice.trouble({ match: 'PUT', reply: { status: 500, error: '書き込めません' } });
  expect(await edit.getState().save()).toBe(false);
  expect(edit.getState()).toMatchObject({
    saving: false,
    changed: true,
    error: expect.stringContaining('書き込めません'),
  });
  expect(await edit.getState().save()).toBe(true);
  // The save does not wait for the reading it starts. That reading has already set the status to
  // "loading", so an old "done" cannot end this wait.
  await vi.waitUntil(() => plan().status === 'done');
  expect(plan().plan?.queue).toEqual(edit.getState().ordered.map(({ identifier }) => identifier));
  expect(plan().plan?.queue[0]).toBe(first?.identifier);
});

test('an order is read once, until another project or a change asks for more', async () => {
  const start = plansRead();
  await Promise.all([plan().load('fendral'), plan().load('fendral')]);
  await plan().load('fendral');
  expect(plansRead() - start).toBe(1);

  // The answer for the project that was left must not come last.
  const letGo = practice.hold(/fendral.*\/order/);
  const late = plan().load('fendral', true);
  await plan().load('pelorin');
  letGo();
  await late;
  expect(plan().plan?.issues[0]?.identifier).toMatch(/^PEL-/);

  practice.trouble({ match: '/order', reply: { status: 500, error: '混み合っています' } });
  const known = plan().plan;
  await plan().load('pelorin', true);
  expect(plan()).toMatchObject({ status: 'error', plan: known });
  // After "error" the project does not count as known, so this load reads again even without
  // `force`.
  await plan().load('pelorin');
  expect(plan()).toMatchObject({ status: 'done', error: null });
});
