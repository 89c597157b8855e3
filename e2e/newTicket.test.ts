/*
 * Writes a ticket with a picture, kills the console, and finishes the ticket in a second console
 * on the same data folder. The folder and the practice server outlive both consoles, so the draft,
 * the settings and the login can be taken up again. After that a refused ticket, its successful
 * repeat and a ticket of the test kind follow in the second console.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { afterAll, expect, test } from 'vitest';
import { startPractice } from '../practice/server';
import { type RunningConsole, startConsole } from './console';
import { PICTURE, signIn, usualLogin } from './steps';

const practice = await startPractice();
const dataFolder = await mkdtemp(join(tmpdir(), 'new-ticket-'));
afterAll(async () => {
  await practice.close();
  await rm(dataFolder, { recursive: true, force: true });
});

const write = (page: Page) => page.getByRole('button', { name: '起票', exact: true }).click();
const ticketNamed = (title: string) => [...practice.world.tickets.values()].find((ticket) => ticket.title === title);

/** As the system does it to a process that takes too much memory: nobody is asked, nothing is saved. */
async function kill({ page, process: service }: RunningConsole): Promise<void> {
  // The browser and the console's service are separate processes. The browser's process id is
  // asked from the browser itself, and both have to die.
  const browser = await page.context().browser()?.newBrowserCDPSession();
  const { processInfo } = (await browser?.send('SystemInfo.getProcessInfo')) ?? { processInfo: [] };
  const pid = processInfo.find(({ type }) => type === 'browser')?.id;
  if (!pid) throw new Error('The browser has no process');
  // This is Node's own process object; the parameter's field is called service here so as not to
  // hide it.
  process.kill(pid, 'SIGKILL');
  service.kill('SIGKILL');
}

test('a new ticket with a picture survives the death of the console, and a ticket test follows it', async () => {
  const first = await startConsole({ practice: practice.origin, dataFolder, settings: {} });
  await signIn(first.page, usualLogin(practice));
  await write(first.page);
  await first.page.keyboard.type('検索結果の並び順がおかしい');
  const body = first.page.getByLabel('内容(Markdown可)');
  await body.fill('一覧を開くと');
  const picker = first.page.getByLabel('添付するファイルを選択');
  await picker.setInputFiles({ name: '一覧.png', mimeType: 'image/png', buffer: PICTURE });
  await first.page.getByRole('img', { name: '一覧.png' }).waitFor();
  // The caret stayed where it was, before the link that the upload has added.
  await first.page.keyboard.type('、順番が変わる');
  // Words reach the disk a moment after the hand.
  await delay(1500);
  await kill(first);
  // A kill doesn't wait for the process to end, so this leaves both some time before the folder is
  // opened again.
  await delay(500);

  // Neither settings nor a sign-in this time: both have to come from the data folder.
  const second = await startConsole({ practice: practice.origin, dataFolder });
  const { page } = second;
  try {
    await write(page);
    await page.getByText('前回の入力を復元しました').waitFor();
    await page.getByRole('img', { name: '一覧.png' }).waitFor();
    const refusal = { status: 403, error: 'いまは起票できません' };
    // The refusal is held back until the dialog is closed, so it has to reach people as an alert
    // outside the dialog.
    const answer = practice.hold('POST /api/projects/pelorin/tickets', { reply: refusal });
    await page.getByRole('button', { name: '起票する' }).click();
    await page.keyboard.press('Escape');
    await page.getByRole('dialog', { name: '起票' }).waitFor({ state: 'hidden' });
    answer();
    await page.getByRole('alert').filter({ hasText: refusal.error }).getByRole('button', { name: '閉じる' }).click();

    await write(page);
    // Nothing is typed again: the refused ticket's words and picture have to be there still.
    await page.getByRole('button', { name: '起票する' }).click();
    await page.getByText(/^PEL-\d+ を起票しました$/).waitFor();
    // The words typed after the upload stand before the picture, then comes an empty line, and the
    // link ends the text.
    expect(ticketNamed('検索結果の並び順がおかしい')?.description).toMatch(
      /一覧を開くと、順番が変わる\n\n!\[image\]\(https:.*\.png\)$/,
    );

    await write(page);
    // Force skips Playwright's check that the radio button itself can be reached by a click.
    await page.getByRole('radio', { name: 'テスト', exact: true }).check({ force: true });
    await page.getByLabel('確認したいこと（必須）').fill('見積書が作成されることを確認');
    // By keyboard: the notice of the first ticket still lies over the button.
    await page.getByRole('button', { name: 'テストを登録' }).press('Enter');
    await expect.poll(() => ticketNamed('見積書が作成されることを確認')).toMatchObject({ aiDelegated: true });
    await page.getByRole('dialog', { name: '起票' }).waitFor({ state: 'hidden' });
  } finally {
    await second.close();
  }
});
