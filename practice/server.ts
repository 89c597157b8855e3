import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import { site } from '#shared/site';
import { type SampleLogin, sampleLogins } from './login';
import { type Arrived, createRouter, type Destination, envelope, json, Refusal, Reply } from './service';
import { makeServices } from './services';
import { createWorld, type World, type WorldOptions } from './world';

/** The real host of a request that was sent here instead. */
export const HOST_HEADER = 'x-practice-host';

export interface PracticeOptions extends WorldOptions {
  /** 0 takes a free port. */
  port?: number;
}

/** A request as tests look at it. */
interface SeenRequest {
  method: string;
  host: string;
  /** Path and query as sent. */
  url: string;
  headers: Readonly<Record<string, string | string[] | undefined>>;
  /** The JSON value of a JSON body, the bytes of any other, null without one. */
  body: unknown;
  /** Null while the answer is still out, and when the connection was cut. */
  status: number | null;
}

/** Trouble that the next matching requests meet. */
export interface Trouble {
  /** Looked for in the method and the path with its query, such as "PATCH /api/tickets/". */
  match: string | RegExp;
  /** How many requests it strikes; 1 unless given. */
  times?: number;
  /** Waits this many milliseconds, or for this promise, before the request is worked on. */
  delay?: number | Promise<unknown>;
  /** Cuts the connection: before anything was done, or after the work, in place of the answer. */
  drop?: 'request' | 'answer';
  /** Refuses with this status, in the form of the service asked. */
  reply?: { status: number; error?: string; headers?: Record<string, string> };
  /** Sends this text in place of the answer's body. */
  body?: string;
}

export interface Practice {
  origin: string;
  logins: readonly SampleLogin[];
  /** Everything that arrived, oldest first. */
  requests: readonly SeenRequest[];
  /** What the services hold, to look at. */
  world: Readonly<World>;
  /** Asks for trouble; the function returned ends it early. */
  trouble(trouble: Trouble): () => void;
  /** Holds the next matching requests back until the function returned is called. */
  hold(match: Trouble['match'], trouble?: Omit<Trouble, 'match' | 'delay'>): () => void;
  close(): Promise<void>;
}

const REQUESTS_KEPT = 5000;

export async function startPractice(options: PracticeOptions = {}): Promise<Practice> {
  const world = createWorld(options);
  const services = makeServices(world);
  const route = createRouter(services);
  const requests: SeenRequest[] = [];
  const troubles: { trouble: Trouble; left: number }[] = [];

  const server = createServer((incoming, outgoing) => {
    respond(incoming, outgoing).catch(() => {
      // The console hung up, or a test let the delay it asked for fail.
      outgoing.destroy();
    });
  });

  async function respond(incoming: IncomingMessage, outgoing: ServerResponse) {
    const request = await arrived(incoming);
    if (request.path === '/practice/hello') {
      send(outgoing, json(200, { practice: true, logins: sampleLogins }));
      return;
    }
    const seen = record(request);
    requests.push(seen);
    if (requests.length > REQUESTS_KEPT) requests.shift();

    const destination = route(request.method, request.host, request.path) ?? nowhere(request.host);
    const trouble = takeTrouble(`${request.method} ${request.url}`);
    if (trouble?.delay !== undefined) {
      await (typeof trouble.delay === 'number' ? sleep(trouble.delay) : trouble.delay);
    }
    if (trouble?.drop === 'request') {
      outgoing.destroy();
      return;
    }
    const reply = trouble?.reply ? refusal(destination, trouble.reply) : await answer(request, destination);
    if (trouble?.drop === 'answer') {
      outgoing.destroy();
      return;
    }
    seen.status = reply.status;
    send(outgoing, trouble?.body === undefined ? reply : new Reply(reply.status, trouble.body, reply.headers));
  }

  /** An address that a host does not have is refused in the form of its first service. */
  function nowhere(host: string): Destination {
    const form = services.find((service) => service.host === host)?.form ?? envelope;
    const text = host === site.PLATFORM_HOST ? '見つかりません' : 'Not Found';
    return { form, handler: () => form.refuse(404, text), param: () => '' };
  }

  function takeTrouble(line: string): Trouble | undefined {
    const index = troubles.findIndex(({ trouble: { match } }) =>
      typeof match === 'string' ? line.includes(match) : match.test(line),
    );
    const entry = troubles[index];
    if (entry && --entry.left <= 0) troubles.splice(index, 1);
    return entry?.trouble;
  }

  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(options.port ?? 0, '127.0.0.1', resolve);
  });

  function trouble(trouble: Trouble) {
    const entry = { trouble, left: trouble.times ?? 1 };
    troubles.push(entry);
    return () => {
      const index = troubles.indexOf(entry);
      if (index >= 0) troubles.splice(index, 1);
    };
  }

  return {
    origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    logins: sampleLogins,
    requests,
    world,
    trouble,
    hold(match, more) {
      let letGo = () => {};
      const delay = new Promise<void>((resolve) => {
        letGo = resolve;
      });
      trouble({ ...more, match, delay });
      return letGo;
    },
    close: () =>
      new Promise((resolve) => {
        server.close(() => resolve());
        server.closeAllConnections();
      }),
  };
}

async function answer(request: Arrived, { form, handler, param }: Destination): Promise<Reply> {
  try {
    const data = await handler({ ...request, param });
    return data instanceof Reply ? data : form.answer(data);
  } catch (error) {
    if (error instanceof Refusal) return form.refuse(error.status, error.message);
    console.error(error);
    return form.refuse(500, 'サーバーで問題が発生しました');
  }
}

function refusal({ form }: Destination, { status, error, headers }: NonNullable<Trouble['reply']>): Reply {
  const reply = form.refuse(status, error ?? '練習用の失敗です');
  return new Reply(status, reply.body, { ...reply.headers, ...headers });
}

async function arrived(incoming: IncomingMessage): Promise<Arrived> {
  const chunks: Buffer[] = [];
  for await (const chunk of incoming) chunks.push(chunk);
  const url = incoming.url ?? '/';
  const [path = '/', query = ''] = url.split(/\?(.*)/s);
  return {
    method: incoming.method ?? 'GET',
    host: String(incoming.headers[HOST_HEADER] ?? site.PLATFORM_HOST),
    url,
    path,
    query: new URLSearchParams(query),
    headers: incoming.headers,
    body: Buffer.concat(chunks),
    param: () => '',
  };
}

const record = ({ method, host, url, headers, body }: Arrived): SeenRequest => ({
  method,
  host,
  url,
  headers,
  body: seenBody(body, headers['content-type']),
  status: null,
});

/** GitHub calls carry JSON without naming its type. */
function seenBody(body: Buffer, type: string | undefined): unknown {
  if (body.length === 0) return null;
  if (type && !type.includes('json') && !type.startsWith('text/')) return body;
  const text = body.toString('utf8');
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

function send(outgoing: ServerResponse, reply: Reply) {
  const body = typeof reply.body === 'string' ? Buffer.from(reply.body) : reply.body;
  const hasBody = reply.status !== 204 && reply.status !== 304;
  outgoing.writeHead(reply.status, hasBody ? { ...reply.headers, 'content-length': String(body.length) } : {});
  outgoing.end(hasBody ? body : undefined);
}
