import { execFile, spawnSync } from 'node:child_process';
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';

/** Tests make the speech engine themselves, out of `tinyEngine.c`. */
export const hasCompiler = spawnSync('cc', ['--version']).status === 0;
if (!hasCompiler) console.warn('This machine has no C compiler (cc): the speech engine stays untested');

export const enginePaths = {
  libraryFile: `c_api/lib/${process.platform === 'darwin' ? 'libvoicevox_core.dylib' : 'libvoicevox_core.so'}`,
  dictionary: 'dict/open_jtalk_dic',
  models: 'models/vvms',
};

const files = {
  'onnxruntime/lib/runtime.1': 'runtime',
  [`${enginePaths.dictionary}/words`]: 'words',
  [`${enginePaths.models}/2.vvm`]:
    '[{"name":"さくら","order":2,"styles":[{"id":3,"name":"ふつう"},{"id":7,"name":"歌","type":"sing"}]}]',
  [`${enginePaths.models}/10.vvm`]: '[{"name":"あおい","order":1,"styles":[{"id":5,"name":"ささやき","type":"talk"}]}]',
};

/** Makes a folder like the one that the engine's own downloader leaves. */
export async function makeTinyEngine(folder: string): Promise<void> {
  for (const [path, text] of Object.entries({ ...files, [enginePaths.libraryFile]: '' })) {
    await mkdir(dirname(join(folder, path)), { recursive: true });
    await writeFile(join(folder, path), text);
  }
  const source = join(import.meta.dirname, 'tinyEngine.c');
  await promisify(execFile)('cc', ['-shared', '-fPIC', '-o', join(folder, enginePaths.libraryFile), source]);
}

/** What the engine was to say, and with which voice, such as "3 こんにちは". */
export const spokenIn = (wav: string): string => /note.{4}([^\0]*)/s.exec(wav)?.[1] ?? '';
