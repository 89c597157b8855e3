/*
 * Serves the VOICEVOX channels: it keeps the chosen folder and voice in a file and turns text into
 * WAV sound through a worker thread. Requests go through `status`, which reads the configuration,
 * gets the worker for its folder and settles on a voice which that engine has. `coreFor` holds the
 * single cached worker and replaces it when the folder changes. The channel for spoken questions
 * is registered here too.
 */
import { readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { answer, handle } from '#bridge/service';
import { desktop } from '#desktop';
import { createChain } from '#shared/lib/async';
import { Failure, failureText, parseInput } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import { type VoicevoxStatus, voicevoxStyleInputSchema, voicevoxSynthesizeInputSchema } from '#shared/voice/voicevox';
import { dataPath, writeFileWhole } from '../core';
import { voiceAsk } from './spokenAnswers';
import { VoicevoxWorker } from './voicevoxWorker';

/** The calm everyday voice that comes with the engine's first voice model. */
const DEFAULT_VOICEVOX_STYLE_ID = 3;

/**
 * Both fields have defaults, so parsing `{}` gives a complete configuration.
 */
const configSchema = z.object({
  /** The folder that the user chose; null is the default one. */
  directory: z.string().nullable().default(null),
  styleId: z.int().min(0).default(DEFAULT_VOICEVOX_STYLE_ID),
});
type Config = z.infer<typeof configSchema>;

const configPath = () => dataPath('voicevox.json');

/** An installation may bring the engine along; everywhere else it lies where its own downloader puts it. */
const defaultDirectory = () =>
  desktop.app.packaged ? desktop.app.resource('voicevox') : join(homedir(), 'voicevox_core');
const packagedLibraryFolder = () => (desktop.app.packaged ? join(defaultDirectory(), 'lib') : null);

async function loadConfig(): Promise<Config> {
  try {
    return configSchema.parse(JSON.parse(await readFile(configPath(), 'utf8')));
  } catch {
    // A file that is absent, broken or invalid counts as empty. One bad field resets both.
    return configSchema.parse({});
  }
}

const saveConfig = (config: Config) => writeFileWhole(configPath(), JSON.stringify(config, null, 2));

/**
 * A change reads the file, merges its fields and writes everything back. Two changes that overlap
 * could both read the old state, and the later write would undo the earlier one.
 */
const inOrder = createChain();
const changeConfig = (fields: Partial<Config>) =>
  inOrder(async () => saveConfig({ ...(await loadConfig()), ...fields }));

/** The one worker: at work, or on its way. */
let cached: { directory: string; opening: Promise<VoicevoxWorker> } | null = null;

/** The worker of the folder. One that has died is reported once; the next call starts another. */
async function coreFor(directory: string): Promise<VoicevoxWorker> {
  if (cached?.directory !== directory) {
    // The old worker is closed once it has opened, without waiting for that here. If its opening
    // failed, there is nothing to close.
    cached?.opening.then(
      (previous) => previous.close(),
      () => {},
    );
    // Stored before anything is awaited, so calls that arrive during the loading share this one
    // worker.
    cached = { directory, opening: VoicevoxWorker.open(directory, packagedLibraryFolder()) };
  }
  const current = cached;
  const forget = () => {
    // While this call waited, another folder may have taken the place; that newer entry must stay.
    if (cached === current) cached = null;
  };
  // A failed opening is not kept, so the next call tries the folder again.
  const worker = await current.opening.catch((error) => {
    forget();
    throw error;
  });
  if (worker.isClosed()) {
    forget();
    throw new Failure('VOICEVOX の音声ワーカーが終了しました。次の読み上げで再起動します');
  }
  return worker;
}

async function status(): Promise<VoicevoxStatus> {
  const config = await loadConfig();
  const directory = config.directory ?? defaultDirectory();
  try {
    const { version, styles } = await coreFor(directory);
    // A saved voice that this engine lacks is replaced by the first one for this reply, not in the
    // file. With no voices at all the id is 0.
    const style = styles.find(({ id }) => id === config.styleId) ?? styles[0];
    return { ok: true, directory, version, styles: [...styles], styleId: style?.id ?? 0 };
  } catch (error) {
    return { ok: false, directory, error: failureText(error, 'VOICEVOX を読み込めませんでした') };
  }
}

async function chooseFolder(): Promise<VoicevoxStatus> {
  const directory = await desktop.dialogs.chooseFolder({
    title: 'VOICEVOX CORE のフォルダを選ぶ：ダウンローダーが作った voicevox_core フォルダを選んでください',
  });
  // Saved first, so that `status` already opens the new folder.
  if (directory) await changeConfig({ directory });
  return status();
}

async function setStyle(input: unknown): Promise<VoicevoxStatus> {
  const given = voicevoxStyleInputSchema.safeParse(input);
  if (given.success) await changeConfig(given.data);
  return status();
}

async function synthesize(input: unknown) {
  const { text } = parseInput(voicevoxSynthesizeInputSchema, input, '読み上げる文が不正です');
  // Gives the folder together with a voice that the engine has; the saved id might belong to
  // another engine.
  const engine = await status();
  if (!engine.ok) throw new Failure(engine.error);
  const worker = await coreFor(engine.directory);
  const wav = await worker.synthesize(text, engine.styleId);
  // The sound travels to the caller as base64 text.
  return { wav: Buffer.from(wav).toString('base64') };
}

export function registerVoicevoxHandlers(): void {
  handle('voicevox:status', status);
  handle('voicevox:chooseFolder', chooseFolder);
  handle('voicevox:setStyle', setStyle);
  answer('voicevox:synthesize', '音声合成に失敗しました', synthesize);
  answer('voice:ask', 'AIへの質問に失敗しました', voiceAsk);
}
