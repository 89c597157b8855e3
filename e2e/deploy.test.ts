/*
 * Deploys to production, pauses and resumes a project, and merges a held ticket, all as one
 * signed-in user. The three tests share one practice server, console and page and run in the order
 * written, so each begins on the page that the one before has left. What was really started is
 * read from the requests the practice server has recorded.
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
  running = await startConsole({ practice: practice.origin, settings: {} });
  page = running.page;
  await signIn(page, usualLogin(practice));
});
afterAll(async () => {
  await running.close();
  await practice.close();
});

/**
 * Without exact, a string also matches longer names that contain it, and a click on several
 * matches fails.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const started = () =>
  practice.requests
    .filter(({ method, url }) => method === 'POST' && url.startsWith('/api/deploy/'))
    .map(({ url }) => url);

test('production is deployed by those who write out that they mean it, and is followed with its log', async () => {
  await button('デプロイ').click();
  await button('本番へ反映').click();
  const question = page.getByRole('dialog', { name: 'PELORINの本番へ反映を開始しますか？' });
  const confirm = question.getByRole('button', { name: '本番反映を開始' });
  const phrase = question.getByLabel('確認入力');
  // The space at the end is enough to keep the button disabled.
  await phrase.fill('本番へ反映 ');
  expect(await confirm.isDisabled()).toBe(true);
  // Neither a click outside nor Escape may close the question: the next line still fills its
  // field.
  await page.mouse.click(5, 5);
  await page.keyboard.press('Escape');
  await phrase.fill('本番へ反映');
  // Enter in the field starts nothing even with the right words; a deployment needs the button
  // itself.
  await phrase.press('Enter');
  expect(started()).toEqual([]);
  await question.getByRole('button', { name: 'キャンセル' }).click();
  await button('本番へ反映').click();
  // Cancelling has cleared the words, so an earlier confirmation can't carry over into the next
  // question.
  expect(await phrase.inputValue()).toBe('');
  await phrase.fill('本番へ反映');
  await confirm.click();

  await page.getByRole('region', { name: '本番へ反映を実行中です' }).waitFor();
  expect(started()).toEqual(['/api/deploy/pelorin/production']);
  // A running deployment blocks its own target, while the one to test stays open.
  expect(await button('本番へ反映').isDisabled()).toBe(true);
  expect(await button('testへ反映').isEnabled()).toBe(true);
  await page.getByRole('region', { name: '実行中の本番へ反映のビルドログ末尾' }).getByText('npm ci').waitFor();
});

test('a paused project says so on every page until it is resumed', async () => {
  await button('PelorinTeamのワークフローを停止').click();
  await button('停止する').click();
  const banner = page.getByRole('status').filter({ hasText: '停止中・実行中の処理は完了まで動きます' });
  await banner.waitFor();
  // The next test looks for its card on this page, so it depends on this step.
  await button('ボード').click();
  expect(await banner.isVisible()).toBe(true);
  await button('PelorinTeamのワークフローを開始').click();
  await button('再開する').click();
  await banner.waitFor({ state: 'hidden' });
});

test('a change that was tried is released from its ticket', async () => {
  await page.locator('[data-issue="PEL-508"] [data-card-title]').click();
  const held = page.getByRole('region', { name: 'マージ保留' });
  await held.getByRole('button', { name: 'devにマージ' }).click();
  const question = page.getByRole('dialog', { name: 'PEL-508 をdevにマージしますか？' });
  await question.getByRole('button', { name: 'devにマージ' }).click();
  await held.getByText('devにマージ中').waitFor();
  await page.getByText('PEL-508 の本番マージを受け付けました').waitFor();
});
