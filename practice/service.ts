import type { IncomingHttpHeaders } from 'node:http';
import type { z } from '#shared/lib/schema';
import type { World } from './world';

/** One request as it reached the practice server. */
export interface Arrived {
  method: string;
  /** The outside service that the console meant. */
  host: string;
  /** Path and query as sent. */
  url: string;
  path: string;
  query: URLSearchParams;
  headers: IncomingHttpHeaders;
  body: Buffer;
  /** The part of the path that a route calls `:name`. */
  param(name: string): string;
}

export class Reply {
  constructor(
    readonly status: number,
    readonly body: string | Buffer = '',
    readonly headers: Record<string, string> = {},
  ) {}
}

export const json = (status: number, value: unknown, headers: Record<string, string> = {}) =>
  new Reply(status, JSON.stringify(value), { 'content-type': 'application/json; charset=utf-8', ...headers });

/** Thrown by a handler to answer with a failure; the service's form says how it is written. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    message: string,
  ) {
    super(message);
  }
}

/** How a service writes its answers. */
export interface Form {
  answer(data: unknown): Reply;
  refuse(status: number, text: string): Reply;
}

/** What a handler returns is the answer's data, unless it is a ready reply. */
export type Handler = (request: Arrived) => unknown;
/** Handlers by method and path, such as "GET /api/projects/:key/board"; a last segment ":name*" takes the rest. */
export type Routes = Record<string, Handler>;

export interface Service {
  host: string;
  form: Form;
  routes: Routes;
}

export type MakeService = (world: World) => Service;

/** The form of all of the platform's JSON services. */
export const envelope: Form = {
  answer: (data) => json(200, { ok: true, data: data ?? null, error: null }),
  refuse: (status, text) => json(status, { ok: false, data: null, error: text }),
};

export function readJson<Schema extends z.ZodType>(request: Arrived, schema: Schema): z.output<Schema> {
  let value: unknown;
  try {
    value = JSON.parse(request.body.toString('utf8'));
  } catch {
    throw new Refusal(400, '本文がJSONではありません');
  }
  const parsed = schema.safeParse(value);
  if (!parsed.success) {
    const [issue] = parsed.error.issues;
    throw new Refusal(400, `入力が正しくありません(${issue?.path.join('.') || '本文'}: ${issue?.message})`);
  }
  return parsed.data;
}

export interface Destination {
  form: Form;
  handler: Handler;
  param: Arrived['param'];
}

/** Finds the first handler, in the order of the services, that takes a request. */
export function createRouter(services: readonly Service[]) {
  const table = services.flatMap(({ host, form, routes }) =>
    Object.entries(routes).map(([key, handler]) => ({ host, form, handler, ...compile(key) })),
  );
  return (method: string, host: string, path: string): Destination | null => {
    for (const row of table) {
      const match = row.method === method && row.host === host ? row.pattern.exec(path) : null;
      if (!match) continue;
      const params = new Map(row.names.map((name, index) => [name, decode(match[index + 1] ?? '')]));
      return { form: row.form, handler: row.handler, param: (name) => params.get(name) ?? '' };
    }
    return null;
  };
}

function compile(key: string) {
  const [method = '', path = ''] = key.split(' ');
  const names = [...path.matchAll(/:(\w+)/g)].map((match) => match[1] ?? '');
  const source = path
    .split('/')
    .map((part) => (part.startsWith(':') ? (part.endsWith('*') ? '(.+)' : '([^/]+)') : part.replace(/\./g, '\\.')))
    .join('/');
  return { method, names, pattern: new RegExp(`^${source}$`) };
}

/** A malformed address leads nowhere, as it stands. */
function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
