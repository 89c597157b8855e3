import { createChain } from '#shared/lib/async';
import { splitForSpeech } from './speakableText';
import { createSpeechPlayer, synthesizeWithVoicevox } from './speechPlayer';
import { waitForSpeechIdle } from './speechSession';

interface Playback {
  /** Waits until nothing is heard, or until the report is cancelled. */
  waitUntilIdle(signal: AbortSignal): Promise<void>;
  stop(): void;
  speak(text: string): Promise<void>;
}

/** All queues of the page take turns, one report each. */
const inTurn = createChain();

/**
 * Reports that wait until they can be heard. They never interrupt anybody; one that somebody else cuts
 * short is not repeated, and one that fails makes room for the next.
 */
export function createSpeechReportQueue({ waitUntilIdle, stop, speak }: Playback) {
  let pending: string[] = [];
  let cancellation = new AbortController();
  let draining = false;

  async function sayNext(signal: AbortSignal): Promise<void> {
    if (!signal.aborted) await waitUntilIdle(signal);
    const text = signal.aborted ? undefined : pending.shift();
    if (text !== undefined) await speak(text);
  }

  async function drain(): Promise<void> {
    if (draining) return;
    draining = true;
    while (pending.length > 0) {
      const { signal } = cancellation;
      await inTurn(() => sayNext(signal)).catch(() => {});
    }
    draining = false;
  }

  return {
    push(texts: readonly string[]): void {
      pending.push(...texts);
      drain();
    },
    /** Silences this queue: what it is saying and what waits. */
    clear(): void {
      pending = [];
      cancellation.abort();
      cancellation = new AbortController();
      stop();
    },
  };
}

/** A queue of background reports with a player of its own. */
export function createReportSpeech() {
  const player = createSpeechPlayer();
  return createSpeechReportQueue({
    waitUntilIdle: waitForSpeechIdle,
    stop: player.stop,
    speak: (text) => player.speak(splitForSpeech(text), synthesizeWithVoicevox),
  });
}
