/*
 * Checks the edges of the running time of a job and the recognition of tickets in titles and
 * addresses.
 */
import { expect, test } from 'vitest';
import { PLATFORM_ORIGIN } from '#shared/core/platform';
import { elapsedLabel, isTicketWebUrl, ticketIdentifierIn } from './vms';

test.each([
  [59_000, '1分未満'],
  [59 * 60_000, '59分'],
  [60 * 60_000, '1時間'],
  [125 * 60_000, '2時間5分'],
  [-1, null],
])('a job that began %i ms ago has been running for %s', (elapsed, label) => {
  // The present is passed in as a fixed number, so the result doesn't depend on the clock. An
  // elapsed time of -1 is a start in the future.
  expect(elapsedLabel(new Date(1e12 - elapsed).toISOString(), 1e12)).toBe(label);
});

test('nobody guesses how long a job without a readable start has been running', () => {
  expect([elapsedLabel(null), elapsedLabel('まもなく')]).toEqual([null, null]);
});

test('a run leads to the ticket that it is for', () => {
  // "A-1" is passed over, since the part before the hyphen needs two characters, and the first of
  // the two real matches wins.
  expect(['A-1 と PEL-12、PEL-13', '受注管理 12件'].map(ticketIdentifierIn)).toEqual(['PEL-12', null]);
  const pages = ['/t/PEL-12', '/t/PEL-12/edit', '/t/pel-12', '/files/t/PEL-12'];
  expect(pages.map((path) => isTicketWebUrl(PLATFORM_ORIGIN + path))).toEqual([true, false, false, false]);
});
