import { useSettingsStore } from '../shell';

/** Read anew for each piece, so that a change is heard from the next one on. */
const speechRate = () => useSettingsStore.getState().settings?.speechRate ?? 1;

const canSpeak = () => 'speechSynthesis' in globalThis;

function japaneseVoice(): SpeechSynthesisVoice | null {
  const voices = speechSynthesis.getVoices();
  const local = voices.find((voice) => voice.lang === 'ja-JP' && voice.localService);
  return local ?? voices.find((voice) => voice.lang.startsWith('ja')) ?? null;
}

/** Says the text with the system's voice. Settles when it is silent again, for whatever reason. */
export function speakWithOs(text: string, signal: AbortSignal): Promise<void> {
  if (!canSpeak() || signal.aborted) return Promise.resolve();
  const utterance = new SpeechSynthesisUtterance(text);
  utterance.lang = 'ja-JP';
  utterance.rate = speechRate();
  utterance.voice = japaneseVoice();
  return untilSilent(signal, (silent) => {
    utterance.onend = silent;
    utterance.onerror = silent;
    speechSynthesis.speak(utterance);
    return () => speechSynthesis.cancel();
  });
}

/** Plays a WAV file. Settles when it is silent again, for whatever reason. */
export async function playWav(wav: Uint8Array<ArrayBuffer>, signal: AbortSignal): Promise<void> {
  if (signal.aborted) return;
  const address = URL.createObjectURL(new Blob([wav], { type: 'audio/wav' }));
  const audio = new Audio(address);
  audio.playbackRate = speechRate();
  audio.preservesPitch = true;
  await untilSilent(signal, (silent) => {
    audio.onended = silent;
    audio.onerror = silent;
    audio.onpause = silent;
    audio.play().catch(silent);
    return () => audio.pause();
  });
  URL.revokeObjectURL(address);
}

/** Some systems never tell that a sound has ended. No piece takes this long, and the next one must have its turn. */
const LONGEST_SOUND_MS = 180_000;

/** Starts a sound, which tells when it has ended, and stops it when it is cancelled. */
function untilSilent(signal: AbortSignal, start: (silent: () => void) => () => void): Promise<void> {
  return new Promise((resolve) => {
    function silent() {
      clearTimeout(timer);
      signal.removeEventListener('abort', cut);
      resolve();
    }
    function cut() {
      stop();
      silent();
    }
    const timer = setTimeout(cut, LONGEST_SOUND_MS);
    signal.addEventListener('abort', cut);
    const stop = start(silent);
  });
}
