/**
 * Brings what the console needs on this machine and finds missing: the packages, a browser, Japanese
 * fonts and a keychain. Runs before any package is installed, so it is plain JavaScript without imports
 * from the house. With nothing missing it takes a fifth of a second.
 */
import { spawnSync } from 'node:child_process';
import { accessSync, constants, existsSync, readFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = fileURLToPath(new URL('..', import.meta.url));

/** Stops a script with one sentence for people instead of a stack. */
class SetupError extends Error {}

/** Runs a script's main function and ends the process with the code that tells how it went. */
export async function main(work) {
  try {
    process.exitCode = (await work()) ?? 0;
  } catch (error) {
    console.error(error instanceof SetupError ? `\n${error.message}\n` : error);
    process.exitCode = 1;
  }
}

export function setup() {
  const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);
  if (major < 20 || (major === 20 && minor < 19)) {
    throw new SetupError(`This console needs Node.js 20.19 or newer; this is ${process.version}.`);
  }
  if (!packagesAreCurrent()) installPackages();
  installMissingPrograms();
}

/** npm leaves a list of what it installed: every package that the lock file demands must be in it. */
function packagesAreCurrent() {
  const installed = join(root, 'node_modules/.package-lock.json');
  if (!existsSync(installed)) return false;
  const have = JSON.parse(readFileSync(installed, 'utf8')).packages;
  const wanted = JSON.parse(readFileSync(join(root, 'package-lock.json'), 'utf8')).packages;
  return Object.entries(wanted).every(
    ([path, entry]) =>
      path === '' || entry.optional || entry.devOptional || entry.peer || have[path]?.version === entry.version,
  );
}

function installPackages() {
  console.log('Installing packages …');
  const npm = spawnSync('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
  if (npm.status !== 0) throw new SetupError('npm could not install the packages; its own message stands above.');
}

/** What has to be there besides the packages, each with the names of the Debian packages that bring it. */
const programs = [
  {
    what: 'a Chromium-family browser (Chromium, Chrome, Edge or Brave)',
    // The second one has what the browser itself says in Japanese, at fields and in dialogs.
    packages: ['chromium', 'chromium-l10n'],
    found: hasBrowser,
  },
  { what: 'Japanese fonts', packages: ['fonts-noto-cjk'], found: hasJapaneseFonts },
  { what: 'a keychain (GNOME Keyring or another secret service)', packages: ['gnome-keyring'], found: hasKeychain },
  { what: 'D-Bus', packages: ['dbus'], found: () => process.platform !== 'linux' || onPath('dbus-run-session') },
];

function installMissingPrograms() {
  const missing = programs.filter((program) => !program.found());
  if (missing.length === 0) return;
  const names = missing.flatMap((program) => program.packages);
  const apt = aptCommand();
  if (apt) {
    console.log(`Installing ${names.join(', ')} …`);
    apt('update');
    apt('install', '-y', '--no-install-recommends', ...names);
  }
  const still = programs.filter((program) => !program.found());
  if (still.length === 0) return;
  const list = still.map((program) => `  - ${program.what}`).join('\n');
  const hint = onPath('apt-get')
    ? `\nOn this system: sudo apt-get install ${still.flatMap((program) => program.packages).join(' ')}`
    : '';
  throw new SetupError(`Please install what the console needs, then start again:\n${list}${hint}`);
}

/** Runs apt-get where that needs no question to the user: as root, or with sudo that asks for no password. */
function aptCommand() {
  if (!onPath('apt-get')) return null;
  const isRoot = process.getuid?.() === 0;
  if (!isRoot && !(onPath('sudo') && spawnSync('sudo', ['-n', 'true']).status === 0)) return null;
  const prefix = isRoot ? [] : ['sudo', '-n'];
  return (...words) => {
    const [program, ...rest] = [...prefix, 'env', 'DEBIAN_FRONTEND=noninteractive', 'apt-get', '-q', ...words];
    const { status, stderr } = spawnSync(program, rest, { stdio: ['ignore', 'ignore', 'pipe'], encoding: 'utf8' });
    if (status !== 0) console.error(stderr);
  };
}

function onPath(name) {
  return (process.env.PATH ?? '').split(delimiter).some((folder) => isProgram(join(folder, name)));
}

function isProgram(path) {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** Elsewhere than on Linux the console itself says what is missing. */
function hasBrowser() {
  if (process.platform !== 'linux' || process.env.QUILLMARK_BROWSER) return true;
  return JSON.parse(readFileSync(join(root, 'desktop/browser-commands.json'), 'utf8')).some(onPath);
}

function hasJapaneseFonts() {
  if (process.platform !== 'linux') return true;
  return spawnSync('fc-list', [':lang=ja', 'family']).stdout?.length > 0;
}

/** Whoever can serve as the session's keychain says so in this file of the D-Bus configuration. */
function hasKeychain() {
  if (process.platform !== 'linux') return true;
  const folders = (process.env.XDG_DATA_DIRS || '/usr/local/share:/usr/share').split(':');
  return folders.some((folder) => existsSync(join(folder, 'dbus-1/services/org.freedesktop.secrets.service')));
}

if (process.argv[1] === fileURLToPath(import.meta.url)) await main(setup);
