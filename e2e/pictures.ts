import type { Page } from 'playwright-core';

const QUIET_MS = 400;
const LONGEST_WAIT_MS = 10_000;

/** Leaves a picture of the page once nothing has changed on it for a moment, with every animation at its end. */
export async function takePicture(page: Page, path: string): Promise<void> {
  await page.waitForFunction(() => document.body.textContent.trim() !== '');
  await page.evaluate(untilQuiet, { quiet: QUIET_MS, longest: LONGEST_WAIT_MS });
  await page.screenshot({ path, animations: 'disabled' });
}

/** Runs in the page, where functions with a name of their own would miss a helper of the compiler. */
function untilQuiet({ quiet, longest }: { quiet: number; longest: number }): Promise<void> {
  return new Promise((resolve) => {
    let timer = setTimeout(resolve, quiet);
    new MutationObserver(() => {
      clearTimeout(timer);
      timer = setTimeout(resolve, quiet);
    }).observe(document, { subtree: true, childList: true, characterData: true });
    setTimeout(resolve, longest);
  });
}
