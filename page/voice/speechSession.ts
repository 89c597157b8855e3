/** One unit of speaking. At most one runs in the page: whoever begins another one ends it. */
export interface SpeechSession {
  readonly signal: AbortSignal;
  /** Settles when the speaking has ended, by itself or not. */
  readonly done: Promise<void>;
  cancel(): void;
  finish(): void;
}

let activeSession: SpeechSession | null = null;

/** Stops whatever the page is saying and begins anew. */
export function beginSession(): SpeechSession {
  activeSession?.cancel();
  const controller = new AbortController();
  let tellDone = () => {};
  const done = new Promise<void>((resolve) => {
    tellDone = resolve;
  });
  const session: SpeechSession = {
    signal: controller.signal,
    done,
    cancel: () => {
      controller.abort();
      session.finish();
    },
    finish: () => {
      if (activeSession === session) activeSession = null;
      tellDone();
    },
  };
  activeSession = session;
  return session;
}

/** Waits until the page is silent, or until nobody is interested any more. */
export async function waitForSpeechIdle(signal?: AbortSignal): Promise<void> {
  while (activeSession && !signal?.aborted) await untilCancelled(activeSession.done, signal);
}

/** What the work gives, or undefined as soon as it is cancelled. */
export function untilCancelled<Result>(work: Promise<Result>, signal?: AbortSignal): Promise<Result | undefined> {
  return new Promise((resolve, reject) => {
    const cancel = () => resolve(undefined);
    if (signal?.aborted) cancel();
    signal?.addEventListener('abort', cancel, { once: true });
    work.then(resolve, reject).finally(() => signal?.removeEventListener('abort', cancel));
  });
}
