/*
 * Edits a ticket whose drawer is closed and reopened in between, then moves that ticket to the
 * front of the implementation order. The page shows what people see, while the practice server's
 * tickets and recorded requests show what was saved. The second half builds on the first: PEL-519
 * is dragged while its drawer from the edit still exists.
 */
import { afterAll, expect, test } from 'vitest';
import { startPractice } from '../practice/server';
import { startConsole } from './console';
import { openPage, signIn, usualLogin } from './steps';

const practice = await startPractice();
afterAll(practice.close);

/**
 * Takes the last PUT to a path ending in /order, so earlier saves don't count. Without such a
 * request the result is undefined, and the expectation fails rather than this function.
 */
function savedQueue(): string[] | undefined {
  const saved = practice.requests.findLast(({ method, url }) => method === 'PUT' && url.endsWith('/order'));
  return (saved?.body as { queue: string[] } | undefined)?.queue;
}

test('an edit waits through closed drawers and other tickets, and the ticket is put first in the order', async () => {
  // Found before the edit and read after it, so the check at the end relies on the practice server
  // changing this same object.
  const ticket = [...practice.world.tickets.values()].find(
    ({ projectKey, number }) => projectKey === 'pelorin' && number === 519,
  );
  const { page, close } = await startConsole({ practice: practice.origin, settings: {} });
  const card = (identifier: string) =>
    page.locator(`[data-issue="${identifier}"]`).getByText(identifier, { exact: true });
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const title = page.getByLabel('タイトル', { exact: true });
  try {
    await signIn(page, usualLogin(practice));
    await openPage(page, 'ボード');
    await card('PEL-519').click();
    await button('編集').click();
    await title.fill('PDFの宛名が二重になる');
    await page.keyboard.press('Escape');
    await title.waitFor({ state: 'hidden' });
    await card('PEL-518').click();
    await button('編集').waitFor();
    await card('PEL-519').click();
    // Closing the drawer and looking at PEL-518 has neither dropped the unsaved title nor mixed it
    // with the other ticket.
    expect(await title.inputValue()).toBe('PDFの宛名が二重になる');
    // The saved words stand there at once, however late the server tells them again, and the keyboard goes on there.
    const answer = practice.hold(/^GET/, { times: 9 });
    await button('保存').press('Enter');
    await page.getByRole('heading', { name: 'PDFの宛名が二重になる' }).waitFor();
    expect(await page.evaluate(() => document.activeElement?.getAttribute('aria-label'))).toBe('PEL-519');
    // Released after heading and focus were checked, so both came about without the held reads.
    answer();
    await page.getByText('PEL-519 を更新しました').waitFor();
    expect(ticket?.title).toBe('PDFの宛名が二重になる');

    await page.getByRole('button', { name: '優先実装を設定する' }).click();
    const order = page.getByRole('region', { name: '優先実装' }).getByRole('listitem');
    const waiting = page.getByRole('region', { name: '通常実装' }).getByRole('listitem');
    await waiting.filter({ hasText: 'PEL-519' }).dragTo(order.first());
    await order.first().filter({ hasText: 'PEL-519' }).waitFor();
    // The keyboard stays with the ticket that it moves.
    const [, second] = await order.allInnerTexts();
    await order.nth(1).getByRole('button', { name: '下へ' }).focus();
    await page.keyboard.press('Enter');
    await page.keyboard.press('Enter');
    // The ticket from index 1 goes down twice, 1 to 2 to 3, and has to stand at index 3. Focus is
    // set once, so the second Enter reaches it if the keyboard moved along.
    expect((await order.allInnerTexts())[3]).toContain(second?.match(/PEL-\d+/)?.[0]);
    await button('この設定で保存').click();
    await page.getByText('優先実装の設定を保存しました').waitFor();
    expect(savedQueue()?.[0]).toBe('PEL-519');
    await page.getByRole('dialog', { name: 'PEL-519' }).getByText('このチケット').waitFor();
  } finally {
    await close();
  }
});
