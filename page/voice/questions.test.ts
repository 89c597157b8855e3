/*
 * Tests the page's chat and draft stores together with the service handlers, against a practice
 * server whose answers can be scripted, held back or refused. Calling start loads the page modules
 * afresh while the stored entries stay, so a second call within a test acts as a restart. Each
 * test begins with empty storage and then works through the stores' own actions.
 */
import type { ClipboardEvent } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { startTestPage } from '../../practice/testPage';
import { registerLinearHandlers } from '../../service/board';
import { registerQuestionHandlers } from '../../service/voice';

const { practice, settings, stored } = await startTestPage({ settings: { repoSlug: 'tavinlab/pelorin' } });
registerLinearHandlers();
registerQuestionHandlers();
const bridge = await import('#bridge/page');

/** The page as it stands after a start of the console. Its bridge can be made only once a process. */
async function start() {
  // Emptying the module cache makes the imports below build new stores that read storage again. A
  // store from an earlier start keeps its old state.
  vi.resetModules();
  // Unlike vi.mock, doMock is not hoisted, so it can hand over the bridge that was imported above.
  vi.doMock('#bridge/page', () => bridge);
  const { useSettingsStore } = await import('../shell');
  const { activeThread, useQaChatStore } = await import('./qaChatStore');
  const { useQaDraftStore } = await import('./qaDraftStore');
  // Set after qaChatStore is loaded, because that module's subscription to the settings is what
  // tags old threads.
  useSettingsStore.setState({ settings });
  // These are getters, so every call sees the current state and not the one at the start.
  const chat = useQaChatStore.getState;
  return { chat, drafts: useQaDraftStore.getState, active: () => activeThread(chat()) };
}
// The first start compiles the page, which is no test's own time.
await start();

const texts = ({ messages }: { messages: { text: string }[] }) => messages.map(({ text }) => text);

const answered = (answer: string) =>
  JSON.stringify({ ok: true, status: 'complete', result: { ok: true, answer, pullWarning: null } });
const QUESTION = 'POST /api/qa/';
const answerWith = (answer: string) => practice.trouble({ match: QUESTION, body: answered(answer) });
const prompts = () =>
  practice.requests
    .filter(({ method, url }) => method === 'POST' && url.includes('/api/qa/'))
    .map(({ body }) => (body as { prompt: string }).prompt);

// Cleared here and not in start, or a restart within a test would find nothing.
beforeEach(() => stored.clear());

test('an answer lands where it was asked, one at a time, and is there after a restart', async () => {
  const { chat, active } = await start();
  // The thread of a first start is shown but not written until something is asked in it.
  expect(stored.size).toBe(0);
  const asking = active().id;
  // The answer is held back until letGo is called, which leaves time to look at the busy store.
  const letGo = practice.hold(QUESTION, { body: answered('はい、実装済みです') });
  const question = '受注一覧の  絞り込みは\n実装済みですか?どうなっていますか?';
  const answer = chat().ask(question, []);
  expect(chat()).toMatchObject({ busy: true, busyThreadId: asking });
  // While the first question is open, all three calls have to be ignored: one thread with one
  // message remains.
  await chat().ask('二つ目', []);
  chat().newThread('FendralTeam', null);
  chat().deleteThread(asking);
  expect(chat().threads.map(texts)).toEqual([[question]]);
  // The double space and the line break each become one space, and the text is cut after 24
  // characters, the last of them っ, before the ellipsis.
  expect(active()).toMatchObject({ title: '受注一覧の 絞り込みは 実装済みですか?どうなっ…', teamName: 'PelorinTeam' });
  await vi.waitUntil(() => chat().progress?.stage === 'dispatch');
  letGo();
  await answer;
  expect(chat()).toMatchObject({ busy: false, progress: null, startedAt: null });

  practice.trouble({ match: 'POST /api/qa/', reply: { status: 500, error: '休止中です' } });
  await chat().ask('もう一つ', []);
  expect(texts(active())).toEqual([question, 'はい、実装済みです', 'もう一つ', '休止中です']);

  const next = await start();
  // The error was shown above but is gone after the restart, while the question that it answered
  // stays.
  expect(texts(next.active())).toEqual([question, 'はい、実装済みです', 'もう一つ']);
  answerWith('はい');
  await next.chat().ask('続きは?', []);
  expect(prompts().at(-1)).toContain('[回答] はい、実装済みです\n[利用者] もう一つ\n\n質問: 続きは?');
});

test('people read other threads meanwhile, and deleting one shows the newest of the rest', async () => {
  // Only Date is faked, so real timers still run the requests. The clock stands still unless later
  // moves it by a second, which gives the threads distinct updatedAt values.
  vi.useFakeTimers({ toFake: ['Date'] });
  const { chat, active } = await start();
  const later = () => vi.setSystemTime(Date.now() + 1000);
  for (const question of ['一', '二', '三']) {
    later();
    // The first round reuses the empty thread of the start, so three rounds leave three threads
    // and not four.
    chat().newThread('PelorinTeam', 'dev');
    answerWith(`${question}の答え`);
    await chat().ask(question, []);
  }
  later();
  const [one, two, three] = chat().threads.map(({ id }) => id);
  chat().selectThread(one ?? '');
  // The question goes to the first thread, and the second is selected before the answer arrives.
  // The answer must land in the first without changing what is shown.
  const letGo = practice.hold(QUESTION, { body: answered('遅い答え') });
  const answer = chat().ask('四', []);
  chat().selectThread(two ?? '');
  letGo();
  await answer;
  expect(chat().threads.map(texts)[0]).toEqual(['一', '一の答え', '四', '遅い答え']);
  expect(active().id).toBe(two);
  chat().deleteThread(two ?? '');
  // The fourth question made the first thread newer than the third, so it is the one shown next.
  expect(active().id).toBe(one);
  chat().deleteThread(one ?? '');
  chat().deleteThread(three ?? '');
  expect(chat().threads).toMatchObject([{ title: '新しいチャット', messages: [] }]);

  // An empty thread takes the next target.
  chat().newThread('FendralTeam', null);
  expect(chat().threads).toMatchObject([{ teamName: 'FendralTeam', repoSlug: 'tavinlab/fendral' }]);
  vi.useRealTimers();
});

test('the conversation of earlier versions becomes a thread', async () => {
  // The id doubles as the day of May, so message 2 is the later one.
  const message = (id: number, role: string, text: string) => ({ id, role, text, at: `2024-05-0${id}T00:00:00.000Z` });
  const messages = [message(1, 'assistant', 'こんにちは'), message(2, 'user', '締め処理は?')];
  stored.set('quillmark.qa-history.v1', JSON.stringify({ version: 1, messages }));
  const { chat } = await start();
  // The title comes from the first question, not from the greeting before it, and updatedAt from
  // the last message.
  expect(chat().threads).toMatchObject([
    { title: '締め処理は?', teamName: 'PelorinTeam', repoSlug: 'tavinlab/pelorin', updatedAt: messages[1]?.at },
  ]);
  expect(stored.has('quillmark.qa-history.v1')).toBe(true);
  const kept = chat().threads[0]?.id;
  // Migration gives the thread a random id, so the same id after a second start shows that the
  // thread was read from the new key and not migrated again.
  expect((await start()).active().id).toBe(kept);
});

test('what storage keeps of many threads and long ones is the newest', async () => {
  const { saveQaThreads, loadQaThreads, emptyThread } = await import('./questionThreads');
  // One message and one thread more than storage keeps, which is 200 and 50.
  const messages = Array.from({ length: 201 }, (_, index) => ({
    id: String(index),
    role: 'user' as const,
    text: String(index),
    at: '',
  }));
  // Dates run backwards: index 0 falls on day 60 and is the newest, index 50 on day 10 and is the
  // oldest. Thread 50 is dropped, and as it was the active one, the stored active id becomes null.
  const threads = Array.from({ length: 51 }, (_, index) => ({
    ...emptyThread({ teamName: null, repoSlug: null, environment: null }),
    id: String(index),
    messages,
    updatedAt: new Date(Date.UTC(2024, 0, 60 - index)).toISOString(),
  }));
  saveQaThreads({ threads, activeThreadId: '50' });
  const loaded = loadQaThreads();
  expect(loaded.activeThreadId).toBeNull();
  expect(loaded.threads.map(({ id }) => id).toSorted()).toEqual(
    threads
      .slice(0, 50)
      .map(({ id }) => id)
      .toSorted(),
  );
  // Threads are stored oldest first, so the newest comes last. Each lost its first message, "0".
  expect(loaded.threads.at(-1)?.id).toBe('0');
  expect(loaded.threads[0]?.messages.map(({ text }) => text)).toEqual(messages.slice(1).map(({ text }) => text));
});

test('a question that was not sent waits where it was written, with its pictures, also after a restart', async () => {
  const { drafts, active } = await start();
  const key = active().id;
  const refused: string[] = [];
  const paste = (...types: string[]) => {
    const items = types.map((type) => ({ type, getAsFile: () => new File(['x'], '', { type }) }));
    const preventDefault = vi.fn();
    const event = { clipboardData: { items }, preventDefault } as unknown as ClipboardEvent;
    const done = drafts().pasteImage(key, event, (error) => refused.push(error));
    // This can be read without waiting, because pasteImage calls preventDefault before its first
    // await.
    return { done, taken: preventDefault.mock.calls.length > 0 };
  };
  drafts().setComposerQuestion(key, '書きかけ');
  expect(paste('text/plain').taken).toBe(false);
  const first = paste('text/html', 'image/png');
  // One at a time: the next is an ordinary paste.
  expect([first.taken, paste('image/png').taken]).toEqual([true, false]);
  await first.done;
  // One upload succeeds before this and the next is refused; the two after it succeed, which makes
  // three pictures and one report.
  practice.trouble({ match: '/uploads', reply: { status: 413, error: '大きすぎます' } });
  await paste('image/png').done;
  await paste('image/png').done;
  await paste('image/png').done;
  expect(paste('image/png').taken).toBe(true);
  expect(refused).toEqual(['大きすぎます']);
  const { images } = drafts().composers[key] ?? { images: [] };
  expect(images).toHaveLength(3);
  drafts().openNewChat('FendralTeam');

  const next = await start();
  // The chosen team is stored, but not that the dialog was open.
  expect(next.drafts().newChat).toMatchObject({ open: false, team: 'FendralTeam' });
  // Only the server's address of a picture is stored, so after a restart it serves as the preview
  // too.
  expect(next.drafts().composers[next.active().id]).toMatchObject({
    question: '書きかけ',
    images: images.map(({ assetUrl }) => ({ assetUrl, previewUrl: assetUrl })),
  });
  // It goes along to a thread where nothing is written yet, and to no other.
  next.drafts().setComposerQuestion('b', '別の書きかけ');
  // Refused, because something is written under b. The draft stays under its key, so the next move
  // can still take it to c.
  next.drafts().moveComposer(key, 'b');
  next.drafts().moveComposer(key, 'c');
  expect(Object.entries(next.drafts().composers).map(([id, { question }]) => [id, question])).toEqual([
    ['b', '別の書きかけ'],
    ['c', '書きかけ'],
  ]);
});
