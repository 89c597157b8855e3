/*
 * Pairs a simulated phone through the QR code on the page, lets it ask the console, then removes
 * it and asks again. The dialog shows the count of devices, while the practice platform's mobile
 * tokens show what is really valid. The console is closed in the middle of the last checks,
 * because closing it is itself under test.
 */
import { expect, test } from 'vitest';
import { askConsole, pairPhone } from '../practice/phone';
import { startPractice } from '../practice/server';
import { startConsole } from './console';
import { inNetwork } from './network';
import { openPage, signIn, usualLogin } from './steps';

test('a phone reads the QR code, works with the console, and is out once it is removed', async () => {
  const practice = await startPractice();
  const { page, close } = await startConsole({ practice: practice.origin, settings: {}, environment: inNetwork });
  const phones = () => [...practice.world.tokens.values()].filter(({ kind }) => kind === 'mobile');

  await signIn(page, usualLogin(practice));
  await openPage(page, '設定');
  await page.getByRole('button', { name: 'iPhone・iPadを連携・管理' }).click();
  const dialog = page.getByRole('dialog', { name: /iPhone・iPadを連携/ });
  const code = dialog.getByRole('img', { name: 'iPhone・iPad端末連携QRコード' });
  await dialog.getByText('2台').waitFor();
  const phone = await pairPhone((await code.getAttribute('src')) ?? '');
  await dialog.getByText('端末を連携しました').waitFor();
  await dialog.getByText('3台').waitFor();
  expect(await askConsole(phone, '/deploy/status', { teamName: 'PelorinTeam' })).toMatchObject({
    status: 200,
    ok: true,
  });

  await dialog.getByRole('button', { name: '別の端末を追加' }).click();
  await code.waitFor();
  // The first entry has to be the phone just paired, since that phone is refused below.
  await dialog
    .getByRole('button', { name: /を失効$/ })
    .first()
    .click();
  await page.getByRole('button', { name: '失効する' }).click();
  // The token that waits behind the new code is no phone yet.
  await dialog.getByText('2台').waitFor();
  expect(await askConsole(phone, '/health')).toMatchObject({ status: 401 });

  // Tokens are kept in the order they were added, so the last belongs to the second code, which no
  // phone has read. It is valid while the console runs.
  expect(phones().at(-1)?.revokedAt).toBeNull();
  await close();
  // Closing the console has to revoke the token of the unused code, so that it can't be paired
  // later.
  expect(phones().at(-1)?.revokedAt).not.toBeNull();
  await practice.close();
});
