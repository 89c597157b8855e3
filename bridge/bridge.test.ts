/*
 * Joins the page's end and the service's end in one process and checks what crosses between them.
 * A call goes from the bridge through a JSON copy into dispatch, and its reply returns through
 * another; a push goes through page.send to the listeners kept for its channel. The tests share
 * that listener map and the registered handlers, so a channel answered in one test is taken for
 * the next.
 */
import { expect, test, vi } from 'vitest';
import { Failure } from '#shared/lib/failure';
import { createBridge } from './page';
import { answer, dispatch, handle, push } from './service';

type Listener = (payload?: unknown) => void;
const listeners = new Map<string, Set<Listener>>();
const page = {
  send(channel: string, payload?: unknown) {
    for (const hear of listeners.get(channel) ?? []) hear(payload);
  },
};

/** Both ends, joined like the real ones: what passes between them is JSON. */
const bridge = createBridge({
  request: async (channel, argument) => {
    // JSON has no undefined, and JSON.parse would throw on it, so a call without an argument goes
    // round the copy.
    const sent = argument === undefined ? undefined : JSON.parse(JSON.stringify(argument));
    const reply = await dispatch(channel, sent, page);
    return reply === undefined ? undefined : JSON.parse(JSON.stringify(reply));
  },
  listen: (channel, listener) => {
    const all = listeners.get(channel) ?? new Set();
    listeners.set(channel, all.add(listener));
    return () => all.delete(listener);
  },
});

test('a call reaches its handler, and the page gets the reply as its record', async () => {
  const fetched = vi.fn();
  // The second argument is the text for unexpected errors; here the message of the Failure must
  // win over it.
  answer('board:fetch', '失敗', (input) => {
    fetched(input);
    throw new Failure('混み合っています');
  });
  expect(await bridge.fetchBoard('PelorinTeam')).toEqual({ ok: false, error: '混み合っています' });
  await bridge.fetchBoard('PelorinTeam', { completedVisibleDays: 3 });
  expect(fetched.mock.calls).toEqual([['PelorinTeam'], [{ teamName: 'PelorinTeam', completedVisibleDays: 3 }]]);
});

test('what only developers understand stays in the service, and a reply of another shape fails the call', async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  answer('updater:check', '更新を確認できませんでした', () => {
    throw new TypeError('x is not a function');
  });
  expect(await bridge.checkForUpdate()).toEqual({ ok: false, error: '更新を確認できませんでした' });
  expect(logged).toHaveBeenCalledOnce();

  handle('app:getVersion', () => 7 as never);
  await expect(bridge.getAppVersion()).rejects.toThrow();
  expect(() => handle('app:getVersion', () => '1.0.0')).toThrow('two handlers');
});

test('listeners of one push come and go on their own, and hear only what fits', () => {
  const [first, second] = [vi.fn(), vi.fn()];
  const stop = bridge.onNavCommand(first);
  bridge.onNavCommand(second);
  push(page, 'nav:command', 'back');
  stop();
  push(page, 'nav:command', 'forward');
  // Sent past push, whose types would refuse the word, so that the check on the page's side has to
  // drop it.
  page.send('nav:command', 'sideways');
  expect(first.mock.calls).toEqual([['back']]);
  expect(second.mock.calls).toEqual([['back'], ['forward']]);
});
