import type { Agent, RequestInit, Response } from 'undici';

/**
 * The one place that decides where bytes go. Records, links and messages always name the real
 * addresses; in practice mode their requests reach the practice platform on this computer instead.
 */
export interface Route {
  address: string;
  headers: Record<string, string>;
}

/** Login tokens travel with these requests, so only this computer may take the platform's place. */
function practiceOrigin(): string | null {
  const address = process.env.QUILLMARK_PRACTICE;
  if (!address) return null;
  const url = new URL(address);
  if (!['127.0.0.1', 'localhost', '[::1]'].includes(url.hostname)) {
    throw new Error('QUILLMARK_PRACTICE must name an address of this computer');
  }
  return url.origin;
}

/** Where a request to an outside address really goes, and the headers that takes. */
export function routeTo(address: string): Route {
  const practice = practiceOrigin();
  if (!practice) return { address, headers: {} };
  const url = new URL(address);
  return {
    address: `${practice}${url.pathname}${url.search}`,
    headers: { 'x-practice-host': url.host },
  };
}

const SILENCE_MS = 30_000;

/** Connections by how long their server may say nothing. */
const connections = new Map<number, Agent>();

export interface OutsideRequest extends RequestInit {
  /** Milliseconds without a byte after which the server is given up; 30 s unless given. */
  silence?: number;
}

/**
 * A request to the outside world. Rejects when no reply arrives: a server that accepts the connection
 * and then says nothing must not freeze the console.
 */
export async function fetchOutside(
  address: string,
  { silence = SILENCE_MS, ...init }: OutsideRequest = {},
): Promise<Response> {
  const route = routeTo(address);
  // Loaded with the first request, because the window is not to wait for it.
  const { Agent, fetch } = await import('undici');
  const dispatcher =
    connections.get(silence) ??
    new Agent({ connect: { timeout: Math.min(silence, 10_000) }, headersTimeout: silence, bodyTimeout: silence });
  connections.set(silence, dispatcher);
  const headers = { ...(init.headers as Record<string, string> | undefined), ...route.headers };
  return fetch(route.address, { dispatcher, ...init, headers });
}

const NOT_CONNECTED = new Set([
  'EAI_AGAIN',
  'ECONNREFUSED',
  'EHOSTUNREACH',
  'ENETUNREACH',
  'ENOTFOUND',
  'UND_ERR_CONNECT_TIMEOUT',
]);

/**
 * Whether a request failed before it reached anybody, and may be sent again without doing anything twice.
 * Looks at what the failure was caused by.
 */
export function wasNeverSent(error: unknown): boolean {
  for (let cause = error; cause instanceof Error; cause = cause.cause) {
    if ('code' in cause && NOT_CONNECTED.has(String(cause.code))) return true;
  }
  return false;
}

export type { Response };
