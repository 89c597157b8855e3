import { failureText } from '#shared/lib/failure';
import type { PayloadOf, PushChannel, ReplyOf, RequestChannel } from './channels';

/** The page that made a request. Pushes to a page that has gone are dropped. */
export interface Caller {
  send(channel: string, payload?: unknown): void;
}

type Handler = (input: unknown, caller: Caller) => unknown;

type Success<Channel extends RequestChannel> = Omit<Extract<ReplyOf<Channel>, { ok: true }>, 'ok'>;
/** Answers without data may simply return. */
type Data<Channel extends RequestChannel> = keyof Success<Channel> extends never
  ? Success<Channel> | void
  : Success<Channel>;

const handlers = new Map<string, Handler>();

/** Binds a channel whose handler gives the whole reply. A failure fails the page's call. */
export function handle<Channel extends RequestChannel>(
  channel: Channel,
  handler: (input: unknown, caller: Caller) => ReplyOf<Channel> | Promise<ReplyOf<Channel>>,
): void {
  if (handlers.has(channel)) throw new Error(`${channel} has two handlers`);
  handlers.set(channel, handler);
}

/**
 * Binds a channel that answers with a result record: what the handler returns stands beside `ok` true,
 * what it throws becomes `ok` false with the failure's own message, or `fallback` when it has none.
 */
export function answer<Channel extends RequestChannel>(
  channel: Channel,
  fallback: string,
  handler: (input: unknown, caller: Caller) => Data<Channel> | Promise<Data<Channel>>,
): void {
  handle(channel, async (input, caller) => {
    try {
      return {
        ok: true,
        ...(await handler(input, caller)),
      } as ReplyOf<Channel>;
    } catch (error) {
      return {
        ok: false,
        error: failureText(error, fallback),
      } as ReplyOf<Channel>;
    }
  });
}

export function push<Channel extends PushChannel>(
  page: Caller,
  channel: Channel,
  ...payload: PayloadOf<Channel> extends undefined ? [] : [PayloadOf<Channel>]
): void {
  page.send(channel, payload[0]);
}

/** Answers one request of a page. What only developers understand stays on this side. */
export async function dispatch(channel: string, input: unknown, caller: Caller): Promise<unknown> {
  const handler = handlers.get(channel);
  if (!handler) throw new Error(`${channel} has no handler`);
  try {
    return await handler(input, caller);
  } catch (error) {
    throw new Error(failureText(error, '処理に失敗しました'));
  }
}

/** Called once everything is registered: a channel without a handler is a mistake in the program. */
export function checkAllBound(channels: readonly RequestChannel[]): void {
  const missing = channels.filter((channel) => !handlers.has(channel));
  if (missing.length > 0) throw new Error(`No handler for ${missing.join(', ')}`);
}
