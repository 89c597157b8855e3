/*
 * Checks reading a ticket out of an address, and linking the tickets that a text names. The second
 * test reads the rendered links back with the function that the first one covers.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { PLATFORM_ORIGIN } from '#shared/core/platform';
import { Markdown } from './Markdown';
import { ticketOfAddress } from './ticketReferences';

// Query and fragment do not matter, but the origin, the letter case and the whole path do.
test.each([
  [`${PLATFORM_ORIGIN}/t/PEL-123`, 'PEL-123'],
  [`${PLATFORM_ORIGIN}/t/PEL-123/?from=mail#comment`, 'PEL-123'],
  ['/t/QTM-7', 'QTM-7'],
  [`${PLATFORM_ORIGIN}/t/pel-123`, null],
  [`${PLATFORM_ORIGIN}/t/PEL-123/edit`, null],
  [`${PLATFORM_ORIGIN}/files/t/PEL-123`, null],
  ['https://example.com/t/PEL-123', null],
  ['//example.com/t/PEL-123', null],
  ['mailto:a@example.com', null],
  ['', null],
])('%o leads to the ticket %o', (address, identifier) => {
  expect(ticketOfAddress(address)).toBe(identifier);
});

test.each([
  ['PEL-12と、PEL-13(済)。', ['PEL-12', 'PEL-13']],
  ['- **PEL-12** を先に\n\n| 課題 |\n|---|\n| PEL-13 |', ['PEL-12', 'PEL-13']],
  ['UTF-8とQTM-12、XPEL-12、PEL-12a、feature/PEL-12-fix、PEL-1234567890', []],
  ['`PEL-12`と[仕様のPEL-13](https://example.com/)', []],
])('a text of the project PEL reads %o and links to %o', (text, identifiers) => {
  const html = renderToStaticMarkup(<Markdown ticketPrefix="PEL">{text}</Markdown>);
  // Links that lead to no ticket drop out here, and the others keep their order in the text.
  const links = [...html.matchAll(/href="([^"]+)"/g)].flatMap(([, address = '']) => ticketOfAddress(address) ?? []);
  expect(links).toEqual(identifiers);
});
