import type { ToPage, ToService } from './page-bridge';
import type { Session } from './pipe';

/** Longer texts cross faster in pieces: the browser works on one while the next is under way. */
const PIECE_LENGTH = 32_768;

export interface Bridge {
  /** Dropped while no page of the console is there to hear it. */
  push(channel: string, payload?: unknown): void;
}

/** The service's end of the bridge. `wire` is the name of the way to it on the page's global scope. */
export async function openBridge(
  session: Session,
  wire: string,
  answer: (channel: string, argument: unknown) => Promise<unknown>,
): Promise<Bridge> {
  /** The page's receiving function. Every load of the page brings a new one; replies go to the load that asked. */
  let receiver: Promise<string | undefined> = Promise.resolve(undefined);

  async function takeReceiver(contextId: number): Promise<string | undefined> {
    const expression = `(() => { const receive = ${wire}; delete globalThis.${wire}; return receive; })()`;
    const taken = await session.send('Runtime.evaluate', { expression, contextId }).catch(() => null);
    return taken?.result.objectId;
  }

  async function post(to: typeof receiver, message: ToPage): Promise<void> {
    const text = JSON.stringify(message);
    const objectId = await to;
    if (objectId === undefined) return;
    for (let start = 0; start < text.length; start += PIECE_LENGTH) {
      const piece = JSON.stringify(text.slice(start, start + PIECE_LENGTH));
      const isLast = start + PIECE_LENGTH >= text.length;
      // The text stands outside the function's body, which the browser would read twice.
      const functionDeclaration = `((piece) => function () { this(piece, ${isLast}); })(${piece})`;
      // Fails when the page has just been reloaded or closed: nobody waits for the message then.
      session.send('Runtime.callFunctionOn', { objectId, functionDeclaration, silent: true }).catch(() => {});
    }
  }

  session.on('Runtime.bindingCalled', async ({ payload, executionContextId }) => {
    const message = JSON.parse(payload) as ToService;
    if ('ready' in message) {
      receiver = takeReceiver(executionContextId);
      return;
    }
    const { id, channel, argument } = message;
    const asker = receiver;
    try {
      await post(asker, { id, reply: await answer(channel, argument) });
    } catch (error) {
      await post(asker, { id, failure: error instanceof Error ? error.message : String(error) });
    }
  });
  await session.send('Runtime.enable');
  await session.send('Runtime.addBinding', { name: wire });
  return { push: (channel, payload) => void post(receiver, { channel, payload }) };
}
