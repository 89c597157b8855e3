import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { chromium, type Page } from 'playwright-core';
import type { AppSettings } from '#shared/core/settings';
import { usualSettings } from '../practice/login';
import { withKeychain } from '../scripts/keychain.mjs';
import { serviceWords } from '../scripts/service.mjs';

const root = join(import.meta.dirname, '..');
const START_MS = 60_000;

interface ConsoleOptions {
  /** The practice platform's address. */
  practice?: string;
  /** A new one, removed when the console is closed, unless given. */
  dataFolder?: string;
  /** Begins after the first steps of the usual user, who has these settings besides the defaults. */
  settings?: Partial<AppSettings>;
  environment?: NodeJS.ProcessEnv;
}

export interface RunningConsole {
  /** The console's own window. */
  page: Page;
  dataFolder: string;
  process: ChildProcess;
  /** What the service process has written so far. */
  output(): string;
  /** Ends the console as Ctrl+C does. */
  close(): Promise<void>;
}

/** A test that fails leaves its console open: it ends with the process that started it. */
const running = new Set<ChildProcess>();
process.on('exit', () => {
  for (const service of running) service.kill('SIGTERM');
});
process.once('SIGTERM', () => process.exit(143));

/** Starts the built console as users start it and attaches to its own window. */
export async function startConsole(options: ConsoleOptions = {}): Promise<RunningConsole> {
  const dataFolder = options.dataFolder ?? (await mkdtemp(join(tmpdir(), 'console-')));
  if (options.settings) {
    await writeFile(join(dataFolder, 'settings.json'), JSON.stringify({ ...usualSettings, ...options.settings }));
  }
  await rm(portFile(dataFolder), { force: true });
  const { DISPLAY: _, WAYLAND_DISPLAY: __, ...surroundings } = process.env;
  const service = spawn(process.execPath, serviceWords, {
    cwd: root,
    env: withKeychain({
      ...surroundings,
      ...(options.practice && {
        QUILLMARK_PRACTICE: options.practice,
        QUILLMARK_PRACTICE_TOOLS: join(root, 'practice/tools'),
      }),
      QUILLMARK_USER_DATA: dataFolder,
      QUILLMARK_DEBUG_PORT: '0',
      ...options.environment,
    }),
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  running.add(service);
  service.once('exit', () => running.delete(service));
  const output = collect(service);

  const close = async () => {
    if (service.exitCode === null && service.signalCode === null) {
      service.kill('SIGTERM');
      await once(service, 'exit');
    }
    if (!options.dataFolder) await rm(dataFolder, { recursive: true, force: true, maxRetries: 5 });
  };
  try {
    const page = await openWindow(dataFolder, () => service.exitCode !== null);
    return { page, dataFolder, process: service, output, close };
  } catch (error) {
    await close();
    throw new Error(`The console did not open its window. It wrote:\n${output()}`, { cause: error });
  }
}

function collect(service: ChildProcess): () => string {
  let text = '';
  for (const stream of [service.stdout, service.stderr]) {
    stream?.setEncoding('utf8').on('data', (part: string) => {
      text += part;
    });
  }
  return () => text;
}

/** The browser writes here where it can be driven from. */
const portFile = (dataFolder: string) => join(dataFolder, 'window/DevToolsActivePort');

/** The window that a console with this data folder is opening. */
export async function openWindow(dataFolder: string, hasEnded: () => boolean = () => false): Promise<Page> {
  const end = Date.now() + START_MS;
  for (;;) {
    const [port, path] = (await readFile(portFile(dataFolder), 'utf8').catch(() => '')).split('\n');
    if (port && path) return consolePage(`ws://127.0.0.1:${port}${path}`);
    if (hasEnded()) throw new Error('The console ended before it opened a window');
    if (Date.now() > end) throw new Error('The browser opened no debugging port');
    await delay(20);
  }
}

/** The window shows a plain colour first and then goes to the console's page. */
async function consolePage(address: string): Promise<Page> {
  const browser = await chromium.connectOverCDP(address);
  const context = browser.contexts()[0];
  if (!context) throw new Error('The browser has no window');
  const page = context.pages()[0] ?? (await context.waitForEvent('page'));
  await page.waitForURL('https://**', { timeout: START_MS, waitUntil: 'commit' });
  return page;
}
