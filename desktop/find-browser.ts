import { accessSync, constants, statSync } from 'node:fs';
import { homedir } from 'node:os';
import { delimiter, join } from 'node:path';
// The set-up script reads the same list before any TypeScript can run.
import COMMANDS from './browser-commands.json';

type Environment = Record<string, string | undefined>;

const MAC_PROGRAMS = ['Google Chrome', 'Chromium', 'Microsoft Edge', 'Brave Browser', 'Vivaldi'];
const WINDOWS_PROGRAMS = [
  'Google\\Chrome\\Application\\chrome.exe',
  'Chromium\\Application\\chrome.exe',
  'Microsoft\\Edge\\Application\\msedge.exe',
  'BraveSoftware\\Brave-Browser\\Application\\brave.exe',
];

/** Where a browser may lie on this machine, the preferred place first. */
export function browserPlaces(platform: NodeJS.Platform, environment: Environment): string[] {
  if (platform === 'win32') {
    const roots = [environment.PROGRAMFILES, environment['PROGRAMFILES(X86)'], environment.LOCALAPPDATA];
    return roots.flatMap((root) => (root ? WINDOWS_PROGRAMS.map((program) => `${root}\\${program}`) : []));
  }
  const onPath = (environment.PATH ?? '').split(delimiter).filter(Boolean);
  const commands = COMMANDS.flatMap((command) => onPath.map((folder) => join(folder, command)));
  if (platform === 'darwin') {
    const folders = ['/Applications', join(homedir(), 'Applications')];
    const programs = MAC_PROGRAMS.flatMap((name) =>
      folders.map((at) => join(at, `${name}.app/Contents/MacOS/${name}`)),
    );
    return [...programs, ...commands];
  }
  return [...commands, '/opt/google/chrome/chrome', '/opt/microsoft/msedge/msedge', '/snap/bin/chromium'];
}

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return statSync(path).isFile();
  } catch {
    return false;
  }
}

/** Its words are for people, who can mend it themselves. */
export class NoBrowserError extends Error {}

/** The browser that draws the console's window. `QUILLMARK_BROWSER` names one; otherwise the usual places are searched. */
export function findBrowser(platform = process.platform, environment: Environment = process.env): string {
  const named = environment.QUILLMARK_BROWSER;
  const found = (named ? [named] : browserPlaces(platform, environment)).find(isProgram);
  if (found) return found;
  throw new NoBrowserError(
    named
      ? `QUILLMARK_BROWSER に指定されたブラウザーがありません: ${named}\nThere is no browser at the path in QUILLMARK_BROWSER.`
      : 'コンソールの画面を開くには、Chromium、Google Chrome、Microsoft Edge のいずれかが必要です。インストールするか、QUILLMARK_BROWSER に実行ファイルのパスを指定してください。\n' +
          "The console's window needs Chromium, Google Chrome or Microsoft Edge. Install one, or set QUILLMARK_BROWSER to its path.",
  );
}
