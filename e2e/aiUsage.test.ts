/*
 * Reorders accounts by mouse and then by keyboard, and registers a credential after a refused
 * attempt, all in one console session.
 */
import { expect, test } from 'vitest';
import { startPractice } from '../practice/server';
import { startConsole } from './console';
import { finishSetup, openPage, signIn, usualLogin } from './steps';

test('people reorder the Codex accounts by hand and give one a new credential', async () => {
  const practice = await startPractice();
  const { page, close } = await startConsole({ practice: practice.origin });
  try {
    await signIn(page, usualLogin(practice));
    await finishSetup(page);
    await openPage(page, '設定');
    await page.getByRole('button', { name: /AI使用量/ }).click();
    const codex = page.getByRole('region', { name: 'Codex' });
    const card = (name: string) => codex.getByRole('listitem').filter({ hasText: name });
    await card('主アカウント').getByText('codex@tavinlab.example').waitFor();

    const handle = (name: string) => codex.getByRole('button', { name: `${name}を並び替え` });
    await handle('予備1').hover();
    const end = await handle('主アカウント').boundingBox();
    await page.mouse.down();
    // The intermediate moves make this a drag rather than a single jump. Names belong to the
    // places, not to the accounts: afterwards the first place keeps its name and shows the second
    // account.
    await page.mouse.move(end?.x ?? 0, end?.y ?? 0, { steps: 6 });
    await page.mouse.up();
    await card('主アカウント').getByText('codex-2@tavinlab.example').waitFor();
    await codex.getByText('佐倉さぎりさんが').waitFor();

    // Space lifts the card, the arrow moves it from place 1 to 2, and the second Space drops it,
    // which undoes the drag.
    await handle('主アカウント').press('Space');
    await page.getByText('1番目の位置です').waitFor();
    await page.keyboard.press('ArrowRight');
    await page.getByText('2番目の位置です').waitFor();
    await page.keyboard.press('Space');
    await card('予備1').getByText('codex-2@tavinlab.example').waitFor();

    await card('予備3').getByRole('button', { name: 'auth.jsonを登録' }).click();
    const dialog = page.getByRole('dialog', { name: 'auth.jsonを登録（予備3）' });
    const text = dialog.getByLabel('auth.json の内容');
    const register = dialog.getByRole('button', { name: '登録', exact: true });
    // Valid JSON, but a list instead of an object, so it is the check of the shape that refuses
    // it.
    await text.fill('[]');
    await register.click();
    await dialog.getByRole('alert').getByText('オブジェクトではありません').waitFor();
    await page.keyboard.press('Escape');
    // Escape must not cost the user the text. The dialog is still in use below without being
    // opened again.
    expect(await text.inputValue()).toBe('[]');

    // The token has the three parts of a JWT, of which only the middle one is real: it carries the
    // email that the page shows after registering.
    const claims = Buffer.from(JSON.stringify({ email: 'new@tavinlab.example' })).toString('base64url');
    const tokens = { id_token: `head.${claims}.signature`, access_token: 'secret', account_id: 'new' };
    await text.fill(JSON.stringify({ tokens }));
    await register.click();
    await dialog.waitFor({ state: 'hidden' });
    await codex.getByText('new@tavinlab.example の認証を登録しました').waitFor();
    await card('予備3').getByText('残94%').waitFor();
  } finally {
    await close();
    await practice.close();
  }
});
