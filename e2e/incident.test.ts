/*
 * Reports an incident, waits on another page until the investigation is over, then issues a ticket
 * from its result and finds that ticket on the board. The practice platform's own ticket supplies
 * the number for the card, so page and server are checked against each other.
 */
import { afterAll, expect, test } from 'vitest';
import { startPractice } from '../practice/server';
import { startConsole } from './console';
import { finishSetup, signIn, usualLogin } from './steps';

const practice = await startPractice();
afterAll(() => practice.close());

test('a report leads to a cause and to agents that mend it, while people look at other pages', async () => {
  const { page, close } = await startConsole({ practice: practice.origin });
  try {
    await signIn(page, usualLogin(practice));
    await finishSetup(page);
    const open = (name: string) => page.getByRole('button', { name, exact: true }).click();
    await open('障害対応');
    await page.getByLabel('障害の内容').fill('受注を確定できません');
    await page.getByRole('button', { name: /で調査する$/ }).click();
    await open('ボード');
    const dot = page.getByRole('img', { name: /^障害を調査中です/ });
    await dot.waitFor();
    // The dot goes out when the investigation ends. Waiting here, on the board, proves that it
    // went on without its page.
    await dot.waitFor({ state: 'hidden' });

    await open('障害対応');
    const title = page.getByLabel('チケットの題名');
    // Keeps the suggested title and adds a mark by which the ticket can be found on the server,
    // whatever the suggestion was.
    await title.fill(`${await title.inputValue()}(至急)`);
    await page.getByRole('button', { name: 'P0で障害対応チケットを発行' }).click();
    await page.getByText(/^障害対応レーンを起動しました/).waitFor();
    const ticket = [...practice.world.tickets.values()].find((entry) => entry.title.endsWith('(至急)'));
    // Also stops the test if no ticket was found, before its number is used for the card.
    expect(ticket?.description).toContain('受注を確定できません');

    await open('ボード');
    await page.locator(`[data-issue="PEL-${ticket?.number}"] [data-card-title]`).click();
    await page.getByRole('region', { name: '障害対応' }).getByText('障害対応中').waitFor();
  } finally {
    await close();
  }
});
