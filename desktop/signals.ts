/**
 * What the abilities of this folder tell each other without importing one another: the windows know
 * when the last one has closed, the application knows when everything ends.
 */

type Listener = () => Promise<void> | void;

function signal() {
  const listeners = new Set<Listener>();
  return {
    on(listener: Listener): void {
      listeners.add(listener);
    },
    /** Resolves when the work of every listener has ended, whether or not it succeeded. */
    async send(): Promise<void> {
      await Promise.allSettled([...listeners].map(async (listener) => listener()));
    },
  };
}

/** Sent by `windows` when no window is open any more. */
export const allWindowsClosed = signal();

/** Sent by `app` just before the process ends; the open window closes and stores what its page keeps. */
export const ending = signal();
