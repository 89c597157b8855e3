import { ownEntry } from '#shared/lib/lookup';

/** As much of the browser's speech recogniser as the console uses. */
interface Recogniser {
  lang: string;
  interimResults: boolean;
  continuous: boolean;
  maxAlternatives: number;
  onresult: ((event: { results: ArrayLike<RecognisedPart> }) => void) | null;
  onerror: ((event: { error: string }) => void) | null;
  onend: (() => void) | null;
  start(): void;
  stop(): void;
}

type RecognisedPart = ArrayLike<{ transcript: string }> & { isFinal: boolean };

const RECOGNITION_ERRORS: Readonly<Record<string, string>> = {
  'not-allowed': 'マイクの使用が許可されていません。OSの設定でtavin-dev-opsにマイクを許可してください。',
  'service-not-allowed': 'この環境では音声認識サービスを使えません。文字で質問してください。',
  network: 'この環境では音声認識サービスに接続できません。文字で質問してください。',
  'audio-capture': 'マイクが見つかりません。',
  'no-speech': '声が聞き取れませんでした。もう一度お願いします。',
  'language-not-supported': '日本語の音声認識に対応していない環境です。文字で質問してください。',
};

/** One turn of listening. */
export interface Listening {
  /** Ends the turn: what has been recognised so far becomes the result. */
  stop(): void;
  /** The recognised text, or a failure with the Japanese text to show. */
  result: Promise<string>;
}

function recognitionConstructor(): (new () => Recogniser) | undefined {
  const scope = globalThis as {
    SpeechRecognition?: new () => Recogniser;
    webkitSpeechRecognition?: new () => Recogniser;
  };
  return scope.SpeechRecognition ?? scope.webkitSpeechRecognition;
}

export const canListen = (): boolean => recognitionConstructor() !== undefined;

const joined = (parts: readonly RecognisedPart[]) => parts.map((part) => part[0]?.transcript ?? '').join('');

/** Listens for one utterance in Japanese. `onInterim` gets the whole text heard so far, each time it changes. */
export function listenOnce(onInterim?: (text: string) => void): Listening {
  const Recognition = recognitionConstructor();
  if (!Recognition) return failed('この環境では音声入力を使えません。文字で質問してください。');
  const recogniser = new Recognition();
  recogniser.lang = 'ja-JP';
  recogniser.interimResults = true;
  recogniser.continuous = false;
  recogniser.maxAlternatives = 1;

  const result = new Promise<string>((resolve, reject) => {
    let heard = '';
    recogniser.onresult = ({ results }) => {
      const parts = Array.from(results);
      heard = joined(parts.filter((part) => part.isFinal));
      onInterim?.(heard + joined(parts.filter((part) => !part.isFinal)));
    };
    recogniser.onerror = ({ error }) => {
      if (error === 'aborted') resolve(heard);
      else reject(new Error(ownEntry(RECOGNITION_ERRORS, error) ?? `音声認識に失敗しました（${error}）`));
    };
    recogniser.onend = () => resolve(heard);
  });
  try {
    recogniser.start();
  } catch (error) {
    return failed((error instanceof Error && error.message) || '音声認識を開始できませんでした');
  }
  return { stop: () => recogniser.stop(), result };
}

const failed = (message: string): Listening => ({ stop: () => {}, result: Promise.reject(new Error(message)) });
