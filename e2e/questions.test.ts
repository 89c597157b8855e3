/*
 * Asks a question, leaves the page while it is answered, and begins a follow-up that has to
 * survive a killed console. Both consoles use one data folder and one practice server, so the
 * draft and the chat can be found again after the restart. The variable for the running console is
 * replaced at the restart, and the cleanup closes whichever one it holds.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startPractice } from '../practice/server';
import { startConsole } from './console';
import { signIn, usualLogin } from './steps';

test('people ask, go on with other things, and find the answer and what they were writing', async () => {
  const dataFolder = await mkdtemp(join(tmpdir(), 'questions-'));
  const practice = await startPractice();
  const options = { practice: practice.origin, dataFolder };
  let running = await startConsole({ ...options, settings: {} });
  try {
    const { page } = running;
    const button = (name: string) => page.getByRole('button', { name, exact: true });
    await signIn(page, usualLogin(practice));
    await button('質問').click();
    await button('新しいチャット').click();
    // The keyboard is where the question is written.
    await page.keyboard.type('締め時刻の変え方を図解で教えてください');
    await page.getByRole('dialog').getByLabel('実データの参照環境').selectOption('dev');
    await page.getByRole('textbox', { name: '最初の質問' }).press('Control+Enter');
    await page.getByText('回答を作成しています').waitFor();
    // Sending closes the dialog although the answer is still being written.
    expect(await page.getByRole('dialog').count()).toBe(0);

    await button('ボード').click();
    await page.getByRole('contentinfo').getByText('質問に回答中').click();
    await page.getByRole('img', { name: '図解' }).waitFor();
    const question = page.getByRole('textbox', { name: '質問', exact: true });
    await question.fill('では、土曜だけ変えるには');
    await page.getByLabel('質問対象のプロジェクト').selectOption('FendralTeam');
    // Choosing another project must not clear the words already in the field.
    expect(await question.inputValue()).toBe('では、土曜だけ変えるには');

    // Ends without a warning, as in a crash.
    running.process.kill('SIGKILL');
    // The killed process doesn't end the rest by itself, so the console is still closed before
    // another opens the same folder.
    await running.close();
    running = await startConsole(options);
    await running.page.getByRole('button', { name: '質問', exact: true }).click();
    // Locators made before the restart belong to the old page, so they are built anew from the new
    // one.
    const draft = running.page.getByRole('textbox', { name: '質問', exact: true });
    // Read repeatedly, because the field can appear before the draft is back in it.
    await expect.poll(() => draft.inputValue()).toBe('では、土曜だけ変えるには');
    await running.page.getByRole('button', { name: /^締め時刻の変え方/ }).click();
    await running.page.getByRole('img', { name: '図解' }).waitFor();
  } finally {
    await running.close();
    await practice.close();
    // Files may still be in use for a moment after closing, so removal is tried again a few times.
    await rm(dataFolder, { recursive: true, force: true, maxRetries: 5 });
  }
});
