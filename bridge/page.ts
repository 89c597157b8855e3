import type { z } from '#shared/lib/schema';
import { pushes, requests } from './channels';

/** What the desktop layer leaves on the page's global scope. */
interface DesktopBridge {
  request(channel: string, argument?: unknown): Promise<unknown>;
  listen(channel: string, listener: (payload?: unknown) => void): () => void;
}

type Requests = typeof requests;
type Pushes = typeof pushes;

type Bridge = {
  readonly [Method in keyof Requests]: (
    ...args: Parameters<Requests[Method]['argument']>
  ) => Promise<z.output<Requests[Method]['reply']>>;
} & {
  readonly [Method in keyof Pushes]: (listener: (payload: z.output<Pushes[Method]['payload']>) => void) => () => void;
};

/**
 * The page's only way to the service process: one method a request channel, one subscription a push.
 * A reply that does not match its record fails the call like a refusal; a push that does not match is dropped.
 */
export function createBridge(desktop: DesktopBridge): Bridge {
  const methods = Object.entries(requests).map(([name, row]) => {
    const toArgument = row.argument as (...args: unknown[]) => unknown;
    const call = async (...args: unknown[]) => row.reply.parse(await desktop.request(row.channel, toArgument(...args)));
    return [name, call];
  });
  const subscriptions = Object.entries(pushes).map(([name, row]) => {
    const subscribe = (listener: (payload: unknown) => void) =>
      desktop.listen(row.channel, (payload) => {
        const read = row.payload.safeParse(payload);
        if (read.success) listener(read.data);
      });
    return [name, subscribe];
  });
  return Object.freeze(Object.fromEntries([...methods, ...subscriptions])) as Bridge;
}

const scope = globalThis as {
  desktopBridge?: DesktopBridge;
  quillmark?: Bridge;
};

function takeBridge(): Bridge {
  const desktop = scope.desktopBridge ?? {
    request: () => Promise.reject(new Error('コンソールの画面の外では使えません')),
    listen: () => () => {},
  };
  const bridge = createBridge(desktop);
  Reflect.deleteProperty(scope, 'desktopBridge');
  Object.defineProperty(scope, 'quillmark', { value: bridge });
  return bridge;
}

export const quillmark = takeBridge();
