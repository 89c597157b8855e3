/*
 * Drives the real store against a practice page with the service handlers registered, and holds
 * back or drops answers to force the awkward orders of events. The store is imported only after
 * the page has started and the handlers are in place. All tests share that one store, so each
 * begins with what the one before has left and sets the view or editor it depends on.
 */
import { expect, test, vi } from 'vitest';
import type { DataOperation } from '#shared/maintenance/operations';
import { startTestPage } from '../../practice/testPage';
import { hurriedClock } from '../../practice/testProfile';
import { registerDataMaintenanceHandlers } from '../../service/maintenance';
import { registerQuestionHandlers } from '../../service/voice';

const { practice } = await startTestPage({ now: hurriedClock() });
registerDataMaintenanceHandlers();
registerQuestionHandlers();
const { useDataMaintenanceStore } = await import('./maintenanceStore');
const { newOperationRow } = await import('./operationRows');

const store = useDataMaintenanceStore.getState;
const teamName = 'PelorinTeam';
const environment = 'dev';
const operation: DataOperation = { op: 'create', path: 'tavin-ERP-master/v0/holidays/spring', data: { name: '春' } };
const input = {
  teamName,
  environment,
  title: '春を足す',
  purpose: '',
  operations: [operation],
  createTicket: false,
  assistant: null,
} as const;
const newRequest = () => store().create({ ...input, operations: [operation] });
const shown = (id: string) => store().requests.find((request) => request.id === id)?.status;

test('one action runs at a time, and its record outlives a list that was asked for before it', async () => {
  // The list stays unanswered until letGo, so the create starts and finishes while the store still
  // says loading.
  const letGo = practice.hold(/GET .*\/requests/);
  const loading = store().loadRequests(teamName);
  const creating = newRequest();
  // The first create has set busy before its first await, so this second one is refused without a
  // call.
  expect(await newRequest()).toEqual({ ok: false, error: '別の処理を実行中です。完了までお待ちください' });
  const created = await creating;
  if (!created.ok) throw new Error(created.error);
  letGo();
  await loading;
  // The first read was overtaken by one that the create started and nobody awaits, so the test has
  // to poll for its end.
  await vi.waitUntil(() => store().requestsStatus === 'done');
  expect(store()).toMatchObject({ busy: null, requestsError: null });
  expect(store().requests[0]).toMatchObject({ id: created.request.id, title: '春を足す', status: 'previewed' });
});

test('an apply whose answer was lost shows as what it has become', async () => {
  const created = await newRequest();
  if (!created.ok) throw new Error(created.error);
  const { id } = created.request;
  // Only the answer is lost and the apply itself is carried out. The failed action reads the list
  // again, which is how the status below becomes applied.
  practice.trouble({ match: /POST .*\/apply/, drop: 'answer' });
  expect(await store().apply({ teamName, requestId: id, confirmation: environment })).toMatchObject({ ok: false });
  expect(shown(id)).toBe('applied');

  const letGo = practice.hold(/POST .*\/rollback/);
  const rolling = store().rollback({ teamName, requestId: id, confirmation: environment });
  // Another project takes over the list while the rollback is still held, so its record must not
  // slip in among the others.
  const others = store().loadRequests('fendral');
  letGo();
  expect(await rolling).toMatchObject({ ok: true, request: { status: 'rolled_back' } });
  await others;
  expect(store().requests.map(({ projectKey }) => projectKey)).toEqual(['fendral']);
});

test('what was written waits for its project, also after a new start', () => {
  store().setView({ teamName, environment });
  store().setEditor({ title: '書きかけ', rows: [newOperationRow({ path: 'items/' })] });
  store().setAssistant({ instruction: '休業日を足す' });
  store().setView({ teamName: 'TavinHR' });
  expect(store()).toMatchObject({ editor: { title: '', rows: [] }, assistant: { instruction: '' } });
  // The project is the same by its key.
  store().setView({ teamName: 'pelorin' });
  expect(store()).toMatchObject({ editor: { title: '書きかけ', rows: [{ path: 'items/' }] } });
  expect(store().assistant.instruction).toBe('休業日を足す');
});

test('a draft of the AI adds to what was typed, unless its target has changed meanwhile', async () => {
  store().setView({ teamName, environment });
  store().resetEditor({ title: '自分の題名', purpose: '', operations: [operation] });
  // Blanks alone are trimmed to nothing, and the run ends before it asks.
  store().setAssistant({ instruction: ' ' });
  await store().runAssistant(teamName, environment);
  expect(store().assistant.answer).toBeNull();

  store().setAssistant({ instruction: '夏季休業の予備日を足す' });
  // The second call finds the assistant busy and returns, so the draft is taken once: one typed
  // row and two drafted ones make three.
  await Promise.all([store().runAssistant(teamName, environment), store().runAssistant(teamName, environment)]);
  expect(store().assistant).toMatchObject({
    busy: false,
    answerOpen: false,
    message: { kind: 'ok', text: expect.stringMatching(/^操作案を取り込みました\(2件\)/) },
  });
  // A typed title is kept, while the empty purpose is filled from the draft.
  expect(store().editor.title).toBe('自分の題名');
  expect(store().editor.purpose).toMatch(/^夏季休業/);
  expect(store().editor.rows.map(({ op }) => op)).toEqual(['create', 'update', 'create']);

  const running = store().runAssistant(teamName, environment);
  store().setView({ environment: 'production' });
  await running;
  expect(store().assistant).toMatchObject({ answerOpen: true, message: { kind: 'error' } });
  // Still the three rows from before: the late answer is opened for reading but adds nothing.
  expect(store().editor.rows).toHaveLength(3);
});
