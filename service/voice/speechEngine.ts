import { existsSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { Failure } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import type { VoicevoxStyle } from '#shared/voice/voicevox';
import { loadEngineLibrary } from './engineLibrary';
import type { WorkerStart } from './messages';

export interface SpeechEngine {
  version: string;
  styles: VoicevoxStyle[];
  /** The text as the bytes of a WAV file. Returns when the engine is done, seconds later. */
  synthesize(text: string, styleId: number): Uint8Array;
}

const LIBRARY_NAMES: Partial<Record<NodeJS.Platform, string>> = {
  darwin: 'libvoicevox_core.dylib',
  win32: 'voicevox_core.dll',
};
const libraryName = LIBRARY_NAMES[process.platform] ?? 'libvoicevox_core.so';

/** What a voice model tells of itself. */
const speakersSchema = z.array(
  z.object({
    name: z.string(),
    order: z.number().nullish(),
    styles: z.array(z.object({ id: z.int().min(0), name: z.string(), type: z.string().default('talk') })),
  }),
);

/** Loads the speech engine from a folder that is laid out as the engine's own downloader does it. */
export function loadSpeechEngine({ root, bundledLibDir }: WorkerStart): SpeechEngine {
  const libraryFolders = [join(root, 'c_api/lib'), join(root, 'onnxruntime/lib')];
  if (bundledLibDir) libraryFolders.unshift(bundledLibDir);
  const find = (name: string, paths: readonly string[]): string => {
    const path = paths.find(existsSync);
    if (!path) throw new Failure(`フォルダに VOICEVOX CORE の${name}がありません: ${root}`);
    return path;
  };
  const findLibrary = (file: string) =>
    find(
      `ライブラリ ${file} `,
      libraryFolders.map((folder) => join(folder, file)),
    );

  const library = loadEngineLibrary(findLibrary(libraryName));
  const dictionary = find('辞書', pathsIn(join(root, 'dict')));
  const models = pathsIn(join(root, 'models/vvms')).filter((path) => path.endsWith('.vvm'));
  find('音声モデル', models);
  const synthesizer = library.createSynthesizer(findLibrary(library.runtimeName()), dictionary);

  const voices = models.flatMap((model) => voicesOf(model, library.describeModel(model)));
  voices.sort((a, b) => a.order - b.order);
  const loaded = new Set<string>();

  return {
    version: library.version(),
    styles: voices.map(({ style }) => style),
    synthesize(text, styleId) {
      const model = voices.find(({ style }) => style.id === styleId)?.model;
      // All models together take gigabytes of memory: each one waits until somebody wants to hear it.
      if (model && !loaded.has(model)) {
        library.loadModel(synthesizer, model);
        loaded.add(model);
      }
      return library.speak(synthesizer, text, styleId);
    },
  };
}

/** The voices of a model that can read aloud; others sing. */
function voicesOf(model: string, description: string) {
  return speakersSchema.parse(JSON.parse(description)).flatMap(({ name, order, styles }) =>
    styles
      .filter(({ type }) => type === 'talk')
      .map(({ id, name: style }) => ({
        model,
        order: order ?? Number.MAX_VALUE,
        style: { id, speaker: name, style },
      })),
  );
}

/** What lies in the folder, 2 before 10. Nothing in a folder that is not there. */
function pathsIn(folder: string): string[] {
  if (!existsSync(folder)) return [];
  const names = readdirSync(folder).sort((a, b) => a.localeCompare(b, 'en', { numeric: true }));
  return names.map((name) => join(folder, name));
}
