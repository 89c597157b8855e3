import { execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { chmod, mkdir, readFile, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { app } from './app';
import type { Links } from './desktop';
import { program, startCommand } from './program';

const run = promisify(execFile);

/** The program that hands an address to the user's own application for it, started without a shell. */
const openers: Partial<Record<NodeJS.Platform, [string, ...string[]]>> = {
  darwin: ['open'],
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
};

async function openOutside(address: string): Promise<void> {
  const url = URL.canParse(address) ? new URL(address) : null;
  if (!url || !['https:', 'http:', 'mailto:'].includes(url.protocol)) {
    throw new Error(`Not an address for the system's browser or mail program: ${address.slice(0, 200)}`);
  }
  const [opener, ...first] = openers[process.platform] ?? ['xdg-open'];
  // Some openers stay until the browser ends, so a started one counts as handed over.
  const child = spawn(opener, [...first, url.href], { detached: true, stdio: 'ignore' });
  await once(child, 'spawn');
  child.unref();
}

async function registerScheme(scheme: string): Promise<void> {
  if (process.platform === 'darwin') throw new Error('macOS gives URL schemes to application bundles only');
  await (process.platform === 'win32' ? registerInRegistry(scheme) : registerDesktopEntry(scheme));
}

async function registerInRegistry(scheme: string): Promise<void> {
  const key = `HKCU\\Software\\Classes\\${scheme}`;
  const command = [...startCommand(), '%1'].map((word) => `"${word}"`).join(' ');
  await run('reg', ['add', key, '/v', 'URL Protocol', '/d', '', '/f']);
  await run('reg', ['add', `${key}\\shell\\open\\command`, '/ve', '/d', command, '/f']);
}

/** An entry in the user's applications, which also gives the window its name and icon in task bars. */
async function registerDesktopEntry(scheme: string): Promise<void> {
  const folder = join(process.env.XDG_DATA_HOME || join(homedir(), '.local/share'), 'applications');
  const file = `${program.name}.desktop`;
  const entry = `[Desktop Entry]
Type=Application
Name=${program.title}
Icon=${app.resource('icon.png')}
Exec=${await writeStarter()} %u
StartupWMClass=${program.name}
MimeType=x-scheme-handler/${scheme};
NoDisplay=${!app.packaged}
`;
  if ((await readFile(join(folder, file), 'utf8').catch(() => '')) === entry) return;
  await mkdir(folder, { recursive: true });
  await writeFile(join(folder, file), entry);
  await run('xdg-mime', ['default', file, `x-scheme-handler/${scheme}`]);
}

/** Some desktops cannot read quotes in an entry's command, so it names this small program without blanks in its path. */
async function writeStarter(): Promise<string> {
  const path = join(app.dataFolder(), 'open-link');
  const command = startCommand().map((word) => `'${word.replaceAll("'", `'\\''`)}'`);
  await writeFile(path, `#!/bin/sh\nexec ${command.join(' ')} "$@"\n`);
  await chmod(path, 0o755);
  return path;
}

export const links: Links = {
  openOutside,
  registerScheme,
  // Only application bundles on macOS are handed addresses while they run; here each address is a second start.
  onOpenAddress: () => {},
};
