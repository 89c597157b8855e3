/*
 * Drives the board of a running console with mouse and keyboard, against one practice server for
 * the whole file. The tests share a single page and run in order, so a card moved by one stays
 * moved for the next; each therefore looks up its cards afresh. They note a card's identifier
 * before moving it, because a locator such as "first of this column" is resolved again at each use
 * and would then find another card.
 */
import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startPractice } from '../practice/server';
import { type RunningConsole, startConsole } from './console';
import { openPage, signIn, usualLogin } from './steps';

const practice = await startPractice();
const consoles: RunningConsole[] = [];

/**
 * The empty settings still count as given, so startConsole writes the usual user's settings and no
 * setup has to be finished here. The console is noted before signing in, so that afterAll closes
 * it even if a later step fails.
 */
async function openConsole(): Promise<Page> {
  const running = await startConsole({ practice: practice.origin, settings: {} });
  consoles.push(running);
  await signIn(running.page, usualLogin(practice));
  await openPage(running.page, 'ボード');
  await running.page.locator('[data-issue]').first().waitFor();
  return running.page;
}

let page: Page;
beforeAll(async () => {
  page = await openConsole();
});
// The consoles go first, while the server they talk to is still there.
afterAll(async () => {
  for (const running of consoles) await running.close();
  await practice.close();
});

const column = (on: Page, name: string) => on.getByRole('region', { name, exact: true });
/** Cards that are fading out no longer count. */
const STANDS = ':not([inert] *)';
/**
 * A card may be fading out in one column while it stands in another; counting both would give two
 * matches where Playwright accepts one.
 */
const cards = (within: Locator) => within.locator(`[data-issue]${STANDS}`);
const card = (on: Page | Locator, identifier: string) => on.locator(`[data-issue="${identifier}"]${STANDS}`);
const identifierOf = async (found: Locator) => (await found.getAttribute('data-issue')) ?? '';

/**
 * Works on the shared page's mouse only, so both locators must belong to that page. The steps send
 * moves along the way instead of one jump.
 */
async function drag(from: Locator, to: Locator): Promise<void> {
  const [start, end] = [await from.boundingBox(), await to.boundingBox()];
  if (!start || !end) throw new Error('Nothing to drag, or nowhere to drop it');
  await page.mouse.move(start.x + 10, start.y + 10);
  await page.mouse.down();
  await page.mouse.move(end.x + 80, end.y + 90, { steps: 6 });
  await page.mouse.up();
}

test('another console sees a dragged ticket in its new column with its next refresh', async () => {
  const other = await openConsole();
  const dragged = await identifierOf(cards(column(page, '課題発生')).first());
  await drag(card(page, dragged), column(page, '実装中'));
  await card(column(page, '実装中'), dragged).waitFor();
  await page.getByText(`${dragged} を「実装中」へ移動しました`).waitFor();

  await other.locator('footer').getByRole('button', { name: '同期' }).click();
  await card(column(other, '実装中'), dragged).waitFor();
});

test('a ticket whose move is refused goes back and says why', async () => {
  const dragged = await identifierOf(cards(column(page, '課題発生')).first());
  // Set before the drag, so that the PATCH it causes meets the refusal.
  practice.trouble({ match: 'PATCH', reply: { status: 400, error: 'この状態へは移せません' } });
  await drag(card(page, dragged), column(page, '実装中'));
  await page.getByRole('alert').getByText('この状態へは移せません').waitFor();
  await card(column(page, '課題発生'), dragged).waitFor();
});

test('selected tickets move together once that is confirmed; Escape takes back one thing at a time', async () => {
  const [first, second] = [cards(column(page, '課題発生')).nth(0), cards(column(page, '課題発生')).nth(1)];
  const identifiers = [await identifierOf(first), await identifierOf(second)];
  const search = page.getByRole('textbox', { name: 'ボードを検索' });
  const selected = page.getByText('2 件を選択中');

  await page.keyboard.press('Control+f');
  await page.keyboard.type('PEL');
  await first.click({ modifiers: ['Control'] });
  await second.click({ modifiers: ['Control'] });
  // Now a menu, a selection and a search text are there at once; the three Escapes below take them
  // back in that order.
  await first.click({ button: 'right' });
  await page.getByRole('menuitem', { name: '選択を解除' }).waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('menuitem', { name: '選択を解除' }).waitFor({ state: 'hidden' });
  await selected.waitFor();
  await page.keyboard.press('Escape');
  await selected.waitFor({ state: 'hidden' });
  expect(await search.inputValue()).toBe('PEL');
  await page.keyboard.press('Escape');
  expect(await search.inputValue()).toBe('');

  // Selected by identifier, as the cleared search may have changed which cards come first.
  for (const identifier of identifiers) await card(page, identifier).click({ modifiers: ['Control'] });
  // Only one of the two selected cards is dragged, yet the question that follows speaks of both.
  await drag(card(page, identifiers[0] ?? ''), column(page, '実装中'));
  await page.getByRole('button', { name: '2 件を移動する' }).click();
  await page.getByText('2 件を更新しました').waitFor();
  for (const identifier of identifiers) await card(column(page, '実装中'), identifier).waitFor();
});

test('Escape lets go of a dragged card, and a column takes the place of the one it is dropped on', async () => {
  const header = (name: string) => column(page, name).getByRole('heading', { name });
  const order = () => page.getByRole('region').evaluateAll((all) => all.map((one) => one.ariaLabel).slice(0, 3));
  const identifier = await identifierOf(cards(column(page, '課題発生')).first());
  const [start, end] = [await card(page, identifier).boundingBox(), await column(page, '未対応').boundingBox()];
  if (!start || !end) throw new Error('The board shows no two columns');
  await page.mouse.move(start.x + 10, start.y + 10);
  await page.mouse.down();
  await page.mouse.move(end.x + 80, end.y + 90, { steps: 6 });
  // Pressed while the button is still down, so the release over the other column must no longer
  // move the card.
  await page.keyboard.press('Escape');
  await page.mouse.up();
  await card(column(page, '課題発生'), identifier).waitFor();

  await drag(header('課題発生'), column(page, '要人間対応'));
  const moved = ['未対応', '要人間対応', '課題発生'];
  await expect.poll(order).toEqual(moved);
  // Shows that the new order outlives the page. It is polled again, since the columns are drawn
  // some time after the reload.
  await page.reload();
  await openPage(page, 'ボード');
  await expect.poll(order).toEqual(moved);
});

test('the keyboard opens a ticket from the board and from the list', async () => {
  const details = page.getByRole('tab', { name: '詳細' });
  for (const look of ['ボード', 'リスト']) {
    await page.getByRole('radiogroup', { name: '表示の形' }).getByText(look).click();
    // Focus without a click, so that nothing but Enter can open the ticket.
    await page.locator('[data-ticket]').first().focus();
    await page.keyboard.press('Enter');
    await details.waitFor();
    await page.keyboard.press('Escape');
    // Without this wait, the second round could take the details of the first for its own.
    await details.waitFor({ state: 'hidden' });
  }
});
