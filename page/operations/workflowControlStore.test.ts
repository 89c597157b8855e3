import { expect, test } from 'vitest';
import { dispatch } from '#bridge/service';
import { startTestProfile } from '../../practice/testProfile';
import { saveApiKey } from '../../service/core';
import { registerWorkflowControlHandlers } from '../../service/operations';

const { practice } = await startTestProfile();
registerWorkflowControlHandlers();
await saveApiKey(practice.logins[0]?.token ?? '');
const request = async (channel: string, argument?: unknown) => dispatch(channel, argument, { send: () => {} });
Object.assign(globalThis, { desktopBridge: { request, listen: () => () => {} } });
const { useWorkflowControlStore } = await import('./workflowControlStore');

test('readings beside a pause do not offer the pause once more', async () => {
  const store = useWorkflowControlStore.getState;
  await store().load('pelorin');
  expect(store().status?.mode).toBe('running');
  let letGo = () => {};
  const delay = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  practice.trouble({ match: 'PUT /api/quillmark', delay });
  const begunBefore = store().load('pelorin', { quiet: true });
  const pause = store().request({ teamName: 'pelorin', action: 'pause', actor: '佐倉さぎり' });
  await Promise.all([begunBefore, store().load('pelorin', { quiet: true })]);
  expect(store().status?.mode).toBe('pausing');
  letGo();
  await pause;
  expect(store().status?.mode).toBe('paused');
});
