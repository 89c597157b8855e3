type Send = (channel: string, payload: unknown) => void;
type Dispatch = (channel: string, argument: unknown, page: { send: Send }) => Promise<unknown>;

/**
 * For tests of the page: joins it to the service of this process, so that every reply is a real one. Load what belongs
 * to the page after this call. Gives the page's storage.
 */
export function joinPage(dispatch: Dispatch): Map<string, string> {
  const listeners = new Map<string, (payload: unknown) => void>();
  const send: Send = (channel, payload) => listeners.get(channel)?.(payload);
  const stored = new Map<string, string>();
  Object.assign(globalThis, {
    desktopBridge: {
      request: async (channel: string, argument?: unknown) =>
        dispatch(channel, argument && JSON.parse(JSON.stringify(argument)), { send }),
      listen: (channel: string, listener: (payload: unknown) => void) => {
        listeners.set(channel, listener);
        return () => {};
      },
    },
    localStorage: {
      getItem: (key: string) => stored.get(key) ?? null,
      setItem: (key: string, value: string) => stored.set(key, value),
      removeItem: (key: string) => stored.delete(key),
    },
  });
  return stored;
}
