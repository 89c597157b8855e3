/*
 * Walks from the test flow to the details of its failures in two ways: through a case to its
 * verdict and its run, and through a link to its ticket. All steps share one console, so the order
 * matters. The list of failures is opened a second time because the visit to the run has led away
 * from it.
 */
import { afterAll, expect, test } from 'vitest';
import { startPractice } from '../practice/server';
import { startConsole } from './console';
import { signIn, usualLogin } from './steps';

const practice = await startPractice();
const { page, close } = await startConsole({ practice: practice.origin, settings: {} });
afterAll(async () => {
  await close();
  await practice.close();
});

test('people see the tests at work, and go from a failed case to its run and to its ticket', async () => {
  const failures = page.getByRole('dialog', { name: 'NGケース一覧' });
  const openFailures = async () => {
    await page.getByRole('button', { name: 'フロー', exact: true }).click();
    await page.getByRole('tab', { name: 'テストフロー' }).click();
    await page.getByRole('button', { name: 'NG 4件の内訳を開く' }).click();
  };
  await signIn(page, usualLogin(practice));
  await openFailures();
  await page.getByText('自動実行中').waitFor();

  const openCase = () => failures.getByRole('button', { name: /在庫の履歴をたどる NG/ }).click();
  const verdict = page.getByText('判定: NG');
  await openCase();
  await verdict.waitFor();
  // One Escape must close the verdict and leave the list beneath it open, so that the next case
  // can be chosen at once.
  await page.keyboard.press('Escape');
  await verdict.waitFor({ state: 'hidden' });
  expect(await failures.isVisible()).toBe(true);
  await openCase();
  await page.getByRole('button', { name: '実行結果を開く' }).click();
  await page.getByText('問題なし').first().waitFor();

  await openFailures();
  await failures.getByRole('link', { name: 'PEL-488' }).click();
  await page.getByRole('dialog', { name: 'PEL-488' }).waitFor();
});
