import { quillmark } from '#bridge/page';
import { playWav, speakWithOs } from './sounds';
import { beginSession, type SpeechSession, untilCancelled } from './speechSession';

type Wav = Uint8Array<ArrayBuffer>;

/** Turns a piece of text into a WAV file, or into nothing when the system's voice shall say it. */
type PieceSynthesizer = (piece: string) => Promise<Wav | null>;

/** The speech engine, where there is one. */
export const synthesizeWithVoicevox: PieceSynthesizer = async (text) => {
  const reply = await quillmark.voicevoxSynthesize({ text });
  return reply.ok ? reply.wav : null;
};

async function synthesizeChunk(piece: string | undefined, synthesize: PieceSynthesizer | null): Promise<Wav | null> {
  if (piece === undefined || !synthesize) return null;
  try {
    return await synthesize(piece);
  } catch {
    return null;
  }
}

async function renderChunk({ signal }: SpeechSession, piece: string, pending: Promise<Wav | null>): Promise<void> {
  const wav = await untilCancelled(pending, signal);
  if (signal.aborted) return;
  await (wav ? playWav(wav, signal) : speakWithOs(piece, signal));
}

/** Speaks texts piece by piece. A player stops only what it began itself. */
export function createSpeechPlayer() {
  let own: SpeechSession | null = null;
  return {
    /** Stops whatever the page is saying, says the pieces and settles at their end. */
    async speak(pieces: readonly string[], synthesize: PieceSynthesizer | null): Promise<void> {
      const session = beginSession();
      own = session;
      try {
        let coming = synthesizeChunk(pieces[0], synthesize);
        for (const [index, piece] of pieces.entries()) {
          if (session.signal.aborted) break;
          // The engine works on the next piece while this one is heard.
          const pending = coming;
          coming = synthesizeChunk(pieces[index + 1], synthesize);
          await renderChunk(session, piece, pending);
        }
      } finally {
        session.finish();
      }
    },
    stop(): void {
      own?.cancel();
      own = null;
    },
  };
}
