/*
 * Runs listenOnce against a fake recogniser placed on the global scope, where the code looks for
 * the browser's own. A test starts a turn, picks up the instance it made through Recogniser.last
 * and plays the browser's part by hand. The last test sets no recogniser and expects a refusal.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { canListen, listenOnce } from './listen';

/** The browser's recogniser, as a test speaks to it. */
class Recogniser {
  static last: Recogniser;
  onresult?: (event: object) => void;
  onerror?: (event: object) => void;
  onend?: () => void;
  constructor() {
    Recogniser.last = this;
  }
  start() {}
  stop() {
    this.onend?.();
  }
  hear(...parts: [text: string, isFinal: boolean][]) {
    this.onresult?.({ results: parts.map(([transcript, isFinal]) => Object.assign([{ transcript }], { isFinal })) });
  }
  /** A failed turn ends too. */
  fail(error: string) {
    // The error comes first, so its outcome stands: the promise is settled by then, and the
    // resolve in onend changes nothing.
    this.onerror?.({ error });
    this.onend?.();
  }
}

afterEach(() => vi.unstubAllGlobals());

test('words appear as they are heard, and the final ones are the result', async () => {
  vi.stubGlobal('webkitSpeechRecognition', Recogniser);
  const interim: string[] = [];
  const { stop, result } = listenOnce((text) => interim.push(text));
  Recogniser.last.hear(['今日', false]);
  // Results carry the whole turn so far. Only the final part survives stop, though the interim
  // text showed both.
  Recogniser.last.hear(['今日の', true], ['進み', false]);
  stop();
  expect(await result).toBe('今日の');
  expect(interim).toEqual(['今日', '今日の進み']);
});

// The last code is also a property that plain objects inherit, so it has to reach the fallback
// text and not an inherited function.
test.each([
  ['not-allowed', 'マイクの使用が許可されていません。OSの設定でtavin-dev-opsにマイクを許可してください。'],
  ['bad-grammar', '音声認識に失敗しました（bad-grammar）'],
  ['constructor', '音声認識に失敗しました（constructor）'],
])('the failure %s is told in words', async (code, message) => {
  vi.stubGlobal('webkitSpeechRecognition', Recogniser);
  const { result } = listenOnce();
  Recogniser.last.fail(code);
  await expect(result).rejects.toThrow(message);
});

test('a turn that is broken off keeps what was heard', async () => {
  vi.stubGlobal('webkitSpeechRecognition', Recogniser);
  const { result } = listenOnce();
  Recogniser.last.hear(['今日の', true]);
  Recogniser.last.fail('aborted');
  expect(await result).toBe('今日の');
});

test('where nobody can listen, people are asked to type', async () => {
  expect(canListen()).toBe(false);
  await expect(listenOnce().result).rejects.toThrow('この環境では音声入力を使えません。文字で質問してください。');
});
