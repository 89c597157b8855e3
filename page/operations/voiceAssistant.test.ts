import { expect, test, vi } from 'vitest';
import { dispatch } from '#bridge/service';
import { startTestProfile } from '../../practice/testProfile';
import { saveApiKey, saveSettings } from '../../service/core';
import { registerVoicevoxHandlers } from '../../service/voice';

const { practice, moveHome } = await startTestProfile();
await moveHome();
registerVoicevoxHandlers();
await saveApiKey(practice.logins[0]?.token ?? '');
await saveSettings({ version: 1, userName: '佐倉', themeId: 'light', onboardingCompleted: true, teamName: 'pelorin' });

/** The page's end is joined to the service's, so that every reply is a real one. */
const request = async (channel: string, argument?: unknown) =>
  dispatch(channel, argument && JSON.parse(JSON.stringify(argument)), { send: () => {} });
Object.assign(globalThis, { desktopBridge: { request, listen: () => () => {} } });
const { spokenAnswer, useVoiceAssistant } = await import('./voiceAssistant');

const assistant = useVoiceAssistant.getState;
const source = {
  answer: (question: string) => (question === '費用は？' ? '100ドルです。' : null),
  context: () => '{}',
};

test('a question without an answer comes back to be sent again, and one that was left is not answered', async () => {
  assistant().write('  なぜ失敗した？ ');
  const refusal = { match: 'POST /api/qa/', reply: { status: 503, error: '休止中です' } };
  practice.trouble(refusal);
  await assistant().ask(assistant().question, source);
  expect(assistant()).toMatchObject({ stage: 'idle', question: 'なぜ失敗した？', error: expect.any(String) });

  let answer = () => {};
  const delay = new Promise<void>((resolve) => {
    answer = resolve;
  });
  practice.trouble({ ...refusal, delay });
  const asked = assistant().ask(assistant().question, source);
  await assistant().ask('費用は？', source);
  expect(assistant()).toMatchObject({ stage: 'answering', response: { question: 'なぜ失敗した？', answer: '' } });
  assistant().leave();
  answer();
  await asked;
  expect(assistant()).toMatchObject({ stage: 'idle', question: 'なぜ失敗した？', response: null, error: null });

  await assistant().ask('費用は？', source);
  expect(assistant()).toMatchObject({
    question: 'なぜ失敗した？',
    response: { question: '費用は？', answer: '100ドルです。' },
  });
});

test('what somebody says continues what they have written', async () => {
  class Recogniser {
    onresult?: (event: object) => void;
    onend?: () => void;
    start() {
      queueMicrotask(() => {
        this.onresult?.({ results: [Object.assign([{ transcript: 'は？' }], { isFinal: true })] });
        expect(assistant()).toMatchObject({ stage: 'listening', question: '費用は？' });
        this.onend?.();
      });
    }
  }
  vi.stubGlobal('webkitSpeechRecognition', Recogniser);
  assistant().write('費用');
  await assistant().listen(source);
  expect(assistant()).toMatchObject({ question: '', response: { question: '費用は？', answer: '100ドルです。' } });
});

test('a long answer is spoken as its beginning', () => {
  expect(spokenAnswer('あ'.repeat(100))).toBe('あ'.repeat(100));
  expect(spokenAnswer('あ'.repeat(101))).toBe(`${'あ'.repeat(80)}。続きは画面をご確認ください。`);
});
