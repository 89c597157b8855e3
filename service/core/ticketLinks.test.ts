import { expect, test } from 'vitest';
import { findTicketLinkInArgv, parseTicketLink } from './ticketLinks';

test.each([
  ['tavincorvel://t/PEL-123', 'PEL-123'],
  ['TavinCorvel://T/PEL-123/', 'PEL-123'],
  ['tavincorvel://t/A-1', 'A-1'],
  ['tavincorvel://t/A123456789-123456789', 'A123456789-123456789'],
  ['tavincorvel://t/pel-123', null],
  ['tavincorvel://t/A1234567890-1', null],
  ['tavincorvel://t/A-1234567890', null],
  ['tavincorvel://t/PEL-123//', null],
  ['tavincorvel://t/PEL-123?next=1', null],
  ['tavincorvel://t/PEL-123\n', null],
  ['https://t/PEL-123', null],
  [`tavincorvel://t/PEL-1${' '.repeat(50)}`, null],
  [42, null],
])('%o names %o', (text, identifier) => {
  expect(parseTicketLink(text)).toBe(identifier);
});

test('the later of two links on a command line counts', () => {
  expect(findTicketLinkInArgv(['node', 'tavincorvel://t/A-1', 'tavincorvel://t/B-2', '--flag'])).toBe('B-2');
  expect(findTicketLinkInArgv(['node', '--flag'])).toBeNull();
});
