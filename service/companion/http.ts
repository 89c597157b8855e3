import { once } from 'node:events';
import type { Server, ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';

/** What both servers for phones have in common. */

const HEADERS = {
  'Cache-Control': 'no-store',
  'Content-Type': 'application/json; charset=utf-8',
  'X-Content-Type-Options': 'nosniff',
};

export function json(response: ServerResponse, status: number, value: unknown, headers?: Record<string, string>): void {
  response.statusCode = status;
  response.setHeaders(new Headers({ ...HEADERS, ...headers }));
  response.end(JSON.stringify(value));
}

/** More than all phones need. Whoever is in the network may connect, and each connection costs an open file. */
const MOST_CONNECTIONS = 100;

/** Gives the port; 0 leaves its choice to the system. */
export async function listen(server: Server, port: number, host = '0.0.0.0'): Promise<number> {
  server.maxConnections = MOST_CONNECTIONS;
  server.listen(port, host);
  await once(server, 'listening');
  return (server.address() as AddressInfo).port;
}

/** Cuts what is still connected: a phone that keeps its connection open must not keep anybody waiting. */
export const close = (server: Server): Promise<void> =>
  new Promise((resolve) => {
    server.close(() => resolve());
    server.closeAllConnections();
  });
