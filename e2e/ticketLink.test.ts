/*
 * Checks that a ticket link given to a second console process ends up in the one that is already
 * running. The page is signed in first; then the second process starts on the same data folder,
 * hands over and exits. The ticket comes from the project fendral, so the running console has to
 * show it across projects.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { startPractice } from '../practice/server';
import { startConsole } from './console';
import { signIn, usualLogin } from './steps';

const practice = await startPractice();
afterAll(practice.close);

test('a link opens its ticket in the console that runs, also in another project', async () => {
  const { page, dataFolder, close } = await startConsole({ practice: practice.origin, settings: {} });
  await signIn(page, usualLogin(practice));
  await page.getByRole('navigation', { name: 'メインメニュー' }).waitFor();

  const fendral = practice.world.projects.get('fendral');
  const ticket = [...practice.world.tickets.values()].find(({ projectKey }) => projectKey === 'fendral');
  const identifier = `${fendral?.prefix}-${ticket?.number}`;
  // The shared data folder is what lets the new process find the running console.
  const another = spawn(process.execPath, ['build/service/main.js', `tavincorvel://t/${identifier}`], {
    cwd: join(import.meta.dirname, '..'),
    env: { ...process.env, QUILLMARK_USER_DATA: dataFolder },
    stdio: 'inherit',
  });
  // Code 0 and no signal: the second process has ended by itself.
  expect(await once(another, 'exit')).toEqual([0, null]);
  await page
    .getByRole('dialog', { name: identifier })
    .getByText(ticket?.title ?? '')
    .first()
    .waitFor();
  await close();
});
