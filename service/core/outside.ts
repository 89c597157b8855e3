import { Agent, fetch, type RequestInit, type Response } from 'undici';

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

/** Connections that give a server up after it has said nothing for `silence` milliseconds. */
export const connectionsFor = (silence: number) =>
  new Agent({ connect: { timeout: Math.min(silence, 10_000) }, headersTimeout: silence, bodyTimeout: silence });

const connections = connectionsFor(30_000);

/**
 * A request to the outside world. Rejects when no reply arrives: a server that accepts the connection
 * and then says nothing must not freeze the console. Slower services bring connections of their own.
 */
export async function fetchOutside(address: string, init: RequestInit = {}): Promise<Response> {
  const route = routeTo(address);
  const headers = {
    ...(init.headers as Record<string, string> | undefined),
    ...route.headers,
  };
  return fetch(route.address, { dispatcher: connections, ...init, headers });
}

export type { RequestInit, Response };
