/*
 * Shows file dialogs by running a program of the system: `zenity` in one set, `osascript` in the
 * other. Both sets build a list of arguments and leave the rest to `choose`, which turns the
 * program's output and exit code into a path, null or an error.
 */
import { execFile } from 'node:child_process';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { Dialogs, FileFilter } from './desktop';
import { downloadFolder } from './user-folders';

/** Runs a program that shows a dialog. Its output is the chosen path, and code 1 means that the user cancelled. */
async function choose(program: string, words: string[]): Promise<string | null> {
  try {
    const { stdout } = await promisify(execFile)(program, words);
    // Takes away only the one line break that the program adds, so spaces at the end of a name
    // survive. Empty output counts as nothing chosen.
    return stdout.replace(/\n$/, '') || null;
  } catch (error) {
    // A program that ran and failed has its exit code here as a number. One that could not be
    // found has the text 'ENOENT' instead, and is thrown.
    if (error instanceof Error && 'code' in error && error.code === 1) return null;
    throw error;
  }
}

const zenity = (title: string, start: string, kind: string[], filters: FileFilter[] = []) => {
  // A filter named JSON with the endings json and txt becomes "JSON | *.json *.txt".
  const patterns = filters.map(({ name, extensions }) => `${name} | ${extensions.map((end) => `*.${end}`).join(' ')}`);
  const filter = patterns.map((pattern) => `--file-filter=${pattern}`);
  return choose('zenity', ['--file-selection', `--title=${title}`, `--filename=${start}`, ...kind, ...filter]);
};

export const zenityDialogs: Dialogs = {
  // The slash at the end makes the dialog open inside the folder; without it the folder would be
  // taken for a name to select in its parent.
  openFile: ({ title, folder = homedir(), filters }) => zenity(title, join(folder, '/'), [], filters),
  saveFile: async ({ title, proposedName, filters }) =>
    zenity(title, join(await downloadFolder(), proposedName), ['--save', '--confirm-overwrite'], filters),
  chooseFolder: ({ title, folder = homedir() }) => zenity(title, join(folder, '/'), ['--directory']),
};

/** What the script gets as `argv` is data: a title with quotes in it cannot change the script. */
const appleScript = (dialog: string, ...argv: string[]) =>
  choose('osascript', ['-e', 'on run argv', '-e', `POSIX path of (${dialog})`, '-e', 'end run', ...argv]);

/**
 * AppleScript counts from 1, so every caller has to pass the title as the first argument.
 */
const PROMPT = 'with prompt (item 1 of argv)';

export const macDialogs: Dialogs = {
  openFile: ({ title, folder = homedir(), filters = [], showHidden }) => {
    const endings = filters.flatMap(({ extensions }) => extensions);
    // The arguments are the title, the folder and then the endings, so the endings run from item 3
    // to the last. Without endings there is no item 3, and the clause has to be left out.
    const types = endings.length > 0 ? 'of type (items 3 thru -1 of argv)' : '';
    const place = 'default location (POSIX file (item 2 of argv))';
    const dialog = `choose file ${PROMPT} ${types} ${place} invisibles ${showHidden === true}`;
    return appleScript(dialog, title, folder, ...endings);
  },
  // Item 2 is the proposed name here, not a folder as in the other two dialogs.
  saveFile: ({ title, proposedName }) =>
    appleScript(`choose file name ${PROMPT} default name (item 2 of argv)`, title, proposedName),
  chooseFolder: ({ title, folder = homedir() }) =>
    appleScript(`choose folder ${PROMPT} default location (POSIX file (item 2 of argv))`, title, folder),
};
