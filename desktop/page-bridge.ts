/** The page's end of the bridge. The page itself finds it as `desktopBridge`. */
export interface PageBridge {
  /** Rejects with the message of the service's failure. */
  request(channel: string, argument?: unknown): Promise<unknown>;
  listen(channel: string, listener: (payload?: unknown) => void): () => void;
}

/** What crosses the bridge, either way, as JSON. */
export type ToService = { ready: true } | { id: number; channel: string; argument?: unknown };
export type ToPage = { id: number; reply?: unknown; failure?: string } | { channel: string; payload?: unknown };

/**
 * Runs in the page before any script of its own. `wire` is the name under which the browser has put the way to the
 * service on the global scope; it is taken off at once, everywhere, and only the console's own page gets a bridge.
 * In its place stands the way back, until the service takes that.
 */
export function joinBridge(wire: string, origin: string): PageBridge | null {
  const scope = globalThis as unknown as Record<string, unknown>;
  const sendText = scope[wire] as (text: string) => void;
  delete scope[wire];
  if (window !== window.top || location.origin !== origin) return null;

  const send = (message: ToService) => sendText(JSON.stringify(message));
  const waiting = new Map<number, { resolve(reply: unknown): void; reject(error: Error): void }>();
  const listeners = new Map<string, Set<(message: { payload?: unknown }) => void>>();
  let lastId = 0;
  let begun = '';

  const receive = (piece: string, isLast: boolean) => {
    begun += piece;
    if (!isLast) return;
    const message = JSON.parse(begun) as ToPage;
    begun = '';
    if ('channel' in message) {
      for (const hear of [...(listeners.get(message.channel) ?? [])]) hear(message);
      return;
    }
    const call = waiting.get(message.id);
    waiting.delete(message.id);
    if (message.failure === undefined) call?.resolve(message.reply);
    else call?.reject(new Error(message.failure));
  };

  const bridge: PageBridge = Object.freeze({
    request: (channel: string, argument?: unknown) =>
      new Promise((resolve, reject) => {
        const id = ++lastId;
        send({ id, channel, argument });
        waiting.set(id, { resolve, reject });
      }),
    listen: (channel: string, listener: (payload?: unknown) => void) => {
      const hear = (message: { payload?: unknown }) => {
        try {
          if ('payload' in message) listener(message.payload);
          else listener();
        } catch (error) {
          reportError(error);
        }
      };
      const all = listeners.get(channel) ?? new Set();
      listeners.set(channel, all.add(hear));
      return () => void all.delete(hear);
    },
  });

  Object.defineProperty(scope, wire, { value: receive, configurable: true });
  send({ ready: true });
  return bridge;
}
