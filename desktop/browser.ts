import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { mkdir, readlink, rm, writeFile } from 'node:fs/promises';
import { hostname } from 'node:os';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { setTimeout as delay } from 'node:timers/promises';
import { findBrowser } from './find-browser';
import { openPipe, type Pipe } from './pipe';
import { program } from './program';
import { type WindowColour, writeWindowTheme } from './window-colour';

/** Without a display the page still lives, but nobody sees it: machines that test have none. */
export const headless = process.platform === 'linux' && !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY;

/** Speech recognition is the one thing that the browser itself asks of its maker. */
const SPEECH_HOST = 'www.google.com';

/** A browser whose last owner was killed takes this long to notice it and to store its data. */
const LONGEST_FAREWELL_MS = 3000;

export interface BrowserOptions {
  /** Page storage, cookies and whatever else the browser keeps for the console. */
  folder: string;
  firstPage: string;
  colour: WindowColour;
  width: number;
  height: number;
  /** Hosts that the page may reach. */
  hosts: string[];
}

export interface Browser {
  pipe: Pipe;
  /** Lets the browser store its data and end. Resolves when it has ended. */
  end(): Promise<void>;
}

/**
 * Starts a browser that shows one page in a window without tabs and address bar, and obeys only us. It runs when this
 * resolves, and answers a good while later: what comes out waits for that.
 */
export async function startBrowser(options: BrowserOptions): Promise<() => Promise<Browser>> {
  const program = findBrowser();
  await prepareFolder(options.folder);
  const theme =
    process.platform === 'linux' && (await writeWindowTheme(join(options.folder, 'desktop'), options.colour));
  const child = spawn(program, browserArguments(options), {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
    // What the browser itself says speaks the console's language: messages at fields, dialogs, dates.
    env: { ...process.env, ...theme, LANGUAGE: 'ja' },
  });
  const ended = once(child, 'exit');
  const failure = new Promise<never>((_, reject) => {
    child.once('error', reject);
    ended.then(([code]) => reject(new Error(`${program} ended at once, with code ${code}`)), reject);
  });
  const pipe = openPipe(child.stdio[3] as Writable, child.stdio[4] as Readable);
  const end = async () => {
    pipe.send('Browser.close').catch(() => {});
    await Promise.race([ended, delay(LONGEST_FAREWELL_MS, undefined, { ref: false })]);
    // Nothing happens when it has ended by itself.
    child.kill('SIGKILL');
  };
  return async () => {
    await Promise.race([pipe.send('Browser.getVersion'), failure]);
    return { pipe, end };
  };
}

function browserArguments({ folder, firstPage, colour, width, height, hosts }: BrowserOptions): string[] {
  const debugPort = process.env.QUILLMARK_DEBUG_PORT;
  return [
    `--app=${firstPage}`,
    `--window-size=${width},${height}`,
    `--user-data-dir=${folder}`,
    '--remote-debugging-pipe',
    // Whoever watches a page has the browser look up where in its code things happen. Without this it would read
    // the whole code once more for that, at every start.
    '--js-flags=--no-enable-lazy-source-positions',
    // For the page's zoom, see zoom.ts.
    '--enable-unsafe-extension-debugging',
    `--class=${program.name}`,
    // On Linux the environment says this.
    '--lang=ja',
    '--no-first-run',
    '--no-default-browser-check',
    '--hide-crash-restore-bubble',
    // The browser's own back gesture; the page has a history of its own.
    '--overscroll-history-navigation=0',
    // Refreshing and speaking go on while the window is minimised.
    '--disable-background-timer-throttling',
    '--disable-renderer-backgrounding',
    '--disable-backgrounding-occluded-windows',
    // Reports are spoken whether or not anybody has touched the page since it was loaded.
    '--autoplay-policy=no-user-gesture-required',
    // The browser makes no connections of its own: what these leave ends at a port where nobody answers.
    '--disable-background-networking',
    '--disable-component-update',
    '--disable-sync',
    '--disable-quic',
    '--proxy-server=127.0.0.1:9',
    `--proxy-bypass-list=${[...hosts, SPEECH_HOST].join(';')}`,
    // It stores no secrets, so it needs no keychain and must not ask for one.
    process.platform === 'darwin' ? '--use-mock-keychain' : '--password-store=basic',
    ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
    ...(colour.scheme === 'dark' ? ['--force-dark-mode'] : []),
    ...(headless ? ['--headless=new'] : []),
    ...(debugPort ? [`--remote-debugging-port=${debugPort}`] : []),
  ];
}

/** What the browser would otherwise offer on the console's page, and its languages. */
const PREFERENCES = {
  intl: { selected_languages: 'ja,en-US,en' },
  translate: { enabled: false },
  credentials_enable_service: false,
  profile: { password_manager_enabled: false },
  autofill: { enabled: false, profile_enabled: false, credit_card_enabled: false },
  download_bubble: { partial_view_enabled: false },
  // Its colours are those of the window theme that we write.
  extensions: { theme: { system_theme: 1 } },
};

async function prepareFolder(folder: string): Promise<void> {
  await mkdir(join(folder, 'Default'), { recursive: true, mode: 0o700 });
  const preferences = join(folder, 'Default/Preferences');
  if (!existsSync(preferences)) await writeFile(preferences, JSON.stringify(PREFERENCES));
  // Sessions hold the text of text areas; the port of an earlier start would mislead who waits for the new one.
  for (const part of ['Default/Sessions', 'Default/Sessions_Encrypted', 'DevToolsActivePort']) {
    await rm(join(folder, part), { recursive: true, force: true });
  }
  await waitForLock(folder);
}

/**
 * The folder's lock names a host and a process. That of another host (a container's kept volume) would make the
 * browser ask in a dialog, so it goes. That of a living browser is waited for: it is about to end.
 */
async function waitForLock(folder: string): Promise<void> {
  const path = join(folder, 'SingletonLock');
  const owner = () => readlink(path).catch(() => null);
  const lock = await owner();
  if (lock === null) return;
  const [, host, id] = /^(.*)-(\d+)$/.exec(lock) ?? [];
  if (host !== hostname()) {
    await Promise.all(
      ['Lock', 'Socket', 'Cookie'].map((part) => rm(join(folder, `Singleton${part}`), { force: true })),
    );
    return;
  }
  for (let waited = 0; waited < LONGEST_FAREWELL_MS && isAlive(Number(id)) && (await owner()) === lock; waited += 50) {
    await delay(50);
  }
}

function isAlive(id: number): boolean {
  try {
    process.kill(id, 0);
    return true;
  } catch {
    return false;
  }
}
