import { beforeEach, expect, test } from 'vitest';
import type { ApiBoard, ApiTicket } from '#shared/board/wire';
import { createBoardCache } from './boardCache';
import { apiTicket } from './fixtures';

const TEN_MINUTES = 600_000;
const DELETED = { deletedAt: '2026-01-01T00:00:00.000Z' };

let now = 0;
let cache = createBoardCache(() => now);
let asked: (number | undefined)[] = [];
beforeEach(() => {
  now = 0;
  cache = createBoardCache(() => now);
  asked = [];
});

/** A server that answers with these pages in turn; a missing page is a failure. */
async function read(token: string, ...pages: (ApiTicket[] | undefined)[]) {
  asked = [];
  const { tickets } = await cache.read(token, 'pelorin', async (cursor): Promise<ApiBoard> => {
    asked.push(cursor);
    const page = pages[asked.length - 1];
    if (!page) throw new Error('通信が切れました');
    const workflow = { projectKey: 'pelorin', prefix: 'PEL', states: [], labels: [], members: [] };
    return { ...workflow, tickets: page, cursor: (cursor ?? 0) + 1, hasMore: asked.length < pages.length };
  });
  return tickets.map(({ id, title }) => (title.startsWith('題名') ? id : title));
}

test('a read goes on from the last one: tickets change in place, go, and come back at the end', async () => {
  expect(await read('token', [apiTicket(1), apiTicket(2)], [apiTicket(3)])).toEqual(['PEL-1', 'PEL-2', 'PEL-3']);
  expect(asked).toEqual([undefined, 1]);
  expect(await read('token', [apiTicket(1, { title: '変更' }), apiTicket(2, DELETED)])).toEqual(['変更', 'PEL-3']);
  expect(asked).toEqual([2]);
  expect(await read('token', [apiTicket(2)])).toEqual(['変更', 'PEL-3', 'PEL-2']);
});

test('after ten minutes, and for another login, everything is read anew', async () => {
  await read('token', [apiTicket(1)]);
  now = TEN_MINUTES - 1;
  await read('token', []);
  expect(asked).toEqual([1]);
  now = TEN_MINUTES;
  expect(await read('token', [apiTicket(2)])).toEqual(['PEL-2']);
  expect(asked).toEqual([undefined]);
  expect(await read('another', [apiTicket(3)])).toEqual(['PEL-3']);
  expect(asked).toEqual([undefined]);
});

test('a read that fails halfway leaves what is kept as it was', async () => {
  await read('token', [apiTicket(1)]);
  await expect(read('token', [apiTicket(1, DELETED), apiTicket(2)], undefined)).rejects.toThrow('通信が切れました');
  const endless = Array.from({ length: 51 }, () => [apiTicket(1, DELETED)]);
  await expect(read('token', ...endless)).rejects.toThrow('課題が多すぎて最後まで読めませんでした');
  expect(asked).toHaveLength(50);
  expect(await read('token', [])).toEqual(['PEL-1']);
  expect(asked).toEqual([1]);
});

test('fifty pages are read to their end', async () => {
  const pages = Array.from({ length: 50 }, (_, index) => [apiTicket(index)]);
  expect(await read('token', ...pages)).toHaveLength(50);
});
