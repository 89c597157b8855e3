/*
 * Puts a shell script named `zenity` in front of the real one, which records its arguments and
 * then answers as each case wants. This shows both what the dialog is asked and how its output and
 * exit code are understood.
 */
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { dialogs } from './dialogs';

const folder = await mkdtemp(join(tmpdir(), 'dialogs-'));
// The folder comes first in PATH so that the script is found before an installed program. HOME
// decides what `homedir()` answers, and so where the dialogs start.
vi.stubEnv('PATH', `${folder}:${process.env.PATH}`);
vi.stubEnv('HOME', folder);
afterAll(() => rm(folder, { recursive: true }));

/** A dialog that notes how it was called and then does what these lines of shell say. */
const zenity = (lines: string) =>
  writeFile(join(folder, 'zenity'), `#!/bin/sh\nprintf '%s\\n' "$@" > '${folder}/words'\n${lines}\n`, { mode: 0o755 });

test.skipIf(process.platform !== 'linux')(
  'the chosen path comes back whole, and cancelling is no failure',
  async () => {
    await mkdir(join(folder, 'Downloads'));
    await zenity("echo '/home/私の ファイル.json'");
    const filters = [{ name: 'JSON', extensions: ['json', 'txt'] }];
    expect(await dialogs.saveFile({ title: '"保存" $HOME', proposedName: 'a b.json', filters })).toBe(
      '/home/私の ファイル.json',
    );
    // The script wrote one argument to a line. Quotes, spaces and `$HOME` arrive unchanged because
    // no shell reads the arguments on the way.
    expect((await readFile(join(folder, 'words'), 'utf8')).split('\n')).toEqual(
      expect.arrayContaining([
        '--title="保存" $HOME',
        `--filename=${folder}/Downloads/a b.json`,
        '--file-filter=JSON | *.json *.txt',
      ]),
    );
    // Code 1 means cancelled and gives null; another code, such as 5, has to reach the caller as
    // an error.
    await zenity('exit 1');
    expect(await dialogs.chooseFolder({ title: '' })).toBeNull();
    await zenity('exit 5');
    await expect(dialogs.openFile({ title: '' })).rejects.toThrow();
  },
);
