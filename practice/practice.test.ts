/*
 * Runs the practice server over real HTTP and checks the rules that the console depends on:
 * versions, board cursors, search, passwords, sessions, staged trouble and separate hosts. One
 * server is shared by the tests, so their changes to tickets, passwords and the request record
 * stay in place for those that follow. Tests that need a fixed number of tickets or a second start
 * open a server of their own and close it themselves.
 */
import { afterAll, expect, test } from 'vitest';
import { apiBoardSchema, apiTicketDetailSchema, apiTicketSchema } from '#shared/board/wire';
import { sampleLogins } from './login';
import { startPractice } from './server';

const practice = await startPractice();
// Handed over as a bare function, so `close` has to work without its `this`.
afterAll(practice.close);

const tokenOf = (loginId: string) => sampleLogins.find((login) => login.loginId === loginId)?.token ?? '';

/**
 * An empty token stays empty, since the default replaces only undefined. The login tests use this
 * to call without a session.
 */
async function call(method: string, path: string, body?: unknown, token = tokenOf('sagiri')) {
  const response = await fetch(`${practice.origin}${path}`, {
    method,
    headers: { authorization: `Bearer ${token}` },
    ...(body !== undefined && { body: JSON.stringify(body) }),
  });
  // Throws when the body is not JSON, which the test of staged trouble counts on.
  const { data, error } = (await response.json()) as { data: unknown; error: string | null };
  return { status: response.status, data, error };
}

test('a change that is based on an old version is refused and changes nothing', async () => {
  const { id, version } = apiTicketDetailSchema.parse((await call('GET', '/api/tickets/PEL-513')).data);
  expect(await call('PATCH', `/api/tickets/${id}`, { version, title: '先の変更' })).toMatchObject({ status: 200 });
  // The first change has raised the version, so the one read at the start is now out of date, for
  // this change and for the deletion below.
  expect(await call('PATCH', `/api/tickets/${id}`, { version, title: '後の変更' })).toMatchObject({ status: 409 });
  expect(await call('DELETE', `/api/tickets/${id}?version=${version}`)).toMatchObject({ status: 409 });
  const after = apiTicketDetailSchema.parse((await call('GET', '/api/tickets/PEL-513')).data);
  // The version has gone up by one, not by three: refused requests leave no trace in it.
  expect(after).toMatchObject({ title: '先の変更', version: version + 1 });
});

test('a board read goes on from its cursor and reports what was changed and deleted since', async () => {
  // A server of its own, because the exact number of tickets matters here and the shared board is
  // changed by other tests.
  const big = await startPractice({ bigBoard: 430 });
  const read = async (since: number) => {
    const response = await fetch(`${big.origin}/api/projects/pelorin/board?since=${since}`, {
      headers: { authorization: `Bearer ${tokenOf('sagiri')}` },
    });
    return apiBoardSchema.parse(((await response.json()) as { data: unknown }).data);
  };
  // A set of ids, so a ticket that came on two pages would count once and could not hide a missing
  // one.
  const seen = new Set<string>();
  let page = await read(0);
  // The first page is read from 0, and each further one from the cursor of the page before. The
  // page with `hasMore` false still has its tickets collected before the loop ends.
  for (; ; page = await read(page.cursor)) {
    for (const ticket of page.tickets) seen.add(ticket.id);
    if (!page.hasMore) break;
  }
  await big.close();
  expect(seen.size).toBe(430);

  const board = apiBoardSchema.parse((await call('GET', '/api/projects/fendral/board')).data);
  const [kept, dropped] = board.tickets;
  // A comment alone must bring its ticket back in the next read, although no field of the ticket
  // was edited.
  await call('POST', `/api/tickets/${kept?.id}/comments`, { body: '確認しました' });
  await call('DELETE', `/api/tickets/${dropped?.id}?version=${dropped?.version}`);
  const later = apiBoardSchema.parse((await call('GET', `/api/projects/fendral/board?since=${board.cursor}`)).data);
  // The comparison includes the order: the ticket commented on first comes first, and the deleted
  // one is still listed, marked by its `deletedAt`. Untouched tickets must not appear.
  expect(later.tickets.map(({ id, deletedAt }) => [id, deletedAt !== null])).toEqual([
    [kept?.id, false],
    [dropped?.id, true],
  ]);
});

test('a ticket may be found by identifier, number and text, and lists carry texts only when asked', async () => {
  const find = async (query: string) =>
    apiTicketSchema.array().parse((await call('GET', `/api/projects/pelorin/tickets?${query}`)).data);
  expect((await find('q=PEL-512&limit=1')).map(({ identifier }) => identifier)).toEqual(['PEL-512']);
  // The number 3 rests on the sample tickets, so adding or removing one with this label means
  // changing it here.
  expect((await find('label=%E7%B5%90%E5%90%88%E3%83%86%E3%82%B9%E3%83%88NG&description=1')).length).toBe(3);
  // Without `description=1` the text is null rather than absent, as the schema is parsed before
  // the check.
  expect((await find('limit=5')).every(({ description }) => description === null)).toBe(true);
});

test('an initial password must be replaced before a session is given, and old sessions end with the old password', async () => {
  const login = { loginId: 'asahi', password: 'hajimete-2024' };
  // The right password alone yields no session, just the demand for a new one.
  expect((await call('POST', '/api/auth/login', login, '')).data).toEqual({ passwordChangeRequired: true });
  // The same login with a new password added does both at once: it replaces the old one and opens
  // a session. The old password is then refused below.
  const opened = await call('POST', '/api/auth/login', { ...login, newPassword: 'atarashii-2025' }, '');
  const { session } = opened.data as { session: string };
  expect(await call('GET', '/api/me', undefined, session)).toMatchObject({ status: 200 });
  expect(await call('POST', '/api/auth/login', login, '')).toMatchObject({ status: 401 });

  const change = { currentPassword: 'atarashii-2025', newPassword: 'motto-atarashii' };
  expect(await call('POST', '/api/auth/password', change, session)).toMatchObject({ status: 200 });
  // The very session that made the change is ended too, so whoever changes a password has to log
  // in again.
  expect(await call('GET', '/api/me', undefined, session)).toMatchObject({ status: 401 });
});

test('a session outlives a restart of the practice server', async () => {
  const login = { loginId: 'sagiri', password: 'sakura-no-michi' };
  const { session } = (await call('POST', '/api/auth/login', login, '')).data as { session: string };
  // Stands for the restarted server while the first one keeps running, so the two must not share a
  // port. The login was made at the first only.
  const next = await startPractice();
  const ask = (token: string) => fetch(`${next.origin}/api/me`, { headers: { authorization: `Bearer ${token}` } });
  // The second token differs in its last character alone. Its 401 shows that the new server really
  // checks sessions and does not let just any through.
  const statuses = [(await ask(session)).status, (await ask(`${session.slice(0, -1)}!`)).status];
  await next.close();
  expect(statuses).toEqual([200, 401]);
});

test('trouble strikes as often as asked, and everything that arrives is on record', async () => {
  // Three troubles wait for the same request. Each strikes once, in the order given, and the
  // fourth call gets through untouched. A match may be text or a pattern.
  practice.trouble({ match: 'GET /api/me', reply: { status: 503, error: '休止中です' } });
  practice.trouble({ match: /^GET \/api\/me/, drop: 'request' });
  practice.trouble({ match: 'GET /api/me', body: '<html>' });
  expect(await call('GET', '/api/me')).toMatchObject({ status: 503, error: '休止中です' });
  await expect(call('GET', '/api/me')).rejects.toThrow('fetch failed');
  await expect(call('GET', '/api/me')).rejects.toThrow('JSON');
  expect(await call('GET', '/api/me')).toMatchObject({ status: 200 });
  // Just the last four, as earlier tests have filled the record too. The dropped request is listed
  // with a null status, and the broken body with 200, because only its content was wrong.
  expect(practice.requests.slice(-4).map(({ url, status }) => [url, status])).toEqual([
    ['/api/me', 503],
    ['/api/me', null],
    ['/api/me', 200],
    ['/api/me', 200],
  ]);
});

test('hosts are kept apart, each with its own form of refusal', async () => {
  const ask = async (host: string, path: string) => {
    // All hosts are served at one origin, and this header chooses between them.
    const response = await fetch(`${practice.origin}${path}`, { headers: { 'x-practice-host': host } });
    // Read as text, since not every host answers in JSON.
    return [response.status, await response.text()];
  };
  // The path exists on the platform, as the tests above show, but not on this host.
  expect(await ask('api.github.com', '/api/me')).toEqual([404, '{"message":"Not Found","status":"404"}']);
  expect(await ask('downloads.tavinlab.example', '/updates/stable/other.json')).toEqual([404, 'Not Found']);
  const [status, notes] = await ask('downloads.tavinlab.example', '/updates/stable/release-notes.json');
  expect([status, JSON.parse(String(notes)).version]).toEqual([200, '1.0.0']);
});
