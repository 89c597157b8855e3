import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { startPractice } from '../practice/server';
import { startConsole } from './console';
import { signIn, usualLogin } from './steps';

const practice = await startPractice();
const dataFolder = await mkdtemp(join(tmpdir(), 'ticket-link-'));
afterAll(async () => {
  await practice.close();
  await rm(dataFolder, { recursive: true, force: true });
});

test('a link opens its ticket in the console that runs, also in another project', async () => {
  const settings = { version: 1, userName: '佐倉さぎり', themeId: 'light', onboardingCompleted: true };
  await writeFile(join(dataFolder, 'settings.json'), JSON.stringify(settings));
  const { page, close } = await startConsole({ practice: practice.origin, dataFolder });
  await signIn(page, usualLogin(practice));
  await page.getByRole('navigation', { name: 'メインメニュー' }).waitFor();

  const fendral = practice.world.projects.get('fendral');
  const ticket = [...practice.world.tickets.values()].find(({ projectKey }) => projectKey === 'fendral');
  const identifier = `${fendral?.prefix}-${ticket?.number}`;
  const another = spawn(process.execPath, ['build/service/main.js', `tavincorvel://t/${identifier}`], {
    cwd: join(import.meta.dirname, '..'),
    env: { ...process.env, QUILLMARK_USER_DATA: dataFolder },
    stdio: 'inherit',
  });
  expect(await once(another, 'exit')).toEqual([0, null]);
  await page
    .getByRole('dialog', { name: identifier })
    .getByText(ticket?.title ?? '')
    .first()
    .waitFor();
  await close();
});
