/*
 * Holds a pause request open and checks that quiet readings begun before and during it leave the
 * shown `pausing` alone, until the request's own reply sets `paused`.
 */
import { expect, test } from 'vitest';
import { startTestPage } from '../../practice/testPage';
import { registerWorkflowControlHandlers } from '../../service/operations';

const { practice } = await startTestPage();
registerWorkflowControlHandlers();
const { useWorkflowControlStore } = await import('./workflowControlStore');

test('readings beside a pause do not offer the pause once more', async () => {
  const store = useWorkflowControlStore.getState;
  await store().load('pelorin');
  expect(store().status?.mode).toBe('running');
  const letGo = practice.hold('PUT /api/quillmark');
  const begunBefore = store().load('pelorin', { quiet: true });
  const pause = store().request({ teamName: 'pelorin', action: 'pause', actor: '佐倉さぎり' });
  // The second reading returns at once, since `request` has set `changing` to this project.
  await Promise.all([begunBefore, store().load('pelorin', { quiet: true })]);
  expect(store().status?.mode).toBe('pausing');
  letGo();
  await pause;
  expect(store().status?.mode).toBe('paused');
});
