import { dispatch } from '#bridge/service';
import type { AppSettings } from '#shared/core/settings';
import type { PracticeOptions } from './server';
import { startTestProfile, type TestProfile } from './testProfile';

interface TestPage extends TestProfile {
  /** What the user who is logged in has saved. */
  settings: AppSettings;
  /** The page's storage. */
  stored: Map<string, string>;
}

/**
 * What a test file of the page's stores needs around it: a profile with its user logged in, and a page that is joined
 * to the service of this process, so that every reply is a real one. Register the handlers that the page calls, and
 * load what belongs to the page after this call.
 */
export async function startTestPage({
  settings,
  ...options
}: PracticeOptions & { settings?: Partial<AppSettings> } = {}): Promise<TestPage> {
  const profile = await startTestProfile(options);
  return { ...profile, settings: await profile.signIn(settings), stored: joinPage() };
}

/** The page's end of the bridge and its storage alone, for tests that need nobody's data. Gives the storage. */
export function joinPage(): Map<string, string> {
  const listeners = new Map<string, (payload: unknown) => void>();
  const send = (channel: string, payload?: unknown) => listeners.get(channel)?.(payload);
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
