/*
 * Checks `readPageFile` against real files in a temporary folder, which is removed at the end:
 * which paths give a file and its type, and which give null.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { readPageFile } from './page-files';

const folder = await mkdtemp(join(tmpdir(), 'files-'));
const page = join(folder, 'page');
beforeAll(async () => {
  await mkdir(join(page, 'assets'), { recursive: true });
  // Its name begins with that of the page's folder, so comparing bare prefixes would take it for a
  // part of the page.
  await mkdir(join(folder, 'page-secrets'));
  await writeFile(join(page, 'index.html'), 'page');
  await writeFile(join(page, 'assets/日本 語.js'), 'code');
  await writeFile(join(folder, 'secret.txt'), 'secret');
  await writeFile(join(folder, 'page-secrets/a.txt'), 'secret');
});
afterAll(() => rm(folder, { recursive: true }));

test('the page gets its own files with their types, and nothing beside them', async () => {
  const read = async (pathname: string) => {
    const file = await readPageFile(page, pathname);
    return file && [file.contentType, String(file.bytes)];
  };
  expect(await read('/')).toEqual(['text/html; charset=utf-8', 'page']);
  expect(await read(new URL('https://x/assets/日本 語.js').pathname)).toEqual([
    'text/javascript; charset=utf-8',
    'code',
  ]);
  // In turn: steps out of the folder, plain and encoded; a folder; a broken escape; a missing
  // file.
  for (const path of ['/../secret.txt', '/%2e%2e/secret.txt', '/..%2fpage-secrets/a.txt', '/assets', '/%', '/none']) {
    expect(await read(path)).toBeNull();
  }
});
