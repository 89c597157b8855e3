/*
 * Checks how ticket links are read, from a single text, from a command line and from the page's
 * request, which ends in a lookup on the practice platform.
 */
import { expect, test } from 'vitest';
import { dispatch } from '#bridge/service';
import { startTestProfile } from '../../practice/testProfile';
import { fetchIssueByIdentifier } from '../board';
import { findTicketLinkInArgv, parseTicketLink, registerTicketLinkHandlers } from './ticketLinks';
import { saveApiKey } from './tokens';

const { practice } = await startTestProfile();

// The rows mark the limits: ten characters before the hyphen and nine digits after it pass, one
// more of either fails. Capitals are free in scheme and path, but "pel-123" is refused. The row
// with 50 blanks has 71 characters, over the limit of 64.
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

test('a link leads to its ticket and project', async () => {
  const token = practice.logins[0]?.token ?? '';
  const resolve = (input: unknown) => dispatch('ticketLink:resolve', input, { send: () => {} });
  // The window provider rejects, so the test would fail if resolving a ticket needed a window.
  registerTicketLinkHandlers(() => Promise.reject(new Error('no window here')), fetchIssueByIdentifier);
  // Before a token is stored, a bad number and a good one fail differently: the number is checked
  // first, then the token.
  expect(await resolve('PEL_1')).toEqual({ ok: false, error: '課題番号が不正です' });
  expect(await resolve('PEL-1')).toEqual({ ok: false, error: 'トークンが未設定です' });
  await saveApiKey(token);
  const [ticket] = [...practice.world.tickets.values()].filter(({ projectKey }) => projectKey === 'pelorin');
  const identifier = `${practice.world.projects.get('pelorin')?.prefix}-${ticket?.number}`;
  // The input is set into a full link before it is parsed, so one trailing slash is accepted here
  // too.
  expect(await resolve(`${identifier}/`)).toMatchObject({
    ok: true,
    projectKey: 'pelorin',
    issue: { identifier, title: ticket?.title },
  });
});
