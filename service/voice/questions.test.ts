/*
 * Runs the question feature against a practice server, partly by calling askViaCloudflare directly
 * and partly through the bridge channels that the app uses. Each test arranges the server's
 * misbehaviour with practice.trouble, asks, and then looks at the answer, the pushed progress or
 * the requests that the server recorded. Those requests add up over the whole run, so tests either
 * compare counts from before and after or look at the last one.
 */
import { beforeEach, expect, test } from 'vitest';
import { dispatch } from '#bridge/service';
import type { Trouble } from '../../practice/server';
import { startTestProfile } from '../../practice/testProfile';
import { clearApiKey, saveSettings } from '../core';
import { isEstimateBreakdownRequest } from './estimateBreakdown';
import { loadDataTargets } from './questionContext';
import { askViaCloudflare } from './questionService';
import { registerQuestionHandlers } from './questions';

/**
 * How far the practice server's clock runs ahead of the real one. Waiting only moves this number,
 * so minutes of polling pass at once.
 */
let ahead = 0;
const wait = async (milliseconds: number) => {
  ahead += milliseconds;
};
const { practice, signIn } = await startTestProfile({ now: () => new Date(Date.now() + ahead) });
registerQuestionHandlers();
const token = practice.logins[0]?.token ?? '';

const pushed: unknown[] = [];
/**
 * Goes through the bridge as the app does, and collects whatever the handler pushes meanwhile.
 */
const call = (channel: string, input?: unknown) =>
  dispatch(channel, input, { send: (_, payload) => pushed.push(payload) });
/**
 * Finds requests by a part of "METHOD address", so a match can name the method, the path or both.
 */
const sent = (match: string) => practice.requests.filter(({ method, url }) => `${method} ${url}`.includes(match));
interface Sent {
  prompt: string;
  dataLookupText: string;
  dataQueryKind: string | null;
}
const lastQuestion = () => sent('POST /api/qa/').at(-1)?.body as Sent;

/** An answer that is there at once. */
const answered = { ok: true, status: 'complete', result: { ok: true, answer: 'はい', pullWarning: null } };
/**
 * The answer already comes with the POST, so the question ends without a single look at its state.
 */
const answerAtOnce = () => practice.trouble({ match: 'POST /api/qa/', body: JSON.stringify(answered) });

beforeEach(async () => {
  // Emptied in place, because the send function above keeps writing to this same array.
  pushed.length = 0;
  await signIn();
});

test('a question is followed through its stages until the answer is there', async () => {
  const stages: string[] = [];
  const onProgress = ({ stage }: { stage: string }) => stages.push(stage);
  const asked = { token, projectKey: 'pelorin', question: '在庫引当の画面の使い方は?' };
  const answer = await askViaCloudflare(asked, { wait, onProgress });
  expect(answer).toContain('```svg');
  // Running is reported between queued and download because one of the looks finds that status.
  expect(stages).toEqual(['dispatch', 'queued', 'running', 'download']);
  // The first look follows the question at once.
  expect(sent('GET /api/qa/projects/pelorin/requests/')).toHaveLength(3);
  // The POST and the three looks share one address, because the random id is chosen once per
  // question. This counts all questions since the start, so it holds only while no earlier test
  // asks one.
  expect(new Set(sent('/api/qa/projects/').map(({ url }) => url)).size).toBe(1);
});

// The cases follow the order of the checks: shape of the reply, refusal, HTTP status, result, and
// last the final status. The case with status 500 carries a complete answer, so only the HTTP
// status can make it fail. The empty answer has an unknown status, which does not matter because a
// result is looked at first.
test.each<[string, Partial<Trouble>, string]>([
  ['a page of another server', { reply: { status: 502 }, body: '<html>' }, '質問APIの応答が不正です（HTTP 502）'],
  ['its own refusal', { reply: { status: 403, error: '権限がありません' } }, '権限がありません'],
  ['an error status alone', { reply: { status: 500 }, body: JSON.stringify(answered) }, '質問APIエラー（HTTP 500）'],
  [
    'a failed agent',
    { body: '{"ok":true,"status":"complete","result":{"ok":false,"error":"読めません"}}' },
    '読めません',
  ],
  ['an end without an answer', { body: '{"ok":true,"status":"complete"}' }, '質問処理が失敗しました'],
  [
    'an empty answer',
    { body: '{"ok":true,"status":"x","result":{"ok":true,"answer":" ","pullWarning":null}}' },
    '回答が空でした',
  ],
  ['no reply', { drop: 'request' }, 'サーバーに接続できません'],
  ['a redirect', { reply: { status: 302, headers: { location: '/api/me' } } }, 'サーバーに接続できません'],
])('%s ends the question with its reason', async (_, trouble, error) => {
  practice.trouble({ match: 'POST /api/qa/', ...trouble });
  await expect(askViaCloudflare({ token, projectKey: 'pelorin', question: 'はい?' }, { wait })).rejects.toThrow(error);
});

test('a question that nobody answers is given up', async () => {
  const before = sent('GET /api/qa/').length;
  // Each of the three looks gets the same unfinished state, so only the limit can end the
  // question.
  practice.trouble({ match: 'GET /api/qa/', times: 3, body: '{"ok":true,"status":"starting"}' });
  const asked = askViaCloudflare({ token, projectKey: 'pelorin', question: 'はい?' }, { wait, maximumPolls: 3 });
  await expect(asked).rejects.toThrow('30分以内に完了しませんでした');
  // With a limit of 3, looks happen at counts 0, 1 and 2. At 3 the error comes before another
  // request.
  expect(sent('GET /api/qa/').length - before).toBe(3);
});

// Numbers are compared after padding to eight digits, so 00000123 and Q123 are one estimate.
// Thirteen digits are more than the pattern takes, and it does not settle for the first twelve. In
// the last case 3 characters remain around the number plus 10 times 4, which makes 43 and exceeds
// the limit of 40.
test.each([
  ['Q-123の内訳', true],
  ['Ｑではなく q ー 00000123 の明細と Q123 の合計', true],
  ['Q123とQ124の内訳', false],
  ['FAQ123の内訳', false],
  ['Q1234567890123の内訳', false],
  ['Q123について教えて', false],
  ['Q123の内訳がおかしい', false],
  [`Q123の内訳${'を見せて'.repeat(10)}`, false],
])('「%s」 asks for the items of one estimate: %s', (question, expected) => {
  expect(isEstimateBreakdownRequest(question)).toBe(expected);
});

test('the agent learns of the conversation, the pictures, the tickets and the data it may look at', async () => {
  answerAtOnce();
  // The spaces around the question and the blank turn in the history are there to be dropped.
  // Seven turns with text remain, one more than the prompt keeps.
  const reply = await call('qa:ask', {
    question: ' Q-123の内訳 ',
    history: [
      ...['一', ' ', '二', '三', '四', '五', '六'].map((text) => ({ role: 'user', text })),
      { role: 'assistant', text: 'あ'.repeat(1501) },
    ],
    imageUrls: ['https://platform.tavinlab.example/files/pelorin/a.png'],
    includeTicketContext: true,
    environment: 'dev',
  });
  expect(reply).toEqual({ ok: true, answer: 'はい', pullWarning: null });
  expect(pushed).toContainEqual({ stage: 'download', runUrl: null, backend: 'cloudflare' });
  const { prompt, ...rest } = lastQuestion();
  // The lookup text is the typed question, trimmed. The longer text with the environment around it
  // would exceed the length limit and no longer count as a request for a breakdown.
  expect(rest).toMatchObject({
    dataLookupText: 'Q-123の内訳',
    dataQueryKind: 'estimate_breakdown',
    environment: 'dev',
  });
  expect(prompt).toContain('添付画像が1枚あります');
  // The last six turns with text stay, oldest first, and the answer of 1501 characters is cut to
  // 1500 plus an ellipsis.
  expect(prompt).toContain(
    `\n[利用者] 二\n[利用者] 三\n[利用者] 四\n[利用者] 五\n[利用者] 六\n[回答] ${'あ'.repeat(1500)}…\n`,
  );
  expect(prompt).not.toContain('[利用者] 一');
  expect(prompt).toMatch(/質問: 【アプリの参照先選択】実データ参照環境: 開発 \(dev\)\n接続状態: 開発環境の実データ/);
  // The tickets must follow the question directly, since the rules in the prompt announce them
  // there.
  expect(prompt).toMatch(/【利用者の質問】\nQ-123の内訳\n\n--- 最近のチケット\(新しい順\) ---\n- PEL-520 \[実装中\] /);
});

test('what cannot be looked up is left out, and the question is asked all the same', async () => {
  answerAtOnce();
  // The ticket list fails, which recentTicketContext turns into null instead of an error.
  practice.trouble({ match: '/tickets?', reply: { status: 500 } });
  const question = { question: 'Q-123の内訳', includeTicketContext: true, reportProgress: false };
  expect(await call('qa:ask', { ...question, teamName: 'qtm', environment: 'production' })).toMatchObject({ ok: true });
  expect(pushed).toEqual([]);
  // The wording alone would make this a breakdown request, but without connected data an agent has
  // to answer.
  expect(lastQuestion()).toMatchObject({ dataQueryKind: null });
  expect(lastQuestion().prompt).toContain('実データは未接続です');
  expect(lastQuestion().prompt).not.toContain('最近のチケット');
});

test('questions that cannot be asked are refused with the reason, and nothing is sent', async () => {
  // Taken after the sign-in of beforeEach, so that its requests do not count.
  const before = practice.requests.length;
  const ask = async (input: object) =>
    ((await call('qa:ask', { question: 'はい?', ...input })) as { error: string }).error;
  const picture = 'https://platform.tavinlab.example/files/pelorin/a.png';
  expect(await ask({ question: ' ' })).toBe('質問を入力してください');
  expect(await ask({ imageUrls: Array(4).fill(picture) })).toBe('画像は3枚までです');
  expect(await ask({ teamName: 'kiosk-lab' })).toMatch('参照リポジトリが未設定です');
  // The refusals above are checked while signed in, so that the missing token cannot be their
  // reason. From here on it is the reason for a question that is otherwise fine.
  await clearApiKey();
  expect(await ask({})).toBe('トークンが未設定です。設定ページで指定してください');
  // Now the project has a repository, which gets it past the earlier refusal and on to the next
  // one.
  await saveSettings({
    version: 1,
    userName: '佐倉さぎり',
    themeId: 'light',
    onboardingCompleted: true,
    repoSlug: 'tavinlab/kiosk',
  });
  // Nobody has signed in again, yet the reason is the project and not the token, so the project
  // has to be checked first.
  expect(await ask({ teamName: 'kiosk-lab' })).toBe('このプロジェクトはCloudflare質問機能に未登録です');
  expect(practice.requests.length).toBe(before);
});

test('what is known of the data lasts for minutes, and a failed look does not replace it', async () => {
  // Forced, because earlier tests may already have filled the cache.
  const known = await loadDataTargets(token, true);
  expect(known).toContainEqual({ projectKey: 'qtm', environment: 'nebrin-production', connected: true });
  expect(known.map(({ environment }) => environment)).not.toContain('sandbox');
  // The body is no JSON, so the look fails although the status is 200, and the message below names
  // that status.
  practice.trouble({ match: '/api/qa/data-targets', body: 'x' });
  // Answered from the cache without a request, so the trouble is still waiting for the forced look
  // that follows.
  expect(await call('qa:dataTargets')).toEqual({ ok: true, targets: known });
  expect(await call('qa:dataTargets', true)).toEqual({
    ok: false,
    error: '実データ参照先の取得に失敗しました(HTTP 200)',
  });
  // The failed look has left the earlier targets in place, and they are served again.
  expect(await call('qa:dataTargets')).toEqual({ ok: true, targets: known });
});
