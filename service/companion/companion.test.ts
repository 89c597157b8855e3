/*
 * Tests the pairing of phones with the console from end to end: an offer is made through the
 * bridge, a practice phone reads its QR code, takes its credentials and then sends requests to the
 * companion server. A practice ticket server stands behind it all; its `world` holds the tokens,
 * its `requests` record what reached it, and `trouble` and `hold` disturb or delay single replies.
 * Profile, handlers and practice world are shared by all tests, so earlier tokens remain and
 * expectations compare with a state noted beforehand. Some tests start the HTTP servers directly
 * to check limits that a normal phone does not reach.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import { syncBuiltinESMExports } from 'node:module';
import { connect } from 'node:net';
import os from 'node:os';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import type { ReplyOf, RequestChannel } from '#bridge/channels';
import { dispatch } from '#bridge/service';
import { issueToken } from '../../practice/login';
import { askConsole, type Credentials, onThisComputer, pairPhone, readInvitation } from '../../practice/phone';
import { startTestProfile } from '../../practice/testProfile';
import type { AccessToken } from '../../practice/world';
import { saveApiKey, saveGhToken } from '../core';
import { cancelMobilePairingBeforeQuit, registerMobilePairingHandlers, stopMobileCompanionRuntime } from '.';
import { startMobileCompanionServer } from './companionServer';
import { close, listen } from './http';
import type { MobilePairingEnvelope } from './pairingFormats';
import { createPairingServer } from './pairingServer';

/**
 * Has to finish before the handlers are registered and any test runs, because the tests share this
 * one profile and its practice server.
 */
const { practice, signIn } = await startTestProfile();
registerMobilePairingHandlers();
afterAll(stopMobileCompanionRuntime);

function setInterfaces(interfaces: Record<string, string>) {
  const entries = Object.entries(interfaces).map(([name, address]) => [
    name,
    [{ address, family: 'IPv4', internal: false }],
  ]);
  vi.spyOn(os, 'networkInterfaces').mockReturnValue(Object.fromEntries(entries));
  // The spy changes only the `os` object. This call carries the change over to named imports of
  // `networkInterfaces`, which would otherwise still see the real network.
  syncBuiltinESMExports();
}

const pushed = vi.fn();
/**
 * The cast is for the compiler only. Refusals come through unchanged as `ok: false`, and several
 * tests compare them.
 */
const call = async <Channel extends RequestChannel>(channel: Channel, input?: unknown) =>
  (await dispatch(channel, input, { send: pushed })) as Extract<ReplyOf<Channel>, { ok: true }>;
const offer = () => call('mobilePairing:create');
const pair = async () => pairPhone((await offer()).qrDataUrl);
/**
 * Reads the practice server's own records, revoked tokens included, so a test sees what really
 * happened to a token and not only what the console reports.
 */
const phoneTokens = () => [...practice.world.tokens.values()].filter(({ kind }) => kind === 'mobile');
const tokenWith = (id: string) => phoneTokens().find((token) => token.id === id);
const refused = { status: 401, ok: false, error: 'unauthorized' };

beforeEach(async () => {
  // Three addresses compete: a tunnel, a public one and one of a private network. The private one
  // on `en0` is expected to win although it comes last.
  setInterfaces({ utun3: '10.8.0.2', en5: '203.0.113.9', en0: '192.168.3.14' });
  await signIn();
});

test('a phone takes its credentials once, and asks in the name of its owner until it is removed', async () => {
  // Noted first because tokens of other tests may be listed; the end of this test must lead back
  // to exactly this list.
  const before = await call('mobilePairing:listDevices');
  const { qrDataUrl, tokenId, ...shown } = await offer();
  expect(shown).toMatchObject({ userName: '佐倉さぎり', projectKey: 'pelorin', standaloneEnabled: false });
  const invitation = await readInvitation(qrDataUrl);
  expect(invitation.endpoint).toMatch(/^http:\/\/192\.168\.3\.14:\d+\/pair\/[0-9a-f]{32}$/);
  const address = onThisComputer(invitation.endpoint);
  // A query string or another method misses the path and does not use up the offer, since the
  // pairing below still succeeds.
  expect((await fetch(`${address}?again`)).status).toBe(404);
  expect((await fetch(address, { method: 'POST' })).status).toBe(404);

  const phone = await pairPhone(qrDataUrl);
  await expect(pairPhone(qrDataUrl)).rejects.toThrow();
  // The notice to the window is not tied to the phone's reply, so the test polls for it.
  await expect.poll(() => pushed.mock.calls).toContainEqual(['mobilePairing:claimed', undefined]);
  expect(phone).toMatchObject({ tokenId, userName: '佐倉さぎり', projectName: shown.projectName });
  // No GitHub token has been saved at this point, so the credentials contain nothing for use
  // without the console.
  expect(phone).not.toHaveProperty('standalone');

  // The query string does not disturb the routing here, in contrast to the pairing address above.
  expect(await askConsole(phone, '/health?now')).toEqual({ status: 200, ok: true, data: { status: 'ready' } });
  expect(await askConsole(phone, '/test/manifest')).toMatchObject({ data: { manifest: { units: expect.any(Array) } } });
  const started = await askConsole(phone, '/deploy/start', { teamName: 'PelorinTeam', action: 'test' });
  expect(started).toMatchObject({ status: 200, data: { startedDeployments: [{ environment: 'test' }] } });
  expect(await askConsole(phone, '/deploy/status', { teamName: 'PelorinTeam' })).toMatchObject({
    data: { activeAction: 'test' },
  });
  expect(await askConsole(phone, '/qa/ask', { question: ' ' })).toEqual({
    status: 400,
    ok: false,
    error: '質問を入力してください',
  });

  const { devices } = await call('mobilePairing:listDevices');
  // The new phone stands first, and the devices known before follow unchanged.
  expect(devices.slice(1)).toEqual(before.devices);
  expect(devices[0]).toMatchObject({
    id: tokenId,
    label: expect.stringMatching(/^mobile:\d{4}-\d\d-\d\d 佐倉さぎり$/),
  });
  expect(await call('mobilePairing:revokeDevice', tokenId)).toEqual({ ok: true });
  expect(await askConsole(phone, '/health')).toEqual(refused);
  // Revoking marks the token with a time and keeps its record; only the list of devices leaves it
  // out.
  expect(tokenWith(tokenId)?.revokedAt).not.toBeNull();
  expect(await call('mobilePairing:listDevices')).toEqual(before);
});

test('a phone reaches the services of the console, and gets their data as they are', async () => {
  const phone = await pair();
  const team = { teamName: 'PelorinTeam' };
  const issueId = [...practice.world.tickets.values()].find(({ projectKey }) => projectKey === 'pelorin')?.id;
  const incident = {
    ...team,
    issueId,
    identifier: 'PEL-1',
    title: '受注を確定できない',
    description: '',
    severity: 'P0',
  };
  // Each case gives path, body and expected data. `undefined` as data marks the one case that must
  // fail, because no run has the id 'unknown'.
  const cases = [
    ['/test/runs', { unitIds: ['orders'] }, expect.any(Array)],
    ['/test/cancel', { runId: 1, requestId: 'unknown' }, undefined],
    ['/vms', team, { summary: { total: expect.any(Number) } }],
    ['/cost/shared', null, { via: 'local' }],
    ['/cost/refresh', undefined, { via: 'local' }],
    ['/incident/prepare', team, { ready: true }],
    ['/incident/start', incident, { started: true }],
  ] as const;
  for (const [path, body, data] of cases) {
    const reply = data ? { status: 200, ok: true, data } : { status: 400, ok: false, error: '実行が見つかりません' };
    // The path is passed as the message, so a failure in this loop names its case.
    expect(await askConsole(phone, path, body), path).toMatchObject(reply);
  }
  // Shows that the last case went all the way to the ticket server, under the ticket's own id.
  expect(practice.requests.at(-1)).toMatchObject({ method: 'POST', url: `/api/issues/${issueId}/incident` });
});

test('another login, and a token that the ticket server no longer takes, keep a phone out', async () => {
  const phone = await pair();
  expect(await askConsole(phone, '/health')).toMatchObject({ ok: true });
  const token = tokenWith(phone.tokenId);
  if (!token) throw new Error('The phone has no token');
  // One second in the past is enough: the very next request is refused, so an earlier success does
  // not carry the phone on.
  token.expiresAt = new Date(Date.now() - 1000).toISOString();
  expect(await askConsole(phone, '/health')).toEqual(refused);
  // Null stands for a token without an end and makes it valid again for the steps below.
  token.expiresAt = null;
  // Only one request is lost. When the console cannot check the token it refuses the phone, and
  // the next request succeeds without a new pairing.
  practice.trouble({ match: 'GET /api/tokens', drop: 'request' });
  expect(await askConsole(phone, '/health')).toEqual(refused);
  expect(await askConsole(phone, '/health')).toMatchObject({ ok: true });
  // The phone's token is untouched, but the console now belongs to a different login, which is
  // enough to keep the phone out.
  await saveApiKey(practice.logins[2]?.token ?? '');
  expect(await askConsole(phone, '/health')).toEqual(refused);
});

test('a phone is found among more tokens than one page holds, and nothing else can be removed as one', async () => {
  const phone = await pair();
  const { personId } = tokenWith(phone.tokenId) as AccessToken;
  // The 200 tokens belong to the same person, so the phone's token has to be found among them by
  // more than its owner.
  const others = Array.from({ length: 200 }, (_, index) =>
    issueToken(practice.world, { personId, kind: 'personal', label: `CI ${index}` }),
  );
  expect(await askConsole(phone, '/health')).toMatchObject({ ok: true });
  expect((await call('mobilePairing:listDevices')).devices[0]?.id).toBe(phone.tokenId);

  const asked = practice.requests.length;
  // Missing, blank and overlong ids: 101 characters are refused. The request count below proves
  // that none of the three reached the ticket server.
  for (const id of [undefined, ' ', 'x'.repeat(101)]) {
    const error = '失効させる端末が正しくありません';
    expect(await call('mobilePairing:revokeDevice', id)).toEqual({ ok: false, error });
  }
  expect(practice.requests).toHaveLength(asked);
  // This id is valid and belongs to the same person, yet a personal token must not be revoked
  // through the list of phones.
  expect(await call('mobilePairing:revokeDevice', others[0]?.id)).toEqual({
    ok: false,
    error: '端末のトークンではありません',
  });
  practice.trouble({ match: 'DELETE /api/tokens', reply: { status: 400 } });
  expect(await call('mobilePairing:revokeDevice', phone.tokenId)).toEqual({
    ok: false,
    error: 'このMacで使っているトークンは失効できません',
  });
  // The server answered the revocation with 400, but the phone is shut out all the same.
  expect(await askConsole(phone, '/health')).toEqual(refused);
});

test('a second console on the same computer serves its phones at a port of its own', async () => {
  const options = { authorize: async () => 'owner', routes: new Map([['/v1/health', async () => 'here']]) };
  // The array is filled one after the other, so the first server still holds its port when the
  // second starts and must find another.
  const servers = [await startMobileCompanionServer(options), await startMobileCompanionServer(options)];
  for (const { port } of servers) {
    const companion = { endpoint: `http://localhost:${port}/v1`, token: 'any' };
    expect(await askConsole({ companion }, '/health')).toMatchObject({ data: 'here' });
  }
  await Promise.all(servers.map(({ close }) => close()));
});

/** Sends the head of a request, and the rest only when asked to. */
async function slowRequest({ companion }: Credentials, path: string, head: string, method = 'POST') {
  const url = new URL(companion.endpoint);
  const socket = connect(Number(url.port), '127.0.0.1');
  await once(socket, 'connect');
  // The blank line ends the headers, and the body is left to `send`. That allows requests that
  // stop halfway, which `fetch` would not make.
  socket.write(`${method} ${path} HTTP/1.1\r\nHost: x\r\nAuthorization: Bearer ${companion.token}\r\n${head}\r\n\r\n`);
  return {
    send: (text: string) => socket.write(text),
    async answer() {
      let text = '';
      for await (const part of socket.setEncoding('utf8')) {
        text += part;
        // The connection may stay open after a reply, so reading stops at the brace that closes
        // the JSON body instead of waiting for the end of the stream.
        if (text.endsWith('}')) break;
      }
      return text;
    },
  };
}

test('who may not ask learns nothing else, and the others learn what is wrong with their request', async () => {
  const phone = await pair();
  const stranger = { ...phone, companion: { ...phone.companion, token: 'x'.repeat(43) } };
  // The order of the checks is what counts. A wrong token gets 401 even for an unknown path, so it
  // cannot find out which paths exist. A trailing slash makes another path. The last case is
  // refused for its declared length alone, one byte over 2 ** 20, without any body.
  const cases = [
    [stranger, 'GET', '/v1/nowhere', 'A: b', '401 Unauthorized'],
    [phone, 'GET', '/v1/health', 'A: b', '405 Method Not Allowed'],
    [phone, 'POST', '/v1/health/', 'Content-Length: 0', '404 Not Found'],
    [phone, 'POST', '/v1/health', `Content-Length: ${2 ** 20 + 1}`, '413 Payload Too Large'],
  ] as const;
  for (const [who, method, path, head, start] of cases) {
    expect(await (await slowRequest(who, path, head, method)).answer()).toContain(`HTTP/1.1 ${start}`);
  }
  // With the two quotes of a JSON string the body is exactly 2 ** 20 bytes long. It passes the
  // size check and fails only for its content, hence 400 and not 413.
  expect(await askConsole(phone, '/test/manifest', 'x'.repeat(2 ** 20 - 2))).toMatchObject({ status: 400 });

  const endless = await slowRequest(phone, '/v1/health', 'Transfer-Encoding: chunked');
  // A chunked body declares no length, so the bytes have to be counted as they come. Each chunk
  // has 0x10000 = 65,536 bytes: 16 of them reach the limit of 1,048,576 exactly, and the 17th
  // exceeds it.
  for (let sent = 0; sent < 17; sent += 1) endless.send(`10000\r\n${' '.repeat(0x10000)}\r\n`);
  expect(await endless.answer()).toContain('リクエストが大きすぎます');
  const torn = await slowRequest(phone, '/v1/health', 'Content-Length: 3');
  // The three announced bytes all arrive, so the request is complete; only the JSON in it is cut
  // off.
  torn.send('{"a');
  expect(await torn.answer()).toContain('JSONの形式が正しくありません');
});

test('a phone that is removed while its request arrives starts nothing any more', async () => {
  const phone = await pair();
  const body = JSON.stringify({ teamName: 'FendralTeam', action: 'production' });
  const request = await slowRequest(phone, '/v1/deploy/start', `Content-Length: ${body.length}`);
  request.send(body.slice(0, 9));
  // Waits until the token has been checked for the first time, with the body still incomplete.
  // Revoking any earlier would test only that first check.
  await expect.poll(() => practice.requests.at(-1)).toMatchObject({ url: '/api/tokens', status: 200 });
  await call('mobilePairing:revokeDevice', phone.tokenId);
  request.send(body.slice(9));
  // The refusal shows that the token is checked again once the body is there, before the route
  // runs.
  expect(await request.answer()).toContain('401 Unauthorized');
  // No request for the project went out, so the deployment was not begun and then merely reported
  // as refused.
  expect(practice.requests.some(({ url }) => url.includes('fendral'))).toBe(false);
});

test('the credentials are handed out once, and again only when the download broke off', async () => {
  // More than the system takes in advance of the phone.
  const envelope = { ciphertext: 'x'.repeat(2 ** 24) } as MobilePairingEnvelope;
  const onTaken = vi.fn();
  const server = createPairingServer({ path: '/pair/1', expiresAt: Date.now(), envelope, onTaken });
  const port = await listen(server, 0, '127.0.0.1');
  const address = `http://127.0.0.1:${port}/pair/1`;

  const broken = connect(port, '127.0.0.1');
  broken.write('GET /pair/1 HTTP/1.1\r\nHost: x\r\n\r\n');
  // The reply has begun, but nobody reads it, so the large envelope cannot be sent completely and
  // the download stays open.
  await once(broken, 'readable');
  // While one download is running, a second caller is turned away.
  expect((await fetch(address)).status).toBe(410);
  broken.destroy();
  // The server notices the broken connection only after a moment, so the request is repeated until
  // it succeeds.
  const again = await vi.waitUntil(() => fetch(address).then((reply) => reply.ok && reply), { timeout: 10_000 });
  expect((await again.text()).length).toBeGreaterThan(2 ** 24);
  // The broken download does not count as taken; only the complete one calls `onTaken`.
  await expect.poll(() => onTaken.mock.calls).toHaveLength(1);
  expect(await (await fetch(address)).json()).toEqual({ error: 'already_claimed' });
  await close(server);
});

test('no crowd in the network uses up the files that the console may open', async () => {
  const server = createServer();
  const port = await listen(server, 0, '127.0.0.1');
  // A plain Node server has no limit on connections, so the limit must come from `listen`. With
  // 101 connections at least one has to be dropped, and without a limit the wait for 'drop' would
  // run into the test's timeout.
  const crowd = Array.from({ length: 101 }, () => connect(port, '127.0.0.1'));
  await once(server, 'drop');
  for (const socket of crowd) socket.destroy();
  await close(server);
});

test('an offer that nobody took ends with the next one, with the dialog and with the console', async () => {
  const areRevoked = () => phoneTokens().map(({ revokedAt }) => revokedAt !== null);
  const earlier = areRevoked();
  // Both offers are asked for at the same time, yet exactly one survives: the first token is
  // revoked and the second stays valid.
  const [first] = await Promise.all([offer(), offer()]);
  expect(areRevoked()).toEqual([...earlier, true, false]);
  await expect(pairPhone(first.qrDataUrl)).rejects.toThrow();
  await call('mobilePairing:cancel');
  expect(areRevoked()).toEqual([...earlier, true, true]);

  await offer();
  // Holds back the reply to the revocation, so that quitting meets a server that does not answer.
  const letRevoke = practice.hold('DELETE /api/tokens');
  await cancelMobilePairingBeforeQuit(100);
  // Quitting returned while the token was still valid, so it does not wait for the server without
  // end. The revocation already under way completes once it is released.
  expect(areRevoked().at(-1)).toBe(false);
  letRevoke();
  await expect.poll(() => areRevoked().at(-1)).toBe(true);

  const phone = await pair();
  // Cancelling ends an open offer only; a phone that has already taken its credentials keeps them.
  await call('mobilePairing:cancel');
  expect(await askConsole(phone, '/health')).toMatchObject({ ok: true });
});

test('an offer ends at its time also where its timer comes late', async () => {
  const { qrDataUrl, expiresAt } = await offer();
  // `expiresAt` is in seconds and the clock in milliseconds. Only `Date.now` is replaced, so the
  // real timer has not fired and the time itself must be compared.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(expiresAt * 1000);
  await expect(pairPhone(qrDataUrl)).rejects.toThrow('expired');
  // At the exact second the offer is over, and one millisecond earlier it is still good. The
  // refused attempt did not use it up.
  clock.mockReturnValue(expiresAt * 1000 - 1);
  await pairPhone(qrDataUrl);
  clock.mockRestore();
});

test('what stands in the way of a pairing reads so, and leaves no token behind', async () => {
  const before = phoneTokens().length;
  setInterfaces({ en0: '203.0.113.9', lo0: '172.32.0.1' });
  expect(await offer()).toEqual({ ok: false, error: 'Wi-Fiまたは社内LANへ接続してから、もう一度お試しください' });
  expect(phoneTokens()).toHaveLength(before);

  // With no better address, the one of the tunnel is accepted.
  setInterfaces({ utun3: '10.8.0.2' });
  await saveGhToken('too-short');
  expect(await offer()).toMatchObject({ ok: false });
  // This offer fails later, after its token was issued. The count therefore rises by one, and the
  // token must be revoked again.
  expect(phoneTokens()).toHaveLength(before + 1);
  expect(phoneTokens().at(-1)?.revokedAt).not.toBeNull();
  await saveGhToken(`ghp_${'a'.repeat(36)}`);
  const phone = await pair();
  expect(phone.companion.endpoint).toMatch(/^http:\/\/10\.8\.0\.2:\d+\/v1$/);
  // A well-formed GitHub token adds the standalone part, which the first test found missing.
  expect(phone).toMatchObject({ standalone: { teamRepos: { PelorinTeam: 'tavinlab/pelorin' } } });
});
