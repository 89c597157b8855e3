import { spawn } from 'node:child_process';
import { mkdir } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import type { App } from './desktop';
import { program, startCommand } from './program';
import { allWindowsClosed, ending } from './signals';
import { type Instance, takeInstance } from './single-instance';

/** Work before quitting that has not ended by then is given up: a stuck connection must not keep the console alive. */
const LONGEST_QUIT_MS = 10_000;

type QuitWork = () => Promise<void> | void;
const quitWork: QuitWork[] = [];
let instance: Instance | null = null;
let quitting = false;

function dataFolder(): string {
  const own = process.env.QUILLMARK_USER_DATA;
  return own ? resolve(own) : join(systemDataFolder(), program.name);
}

function systemDataFolder(): string {
  if (process.platform === 'darwin') return join(homedir(), 'Library/Application Support');
  if (process.platform === 'win32') return process.env.APPDATA || join(homedir(), 'AppData/Roaming');
  return process.env.XDG_CONFIG_HOME || join(homedir(), '.config');
}

async function requestSingleInstance(onSecondStart: (commandLine: string[]) => void): Promise<boolean> {
  await mkdir(dataFolder(), { recursive: true, mode: 0o700 });
  instance = await takeInstance(dataFolder(), process.argv, onSecondStart);
  // One Ctrl+C can arrive twice, from the terminal and from the script that started us: only the first one counts.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => quitting || quit());
  return instance !== null;
}

/** Does the work, closes the window and calls `last`. Asked again meanwhile, it ends the process at once. */
async function endProcess(work: QuitWork[], last: () => void): Promise<void> {
  if (quitting) process.exit(0);
  quitting = true;
  // From here on another start waits for the lock instead of handing its command line to a console that ends.
  instance?.stopListening();
  const done = Promise.allSettled(work.map(async (job) => job()));
  await Promise.race([done, delay(LONGEST_QUIT_MS)]);
  await ending.send();
  last();
}

function quit(): void {
  void endProcess(quitWork, () => process.exit(0));
}

/** Quits in order and starts the console anew. */
export function restart(): void {
  void endProcess(quitWork, startAnew);
}

function startAnew(): void {
  // A start script that keeps things running for the console (practice platform, keychain) starts it anew itself.
  if (process.send) {
    process.send('relaunch', () => process.exit(0));
    return;
  }
  // Without this start's own arguments: the ticket that they named has been opened.
  const [command, ...commandArguments] = startCommand();
  spawn(command, commandArguments, { detached: true, stdio: 'inherit' }).unref();
  process.exit(0);
}

export const app: App = {
  name: program.name,
  version: program.version,
  packaged: program.installation !== null,
  folder: program.folder,
  dataFolder,
  resource: (name) => join(program.folder, 'assets', name),
  requestSingleInstance,
  // The dock shows the browser, not this process: who asks for the console again makes a second start.
  onActivate: () => {},
  onAllWindowsClosed: (listener) => allWindowsClosed.on(() => (quitting ? undefined : listener())),
  beforeQuit: (work) => void quitWork.push(work),
  quit,
  relaunch: () => void endProcess([], startAnew),
};
