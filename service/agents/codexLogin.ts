import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type RequestListener, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { desktop } from '#desktop';
import { Failure, failureText } from '#shared/lib/failure';
import { routeTo } from '../core';
import { respondHtml } from './codexLoginPage';
import {
  buildCodexAuthJson,
  buildCodexAuthorizeUrl,
  CODEX_OAUTH_CALLBACK_PATH,
  exchangeCodexAuthorizationCode,
  parseCodexCallback,
  type SignIn,
} from './codexOauth';

/** The only ports that the issuer sends people back to. */
const CODEX_OAUTH_PORTS = [1455, 1457];
const LOGIN_TIMEOUT_MS = 300_000;

const randomText = (bytes: number) => randomBytes(bytes).toString('base64url');

/** Other programs use these ports for the same purpose, so one of them may be taken. */
async function listenOnFirstFreePort(ports: readonly number[], onRequest: RequestListener): Promise<Server> {
  for (const port of ports) {
    const server = createServer(onRequest);
    try {
      await once(server.listen(port, '127.0.0.1'), 'listening');
      return server;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error;
    }
  }
  throw new Failure(
    `ログイン用のポート(${ports.join(', ')})が使用中です。Codex CLIのログイン画面が開いていれば閉じてから再度お試しください`,
  );
}

/** The browser keeps connections open, which would keep the port. */
function closeServer(server: Server): Promise<void> {
  return new Promise((resolve) => {
    server.close(() => resolve());
    server.closeAllConnections();
  });
}

/** The new credential, once somebody has signed in in the browser that this opens. */
export async function loginCodexInBrowser({
  ports = CODEX_OAUTH_PORTS,
  timeout = LOGIN_TIMEOUT_MS,
} = {}): Promise<string> {
  const signIn: SignIn = { port: 0, state: randomText(32), verifier: randomText(64) };
  let exchanging = false;
  let succeed: (credential: string) => void = () => {};
  let fail: (error: unknown) => void = () => {};
  const outcome = new Promise<string>((resolve, reject) => {
    succeed = resolve;
    fail = reject;
  });
  // It may come before anybody waits for it.
  outcome.catch(() => {});

  /** Each answer is with the browser before the outcome ends the server. */
  async function takeCallback(address: URL, response: ServerResponse): Promise<void> {
    let code: string;
    try {
      code = parseCodexCallback(address, signIn.state);
    } catch (error) {
      await respondHtml(response, 400, 'ログインできませんでした', failureText(error, ''));
      const isOwn =
        address.pathname === CODEX_OAUTH_CALLBACK_PATH && address.searchParams.get('state') === signIn.state;
      // Anything on this computer can send requests here: only the answer to this sign-in ends it.
      if (isOwn && !exchanging) fail(error);
      return;
    }
    if (exchanging) {
      const message = 'tavin-dev-opsで登録結果を確認してください。';
      await respondHtml(response, 200, 'ログイン応答を受け付けています', message);
      return;
    }
    exchanging = true;
    try {
      const credential = buildCodexAuthJson(await exchangeCodexAuthorizationCode(code, signIn));
      const message = 'このタブを閉じて tavin-dev-ops に戻ってください。認証はCloudflareへ登録中です。';
      await respondHtml(response, 200, 'ログインが完了しました', message);
      succeed(credential);
    } catch (error) {
      const message = failureText(error, 'token交換に失敗しました');
      await respondHtml(response, 500, 'ログインできませんでした', message);
      fail(error);
    }
  }

  const server = await listenOnFirstFreePort(ports, (request, response) => {
    const path = request.url?.startsWith('/') ? request.url : '/';
    takeCallback(new URL(`http://localhost${path}`), response);
  });
  signIn.port = (server.address() as AddressInfo).port;
  const timer = setTimeout(
    () => fail(new Failure('ログインの完了を待ちきれませんでした(5分)。もう一度お試しください')),
    timeout,
  );
  try {
    await desktop.links.openOutside(routeTo(buildCodexAuthorizeUrl(signIn)).address);
    return await outcome;
  } finally {
    clearTimeout(timer);
    await closeServer(server);
  }
}
