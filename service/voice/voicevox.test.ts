/*
 * Runs the VOICEVOX handlers against a real worker thread and a tiny engine compiled on the spot.
 * The worker's script is built into a temporary folder, and `process.argv[1]` is pointed there so
 * that the service finds it. Tests with an engine choose its folder through a faked dialog, which
 * saves the choice and opens the engine at once. They share one saved configuration and one cached
 * worker, so their order matters: a voice chosen in one test still applies in the next.
 */
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { call, startTestProfile } from '../../practice/testProfile';
import { buildForNode } from '../../scripts/build.mjs';
import { enginePaths, hasCompiler, makeTinyEngine, spokenIn } from './tinyEngine';
import { registerVoicevoxHandlers } from './voicevox';

const { folder, installProgram } = await startTestProfile();
// On POSIX systems `homedir()` follows HOME, so the default engine folder lies inside the test
// profile.
process.env.HOME = folder;
registerVoicevoxHandlers();

/** What the engine said, or why it did not. */
async function speak(text: string) {
  const reply = (await call('voicevox:synthesize', { text })) as { wav?: string; error?: string };
  return reply.wav === undefined ? reply.error : spokenIn(Buffer.from(reply.wav, 'base64').toString());
}

// The worker is found beside the service's main script, and inside the repository it finds its packages.
const build = join(import.meta.dirname, '../../build');
await mkdir(build, { recursive: true });
const program = await mkdtemp(join(build, 'voice-'));
// Only the folder of this path is used; `main.js` itself need not exist.
process.argv[1] = join(program, 'main.js');
const workerScript = join(program, 'voicevox-worker.js');
beforeAll(() => buildForNode({ 'voicevox-worker': 'service/voice/worker.ts' }, program, {}));
afterAll(() => rm(program, { recursive: true, force: true }));

test('without an engine people learn where it was looked for, and texts that nobody can read are refused', async () => {
  const directory = join(folder, 'voicevox_core');
  const error = `VOICEVOX CORE のフォルダがありません: ${directory}`;
  expect(await call('voicevox:status')).toEqual({ ok: false, directory, error });
  expect(await speak('こんにちは')).toBe(error);
  // The text is checked before the engine is looked for, so these two get the message about the
  // text although the engine is missing as well. The second one consists of an ordinary and a
  // full-width space.
  expect(await speak('あ'.repeat(501))).toBe('読み上げる文が不正です');
  expect(await speak(' 　')).toBe('読み上げる文が不正です');
});

describe.skipIf(!hasCompiler)('with an engine', () => {
  /** Makes an engine, spoils it where a test asks for that, and lets the user choose its folder. */
  async function choose(name: string, spoil = async (_engine: string) => {}) {
    const engine = join(folder, name);
    await makeTinyEngine(engine);
    // Damage has to be done before the choice, because choosing already loads the engine.
    await spoil(engine);
    await installProgram('zenity', `echo '${engine}'`);
    return call('voicevox:chooseFolder');
  }

  test('it speaks in the chosen voice', async () => {
    // "あおい" comes first because its model gives order 1 against 2, although its file sorts last.
    // The singing style 7 is left out, and 3 is the default voice.
    expect(await choose('engine')).toEqual({
      ok: true,
      directory: join(folder, 'engine'),
      version: '0.0.1',
      styles: [
        { id: 5, speaker: 'あおい', style: 'ささやき' },
        { id: 3, speaker: 'さくら', style: 'ふつう' },
      ],
      styleId: 3,
    });
    expect(await speak('こんにちは')).toBe('3 こんにちは');
    expect(await call('voicevox:setStyle', { styleId: 5 })).toMatchObject({ styleId: 5 });
    // An id that is refused leaves the saved voice as it was.
    expect(await call('voicevox:setStyle', { styleId: -1 })).toMatchObject({ styleId: 5 });
    // Both texts are under way at once, and each must get its own sound back.
    expect(await Promise.all(['一', '二'].map(speak))).toEqual(['5 一', '5 二']);
    // A dialog that is cancelled changes nothing, and the current status comes back.
    await installProgram('zenity', 'exit 1');
    expect(await call('voicevox:chooseFolder')).toMatchObject({ ok: true, styleId: 5 });
  });

  test('a voice that this engine does not have stays chosen for another one', async () => {
    // The reply names the first voice of this engine, 5, while the file keeps 99. Later tests
    // therefore speak with 5.
    expect(await call('voicevox:setStyle', { styleId: 99 })).toMatchObject({ ok: true, styleId: 5 });
    expect(JSON.parse(await readFile(join(folder, 'voicevox.json'), 'utf8'))).toMatchObject({ styleId: 99 });
  });

  // The file with "text" in it exists, so it passes the search for the library and fails only on
  // loading.
  test.each([
    ['no library', (engine: string) => rm(join(engine, enginePaths.libraryFile)), /ライブラリ/],
    [
      'another library',
      (engine: string) => writeFile(join(engine, enginePaths.libraryFile), 'text'),
      /読み込めませんでした/,
    ],
    [
      'no dictionary',
      (engine: string) => rm(join(engine, enginePaths.dictionary), { recursive: true }),
      /辞書がありません/,
    ],
    [
      'no voices',
      (engine: string) => rm(join(engine, enginePaths.models), { recursive: true }),
      /音声モデルがありません/,
    ],
  ])('a folder with %s is told by its fault', async (name, spoil, error) => {
    // The folder is saved before it is tried, so the status names the faulty one.
    expect(await choose(name, spoil)).toEqual({
      ok: false,
      directory: join(folder, name),
      error: expect.stringMatching(error),
    });
  });

  test('a worker that dies is told once, and the next text is spoken by a new one', async () => {
    const script = await readFile(workerScript);
    // This worker reports itself ready and exits at the first message it gets, which is the first
    // text to speak.
    const mortal = `import { parentPort } from 'node:worker_threads';
      parentPort.on('message', () => process.exit(1));
      parentPort.postMessage({ kind: 'ready', version: '', styles: [] });`;
    await writeFile(workerScript, mortal);
    await choose('mended');
    // The real script is back, but the dying worker is already running and cached. The first text
    // fails with it, the second finds it closed and drops it, and the third starts the real one.
    await writeFile(workerScript, script);
    expect(await speak('一')).toBe('VOICEVOX の音声ワーカーが終了しました');
    expect(await speak('二')).toBe('VOICEVOX の音声ワーカーが終了しました。次の読み上げで再起動します');
    expect(await speak('三')).toBe('5 三');
  });
});
