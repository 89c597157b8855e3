import type { VoicevoxStyle } from '#shared/voice/voicevox';

/** What the speech worker is given when its thread starts. */
export interface WorkerStart {
  /** The folder of the speech engine. */
  root: string;
  /** Where an installation keeps the engine's library files, null in a run from the repository. */
  bundledLibDir: string | null;
}

export type ToWorker = { kind?: undefined; id: number; text: string; styleId: number } | { kind: 'close' };

/** An error without an id concerns the whole worker, one with an id that request alone. */
export type FromWorker =
  | { kind: 'ready'; version: string; styles: VoicevoxStyle[] }
  | { kind: 'wav'; id: number; wav: Uint8Array }
  | { kind: 'error'; id?: number; error?: string };
