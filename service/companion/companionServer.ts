import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { Failure, failureText } from '#shared/lib/failure';
import { parseJson } from '#shared/lib/json';
import { companionSession } from '../core';
import { close, json, listen } from './http';

/** Where phones look first. */
const COMPANION_PORT = 47831;
const MAX_BODY_BYTES = 1024 * 1024;

/** What a phone can ask for, by path. */
export type CompanionRoutes = ReadonlyMap<string, (body: unknown) => Promise<unknown>>;

interface CompanionServerOptions {
  /** The login in whose name the phone with this token may ask; null for everybody else. */
  authorize(token: string): Promise<string | null>;
  routes: CompanionRoutes;
}

export interface CompanionServer {
  port: number;
  close(): Promise<void>;
}

class RequestError extends Failure {
  constructor(
    readonly status: number,
    message: string,
  ) {
    super(message);
  }
}

/** Takes in no more than a body may hold. What comes after it flows away, so that the refusal arrives. */
function readBytes(request: IncomingMessage): Promise<Buffer> {
  const tooLarge = new RequestError(413, 'リクエストが大きすぎます');
  if (Number(request.headers['content-length']) > MAX_BODY_BYTES) {
    request.resume();
    throw tooLarge;
  }
  return new Promise((resolve, reject) => {
    const parts: Buffer[] = [];
    let length = 0;
    request.on('data', (part: Buffer) => {
      length += part.length;
      if (length <= MAX_BODY_BYTES) parts.push(part);
      else reject(tooLarge);
    });
    request.on('end', () => resolve(Buffer.concat(parts)));
    request.on('error', () => reject(new RequestError(400, '通信が途中で切れました')));
  });
}

async function readBody(request: IncomingMessage): Promise<unknown> {
  const text = (await readBytes(request)).toString('utf8');
  const body = text === '' ? {} : parseJson(text);
  if (body === undefined) throw new RequestError(400, 'JSONの形式が正しくありません');
  return body;
}

/** Serves phones on the local network. Who may not ask learns nothing, not even which paths there are. */
export async function startMobileCompanionServer({
  authorize,
  routes,
}: CompanionServerOptions): Promise<CompanionServer> {
  async function ownerOf({ headers: { authorization = '' } }: IncomingMessage): Promise<string | null> {
    const scheme = 'Bearer ';
    if (!authorization.startsWith(scheme)) return null;
    return authorize(authorization.slice(scheme.length)).catch(() => null);
  }

  async function respond(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const refuse = (status: number, error: string, headers?: Record<string, string>) =>
      json(response, status, { ok: false, error }, headers);

    const owner = await ownerOf(request);
    if (owner === null) return refuse(401, 'unauthorized');
    if (request.method !== 'POST') return refuse(405, 'method_not_allowed', { Allow: 'POST' });
    const [path = ''] = (request.url ?? '').split('?');
    const work = routes.get(path);
    if (!work) return refuse(404, 'not_found');
    try {
      const body = await readBody(request);
      // The phone may have been removed, or somebody else logged in, while the body was on its way.
      if ((await ownerOf(request)) !== owner) return refuse(401, 'unauthorized');
      json(response, 200, { ok: true, data: await companionSession.run(owner, () => work(body)) });
    } catch (error) {
      refuse(error instanceof RequestError ? error.status : 400, failureText(error, '処理に失敗しました'));
    }
  }

  const server = createServer((request, response) => void respond(request, response));
  const port = await listen(server, COMPANION_PORT)
    // Another program, or another console, has the usual port.
    .catch((error) => (error.code === 'EADDRINUSE' ? listen(server, 0) : Promise.reject(error)))
    .catch((cause) => {
      throw new Failure('モバイル連携APIを開始できませんでした', { cause });
    });
  return { port, close: () => close(server) };
}
