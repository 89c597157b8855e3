import type { Page } from 'playwright-core';

export interface Login {
  loginId: string;
  password: string;
}

/** The login of the practice platform's ordinary user. */
export function usualLogin(practice: { logins: readonly Login[] }): Login {
  const [login] = practice.logins;
  if (!login) throw new Error('The practice platform knows no login');
  return login;
}

/** Fills in the login screen and waits until it has gone. */
export async function signIn(page: Page, login: Login): Promise<void> {
  await page.getByLabel('ユーザーID').fill(login.loginId);
  await page.getByLabel('パスワード', { exact: true }).fill(login.password);
  await page.getByRole('button', { name: 'ログイン' }).click();
  await page.getByRole('heading', { name: 'ログインする' }).waitFor({ state: 'hidden' });
}

/** Chooses a page in the sidebar. The console opens on its overview of all projects. */
export const openPage = (page: Page, name: string): Promise<void> =>
  page.getByRole('navigation', { name: 'メインメニュー' }).getByRole('button', { name, exact: true }).click();

/** Goes through the first-run wizard with everything as it proposes it. */
export async function finishSetup(page: Page): Promise<void> {
  const next = page.getByRole('button', { name: '次へ' });
  await next.click();
  await page.getByRole('heading', { name: 'テーマを選ぶ' }).waitFor();
  await next.click();
  await page.getByRole('button', { name: 'はじめる', exact: true }).click();
  await page.getByRole('heading', { name: '音声を設定する' }).waitFor({ state: 'hidden' });
}

/** A picture of one point, to attach. */
export const PICTURE = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);
