import type { Readable, Writable } from 'node:stream';
import type { CDPSession } from 'playwright-core';

/**
 * A conversation over the browser's debugging pipe: with the browser itself, or with one page in it. `send` fails
 * with the browser's own text, or when the browser has ended.
 */
export type Session = Pick<CDPSession, 'send' | 'on'>;

export interface Pipe extends Session {
  /** The conversation with a page to which the browser has attached us. */
  session(id: string): Session;
  onClose(listener: () => void): void;
}

interface Message {
  id?: number;
  sessionId?: string;
  method?: string;
  params?: unknown;
  result?: unknown;
  error?: { message: string };
}

/** Speaks the browser's debugging protocol: JSON texts, each ended by a zero byte. */
export function openPipe(toBrowser: Writable, fromBrowser: Readable): Pipe {
  const pending = new Map<number, { resolve: (result: never) => void; reject: (error: Error) => void }>();
  const listeners = new Map<string, ((parameters: never) => void)[]>();
  const closeListeners: (() => void)[] = [];
  let lastId = 0;
  let closed = false;

  const receive = (text: string) => {
    const message = JSON.parse(text) as Message;
    if (message.id !== undefined) {
      const call = pending.get(message.id);
      pending.delete(message.id);
      if (message.error) call?.reject(new Error(message.error.message));
      else call?.resolve(message.result as never);
      return;
    }
    const key = `${message.sessionId ?? ''} ${message.method}`;
    for (const listener of listeners.get(key) ?? []) listener(message.params as never);
  };

  const close = () => {
    if (closed) return;
    closed = true;
    for (const call of pending.values()) call.reject(new Error('The browser has ended'));
    pending.clear();
    for (const listener of closeListeners) listener();
  };

  // A message of several megabytes arrives in many chunks: they are joined once, at its end.
  let begun: Buffer[] = [];
  fromBrowser.on('data', (chunk: Buffer) => {
    let start = 0;
    for (let end = chunk.indexOf(0); end !== -1; end = chunk.indexOf(0, start)) {
      begun.push(chunk.subarray(start, end));
      const text = Buffer.concat(begun).toString();
      begun = [];
      start = end + 1;
      receive(text);
    }
    if (start < chunk.length) begun.push(chunk.subarray(start));
  });
  fromBrowser.on('close', close);
  fromBrowser.on('error', close);
  toBrowser.on('error', close);

  const session = (sessionId?: string): Session => {
    const self = {
      send: (method: string, params?: unknown) =>
        new Promise((resolve, reject) => {
          if (closed) return reject(new Error('The browser has ended'));
          const id = ++lastId;
          pending.set(id, { resolve, reject });
          toBrowser.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
        }),
      on: (event: string, listener: (parameters: never) => void) => {
        const key = `${sessionId ?? ''} ${event}`;
        listeners.set(key, [...(listeners.get(key) ?? []), listener]);
        return self;
      },
    };
    return self as unknown as Session;
  };

  return { ...session(), session, onClose: (listener) => closeListeners.push(listener) };
}
