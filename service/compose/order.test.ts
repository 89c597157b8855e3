/*
 * Runs the order handlers by their channel names against a practice server, then checks the schema
 * for stored orders directly. Tickets, orders and the login live in one profile shared by the
 * whole file, so each handler test sets the login it needs, and later tests meet the tickets that
 * the first one adds.
 */
import { expect, test } from 'vitest';
import { orderQueueSchema } from '#shared/compose/order';
import { call, startTestProfile } from '../../practice/testProfile';
import { clearApiKey } from '../core';
import { registerOrderHandlers } from './order';

const { practice, signIn } = await startTestProfile();
registerOrderHandlers();

/**
 * The shape in which a failure thrown by a handler reaches the caller.
 */
const refused = (error: string) => ({ ok: false, error });
/**
 * Without a mode the input leaves it undefined, and the input schema has to fill it in.
 */
const apply = (teamName: string, orderedIdentifiers: string[], mode?: string) =>
  call('order:apply', { teamName, orderedIdentifiers, mode });

test('an order is saved whole and comes back beside the open tickets, newest first', async () => {
  await signIn();
  const project = practice.world.projects.get('pelorin');
  const [like] = practice.world.tickets.values();
  // A hundred copies of one ticket are enough to fill the list to its limit. Each has its own
  // title, by which the lists are compared below, but all share one `updatedAt`.
  for (let number = 1001; number <= 1100; number += 1) {
    const id = `open-${number}`;
    if (like) practice.world.tickets.set(id, { ...like, id, number, title: id, stateId: project?.states[0]?.id ?? '' });
  }
  // The repeated identifier and the lower-case one are deliberate: an order must come back exactly
  // as given, neither deduplicated nor normalised.
  const queue = ['PEL-2', 'pel-1', 'PEL-2'];
  expect(await apply('PelorinTeam', queue, 'parallel')).toEqual({ ok: true });
  const { plan } = await call('order:plan', { teamName: 'PelorinTeam' });
  expect(plan).toMatchObject({ queue, mode: 'parallel' });

  expect(plan.issues).toHaveLength(100);
  const closed = project?.states.filter(({ type }) => ['completed', 'canceled'].includes(type)).map(({ id }) => id);
  // Works out the expected list without the handler's own helpers. The copies tie on `updatedAt`,
  // so the comparison also relies on the sort being stable and leaving ties in the order of the
  // map.
  const open = [...practice.world.tickets.values()]
    .filter((ticket) => ticket.projectKey === 'pelorin' && !ticket.deletedAt && !closed?.includes(ticket.stateId))
    .sort((a, b) => b.updatedAt.localeCompare(a.updatedAt));
  expect(plan.issues.map(({ title }) => title)).toEqual(open.slice(0, 100).map(({ title }) => title));

  // An empty order is valid and replaces the earlier one. The mode falls back to serial although
  // parallel was stored before, so nothing of the old order is merged in.
  expect(await apply('pelorin', [])).toEqual({ ok: true });
  expect((await call('order:plan', { teamName: 'pelorin' })).plan).toMatchObject({ queue: [], mode: 'serial' });
});

test('a project that never had an order has an empty one', async () => {
  await signIn();
  // The store answers null for a project without an order, which must read as an empty serial one.
  practice.trouble({ match: '/order', body: '{"ok":true,"data":null,"error":null}' });
  expect((await call('order:plan', { teamName: 'FendralTeam' })).plan).toMatchObject({ queue: [], mode: 'serial' });
});

test('saving asks for the project first, reading for the login', async () => {
  await clearApiKey();
  const [noToken, noStore] = ['トークンが未設定です', 'このプロジェクトはCloudflare共有ストアに未登録です'];
  // This project has no store and nobody is logged in, so both failures apply; the message shows
  // which check runs first. Reading the same project below gives the other one.
  expect(await apply('kiosk-lab', [])).toEqual(refused(noStore));
  expect(await apply('pelorin', [])).toEqual(refused(noToken));
  expect(await call('order:plan', { teamName: 'kiosk-lab' })).toEqual(refused(noToken));
  await signIn();
  expect(await call('order:plan', { teamName: 'kiosk-lab' })).toEqual(refused(noStore));
});

// The limit counts entries, not different tickets: the same identifier a hundred times passes, one
// more is refused. Every refusal has the same text, whichever rule was broken.
test.each([
  ['100 tickets', Array(100).fill('PEL-1'), 'serial', true],
  ['101 tickets', Array(101).fill('PEL-1'), 'serial', false],
  ['a digit before the hyphen', ['AB1-2'], 'serial', false],
  ['nothing after the hyphen', ['PEL-'], 'serial', false],
  ['another mode', ['PEL-1'], 'random', false],
])('an order of %s', async (_name, queue, mode, taken) => {
  await signIn();
  expect(await apply('pelorin', queue, mode)).toEqual(taken ? { ok: true } : refused('並び順の指定が不正です'));
});

// A missing or unusable `updatedAt` becomes an empty string and a missing mode becomes serial, but
// an unknown mode or a missing queue makes the whole order invalid. `data` is undefined then.
test.each([
  [{ queue: ['A-1'] }, { updatedAt: '', mode: 'serial', queue: ['A-1'] }],
  [
    { updatedAt: 5, mode: 'parallel', queue: [] },
    { updatedAt: '', mode: 'parallel', queue: [] },
  ],
  [{ mode: 'random', queue: [] }, undefined],
  [{ mode: 'serial' }, undefined],
])('the stored order %j reads as %j', (stored, read) => {
  expect(orderQueueSchema.safeParse(stored).data).toEqual(read);
});
