/*
 * The players run against a system voice whose pieces end when the test calls finish, so what has
 * been asked and said can be looked at between pieces.
 */
import { beforeEach, expect, test } from 'vitest';
import { useSettingsStore } from '../shell';
import { installSystemVoice, settled } from './fixtures';
import { createSpeechPlayer } from './speechPlayer';
import { waitForSpeechIdle } from './speechSession';

let voice = installSystemVoice();
beforeEach(() => {
  voice = installSystemVoice();
});

test('pieces follow each other at the speed of the moment, also those that the engine fails to make', async () => {
  const asked: string[] = [];
  const speaking = createSpeechPlayer().speak(['一', '二', '三'], async (piece) => {
    asked.push(piece);
    if (piece === '二') throw new Error('no engine');
    return null;
  });
  await settled();
  // The engine works one piece ahead.
  expect(asked).toEqual(['一', '二']);
  await voice.finish();
  // The second piece has already begun at the old rate, so only the third, which begins after
  // this, is said at 1.5.
  useSettingsStore.setState({ settings: { ...useSettingsStore.getState().settings, speechRate: 1.5 } as never });
  await voice.finish();
  await voice.finish();
  await speaking;
  expect(voice.said).toEqual(['一', '二', '三 ×1.5']);
  useSettingsStore.setState({ settings: null });
});

test('who begins to speak silences everybody else, and can be stopped only by themselves', async () => {
  const [first, second] = [createSpeechPlayer(), createSpeechPlayer()];
  const cutShort = first.speak(['最初', '続き'], null);
  await settled();
  second.speak(['次'], null);
  // Cancelling resolves the first speak instead of rejecting it, and its loop breaks before 続き.
  await cutShort;
  await settled();
  expect(voice.said).toEqual(['最初', '次']);
  // The first player still holds its old session; cancelling that one leaves the second active.
  first.stop();
  expect(voice.isSpeaking()).toBe(true);
  second.stop();
  expect(voice.isSpeaking()).toBe(false);
  await waitForSpeechIdle();
});
