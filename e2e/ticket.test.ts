/*
 * Tests the ticket drawers on a single console and a single practice server, both shared by the
 * three tests. The tests therefore run in order and start from the drawers, comments and drafts
 * that the earlier ones left. Tickets are changed directly in the practice server's world where
 * something has to happen behind the console's back, and the console is then expected to show it.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startPractice } from '../practice/server';
import { type RunningConsole, startConsole } from './console';
import { openPage, signIn, usualLogin } from './steps';

const practice = await startPractice();
/**
 * Returns the live object of the practice world, not a copy, so assigning a description or pushing
 * a comment changes what the server holds.
 */
const ticketNumbered = (number: number) => {
  const found = [...practice.world.tickets.values()].find(
    (ticket) => ticket.projectKey === 'pelorin' && ticket.number === number,
  );
  if (!found) throw new Error(`There is no ticket ${number}`);
  return found;
};

let running: RunningConsole;
let page: Page;
beforeAll(async () => {
  // The two descriptions form a chain of links, from PEL-519 to PEL-518 and on to PEL-517, which
  // the tests follow. They are set before the console starts, so it never sees the old texts.
  ticketNumbered(519).description = 'PEL-518 と同じ原因です。';
  ticketNumbered(518).description = 'PEL-517 のあとに直します。';
  running = await startConsole({ practice: practice.origin, settings: {} });
  page = running.page;
  await signIn(page, usualLogin(practice));
  await openPage(page, 'ボード');
});
afterAll(async () => {
  await running.close();
  await practice.close();
});

const drawer = (identifier: string) => page.getByRole('dialog', { name: identifier });
/**
 * Clicks the identifier on the card, with an exact match so that other text on the card is not
 * hit.
 */
const openCard = (identifier: string) =>
  page.locator(`[data-issue="${identifier}"]`).getByText(identifier, { exact: true }).click();
const openComments = () => page.getByRole('tab', { name: 'コメント' }).click();
const field = () => page.getByRole('textbox', { name: 'コメント' });

test('a comment waits through closed drawers and other tickets, and mentions somebody when it is sent', async () => {
  const suggestions = page.getByRole('listbox', { name: 'メンションする人' });
  await openCard('PEL-519');
  await openComments();
  await field().pressSequentially('原因は同じですか @高');
  await suggestions.waitFor();
  // The first press only takes the suggestions away.
  await page.keyboard.press('Escape');
  await suggestions.waitFor({ state: 'hidden' });
  await page.keyboard.press('Escape');
  await drawer('PEL-519').waitFor({ state: 'hidden' });

  await openCard('PEL-519');
  await drawer('PEL-519').getByRole('link', { name: 'PEL-518' }).click();
  await drawer('PEL-518').waitFor();
  await openComments();
  // The draft belongs to PEL-519, so the field of PEL-518 must be empty even though the drawer has
  // changed tickets directly.
  expect(await field().inputValue()).toBe('');
  await openCard('PEL-519');
  await openComments();
  expect(await field().inputValue()).toBe('原因は同じですか @高');

  await field().press('End');
  await suggestions.waitFor();
  // With the suggestions open, Enter takes the person offered; Control+Enter then sends the
  // comment.
  await field().press('Enter');
  await field().press('Control+Enter');
  await drawer('PEL-519').getByRole('listitem').getByText('原因は同じですか @高梨匠').waitFor();
  expect(await field().inputValue()).toBe('');
  expect(ticketNumbered(519).comments.map(({ body }) => body)).toEqual(['原因は同じですか @高梨匠']);
});

test('a refresh brings what is new and touches nothing else', async () => {
  const ticket = ticketNumbered(519);
  const say = (body: string) =>
    ticket.comments.push({
      id: body,
      body,
      kind: 'comment',
      actorKind: 'human',
      authorId: ticket.creatorId,
      createdAt: new Date().toISOString(),
    });
  // Twenty comments make the list long enough for a shift of the reading position to show.
  for (let count = 1; count <= 20; count += 1) say(`${count}件目`);
  // The first test leaves PEL-519 open; the detour through PEL-518 opens it anew.
  await openCard('PEL-518');
  await openCard('PEL-519');
  await openComments();
  const first = drawer('PEL-519').getByText('1件目', { exact: true });
  await first.scrollIntoViewIfNeeded();
  await field().fill('書きかけの返事');
  // Runs once for each of the two characters. The text has seven, so the caret moves from 7 to 5,
  // in front of 返事.
  for (const _ of '返事') await field().press('ArrowLeft');
  /** Where the reader and the writer are. */
  const places = () =>
    first.evaluate((text) => {
      const writing = document.activeElement as HTMLTextAreaElement;
      return { top: text.getBoundingClientRect().top, text: writing.value, caret: writing.selectionStart };
    });
  const before = await places();
  expect(before).toMatchObject({ text: '書きかけの返事', caret: 5 });

  say('新しい知らせ');
  await drawer('PEL-519').getByText('新しい知らせ').waitFor({ timeout: 15_000 });
  // Compares the comment's position on the screen, the unfinished text and the caret in one go, so
  // a jump of any of them fails.
  expect(await places()).toEqual(before);
});

test('a pinned ticket keeps its width while others come and go beside it', async () => {
  await page.keyboard.press('Escape');
  await openCard('PEL-519');
  await drawer('PEL-519').getByRole('button', { name: '固定して並べる' }).click();
  await drawer('PEL-519').getByRole('link', { name: 'PEL-518' }).click();
  await drawer('PEL-518').getByRole('link', { name: 'PEL-517' }).waitFor();
  // A drawer that is not visible has no box and gives undefined. The comparison with 720 then
  // fails, so two missing widths cannot pass as equal.
  const width = async () => (await drawer('PEL-519').boundingBox())?.width;
  const before = await width();
  expect(before).toBeLessThan(720);
  await drawer('PEL-518').getByRole('link', { name: 'PEL-517' }).click();
  // Measures after the third drawer has its content, when it has taken its place beside the pinned
  // one.
  await drawer('PEL-517').getByRole('tabpanel').waitFor();
  expect(await width()).toBe(before);
});
