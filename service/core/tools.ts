import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { createCache } from '#shared/lib/async';

/** A login shell knows the search path that people set up for their tools; a desktop program does not. */
const loginShell = () => (process.platform === 'darwin' ? '/bin/zsh' : process.env.SHELL || '/bin/sh');

/** The last of the output may come after the end. */
const OUTPUT_DELAY_MS = 500;

/**
 * What a command prints in a login shell, whatever its exit status. Null when it takes too long: then it is
 * ended with all that it has started.
 */
export function runInLoginShell(command: string, timeout: number): Promise<string | null> {
  return new Promise((resolve, reject) => {
    // In a process group of its own, so that the time limit ends the command together with the shell.
    const shell = spawn(loginShell(), ['-lc', command], { stdio: ['ignore', 'pipe', 'ignore'], detached: true });
    const timer = setTimeout(() => {
      resolve(null);
      if (shell.pid) process.kill(-shell.pid, 'SIGKILL');
    }, timeout);
    let output = '';
    shell.stdout.setEncoding('utf8').on('data', (text: string) => {
      output += text;
    });
    shell.once('error', (error) => {
      clearTimeout(timer);
      reject(error);
    });
    shell.once('exit', () => {
      clearTimeout(timer);
      // What the user's profile leaves running in the background may hold the output open for good.
      setTimeout(() => shell.stdout.destroy(), OUTPUT_DELAY_MS).unref();
    });
    shell.once('close', () => resolve(output));
  });
}

const SEARCH_TIMEOUT_MS = 20_000;

/** Where a command-line tool lies, or null. Looked for again after it was not found: people install what they miss. */
const installedTools = createCache(
  (path: string | null) => (path === null ? 0 : Number.POSITIVE_INFINITY),
  async (name: string) => {
    const printed = (await runInLoginShell(`command -v ${name}`, SEARCH_TIMEOUT_MS)) ?? '';
    // Profiles may print things of their own before.
    const path = printed.trim().split('\n').at(-1) ?? '';
    return path.startsWith('/') ? path : null;
  },
);

/** In practice mode only a stand-in is found. */
export async function findInstalledTool(name: 'claude' | 'gcloud'): Promise<string | null> {
  const path = await installedTools.get(name);
  const standIn = practiceTool(name);
  return standIn === null || path === standIn ? path : null;
}

/**
 * Some tools speak with outside services by themselves, in the name of whoever is logged in to them. In practice
 * mode a stand-in takes the place of such a tool, or nothing does, so that nothing real is asked. Outside it this
 * is null.
 */
export function practiceTool(name: string): string | null {
  if (!process.env.QUILLMARK_PRACTICE) return null;
  return join(process.env.QUILLMARK_PRACTICE_TOOLS || '/nowhere', name);
}
