/*
 * Takes an administrator through user and team management in the running console, and compares
 * what the page shows with what the practice server holds. The tests share one signed-in page and
 * run in order, so each of the first two closes its drawer before the next begins.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startPractice } from '../practice/server';
import { type RunningConsole, startConsole } from './console';
import { signIn, usualLogin } from './steps';

const practice = await startPractice();

let running: RunningConsole;
let page: Page;
beforeAll(async () => {
  running = await startConsole({ practice: practice.origin, settings: { teamName: 'QTM 新VALMO' } });
  page = running.page;
  await signIn(page, usualLogin(practice));
});
afterAll(async () => {
  await running.close();
  await practice.close();
});

/**
 * Without exact, a name would also match buttons that merely contain it.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const focused = () => page.evaluate(() => document.activeElement?.textContent);
/**
 * Looks into the server's own data, past the page. An unknown login gives undefined.
 */
const named = (loginId: string) => [...practice.world.people.values()].find((person) => person.loginId === loginId);

test('an administrator adds somebody and gives them a first password, and nothing happens unasked', async () => {
  await button('ユーザー管理').click();
  await button('ユーザーを追加').click();
  const form = page.getByRole('dialog', { name: 'ユーザーを追加' });
  await form.getByLabel('名前', { exact: true }).fill('新見あおい');
  await form.getByLabel('ユーザーID').fill('Niimi');
  await form.getByLabel('pelorin に参加').check();
  await form.getByLabel('ユーザーID').press('Enter');

  const drawer = page.getByRole('dialog', { name: '新見あおいのユーザー設定' });
  await drawer.getByLabel('初期パスワード').fill('hajimete-2025');
  await drawer.getByLabel('初期パスワード').press('Enter');
  const question = page.getByRole('dialog', { name: '初期パスワードを設定しますか？' });
  await question.waitFor();
  // With the focus on cancel, another Enter does not confirm the password by accident.
  await expect.poll(focused).toBe('キャンセル');
  await page.keyboard.press('Escape');
  await question.waitFor({ state: 'hidden' });
  // The ID was typed as 'Niimi' but is found in lower case. Null rather than undefined shows that
  // the person exists and has no password yet.
  expect(named('niimi')?.password).toBeNull();

  await drawer.getByRole('button', { name: '初期パスワードを設定' }).click();
  await question.getByRole('button', { name: '変更する' }).click();
  await drawer.getByText('本人に個別に伝えてください').waitFor();
  expect(named('niimi')).toMatchObject({ password: 'hajimete-2025', mustChangePassword: true });
  expect(await drawer.getByLabel('初期パスワード').inputValue()).toBe('');
  await page.keyboard.press('Escape');
  await drawer.waitFor({ state: 'hidden' });
});

test('what the server refuses reads so, and leaves the drawer as it was', async () => {
  await button('高梨匠を管理').click();
  const drawer = page.getByRole('dialog', { name: '高梨匠のユーザー設定' });
  await drawer.getByRole('tab', { name: 'プロジェクト' }).click();
  await drawer.getByLabel('fendral の権限').selectOption('member');
  await button('変更する').click();
  await drawer.getByText('fendral の管理者権限が必要です').waitFor();
  // The choice of 'member' was refused, so the field must show the server's value again.
  expect(await drawer.getByLabel('fendral の権限').inputValue()).toBe('admin');
  await page.keyboard.press('Escape');
  await drawer.waitFor({ state: 'hidden' });
  // Closing the drawer gives the focus back to the button that opened it.
  expect(await focused()).toContain('高梨匠');
});

test('a project gets the states and labels that it lacks while a half-written description stays', async () => {
  await button('チーム').click();
  const description = page.getByLabel('説明', { exact: true });
  await description.fill('機械部品商社向けの販売管理。2月に');
  // The five missing parts are the two states and three labels that the message below counts.
  await button('標準に揃える(5件)').click();
  const question = page.getByRole('dialog', { name: '標準構成に揃えますか?' });
  await question.getByText('テスト中 / テストNG').waitFor();
  await question.getByRole('button', { name: '作成する' }).click();
  await page.getByText('ステータス2件・ラベル3件を作成しました').waitFor();
  await page.getByText('標準ラベルがすべてあります').waitFor();
  expect(await description.inputValue()).toBe('機械部品商社向けの販売管理。2月に');
  await button('説明を保存').click();
  await page.getByText('チーム情報を保存しました').waitFor();
  expect(practice.world.projects.get('qtm')?.description).toBe('機械部品商社向けの販売管理。2月に');
  // With the text saved, nothing is left to save. The button may need a moment to show it, hence
  // the poll.
  await expect.poll(() => button('説明を保存').isDisabled()).toBe(true);
});

test('a note saved over a profile that could not be read keeps the project in production', async () => {
  await page.getByRole('switch', { name: /^本番運用中/ }).click();
  await page.getByText('佐倉さぎり が').waitFor();
  await button('ユーザー管理').click();
  // Set while another page is open, so that the return to the team page has to read the profile
  // again and meets the 503.
  practice.trouble({ match: 'GET /api/quillmark/projects/qtm/operation', reply: { status: 503, error: '休止中です' } });
  await button('チーム').click();
  await page.getByText('休止中です').waitFor();
  await page.getByLabel('運用メモ(任意)').fill('窓口: 佐倉');
  await button('メモを保存').click();
  await page.getByText('佐倉さぎり が').waitFor();
  // The page could not read that the project is in production, yet the request that saves the note
  // must still say so. Otherwise a note would silently end that state.
  expect(practice.requests.findLast(({ method }) => method === 'PUT')?.body).toMatchObject({
    inProduction: true,
    note: '窓口: 佐倉',
  });
});
