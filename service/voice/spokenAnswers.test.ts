/*
 * Checks spoken questions from the `voice:ask` channel down to the local tool, which is replaced
 * by a shell script that prints prepared lines. Each test installs its script and, where the
 * platform should take over, prepares that reply first; then it asks and compares the reply with
 * the sentences pushed meanwhile. Two tests call functions of `localClaude` directly, to set a
 * time limit and to look at the splitting of sentences. The tests share one profile, one installed
 * tool and one list of sentences.
 */
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { dispatch } from '#bridge/service';
import { startTestProfile } from '../../practice/testProfile';
import { answerWithLocalClaude, takeCompleteSentences } from './localClaude';
import { registerVoicevoxHandlers } from './voicevox';

const { folder, practice, signIn, installProgram } = await startTestProfile();
registerVoicevoxHandlers();
await signIn();

// The login shell reads the search path from the user's profile.
process.env.HOME = folder;
// zsh reads `.zprofile`, other shells `.profile`. The greeting makes the profile print something
// besides the path, which the search for the tool has to cope with.
for (const profile of ['.profile', '.zprofile']) {
  await writeFile(join(folder, profile), `echo こんにちは\nPATH='${process.env.PATH}'\n`);
}

const sentences: string[] = [];
/**
 * Fields of `input` come last, so a test can override the defaults. The caller is a bare object
 * whose `send` collects the pushed sentences.
 */
const ask = (input: object) =>
  dispatch(
    'voice:ask',
    { question: '指示つきの質問', teamName: 'PelorinTeam', ticketContext: null, ...input },
    { send: (_, payload) => sentences.push((payload as { sentence: string }).sentence) },
  );
const deepAnswer = { ok: true, status: 'complete', result: { ok: true, answer: '深い答え', pullWarning: null } };

/**
 * One line of the tool's output stream, carrying a piece of text that may stop in mid-sentence.
 */
const says = (text: string) =>
  JSON.stringify({
    type: 'stream_event',
    event: { type: 'content_block_delta', delta: { type: 'text_delta', text } },
  });
const ends = (result: object) => JSON.stringify({ type: 'result', ...result });

/** A stand-in for the tool: notes what it was given, writes these lines and goes on with `then`. */
const installTool = (lines: string[], then = '') =>
  installProgram(
    'claude',
    [
      `printf '%s\\n' "$@" > '${folder}/arguments'`,
      `cat > '${folder}/prompt'`,
      ...lines.map((line) => `printf '%s\\n' '${line}'`),
      then,
    ].join('\n'),
  );
const given = (name: 'arguments' | 'prompt') => readFile(join(folder, name), 'utf8');

beforeEach(() => {
  // Emptied in place, since `ask` pushes into this same array.
  sentences.length = 0;
});

test('without the tool the platform answers, and the tool is found once it is there', async () => {
  practice.trouble({ match: 'POST /api/qa/', body: JSON.stringify(deepAnswer) });
  const reply = await ask({ requestId: 'a', rawQuestion: '話した質問' });
  expect(reply).toEqual({ ok: true, answer: '深い答え', teamName: 'PelorinTeam', source: 'deep' });
  // The platform gets `question`, while the tool below gets `rawQuestion`.
  expect(practice.requests.at(-1)?.body).toMatchObject({ dataLookupText: '指示つきの質問' });
  expect(sentences).toEqual([]);

  // The first piece completes "こんにちは。" and leaves "元気" waiting; the line that is no JSON is
  // skipped, and "です！" then completes "元気です！".
  await installTool([says('こんにちは。元気'), 'no JSON', says('です！'), ends({ result: 'こんにちは。元気です！' })]);
  expect(await ask({ requestId: 'b', rawQuestion: '話した質問', ticketContext: '- PEL-1' })).toEqual({
    ok: true,
    answer: 'こんにちは。元気です！',
    teamName: 'PelorinTeam',
    source: 'fast',
  });
  expect(sentences).toEqual(['こんにちは。', '元気です！']);
  expect(await given('prompt')).toBe('話した質問\n\n# チケット一覧\n- PEL-1');
  // Question and tickets reach the tool through standard input, so neither may show up among its
  // arguments.
  expect(await given('arguments')).not.toMatch(/質問|PEL-1/);
});

test('nobody hears two answers to one question', async () => {
  // "一つ。" has been pushed when the error arrives, so the error is passed on instead of asking the
  // platform. "半分" lacks an end mark and is not pushed.
  await installTool([says('一つ。'), says('半分'), ends({ is_error: true, result: '混み合っています' })]);
  expect(await ask({ requestId: 'a' })).toEqual({ ok: false, error: '混み合っています' });
  expect(sentences).toEqual(['一つ。']);

  await installTool([ends({ is_error: true })]);
  practice.trouble({ match: 'POST /api/qa/', body: JSON.stringify(deepAnswer) });
  expect(await ask({ requestId: 'b' })).toMatchObject({ source: 'deep' });

  // Without a request id the tool is not tried at all, although it is installed and would speak.
  // The list still holds the one sentence from the first question.
  practice.trouble({ match: 'POST /api/qa/', body: JSON.stringify(deepAnswer) });
  await installTool([says('聞こえません。')]);
  expect(await ask({})).toMatchObject({ source: 'deep' });
  expect(sentences).toEqual(['一つ。']);
});

test('an answer counts however its tool ends, but a tool that hangs or fails without one is told', async () => {
  const heard: string[] = [];
  const answer = (timeout?: number) => answerWithLocalClaude('質問', null, (sentence) => heard.push(sentence), timeout);
  // Neither an end mark, a result line nor a good exit code: the text still counts as the answer,
  // and the unfinished rest is spoken too.
  await installTool([says('終わりの印なし')], 'exit 1');
  expect(await answer()).toBe('終わりの印なし');
  await installTool([], 'echo 一 >&2; echo ログインしてください >&2; exit 1');
  await expect(answer()).rejects.toThrow('ログインしてください');
  // It does not even read the question.
  await installProgram('claude', 'exec <&-; exit 3');
  // Standard input is closed and nothing is written to the error output, so the general message
  // has to appear rather than a failed write to the pipe.
  await expect(answer()).rejects.toThrow('手元の AI の実行に失敗しました');
  // The limit of 1.5 seconds strikes during the sleep of 4, so "はい。" is heard and "遅い。" is not.
  await installTool([says('はい。')], `sleep 4; printf '%s\\n' '${says('遅い。')}'`);
  await expect(answer(1500)).rejects.toThrow('タイムアウトしました');
  expect(heard).toEqual(['終わりの印なし', 'はい。']);
});

test('sentences end with their marks or at a line', () => {
  // A run of marks stays with its sentence, an empty line yields no empty sentence, and the rest
  // keeps its leading space for the text that follows.
  expect(takeCompleteSentences('本当?!\n\nはい。 そう')).toEqual({ sentences: ['本当?!', 'はい。'], rest: ' そう' });
  expect(takeCompleteSentences('まだ')).toEqual({ sentences: [], rest: 'まだ' });
});
