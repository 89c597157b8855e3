/*
 * Drives the voice assistant's store through questions that are answered, refused, abandoned and
 * spoken. A small source answers one question on the spot; any other goes to the practice server,
 * where the tests decide the reply.
 */
import { expect, test, vi } from 'vitest';
import { startTestPage } from '../../practice/testPage';
import { registerVoicevoxHandlers } from '../../service/voice';

const { practice, moveHome } = await startTestPage({ settings: { teamName: 'pelorin' } });
await moveHome();
registerVoicevoxHandlers();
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
  // The draft was emptied when the question was sent. The refusal puts it back, now without the
  // spaces around it.
  expect(assistant()).toMatchObject({ stage: 'idle', question: 'なぜ失敗した？', error: expect.any(String) });

  const answer = practice.hold(refusal.match, refusal);
  const asked = assistant().ask(assistant().question, source);
  // Ignored while the first is being answered, although the source knows this one.
  await assistant().ask('費用は？', source);
  expect(assistant()).toMatchObject({ stage: 'answering', response: { question: 'なぜ失敗した？', answer: '' } });
  assistant().leave();
  answer();
  await asked;
  // The refusal arrives after leaving, so it must not show as an error.
  expect(assistant()).toMatchObject({ stage: 'idle', question: 'なぜ失敗した？', response: null, error: null });

  // This text is not the draft, so the draft stays as it is.
  await assistant().ask('費用は？', source);
  expect(assistant()).toMatchObject({
    question: 'なぜ失敗した？',
    response: { question: '費用は？', answer: '100ドルです。' },
  });
});

test('what somebody says continues what they have written', async () => {
  // Takes the place of the browser's speech recognition: one final result, then the end, both
  // after start() has returned.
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
  // 費用 and は？ are joined, asked as one question, and the draft is emptied.
  expect(assistant()).toMatchObject({ question: '', response: { question: '費用は？', answer: '100ドルです。' } });
});

test('a long answer is spoken as its beginning', () => {
  // 100 characters are still spoken whole; from 101 on only the first 80 are.
  expect(spokenAnswer('あ'.repeat(100))).toBe('あ'.repeat(100));
  expect(spokenAnswer('あ'.repeat(101))).toBe(`${'あ'.repeat(80)}。続きは画面をご確認ください。`);
});
