/*
 * Offers the three file dialogs inside the console's own window. Opening uses the browser's file
 * picker; saving and choosing a folder ask for a path as text, and ask again with an explanation
 * until the path fits or the user cancels.
 */
import { stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, resolve } from 'node:path';
import type { Dialogs } from './desktop';
import { firstWindow } from './open-windows';
import { askForText } from './page-dialog';
import { asPageCode } from './page-script';
import { downloadFolder, freePath } from './user-folders';

/** Runs in the page: the browser's own dialog for opening a file. */
function pickFile(accept: string): Promise<File | null> {
  // Only the source of this function reaches the page, so it can use nothing from this module.
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = accept;
  input.click();
  return new Promise((resolve) => {
    input.onchange = () => resolve(input.files?.[0] ?? null);
    input.oncancel = () => resolve(null);
  });
}

/**
 * Null stands for any path that cannot be looked at, not only for one that does not exist.
 */
const kindOf = (path: string) =>
  stat(path).then(
    (found) => (found.isDirectory() ? 'folder' : 'file'),
    () => null,
  );

/** For systems without dialogs that a program could ask for. The browser offers one for opening a file only. */
export const windowDialogs: Dialogs = {
  async openFile({ filters = [] }) {
    const { page } = firstWindow();
    const endings = filters.flatMap(({ extensions }) => extensions.map((ending) => `.${ending}`));
    // A browser opens the picker only after a user's action, which `userGesture` stands in for.
    // The File itself stays in the page and the reply holds a handle to it, which then yields the
    // path; a cancelled dialog gives null, which has no handle.
    const { result } = await page.send('Runtime.evaluate', {
      expression: `${asPageCode(pickFile)}(${JSON.stringify(endings.join())})`,
      awaitPromise: true,
      userGesture: true,
    });
    if (!result.objectId) return null;
    return (await page.send('DOM.getFileInfo', { objectId: result.objectId })).path;
  },

  async saveFile({ title, proposedName }) {
    let value = freePath(await downloadFolder(), proposedName);
    let text = '保存先のファイル';
    for (;;) {
      const answer = await askForText(firstWindow(), { title, text, value });
      if (answer === null) return null;
      // A relative answer counts from the home folder, while an absolute one stays as it is.
      const path = resolve(homedir(), answer);
      const kind = await kindOf(path);
      // Only a path that is still free, in a folder that exists, is accepted, so a file already
      // there is not chosen for overwriting.
      if (kind === null && (await kindOf(dirname(path))) === 'folder') return path;
      text =
        kind === null ? 'そのフォルダはありません。保存先のファイル' : '同じ名前のものがあります。保存先のファイル';
      // With a missing folder the typed path comes back to be corrected. With a taken name a free
      // one is proposed, such as "report (1).json" for "report.json".
      value = kind === null ? path : freePath(dirname(path), basename(path));
    }
  },

  async chooseFolder({ title, folder = homedir() }) {
    let value = folder;
    let text = 'フォルダの場所';
    for (;;) {
      const answer = await askForText(firstWindow(), { title, text, value });
      if (answer === null) return null;
      // Kept for the next round too, so the user corrects the full path instead of starting over.
      value = resolve(homedir(), answer);
      if ((await kindOf(value)) === 'folder') return value;
      text = 'そのフォルダはありません。フォルダの場所';
    }
  },
};
