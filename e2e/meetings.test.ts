/*
 * Turns the to-dos of a meeting into tickets while the page is left twice and one answer gets
 * lost. The number of tickets on the practice platform, taken before the first attempt and after
 * the second, shows whether the repeat made duplicates. At the end one new ticket is opened
 * through the search.
 */
import { expect, test } from 'vitest';
import { startPractice } from '../practice/server';
import { startConsole } from './console';
import { finishSetup, signIn, usualLogin } from './steps';

test("a meeting's to-dos become tickets once, though people leave the page and an answer is lost", async () => {
  const practice = await startPractice();
  const { page, close } = await startConsole({ practice: practice.origin });
  // Exact applies to strings; Playwright ignores it for a regular expression.
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
  try {
    await signIn(page, usualLogin(practice));
    await finishSetup(page);
    await button('会議起票').click();
    await page.getByLabel('会議URL', { exact: true }).fill('https://meet.google.com/abc-defg-hij');
    await page.keyboard.press('Enter');
    // The platform goes on reading.
    await button('設定').click();
    await button('会議起票').click();
    await page.getByText('選択中 5 / 5件').waitFor();
    // Five are chosen, yet registering is blocked. Dropping one to-do and giving another its
    // target below leaves four and frees the button.
    expect(await button('選択した5件を登録').isDisabled()).toBe(true);
    await page.getByText('画面によって古い電話番号が残っている。').click();
    await page.getByLabel('「得意先別の単価表をCSVで一括登録できるようにする」の登録先').selectOption('FendralTeam');

    const before = practice.world.tickets.size;
    // The answer is lost, not the request, so the platform may have made the tickets although the
    // console can't know.
    practice.trouble({ match: '/api/meeting-import', drop: 'answer' });
    await button('選択した4件を登録').click();
    await button('チケットに登録').click();
    await page.getByText(/^チケットがすでに作成されている可能性があります/).waitFor();
    await button('設定').click();
    await button('会議起票').click();
    await button('選択した4件を登録').click();
    await page.getByText('登録先: PelorinTeam: 1件、QTM 新VALMO: 1件、FendralTeam: 2件').waitFor();
    await button('チケットに登録').click();
    await page.getByText('会議起票が完了しました').waitFor();
    // Two attempts with four to-dos each still have to give four tickets, not eight.
    expect(practice.world.tickets.size).toBe(before + 4);

    await button('起票済みチケットを確認').click();
    await page.getByLabel('キーワード').fill('単価表');
    await page.getByText('1件', { exact: true }).waitFor();
    await button(/得意先別の単価表/).click();
    await page.getByRole('dialog', { name: /^FEN-/ }).getByRole('heading', { name: '会議での発言' }).waitFor();
  } finally {
    await close();
    await practice.close();
  }
});
