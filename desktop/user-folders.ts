import { execFile } from 'node:child_process';
import { existsSync } from 'node:fs';
import { homedir } from 'node:os';
import { extname, join } from 'node:path';
import { promisify } from 'node:util';

/** Where this user's downloads go, also when the system's language names that folder differently. */
export async function downloadFolder(): Promise<string> {
  const named = await promisify(execFile)('xdg-user-dir', ['DOWNLOAD']).then(
    ({ stdout }) => stdout.trim(),
    () => '',
  );
  // The home folder itself is the program's word for "none is set".
  const places = [named === homedir() ? '' : named, join(homedir(), 'Downloads')];
  return places.find((folder) => folder && existsSync(folder)) ?? homedir();
}

/** A path in the folder that no file has yet: "report (1).json" beside "report.json". */
export function freePath(folder: string, name: string): string {
  const ending = extname(name);
  const stem = ending ? name.slice(0, -ending.length) : name;
  let path = join(folder, name);
  for (let count = 1; existsSync(path); count++) path = join(folder, `${stem} (${count})${ending}`);
  return path;
}
