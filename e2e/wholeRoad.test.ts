/*
 * Drives the console in a browser against a practice server that stands in for the ticket service,
 * and follows one ticket through creation, comment, edit, prioritising and completion. The steps
 * build on each other: the identifier read from the creation message locates the card and the
 * drawer in the later ones. Results are checked on the page and in the practice world's own
 * records. The test closes its console itself, and the server and data folder go after that.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { startPractice } from '../practice/server';
import { startConsole } from './console';
import { finishSetup, openPage, PICTURE, signIn, usualLogin } from './steps';

const practice = await startPractice();
const dataFolder = await mkdtemp(join(tmpdir(), 'whole-road-'));
afterAll(async () => {
  await practice.close();
  await rm(dataFolder, { recursive: true, force: true });
});

test('the life of a ticket in one sitting: from the first sign-in to a finished, tested ticket', async () => {
  const { page, close } = await startConsole({ practice: practice.origin, dataFolder });
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  // Lists the tickets anew at each call, but the objects in the list are the world's own. The last
  // expectation reads the ticket found early on, so it relies on the world changing tickets in
  // place.
  const tickets = () => [...practice.world.tickets.values()];
  try {
    await signIn(page, usualLogin(practice));
    await finishSetup(page);
    await openPage(page, 'ボード');

    await button('起票').click();
    await page.keyboard.type('請求書の宛名が切れる');
    await page.getByLabel('内容(Markdown可)').fill('長い社名で起きる');
    const picture = { name: '請求書.png', mimeType: 'image/png', buffer: PICTURE };
    await page.getByLabel('添付するファイルを選択').setInputFiles(picture);
    await page.getByRole('img', { name: '請求書.png' }).waitFor();
    await button('起票する').click();
    const written = await page.getByText(/^PEL-\d+ を起票しました$/).innerText();
    // A message such as "PEL-12 を起票しました" gives "PEL-12".
    const identifier = written.split(' ')[0] ?? '';
    const ticket = tickets().find(({ title }) => title === '請求書の宛名が切れる');
    expect(ticket?.description).toContain('長い社名で起きる\n\n![image](');

    await button('起票').click();
    // With force, Playwright skips its checks that the radio can be clicked, such as whether
    // something covers it.
    await page.getByRole('radio', { name: 'テスト', exact: true }).check({ force: true });
    await page.getByLabel('確認したいこと（必須）').fill('長い社名の請求書が切れずに出る');
    await button('テストを登録').press('Enter');
    await page.getByRole('dialog', { name: '起票' }).waitFor({ state: 'hidden' });
    // A hidden dialog says nothing about the world's records, so this asks again until the ticket
    // is there.
    await expect.poll(() => tickets().some(({ title }) => title === '長い社名の請求書が切れずに出る')).toBe(true);

    const search = page.getByRole('textbox', { name: 'ボードを検索' });
    // The new title given further down still contains these words, so the card stays on the
    // filtered board.
    await search.fill('宛名が切れる');
    const card = page.locator(`[data-issue="${identifier}"]`);
    await card.getByText(identifier, { exact: true }).click();
    const drawer = page.getByRole('dialog', { name: identifier });
    await drawer.getByRole('tab', { name: 'コメント' }).click();
    const comment = drawer.getByRole('textbox', { name: 'コメント' });
    await comment.pressSequentially('見てください @高');
    await page.getByRole('listbox', { name: 'メンションする人' }).waitFor();
    // Enter picks the person while the list is open, hence the wait before it; Control+Enter sends
    // the comment.
    await comment.press('Enter');
    await comment.press('Control+Enter');
    await drawer.getByRole('listitem').getByText('見てください @高梨匠').waitFor();

    await button('編集').click();
    await page.getByLabel('タイトル', { exact: true }).fill('請求書の長い宛名が切れる');
    await button('保存').press('Enter');
    await drawer.getByRole('heading', { name: '請求書の長い宛名が切れる' }).waitFor();
    await page.getByText(`${identifier} を更新しました`).waitFor();

    await drawer.getByRole('tab', { name: '詳細' }).click();
    await drawer.getByRole('button', { name: '優先実装を設定する' }).click();
    // A locator is looked up at each use: as the drop target it is whatever item leads the list,
    // and afterwards it has to be this ticket.
    const first = page.getByRole('region', { name: '優先実装' }).getByRole('listitem').first();
    await page
      .getByRole('region', { name: '通常実装' })
      .getByRole('listitem')
      .filter({ hasText: identifier })
      .dragTo(first);
    await first.filter({ hasText: identifier }).waitFor();
    await button('この設定で保存').click();
    await page.getByText('優先実装の設定を保存しました').waitFor();
    await page.keyboard.press('Escape');
    await drawer.waitFor({ state: 'hidden' });

    await card.click({ modifiers: ['Control'] });
    await card.click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'ステータスを変更' }).click();
    await page.getByRole('menuitem', { name: '完了', exact: true }).click();
    // Looks for the card inside the 完了 column, so its old place on the board does not satisfy the
    // wait.
    await page.getByRole('region', { name: '完了', exact: true }).locator(card).waitFor();
    expect(ticket).toMatchObject({ title: '請求書の長い宛名が切れる', comments: [{ body: '見てください @高梨匠' }] });
  } finally {
    await close();
  }
});
