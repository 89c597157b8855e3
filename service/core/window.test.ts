/*
 * Checks the two ways in which the page reaches beyond itself: fileRequest, which decides address
 * and headers for a picture, and openAddress, which sends a link to the system, a download or the
 * ticket handler. The window is a mock and the system's opener a small script, so each destination
 * leaves a trace that can be compared.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { dispatch } from '#bridge/service';
import type { Window } from '#desktop';
import { PLATFORM_ORIGIN } from '#shared/core/platform';
import { site } from '#shared/site';
import { startTestProfile } from '../../practice/testProfile';
import { registerTicketLinkHandlers } from './ticketLinks';
import { saveApiKey } from './tokens';
import { fileRequest, openAddress } from './window';

const { folder, practice, installProgram } = await startTestProfile();

test('platform files are asked for with the login token, and nothing else is', async () => {
  const picture = `${PLATFORM_ORIGIN}/files/avatars/a/b.png?size=1`;
  // In practice the request goes to the practice server, and this header names the host it was
  // meant for.
  const practiceHost = { 'x-practice-host': new URL(PLATFORM_ORIGIN).host };
  const address = `${practice.origin}/files/avatars/a/b.png?size=1`;
  // No login is stored yet, so the picture is still requested, only without Authorization.
  expect(await fileRequest(picture)).toEqual({ address, headers: practiceHost });
  await saveApiKey('token');
  const headers = { ...practiceHost, Authorization: 'Bearer token' };
  expect(await fileRequest(picture)).toEqual({ address, headers });
  const attachment = await fileRequest(`https://${site.ATTACHMENT_HOST}/a.png`);
  expect(attachment?.headers).not.toHaveProperty('Authorization');
  // Parsing the first address resolves the `..` to /api/me, which no longer begins with /files/;
  // the second has the right path on a foreign origin.
  for (const other of [`${PLATFORM_ORIGIN}/files/../api/me`, 'https://other.example/files/a.png']) {
    expect(await fileRequest(other)).toBeNull();
  }
});

test('what the page opens goes to the system, the download folder or the ticket, or nowhere', async () => {
  const opened = join(folder, 'opened');
  // Appends its first argument to a file, so the file lists what was handed to the system.
  await installProgram('xdg-open', `echo "$1" >> '${opened}'`);

  const window = { focus: vi.fn(), send: vi.fn(), download: vi.fn() } as unknown as Window;
  registerTicketLinkHandlers(async () => window, vi.fn());

  for (const address of ['file:///etc/passwd', 'javascript:alert(1)', 'tavincorvel://x/PEL-1', 'ssh://host']) {
    // Refusals may reject; what counts is that nothing was opened, which the comparisons below
    // show.
    await openAddress(address, window).catch(() => {});
  }
  await openAddress(`${PLATFORM_ORIGIN}/files/report.pdf`, window);
  expect(window.download).toHaveBeenCalledExactlyOnceWith(`${PLATFORM_ORIGIN}/files/report.pdf`);

  await openAddress('tavincorvel://t/PEL-7', window);
  expect(window.focus).toHaveBeenCalledOnce();
  // The message only announces a link. The page fetches the ticket itself, and taking it empties
  // the place, so the second take gives null.
  expect(window.send).toHaveBeenCalledExactlyOnceWith('ticketLink:available', undefined);
  expect(await dispatch('ticketLink:take', undefined, window)).toBe('PEL-7');
  expect(await dispatch('ticketLink:take', undefined, window)).toBeNull();

  await openAddress('https://example.com/a', window);
  // The whole content is compared, so none of the addresses before may have reached the system's
  // opener.
  await expect.poll(() => readFile(opened, 'utf8')).toBe('https://example.com/a\n');
});
