/*
 * Tests the browser search with two files in a temporary folder, passing in the platform and
 * environment instead of changing the process's own. The folder is shared, and the first test
 * relies on its order, since `chromium` becomes executable halfway through.
 */
import { chmod, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { browserPlaces, findBrowser } from './find-browser';

const folder = await mkdtemp(join(tmpdir(), 'browser-'));
afterAll(() => rm(folder, { recursive: true }));

test('the named browser wins, then what is on the path, and people are told when there is none', async () => {
  const chromium = join(folder, 'chromium');
  const own = join(folder, 'own');
  await writeFile(chromium, '');
  await writeFile(own, '');
  await chmod(own, 0o755);
  // A file that cannot run is no browser.
  const elsewhere = () => findBrowser('win32', { LOCALAPPDATA: folder });
  expect(elsewhere).toThrow(/必要です.*Install one/s);
  await chmod(chromium, 0o755);
  expect(findBrowser('linux', { PATH: `/nowhere:${folder}` })).toBe(chromium);
  // `chromium` is executable by now as well, so this result shows that the variable comes before
  // the path.
  expect(findBrowser('linux', { PATH: folder, QUILLMARK_BROWSER: own })).toBe(own);
  // A wrong name is reported rather than replaced by the `chromium` that the path still offers.
  expect(() => findBrowser('linux', { PATH: folder, QUILLMARK_BROWSER: `${own}x` })).toThrow(`${own}x`);
});

test('the usual places of each system are searched', () => {
  expect(browserPlaces('darwin', {})).toContain('/Applications/Google Chrome.app/Contents/MacOS/Google Chrome');
  expect(browserPlaces('win32', { PROGRAMFILES: 'C:\\Program Files' })).toContain(
    'C:\\Program Files\\Microsoft\\Edge\\Application\\msedge.exe',
  );
});
