/*
 * Drives the console against a practice server through one test run: start it with one unit left
 * out, see that a unit already under way cannot be picked again, then open the run and read its
 * result. The practice server takes its time from the test, so the run can finish without a real
 * minute of waiting.
 */
import { expect, test } from 'vitest';
import { startPractice } from '../practice/server';
import { startConsole } from './console';
import { signIn, usualLogin } from './steps';

test('people choose tests, follow their run and read what it found', async () => {
  let skipped = 0;
  // The function reads `skipped` at every call, so raising it later moves the clock of the server
  // that is already running.
  const practice = await startPractice({ now: () => new Date(Date.now() + skipped) });
  const { page, close } = await startConsole({ practice: practice.origin, settings: {} });
  const dialog = page.getByRole('dialog');
  // Searched inside main because the dialog has a button of the same name.
  const openDialog = () => page.getByRole('main').getByRole('button', { name: 'テストを実行' }).click();
  const unit = (name: string) => dialog.getByRole('checkbox', { name });
  try {
    await signIn(page, usualLogin(practice));
    await page.getByRole('button', { name: 'テスト', exact: true }).click();
    await openDialog();
    await unit('帳票出力').uncheck();
    await dialog.getByRole('button', { name: 'テストを実行' }).click();
    await page.getByText('対象: ログインと権限').waitFor();

    await openDialog();
    expect(await unit('ログインと権限').isDisabled()).toBe(true);
    await dialog.getByRole('button', { name: '閉じる' }).click();

    await page.getByRole('button', { name: /^ログインと権限\s*起動中/ }).click();
    skipped = 60_000;
    await page.getByText('問題なし 4 件').waitFor();
    // The run is listed now, and the keyboard still stands on it.
    expect(await page.locator(':focus').textContent()).toMatch(/^ログインと権限.*4ケース/);
  } finally {
    await close();
    await practice.close();
  }
});
