/*
 * Follows a person who writes a policy for the stuck ticket PEL-506 and resumes its agent. The
 * text must survive a change of tabs, and the resume request must take effect once although its
 * answer is lost. The last check reads the practice server's own tickets and not the screen, so a
 * second copy would be noticed wherever it was posted.
 */
import { afterAll, expect, test } from 'vitest';
import { startPractice } from '../practice/server';
import { startConsole } from './console';
import { openPage, signIn, usualLogin } from './steps';

const practice = await startPractice();
const { page, close } = await startConsole({ practice: practice.origin, settings: {} });
afterAll(async () => {
  await close();
  await practice.close();
});

test('a stuck agent goes on with what a person has written, once, though the answer got lost', async () => {
  await signIn(page, usualLogin(practice));
  await openPage(page, 'ボード');
  await page.locator('[data-issue="PEL-506"] [data-card-title]').click();
  const drawer = page.getByRole('dialog', { name: 'PEL-506' });
  const openTab = (name: string) => drawer.getByRole('tab', { name }).click();
  await openTab('推奨対応');
  await drawer.getByRole('radio', { name: '自分で入力' }).click();
  const policy = drawer.getByRole('textbox', { name: '対応方針' });
  await policy.pressSequentially('切り替えを20回くり返して確かめる');
  // What is written waits while its writer looks things up.
  await openTab('コメント');
  await openTab('推奨対応');
  expect(await policy.inputValue()).toBe('切り替えを20回くり返して確かめる');

  // The loss has to be arranged before the button is pressed. The console then cannot tell whether
  // its request arrived, and the next press asks again under the same receipt ID.
  practice.trouble({ match: /^POST .+rescue-resume/, drop: 'answer' });
  await drawer.getByRole('button', { name: 'この方針で再開する' }).click();
  await drawer.getByRole('button', { name: '同じ受付IDで結果を再確認する' }).click();
  await drawer.getByText('新しい実行を確認しました').waitFor({ timeout: 30_000 });
  const policies = [...practice.world.tickets.values()]
    .flatMap(({ comments }) => comments)
    .filter(({ body }) => body.includes('20回くり返して確かめる'));
  expect(policies).toHaveLength(1);
});
