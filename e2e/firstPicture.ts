import { join } from 'node:path';
import { startConsole } from './console';
import { takePicture } from './pictures';
import { type Login, signIn, usualLogin } from './steps';

/** Starts the console without a window, signs in on the practice platform and leaves a picture of what it shows. */
export async function firstPicture(practice?: { origin: string; logins: readonly Login[] }): Promise<string> {
  const path = join(import.meta.dirname, '../build/first-screen.png');
  const { page, close } = await startConsole({ practice: practice?.origin });
  try {
    if (practice) await signIn(page, usualLogin(practice));
    await takePicture(page, path);
  } finally {
    await close();
  }
  return path;
}
