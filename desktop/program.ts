import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

/** The folder of the repository, or of one version in an installed package: the nearest that holds a package.json. */
function programFolder(): string {
  let folder = import.meta.dirname;
  while (!existsSync(join(folder, 'package.json'))) folder = dirname(folder);
  return folder;
}

const folder = programFolder();
const { name, productName, version, installed } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8')) as {
  name: string;
  productName: string;
  version: string;
  /** Written by the packaging: the start program's name, which lies two folders above. */
  installed?: string;
};

/** What runs here: in a run from the repository `installation` is null. */
export const program = {
  folder,
  name,
  title: productName,
  version,
  installation: installed ? { folder: join(folder, '../..'), start: join(folder, '../..', installed) } : null,
};

/** What to run for another start of this console, without this start's own arguments. */
export function startCommand(): [string, ...string[]] {
  if (program.installation) return [program.installation.start];
  return [process.execPath, ...process.execArgv, ...process.argv.slice(1, 2)];
}
