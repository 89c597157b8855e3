/*
 * Walks through the cost tabs with a half-filled form, then saves a subscription just after a
 * colleague has changed the shared list. The save has to keep both entries, which is checked on
 * the screen and in the request that reached the practice server.
 */
import { expect, test } from 'vitest';
import { startPractice } from '../practice/server';
import { startConsole } from './console';
import { finishSetup, signIn, usualLogin } from './steps';

test('people see what the month costs, and share a new subscription with the team', async () => {
  const practice = await startPractice();
  const { page, close } = await startConsole({ practice: practice.origin });
  try {
    await signIn(page, usualLogin(practice));
    await finishSetup(page);
    await page.getByRole('button', { name: '費用', exact: true }).click();
    const panel = page.getByRole('tabpanel');
    await panel.getByText('3件の登録費用・Cloudflareプラン $30.00').waitFor();

    // Typed before the other tabs are visited and not typed again: the name in the final request
    // shows that it survived.
    await panel.getByPlaceholder('名前（例: Claude Max ×5）').fill('設計ツール');
    await page.getByRole('tab', { name: 'サマリー' }).press('ArrowLeft');
    await panel.getByText('tavinlab・課金APIの実額（無料枠適用後）').waitFor();
    await page.keyboard.press('ArrowLeft');
    await panel.getByRole('heading', { name: 'pelorin-production' }).waitFor();
    await panel.getByPlaceholder(/^プロジェクトID/).fill('morva-dev');
    await page.keyboard.press('Enter');
    await panel.getByRole('listitem').filter({ hasText: 'morva-dev' }).waitFor();

    await page.getByRole('tab', { name: 'サマリー' }).click();
    // A full-width minus sign, which must be read as a negative amount and refused.
    await panel.getByPlaceholder('$/月').fill('－1');
    await page.keyboard.press('Enter');
    await panel.getByText('固定費は名前と0以上の金額($)を入力してください').waitFor();
    const meanwhile = {
      version: 1,
      costs: [{ label: '若林さんの新しい契約', dollars: 10 }],
      updatedAt: new Date().toISOString(),
      updatedBy: '若林楓',
    };
    // The reply holds an entry the page has not seen yet, as if someone else had saved in between.
    practice.trouble({
      match: 'GET /api/quillmark/fixed-monthly-costs',
      body: JSON.stringify({ ok: true, data: meanwhile, error: null }),
    });
    await panel.getByPlaceholder('$/月').fill('４４');
    await page.keyboard.press('Enter');
    await panel.getByText('佐倉さぎりがたった今更新').waitFor();
    await panel.getByText('2件の登録費用').waitFor();
    // The plan's 30, the colleague's 10 and the new 44, typed in full-width digits, make 84.
    await panel.getByText('$84.00', { exact: true }).waitFor();
    const stored = practice.requests.findLast(({ method, url }) => method === 'PUT' && url.includes('fixed-monthly'));
    expect(stored?.body).toMatchObject({ costs: [...meanwhile.costs, { label: '設計ツール', dollars: 44 }] });
  } finally {
    await close();
    await practice.close();
  }
});
