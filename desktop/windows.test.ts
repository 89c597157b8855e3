/*
 * Drives a real browser window through the window service and checks the bridge, the guards on
 * navigation, the menu, the platform's files, storage and the end of the browser's process. The
 * tests share one window and run in order, so a later one builds on what an earlier one left: the
 * kill test needs the window that the storage test reopened. The helpers inPage and click look up
 * the first window anew at each call, so they follow such a reopening. A local HTTP server answers
 * for the platform, and one temporary folder holds the home, the page and the browser's data.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdir, mkdtemp, readFile, readlink, rm, symlink, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { Window, WindowOptions } from './desktop';
import { firstWindow, openWindows } from './open-windows';
import { allWindowsClosed } from './signals';

// Browsers take their time on a busy machine.
vi.setConfig({ testTimeout: 60_000, hookTimeout: 60_000 });
/**
 * vi.waitFor gives up after one second by default, which is short for steps that wait on a browser
 * process or a reload.
 */
const WAIT = { timeout: 10_000 };

const folder = await mkdtemp(join(tmpdir(), 'window-'));
// Static imports run before the statements here, so the modules below are imported dynamically:
// whatever they read from the environment while loading is then the stubbed value.
vi.stubEnv('QUILLMARK_USER_DATA', join(folder, 'data'));
vi.stubEnv('HOME', folder);
vi.stubEnv('DISPLAY', '');
vi.stubEnv('WAYLAND_DISPLAY', '');
const { windows } = await import('./windows');
const { menu } = await import('./menu');

const PICTURE = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);
const FILES = 'https://platform.example/files/';

/** Stands for the platform: answers with a picture, and remembers who asked. */
const asked: { url?: string; authorization?: string }[] = [];
/**
 * Port 0 lets the system choose a free port. It is known only once the server listens, which is
 * why open() reads it inside fileRequest, at the time of a request.
 */
const platform = createServer(({ url, headers }, response) => {
  asked.push({ url, authorization: headers.authorization });
  // The missing file is answered with the same picture as the others, so only the status can tell
  // a caller that the download failed.
  response.writeHead(url === '/files/missing.png' ? 404 : 200, { 'Content-Type': 'image/png' }).end(PICTURE);
}).listen(0, '127.0.0.1');

const onRequest = vi.fn<WindowOptions['onRequest']>();
const onOpenAddress = vi.fn();
const onCommand = vi.fn();

/**
 * The content policy refuses inline scripts, so the script has to be a file of its own. It allows
 * images from the platform's whole host, so a refusal of one of those comes from elsewhere. Form
 * targets do not fall back on default-src, so the form can still try to leave.
 */
const PAGE = `<!doctype html>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="default-src 'self'; img-src https://platform.example">
<title>ページ</title>
<a id="link" href="https://other.example/link">link</a>
<p id="card"><a id="blank" href="https://other.example/blank" target="_blank">new window</a></p>
<a id="taken" href="https://other.example/taken" target="_blank">taken by the page</a>
<a id="own" href="own:thing">own scheme</a>
<form action="https://other.example/form"><button id="form">form</button></form>
<script src="page.js"></script>`;

/**
 * Elements with an id are globals in a page, hence the bare card and taken. The card keeps its
 * clicks from bubbling up to the document, and the taken link cancels its left click. A middle
 * click raises auxclick instead of click, so that same link still leads outside.
 */
const SCRIPT = `
  window.bridge = desktopBridge;
  delete window.desktopBridge;
  window.heard = [];
  bridge.listen('news', (...payload) => heard.push(payload));
  card.onclick = (event) => event.stopPropagation();
  taken.onclick = (event) => event.preventDefault();`;

/** What the script above leaves for the functions that the tests call in the page. */
declare const bridge: { request(channel: string, argument?: unknown): Promise<unknown> };
/**
 * One entry for each push, holding its payload: a push of 'one' gives ['one'], and one without
 * payload gives []. The menu test empties the list and collects keys in it.
 */
declare const heard: unknown[][];

async function open(): Promise<Window> {
  const window = await windows.open({
    title: 'テスト',
    width: 1000,
    height: 700,
    minWidth: 800,
    minHeight: 600,
    background: '#071420',
    scheme: 'dark',
    icon: join(folder, 'icon.png'),
    page: { folder: join(folder, 'page') },
    onRequest,
    onCommand,
    // The service also passes the window. Dropping it here leaves calls of the form [address],
    // which the navigation test compares exactly.
    onOpenAddress: (address) => onOpenAddress(address),
    // Only the path is kept: a.png under the files prefix becomes /files/a.png on the local
    // server.
    fileRequest: async (address) => ({
      address: `http://127.0.0.1:${(platform.address() as AddressInfo).port}${new URL(address).pathname}`,
      headers: { Authorization: 'Bearer secret' },
    }),
    filePrefixes: [FILES],
  });
  // Once the document is complete, page.js has run and bridge and heard exist. An attempt that
  // throws before that is simply repeated.
  await vi.waitFor(async () => expect(await inPage(() => document.readyState, 0)).toBe('complete'), WAIT);
  return window;
}

/**
 * The function runs in the page, where the test's variables do not exist, so a value from the test
 * has to come in as the argument.
 */
const inPage = <Argument, Result>(call: (argument: Argument) => Result, argument: Argument) =>
  firstWindow().run(call, argument);

/**
 * Sends real mouse input, so the browser itself decides which element is hit. While a popover with
 * a shadow root is there, the selector is sought only inside it. A selector that finds nothing
 * does not fail: the empty rectangle puts the click at 3, 3.
 */
async function click(selector: string, button: 'left' | 'middle' | 'right' | 'back' = 'left'): Promise<void> {
  const [x, y] = await inPage((wanted: string) => {
    const menu = document.querySelector('[popover]')?.shadowRoot;
    const place = (menu ?? document).querySelector(wanted)?.getBoundingClientRect() ?? new DOMRect();
    return [place.x + 3, place.y + 3] as const;
  }, selector);
  for (const type of ['mousePressed', 'mouseReleased'] as const) {
    await firstWindow().page.send('Input.dispatchMouseEvent', { type, x, y, button, clickCount: 1 });
  }
}

/** The browser's process, which its lock on the data folder names. */
const browserId = async () => Number((await readlink(join(folder, 'data/window/SingletonLock'))).split('-').at(-1));

beforeAll(async () => {
  await mkdir(join(folder, 'page'));
  // The home directory is stubbed to this folder, and the download test looks for its file here.
  await mkdir(join(folder, 'Downloads'));
  await writeFile(join(folder, 'page/index.html'), PAGE);
  await writeFile(join(folder, 'page/page.js'), SCRIPT);
  await writeFile(join(folder, 'icon.png'), PICTURE);
  await open();
});

afterAll(async () => {
  await openWindows[0]?.close();
  platform.close();
  // The killed service's browser may still be writing.
  await rm(folder, { recursive: true, force: true, maxRetries: 10 });
});

test('requests, replies of any size, failures and pushes cross the bridge', async () => {
  // Quotes need escaping and each '𠮷' takes two UTF-16 units, so a reply cut or counted wrongly on
  // its way would not come back equal. An entry with a five-digit id takes about 117 characters as
  // JSON, which makes some 3.5 million in all.
  const large = Array.from({ length: 30_000 }, (_, id) => ({
    id,
    title: `課題 "${id}" ${'𠮷'.repeat(10)}`,
    text: 'a'.repeat(50),
  }));
  onRequest.mockImplementation(async (channel, argument) => {
    if (channel === 'refused') throw new Error('できませんでした');
    return channel === 'large' ? large : [channel, argument];
  });
  // The service sees undefined as the argument of 'c', but the reply ['c', undefined] arrives as
  // ['c', null], since JSON has no undefined in a list.
  expect(await inPage(() => Promise.all([bridge.request('a', { b: 1 }), bridge.request('c')]), 0)).toEqual([
    ['a', { b: 1 }],
    ['c', null],
  ]);
  expect(onRequest).toHaveBeenCalledWith('c', undefined, openWindows[0]);
  expect(await inPage(() => bridge.request('refused').catch((error: Error) => error.message), 0)).toBe(
    'できませんでした',
  );
  expect(JSON.stringify(large).length).toBeGreaterThan(3_000_000);
  expect(await inPage(async () => JSON.stringify(await bridge.request('large')), 0)).toBe(JSON.stringify(large));

  openWindows[0]?.send('news', 'one');
  openWindows[0]?.send('news');
  await vi.waitFor(async () => expect(await inPage(() => heard, 0)).toEqual([['one'], []]));
  // Nothing but the page's own names is left on the global scope.
  const names = await inPage(() => Object.getOwnPropertyNames(window).filter((name) => /wire|desktop/i.test(name)), 0);
  expect(names).toEqual([]);
});

test('the page never leaves its place, and the service hears of every address outside', async () => {
  const { browser, page } = firstWindow();
  const data = { items: [], files: [join(folder, 'icon.png')], dragOperationsMask: 1 };
  // Each key is the address that the service must hear of, each value a way to go there. The form
  // has no named fields, so its GET request adds a bare question mark.
  const ways: Record<string, () => unknown> = {
    'https://other.example/link': () => click('#link'),
    'https://other.example/blank': () => click('#blank'),
    'https://other.example/taken': () => click('#taken', 'middle'),
    'https://other.example/form?': () => click('#form'),
    'https://other.example/script': () => inPage(() => location.assign('https://other.example/script'), 0),
    'https://other.example/open': () => inPage(() => window.open('https://other.example/open'), 0),
    'own:thing': () => click('#own'),
  };
  // A new document would come with a new global scope, so this mark survives only if the page was
  // never replaced. The trailing 0 keeps the window object from being the result.
  await inPage(() => Object.assign(window, { isSamePage: true }) && 0, 0);
  for (const [address, goThere] of Object.entries(ways)) {
    await goThere();
    // The comparison covers the whole list of calls, so an address reported twice fails as well.
    // Clearing the mock gives the next way an empty list.
    await vi.waitFor(() => expect(onOpenAddress.mock.calls).toEqual([[address]]));
    onOpenAddress.mockClear();
  }
  // What the page handles itself, and what leads nowhere.
  await click('#taken');
  // A browser left to itself opens a file that is dropped on a page.
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
    await page.send('Input.dispatchDragEvent', { type, x: 300, y: 300, data });
  }
  await inPage(() => location.assign('/elsewhere'), 0);
  await inPage(() => location.assign('?words=lost'), 0);
  await page.send('Page.navigate', { url: 'https://other.example/' });

  expect(await inPage(() => [location.href, 'isSamePage' in window, history.length], 0)).toEqual([
    'https://tavin-dev-ops.invalid/',
    true,
    1,
  ]);
  // A single page target shows that neither window.open nor the links with a target left a second
  // window behind.
  const { targetInfos } = await browser.send('Target.getTargets');
  expect(targetInfos.filter(({ type }) => type === 'page')).toHaveLength(1);
  expect(onOpenAddress).not.toHaveBeenCalled();

  await click('#link', 'back');
  await vi.waitFor(() => expect(onCommand).toHaveBeenCalledExactlyOnceWith('back', openWindows[0]));
});

test('the menu works by keys and by mouse, and what it edits is the field that has the focus', async () => {
  const { page } = firstWindow();
  const run = vi.fn();
  menu.set('見本', [
    { label: '見本', items: [{ label: 'について', role: 'about' }] },
    { label: '編集', items: ['separator', { label: 'すべてを選択', role: 'selectAll' }, { label: '自分の', run }] },
    { label: '表示', items: [{ label: '再読み込み', role: 'reload' }] },
  ]);
  const press = async (...keys: string[]) => {
    for (const key of keys) {
      await page.send('Input.dispatchKeyEvent', { type: 'keyDown', key });
      await page.send('Input.dispatchKeyEvent', { type: 'keyUp', key });
    }
  };
  // The empty selection at 0, 0 matters: the selected 'text' expected later can then only come
  // from the menu's command.
  await inPage(() => {
    const field = document.body.appendChild(document.createElement('textarea'));
    field.value = 'text';
    field.setSelectionRange(0, 0);
    field.focus();
    addEventListener('keydown', ({ key }) => heard.push([key]));
    heard.length = 0;
  }, 0);

  // Keys take a shorter way to the page than messages: this answer comes after the menu has arrived.
  await inPage(() => 0, 0);
  // Alt enters the bar at its first menu, the right arrow goes on to the second, and the down
  // arrow passes the separator to reach the selectAll item.
  await press('Alt', 'ArrowRight', 'ArrowDown', 'Enter');
  await vi.waitFor(async () => expect(await inPage(() => String(getSelection()), 0)).toBe('text'), WAIT);
  // The up arrow enters the second menu from its end, at the item with run. The second F10 is
  // undone by Escape, so the 'a' must reach the page again.
  await press('F10', 'ArrowRight', 'ArrowUp', 'Enter', 'F10', 'Escape', 'a');
  await vi.waitFor(() => expect(run).toHaveBeenCalledOnce(), WAIT);
  // The page heard Alt, the editing command (a key without a name), and the key pressed after the menu had closed.
  expect(await inPage(() => heard, 0)).toEqual([['Alt'], [''], ['a']]);

  await click('textarea', 'right');
  await click('.item:last-child');
  await vi.waitFor(() => expect(run).toHaveBeenCalledTimes(2), WAIT);

  // Modifier 2 is Ctrl. The text field was added by a script, so its absence shows that the page
  // was loaded anew.
  await page.send('Input.dispatchKeyEvent', { type: 'keyDown', key: 'r', modifiers: 2 });
  await vi.waitFor(async () => expect(await inPage(() => document.querySelector('textarea'), 0)).toBeNull(), WAIT);
});

test("the platform's files arrive with rights that the page never sees", async () => {
  const seen = await inPage(async (address: string) => {
    const picture = new Image();
    picture.src = address;
    await picture.decode();
    const other = new Image();
    other.src = 'https://platform.example/elsewhere.png';
    const refused = await other.decode().then(
      () => false,
      () => true,
    );
    return { width: picture.naturalWidth, address: picture.currentSrc, refused };
  }, `${FILES}a.png`);
  expect(seen).toEqual({ width: 1, address: `${FILES}a.png`, refused: true });
  // This has to come before the downloads, which ask the same server. The single entry also shows
  // that the refused picture was never requested from it.
  expect(asked).toEqual([{ url: '/files/a.png', authorization: 'Bearer secret' }]);

  await openWindows[0]?.download(`${FILES}report.png`);
  await vi.waitFor(async () => expect(await readFile(join(folder, 'Downloads/report.png'))).toEqual(PICTURE), WAIT);
  await expect(openWindows[0]?.download(`${FILES}missing.png`)).rejects.toThrow();
  expect(await inPage(() => document.title, 0)).toBe('ページ');
});

test('what the page stores is there in the next window', async () => {
  await inPage(() => localStorage.setItem('kept', 'はい'), 0);
  // The refused call must leave the place taken, as the first window is still open.
  await expect(open()).rejects.toThrow('one window');
  await openWindows[0]?.close();
  await vi.waitFor(() => expect(windows.all()).toEqual([]), WAIT);
  // What a container leaves behind that was stopped with its window open.
  await symlink('another-computer-1', join(folder, 'data/window/SingletonLock'));
  const window = await open();
  expect(await inPage(() => localStorage.getItem('kept'), 0)).toBe('はい');
  await window.clearStorage();
  expect(await inPage(() => localStorage.length, 0)).toBe(0);
});

test('a window whose browser was killed is closed', async () => {
  // Taken before the kill, because a closed window is no longer in the list.
  const [window] = windows.all();
  const heardOfIt = vi.fn();
  allWindowsClosed.on(heardOfIt);
  process.kill(await browserId(), 'SIGKILL');
  await vi.waitFor(() => expect(heardOfIt).toHaveBeenCalledOnce(), WAIT);
  expect(window?.closed).toBe(true);
  expect(windows.all()).toEqual([]);
});

test('a browser ends with the service that started it', async () => {
  // A process of its own is needed, as the kill would otherwise end the tests. It inherits the
  // stubbed environment and so uses the same data folder, where no other browser may be running by
  // now.
  const program = `
    const { windows } = await import('./desktop/windows.ts');
    const nothing = () => {};
    await windows.open({ title: '', width: 800, height: 600, minWidth: 1, minHeight: 1, background: '#071420', scheme: 'dark', icon: '',
      page: { folder: process.argv[1] }, onRequest: nothing, onCommand: nothing, onOpenAddress: nothing,
      fileRequest: nothing, filePrefixes: [] });
    console.log('open');`;
  // With --eval there is no script path, so the page's folder is process.argv[1] in the program.
  const words = ['--import', 'tsx', '--input-type=module', '--eval', program, join(folder, 'page')];
  const service = spawn(process.execPath, words, { stdio: ['ignore', 'pipe', 'inherit'] });
  await once(service.stdout, 'data');
  // Fails if there is no lock yet, so that the missing lock awaited below really is a change.
  await browserId();
  service.kill('SIGKILL');
  // A browser gives its lock back as its last act.
  await vi.waitFor(() => expect(browserId()).rejects.toThrow('ENOENT'), WAIT);
});
