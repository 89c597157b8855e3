/*
 * Takes a tester's path through the failures: play a recording, jump to a step in it, close it,
 * then stop the automatic tests and run the failed units again. Two things are checked on the way.
 * The recording's address must stop working once the player is closed, and the rerun must be
 * barred until automatic delivery has been stopped.
 */
import { expect, test } from 'vitest';
import { startPractice } from '../practice/server';
import { startConsole } from './console';
import { signIn, usualLogin } from './steps';

test('people see what a tester saw, stop the automatic tests and run the failures again', async () => {
  const practice = await startPractice({});
  const { page, close } = await startConsole({ practice: practice.origin, settings: {} });
  const press = (name: string | RegExp) => page.getByRole('button', { name }).first().click();
  const findings = page.getByRole('dialog', { name: '不具合(NG)' });
  const player = page.getByRole('dialog', { name: /の証跡$/ });
  const video = player.locator('video');
  try {
    await signIn(page, usualLogin(practice));
    await page.getByRole('button', { name: 'テスト', exact: true }).click();
    await press(/^不具合\(NG\)/);
    await findings.getByRole('button', { name: '再生' }).first().click();
    await player.getByRole('button', { name: /をクリック$/ }).click();
    await player.locator('[aria-current=step]', { hasText: '登録' }).waitFor();
    // Read while the player is open, because closing it takes the video element out of the page.
    const address = await video.evaluate((element: HTMLVideoElement) => element.src);

    await page.keyboard.press('Escape');
    await player.waitFor({ state: 'detached' });
    expect(await findings.isVisible()).toBe(true);
    // The recording does not stay in memory.
    const outcome = await page.evaluate(
      (src) =>
        new Promise((resolve) => {
          // Loads the old address in a fresh element. An error means that nothing is behind it any
          // more; loaded metadata would mean that the recording is still held.
          const again = Object.assign(document.createElement('video'), { src });
          again.onerror = () => resolve('gone');
          again.onloadedmetadata = () => resolve('kept');
        }),
      address,
    );
    expect(outcome).toBe('gone');
    await page.keyboard.press('Escape');
    await findings.waitFor({ state: 'detached' });

    expect(await page.getByRole('button', { name: /^NGのみ再実行/ }).isDisabled()).toBe(true);
    await press('自動配信を停止');
    // The confirmation has a button of the same name, so the search is limited to the dialog,
    // whichever of the two roles it has.
    await page
      .getByRole('alertdialog')
      .or(page.getByRole('dialog'))
      .getByRole('button', { name: '自動配信を停止' })
      .click();
    // The click waits until the button is enabled, so it also shows that stopping has lifted the
    // bar.
    await press(/^NGのみ再実行\(/);
    await page.getByText('対象ユニット: 受注管理、得意先マスタ').waitFor();
    await press('実行する');
    await page.getByText('対象: 受注管理').waitFor();
  } finally {
    await close();
    await practice.close();
  }
});
