/*
 * Tests the frame around the pages: first login and setup wizard, then project, theme, history
 * steps and a login that ends. Both tests use one practice server, but each starts a console of
 * its own. What the page shows is compared with the settings file in the console's data folder,
 * which tells a choice that is merely displayed from one that is saved. The first test works
 * mostly by keyboard and so depends on where the focus goes after each step.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, expect, test } from 'vitest';
import { startPractice } from '../practice/server';
import { startConsole } from './console';
import { openPage, signIn, usualLogin } from './steps';

const practice = await startPractice();
afterAll(practice.close);

/**
 * A file that can't be read gives the text null, which parses to null, so a test can state that
 * nothing is saved yet. A file with broken JSON still throws.
 */
const settingsIn = async (dataFolder: string) =>
  JSON.parse(await readFile(join(dataFolder, 'settings.json'), 'utf8').catch(() => 'null'));
const shownTheme = (page: Page) => page.evaluate(() => document.documentElement.dataset.theme);
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

test('a newcomer sets a password and goes through the wizard, past every refusal, by keyboard', async () => {
  const newcomer = practice.logins.find(({ loginId }) => loginId === 'asahi');
  const { page, dataFolder, close } = await startConsole({ practice: practice.origin });
  const { keyboard } = page;
  const alert = page.getByRole('alert');
  try {
    await page.getByLabel('ユーザーID').waitFor();
    await keyboard.type('asahi');
    await keyboard.press('Tab');
    await keyboard.type('chigau-password');
    await keyboard.press('Enter');
    await expect.poll(() => alert.textContent()).toBe('ユーザーIDまたはパスワードが違います');

    // The field has the keyboard again.
    await keyboard.press('Control+A');
    await keyboard.type(newcomer?.password ?? '');
    // Strikes once: the first Enter ends in the connection message, and the second sends the same
    // entry again and gets through.
    practice.trouble({ match: 'POST /api/auth/login', drop: 'request' });
    await keyboard.press('Enter');
    await expect.poll(() => alert.textContent()).toMatch('サーバーに接続できません');
    await keyboard.press('Enter');

    await page.getByText('自分のパスワードを設定してください').waitFor();
    await keyboard.type('yuugata-no-umi-1');
    await keyboard.press('Tab');
    await keyboard.type('yuugata-no-umi-2');
    await keyboard.press('Enter');
    await expect.poll(() => alert.textContent()).toBe('確認用のパスワードが一致しません');
    // The two entries differ in their last character. This works if the focus is still in the
    // second field with the caret at its end; one deletion and one key make them equal.
    await keyboard.press('Backspace');
    await keyboard.type('1');
    await keyboard.press('Enter');

    await page.getByRole('heading', { name: 'ようこそ。' }).waitFor();
    await expect.poll(() => page.getByLabel('YOUR NAME').inputValue()).toBe('朝比奈陽');
    await keyboard.press('Enter');
    await page.getByRole('button', { name: /^ポップ/ }).click();
    await expect.poll(() => shownTheme(page)).toBe('pop');
    // The theme is shown as soon as it is chosen, but the file doesn't exist until the step is
    // left with the button below.
    expect(await settingsIn(dataFolder)).toBeNull();
    await button(page, '次へ').click();
    await page.getByRole('heading', { name: '音声を設定する' }).waitFor();
    expect(await settingsIn(dataFolder)).toMatchObject({ themeId: 'pop', onboardingCompleted: false });

    // The last step fails once and has to stay usable: the same button is pressed again and then
    // leads to the main menu.
    practice.trouble({ match: 'GET /api/projects', reply: { status: 500, error: 'プロジェクトを読めません' } });
    await button(page, 'はじめる').click();
    await expect.poll(() => alert.textContent()).toBe('プロジェクトを読めません');
    await button(page, 'はじめる').click();
    await page.getByRole('navigation', { name: 'メインメニュー' }).waitFor();
    expect(await settingsIn(dataFolder)).toMatchObject({ userName: '朝比奈陽', onboardingCompleted: true });
  } finally {
    await close();
  }
});

test('people change project and theme, step through what they saw, and come back after their login has ended', async () => {
  const { page, dataFolder, close } = await startConsole({ practice: practice.origin, settings: {} });
  const current = () => page.locator('nav [aria-current=page]').textContent();
  try {
    await signIn(page, usualLogin(practice));
    // A project that is not built in has no name that leads back to its key.
    await page.getByRole('banner').getByRole('button', { name: 'プロジェクト PelorinTeamを切り替え' }).click();
    expect(await page.getByRole('menuitemradio', { checked: true }).textContent()).toBe('PelorinTeam');
    await page.getByRole('menuitemradio', { name: '店頭キオスク' }).click();
    await openPage(page, 'ボード');
    await page.locator('[data-issue^="KSK-"] [data-card-title]').first().click();
    expect(await settingsIn(dataFolder)).toMatchObject({ teamName: 'kiosk-lab' });

    const ticket = page.getByRole('dialog', { name: /^KSK-/ });
    await ticket.waitFor();
    await button(page, '設定').click();
    await ticket.waitFor({ state: 'hidden' });
    await pressMouseBack(page);
    await ticket.waitFor();
    await page.keyboard.press('Control+]');
    await expect.poll(current).toBe('設定');
    await page.evaluate(() => history.back());
    // The steps so far: ticket, settings, back to the ticket, forward to settings, back to the
    // ticket. Settings therefore still lies ahead, and the forward button has to be enabled.
    await ticket.waitFor();
    // One gesture was one step, and the jump back to the ticket has kept what comes after it.
    expect(await button(page, '進む').isEnabled()).toBe(true);
    await page.keyboard.press('Escape');

    // The second choice comes while the first is still being revealed.
    await page.getByRole('button', { name: 'テーマを変更：ライト' }).click();
    const picker = page.getByRole('dialog', { name: 'テーマを選択' });
    for (const name of [/^ミント/, /^ノワール/]) {
      const place = await picker.getByRole('button', { name }).boundingBox();
      // A raw click at a point 20 pixels inside the button. A locator's click would first wait for
      // the button to hold still and be reachable, and could miss the running reveal.
      await page.mouse.click((place?.x ?? 0) + 20, (place?.y ?? 0) + 20);
      await page.waitForFunction(() => document.documentElement.dataset.themeTransition === 'reveal');
    }
    // Of two quick choices the later one has to win, in the file as well as on the page.
    await expect.poll(async () => (await settingsIn(dataFolder)).themeId).toBe('noir');
    expect(await shownTheme(page)).toBe('noir');
    expect(await picker.isVisible()).toBe(true);

    // Ends every login the practice platform knows. The page isn't told; the focus event below
    // stands for a person coming back to the window.
    for (const token of practice.world.tokens.values()) token.revokedAt = new Date().toISOString();
    await page.evaluate(() => window.dispatchEvent(new Event('focus')));
    await page.getByRole('heading', { name: 'ログインする' }).waitFor();
    await signIn(page, usualLogin(practice));
    await page.getByRole('navigation', { name: 'メインメニュー' }).waitFor();
  } finally {
    await close();
  }
});

/**
 * Playwright's mouse knows the left, middle and right buttons, so the back button goes through the
 * browser's debugging protocol. Press and release are both sent, as in one real click.
 */
async function pressMouseBack(page: Page): Promise<void> {
  const session = await page.context().newCDPSession(page);
  for (const type of ['mousePressed', 'mouseReleased'] as const) {
    await session.send('Input.dispatchMouseEvent', { type, x: 500, y: 20, button: 'back', clickCount: 1 });
  }
}
