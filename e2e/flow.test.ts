/*
 * Opens tickets from the flow page in two ways, from the graph and from the machine that works on
 * them, then changes tabs and switches to another project. Each dialog is found by its accessible
 * name, which tells the ticket's drawer from the machine's. Escape leads back one layer at a time,
 * so the order of the key presses matters.
 */
import { expect, test } from 'vitest';
import { startPractice } from '../practice/server';
import { startConsole } from './console';
import { signIn, usualLogin } from './steps';

test('people find a ticket in the graph and at its machine, and see the other projects along a rail', async () => {
  const practice = await startPractice({});
  const { page, close } = await startConsole({ practice: practice.origin, settings: {} });
  const tab = (name: string) => page.getByRole('tab', { name, exact: true });
  const ticket = page.getByRole('dialog', { name: 'PEL-503' });
  const machine = page.getByRole('dialog', { name: 'Sandbox 3' });
  try {
    await signIn(page, usualLogin(practice));
    await page.getByRole('button', { name: 'フロー', exact: true }).click();
    await page.getByRole('button', { name: 'PEL-514', exact: true }).first().click();
    const inGraph = page.getByRole('dialog', { name: 'PEL-514' });
    await inGraph.waitFor();
    await page.keyboard.press('Escape');
    await inGraph.waitFor({ state: 'detached' });

    // The ticket takes the place of its machine, and gives it back.
    await page.getByRole('button', { name: 'Sandbox 3 の現在の処理を開く' }).click();
    await machine.getByRole('button', { name: 'チケット PEL-503 の内容を表示' }).click();
    await ticket.waitFor();
    // The count is taken at once, without waiting, so it has to follow the wait for the ticket.
    expect(await machine.count()).toBe(0);
    await page.keyboard.press('Escape');
    await machine.waitFor();
    // The first Escape went from the ticket back to the machine; this one leaves the machine,
    // before the tabs are used.
    await page.keyboard.press('Escape');

    await tab('テストフロー').click();
    await page.getByRole('heading', { name: 'テストフロー' }).waitFor();
    await tab('デリバリーフロー').click();

    await page.getByRole('button', { name: 'プロジェクト PelorinTeamを切り替え' }).first().click();
    await page.getByRole('menuitemradio', { name: '店頭キオスク' }).click();
    await page.getByRole('button', { name: /KSK-31 .*同じ指摘が2回/ }).click();
    await page.getByRole('dialog', { name: 'KSK-31' }).waitFor();
  } finally {
    await close();
    await practice.close();
  }
});
