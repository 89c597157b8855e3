/*
 * Takes a data change from a written wish to a draft, a preview, its application to production and
 * its reversal. Each of the two writes needs the environment's name typed anew. The practice
 * server's recorded requests show that nothing was written too early, and its tickets show that
 * the change was put on record.
 */
import { afterAll, expect, test } from 'vitest';
import { startPractice } from '../practice/server';
import { startConsole } from './console';
import { finishSetup, signIn, usualLogin } from './steps';

const practice = await startPractice();
afterAll(() => practice.close());

test('a wish becomes a draft, a preview and a change of real data that can be taken back', async () => {
  const { page, close } = await startConsole({ practice: practice.origin });
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  const writes = () => practice.requests.filter(({ url }) => /\/(apply|rollback)$/.test(url)).length;
  try {
    await signIn(page, usualLogin(practice));
    await finishSetup(page);
    await press('データ保守');
    await page.getByLabel('データ保守の対象環境').selectOption('production');
    await page.getByLabel('AIへの依頼内容').fill('夏季休業の予備日を足す');
    await press('操作案を作成');
    await press('ボード');
    const dot = page.getByRole('img', { name: /^AIが操作案を作成中です/ });
    await dot.waitFor();
    // The draft is finished while the board is open, and has to be waiting when the page is opened
    // again.
    await dot.waitFor({ state: 'hidden' });

    await press('データ保守');
    await page.getByLabel('依頼のタイトル').fill('予備日を足す');
    await press('プレビューを作成');
    const apply = page.getByRole('button', { name: '本番へ適用' });
    await apply.waitFor();
    const confirmation = page.getByLabel('確認入力');
    await confirmation.fill('Production');
    // A capital letter is refused, and no write has been sent so far.
    expect([await apply.isDisabled(), writes()]).toEqual([true, 0]);
    // Spaces around the word are accepted, unlike the capital letter above.
    await confirmation.fill(' production ');
    await apply.click();
    await page.getByText(/^適用しました/).waitFor();

    const rollBack = page.getByRole('button', { name: '取り消す' });
    // Applying has emptied the field, so the same word can't also confirm the reversal.
    expect([await confirmation.inputValue(), await rollBack.isDisabled()]).toEqual(['', true]);
    await confirmation.fill('production');
    await rollBack.click();
    await page.getByText('適用前の状態へ戻しました').waitFor();
    // One apply and one rollback make two.
    expect(writes()).toBe(2);
    const ticket = [...practice.world.tickets.values()].find(({ title }) => title === '【データ保守】予備日を足す');
    expect(ticket?.description).toContain('holidays/summer-reserve');

    // The next request does not claim the answer for itself.
    await press('入力画面に戻る');
    expect(await page.getByLabel('AIへの依頼内容').inputValue()).toBe('夏季休業の予備日を足す');
    expect(await page.getByText(/AIの回答全文|操作案を取り込みました/).count()).toBe(0);
  } finally {
    await close();
  }
});
