import { Agent, fetch, type RequestInit, type Response } from 'undici';

/**
 * The one place that decides where bytes go. Records, links and messages always name the real
 * addresses; in practice mode their requests reach the practice platform on this computer instead.
 */
const practice = practiceOrigin(process.env.QUILLMARK_PRACTICE);

/** Login tokens travel with these requests, so only this computer may take the platform's place. */
function practiceOrigin(address: string | undefined): string | null {
  if (!address) return null;
  const url = new URL(address);
  if (!['127.0.0.1', 'localhost', '[::1]'].includes(url.hostname)) {
    throw new Error('QUILLMARK_PRACTICE must name an address of this computer');
  }
  return url.origin;
}

export interface Route {
  address: string;
  headers: Record<string, string>;
}

/** Where a request to an outside address really goes, and the headers that takes. */
export function routeTo(address: string): Route {
  if (!practice) return { address, headers: {} };
  const url = new URL(address);
  return {
    address: `${practice}${url.pathname}${url.search}`,
    headers: { 'x-practice-host': url.host },
  };
}

/** A server that accepts the connection and then says nothing must not freeze the console. */
const connections = new Agent({
  connect: { timeout: 10_000 },
  headersTimeout: 30_000,
  bodyTimeout: 30_000,
});

/** A request to the outside world. Rejects when no reply arrives, after 30 s of silence at the latest. */
export function fetchOutside(address: string, init: RequestInit = {}): Promise<Response> {
  const route = routeTo(address);
  const headers = {
    ...(init.headers as Record<string, string> | undefined),
    ...route.headers,
  };
  return fetch(route.address, { dispatcher: connections, ...init, headers });
}

export type { RequestInit, Response };
