import { existsSync, readFileSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';

/** The folder of the repository, or of one version in an installation: the nearest that holds a package.json. */
function programFolder(): string {
  let folder = import.meta.dirname;
  while (!existsSync(join(folder, 'package.json'))) folder = dirname(folder);
  return folder;
}

const folder = programFolder();
const { name, productName, version, packaged } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8')) as {
  name: string;
  productName: string;
  version: string;
  /** Written by the packaging. */
  packaged?: boolean;
};

/**
 * What runs here. An installation holds each version in a folder of its own under `versions`; its file
 * `current` names the one that starts next. Null in a run from the repository.
 */
export const program = {
  folder,
  name,
  title: productName,
  version,
  installation: packaged ? join(folder, '../..') : null,
};

/** What to run for another start of this console, without arguments. After an update that is the new version. */
export function startCommand(): [string, ...string[]] {
  const { installation } = program;
  const entry = process.argv[1] ?? '';
  if (!installation) return [process.execPath, ...process.execArgv, entry];
  // It looks the version up at every start, so a ticket link never starts an old one.
  if (process.platform !== 'win32') return [join(installation, program.title)];
  // There the start program is a batch file, which would run what a hostile link has written behind an "&".
  const next = join(installation, 'versions', readFileSync(join(installation, 'current'), 'utf8').trim());
  return [join(next, relative(folder, process.execPath)), ...process.execArgv, join(next, relative(folder, entry))];
}
