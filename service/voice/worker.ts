/*
 * Runs speech synthesis on a worker thread. It loads the engine once, reports its version and
 * styles, and then answers each request with one message that carries the request's id and either
 * the audio or an error text.
 */
import { parentPort, workerData } from 'node:worker_threads';
import { failureText } from '#shared/lib/failure';
import type { FromWorker, ToWorker, WorkerStart } from './messages';
import { loadSpeechEngine, type SpeechEngine } from './speechEngine';

/** The thread in which the speech engine works: its calls take seconds and would hold up the whole service. */
const service = parentPort;
if (!service) throw new Error('This file runs as a worker thread');
const tell = (message: FromWorker) => service.postMessage(message);

try {
  const engine = loadSpeechEngine(workerData as WorkerStart);
  service.on('message', (message: ToWorker) => {
    if (message.kind === 'close') service.close();
    else answer(engine, message);
  });
  tell({ kind: 'ready', version: engine.version, styles: engine.styles });
} catch (error) {
  // Carries no id, unlike a failed request, so the receiver can tell a failed start from a failed
  // synthesis.
  tell({ kind: 'error', error: failureText(error, 'VOICEVOX CORE を読み込めませんでした') });
}

function answer(engine: SpeechEngine, { id, text, styleId }: { id: number; text: string; styleId: number }): void {
  try {
    // The call blocks this thread, so requests are answered one by one and a close waits behind
    // them.
    tell({ kind: 'wav', id, wav: engine.synthesize(text, styleId) });
  } catch (error) {
    tell({ kind: 'error', id, error: failureText(error, '音声合成に失敗しました') });
  }
}
