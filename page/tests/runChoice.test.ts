/*
 * Checks which units the start dialog ticks at first, and how a typed address is tidied or refused
 * before a run gets it.
 */
import { expect, test } from 'vitest';
import { testUnitSchema } from '#shared/tests/records';
import { firstSelection, targetUrlOf } from './runChoice';

const unit = (id: string, executor: string, enabled = true) =>
  testUnitSchema.parse({ id, name: id, executor, enabled });
const units = [unit('orders', 'llm'), unit('signin', 'playwright'), unit('mobile', 'playwright', false)];

// The unit "mobile" is disabled, so it is proposed neither from the stored ids nor as a playwright
// unit.
test.each([
  ['what ran last', ['gone', 'mobile', 'orders'], ['orders']],
  ['what needs no AI when that is gone', ['gone', 'mobile'], ['signin']],
  ['what needs no AI at the first time', [], ['signin']],
])('the dialog proposes %s', (_, stored, expected) => {
  expect([...firstSelection({ units }, stored)]).toEqual(expected);
});

// A single trailing slash is removed, so two leave one; a bare scheme fails because a character
// must follow it.
test.each([
  [' https://dev.example.com/ ', 'https://dev.example.com'],
  ['http://dev.example.com//', 'http://dev.example.com/'],
  ['https://', null],
  ['ftp://dev.example.com', null],
  ['  ', null],
])('the address %j is sent as %j', (text, url) => {
  expect(targetUrlOf(text)).toBe(url);
});
