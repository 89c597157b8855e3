import { execFile } from 'node:child_process';
import { existsSync } from 'node:fs';
import { chmod, copyFile, cp, mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { promisify } from 'node:util';
import { publish, releaseKeys } from './feed';
import { memoryFlags } from './service.mjs';

const run = promisify(execFile);
const machine = `${process.platform}-${process.arch}`;
const onWindows = process.platform === 'win32';

interface Packaging {
  /** The repository with its finished build. */
  source: string;
  output: string;
  /** The Node.js program that the package brings along. */
  node: string;
  /** Packages that the service bundle loads from `node_modules`. */
  externalPackages: string[];
  /** Where the keys of the update feed lie, or will. */
  keys: string;
}

/**
 * Makes a folder that runs without the repository, an archive of it, and the update feed that offers the archive
 * to consoles already installed.
 */
export async function makePackage({ source, output, node, externalPackages, keys: keyFolder }: Packaging) {
  const { name, productName, version } = JSON.parse(await readFile(join(source, 'package.json'), 'utf8'));
  const keys = await releaseKeys(keyFolder);
  const folder = join(output, productName);
  const home = join(folder, 'versions', version);
  await rm(folder, { recursive: true, force: true });
  await mkdir(home, { recursive: true });

  for (const part of ['build/service', 'build/page', 'assets']) {
    await cp(join(source, part), join(home, part), { recursive: true, filter: isNeeded });
  }
  for (const path of await withDependencies(source, externalPackages)) {
    await cp(join(source, path), join(home, path), { recursive: true });
  }
  await copyFile(node, join(home, basename(node)));
  await writeFile(join(home, 'update-root.json'), keys.list);
  const identity = { name, productName, version, type: 'module', packaged: true };
  await writeFile(join(home, 'package.json'), JSON.stringify(identity, null, 2));
  await writeFile(join(folder, 'current'), `${version}\n`);
  await writeStartProgram(folder, productName, basename(node));

  const archive = join(output, `${productName}-${version}-${machine}.tar.gz`);
  await run('tar', ['-czf', archive, '-C', output, productName]);
  const notes = existsSync(join(source, 'release-notes.md'))
    ? await readFile(join(source, 'release-notes.md'), 'utf8')
    : '';
  await publish(join(output, 'updates/stable'), keys, { version, notes, archive, machine });
  return { folder, archive };
}

/** Only developers need the maps of the bundles and the programs that draw the pictures. */
const isNeeded = (path: string) => !/\.map$|[\\/]art$/.test(path);

/** The folders of these packages and of all that they need and is installed, relative to `source`. */
async function withDependencies(source: string, names: string[]): Promise<Set<string>> {
  const folders = new Set<string>();
  const open = [...names];
  for (let name = open.pop(); name; name = open.pop()) {
    const folder = join('node_modules', name);
    if (folders.has(folder) || !existsSync(join(source, folder))) continue;
    folders.add(folder);
    const manifest = JSON.parse(await readFile(join(source, folder, 'package.json'), 'utf8'));
    open.push(...Object.keys({ ...manifest.dependencies, ...manifest.optionalDependencies }));
  }
  return folders;
}

/** Starts the version that the file `current` names. It never changes, so that updates need not replace it. */
async function writeStartProgram(folder: string, name: string, node: string): Promise<void> {
  const path = join(folder, onWindows ? `${name}.cmd` : name);
  const program = onWindows
    ? `@echo off\r
set /p version=<"%~dp0current"\r
"%~dp0versions\\%version%\\${node}" ${memoryFlags.join(' ')} "%~dp0versions\\%version%\\build\\service\\main.js" %*\r
`
    : `#!/bin/sh
here=$(dirname "$(readlink -f "$0")")
version=$here/versions/$(cat "$here/current")
exec "$version/${node}" ${memoryFlags.join(' ')} "$version/build/service/main.js" "$@"
`;
  await writeFile(path, program);
  await chmod(path, 0o755);
}
