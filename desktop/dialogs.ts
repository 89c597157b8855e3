/*
 * Chooses a set of dialogs anew for each call and forwards the options to it: macOS has its own
 * set, other systems get zenity where it can be executed, and the window's dialogs serve
 * otherwise.
 */
import { constants } from 'node:fs';
import { access } from 'node:fs/promises';
import { delimiter, join } from 'node:path';
import type { Dialogs } from './desktop';
import { macDialogs, zenityDialogs } from './system-dialogs';
import { windowDialogs } from './window-dialogs';

/** The system's own dialogs where a program offers them, otherwise those that the window can show. */
async function available(): Promise<Dialogs> {
  if (process.platform === 'darwin') return macDialogs;
  const places = (process.env.PATH ?? '').split(delimiter).map((folder) => join(folder, 'zenity'));
  // One executable match in any folder is enough; only when every check fails does `Promise.any`
  // reject, which becomes false here.
  const hasZenity = await Promise.any(places.map((path) => access(path, constants.X_OK))).then(
    () => true,
    () => false,
  );
  return hasZenity ? zenityDialogs : windowDialogs;
}

export const dialogs: Dialogs = {
  openFile: async (options) => (await available()).openFile(options),
  saveFile: async (options) => (await available()).saveFile(options),
  chooseFolder: async (options) => (await available()).chooseFolder(options),
};
