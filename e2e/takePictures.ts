/*
 * Produces the pictures of the console in two themes and two window sizes, and returns the folder
 * they are in. Each theme gets a practice server and a console of its own, so the two walks can
 * run side by side without changing each other's data. Within a walk the screens follow one
 * another on a single page.
 */
import { copyFile, mkdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { ThemeId } from '#shared/shell/themes';
import { startPractice } from '../practice/server';
import { startConsole } from './console';
import { inNetwork } from './network';
import { takePicture } from './pictures';
import { screens } from './screens';
import { usualLogin } from './steps';

const root = join(import.meta.dirname, '..');
const folder = join(root, 'build/pictures');
const SIZES = [
  { width: 1280, height: 800 },
  { width: 960, height: 640 },
];

/** Goes through every screen once for each theme; a newcomer's README shows one of the pictures. */
export async function takePictures(): Promise<string> {
  // Clears the folder first, so that pictures of renamed or removed screens do not linger.
  await rm(folder, { recursive: true, force: true });
  await mkdir(folder, { recursive: true });
  await Promise.all((['light', 'dark'] as const).map(visitScreens));
  // Relies on the naming scheme below: screen, theme, width.
  await copyFile(join(folder, 'dashboard-light-1280.png'), join(root, 'assets/screenshot.png'));
  return folder;
}

async function visitScreens(themeId: ThemeId): Promise<void> {
  const practice = await startPractice();
  const { page, close } = await startConsole({
    practice: practice.origin,
    settings: { themeId, onboardingCompleted: false },
    environment: inNetwork,
  });
  try {
    for (const screen of screens) {
      await screen.open(page, usualLogin(practice));
      for (const size of SIZES) {
        // The size stays in force after the loop, so from the second screen on `open` works in a
        // window of 960 by 640.
        await page.setViewportSize(size);
        await takePicture(page, join(folder, `${screen.name}-${themeId}-${size.width}.png`));
      }
    }
  } finally {
    await close();
    await practice.close();
  }
}
