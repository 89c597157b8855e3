/*
 * Exercises the test channels against a practice server, from the input of a request through the
 * choice of project and key to what the server receives and what comes back. The server's clock
 * can be pushed ahead, so a run passes through its stages without real waiting. Where a test needs
 * a run that is still going, it starts one directly, gives up after one poll and picks it up again
 * as the newest in the list. Clock and profile folder are shared by the tests, while the login is
 * renewed before each.
 */
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import type { RequestChannel } from '#bridge/channels';
import { dispatch } from '#bridge/service';
import type { IntegrationProgress } from '#shared/tests/records';
import type { Trouble } from '../../practice/server';
import { call, startTestProfile } from '../../practice/testProfile';
import { clearApiKey, removeFile, saveGhToken, settingsPath } from '../core';
import { registerTestHandlers } from './handlers';
import { fetchCloudflareTestLive, runCloudflareTest } from './runs';

/**
 * Milliseconds by which the practice clock is ahead of the real one. No test sets it back, so runs
 * left over from earlier tests only grow older.
 */
let ahead = 0;
/**
 * Takes the place of the pause between polls: it moves the clock instead of sleeping, so the next
 * poll finds the run further on.
 */
const pass = async (milliseconds: number) => {
  ahead += milliseconds;
};
const { folder, practice, signIn, installProgram } = await startTestProfile({
  now: () => new Date(Date.now() + ahead),
});
registerTestHandlers();
const apiKey = practice.logins[0]?.token ?? '';
/**
 * Handed straight to the functions that follow runs, past the handlers that would otherwise work
 * out project and key.
 */
const centre = { projectKey: 'pelorin', apiKey };

const refused = (error: string) => ({ ok: false, error });
const answers = (match: string, trouble: Partial<Trouble>) => practice.trouble({ match, ...trouble });

/**
 * With no cases picked the scope alone decides, which makes four cases for signin.
 */
const signInTest = {
  scopes: ['signin'],
  targetUrl: 'https://dev.example/',
  cases: [],
  teamName: null,
  requestId: null,
};
/**
 * Relies on the list giving the newest run first, and throws on an empty list so that no test goes
 * on with an undefined run.
 */
const newestRun = async () => {
  const [run] = (await call('test:runs')).runs;
  if (!run) throw new Error('no run is listed');
  return run;
};

// Some tests remove the settings or the key, so the next one needs a new login.
beforeEach(async () => {
  await signIn();
});

test('a request is about the project that it names, in any spelling, else about the chosen one', async () => {
  expect((await call('test:manifest', 'FENDRAL')).manifest.units[0]?.name).toBe('写真台帳');
  // None of these can name a project, not even the text of 51 characters, and each falls back to
  // the chosen project instead of being refused.
  for (const unusable of [undefined, null, 7, ' ', 'x'.repeat(51)]) {
    expect((await call('test:manifest', unusable)).manifest.units[0]?.name).toBe('受注管理');
  }
  const elsewhere = refused('このプロジェクトのテストはCloudflareテストセンターへ未移行です');
  expect(await call('test:vms', 'TavinHR')).toEqual(elsewhere);
  // With the settings gone there is no chosen project either, so a request that names none ends
  // like one for a project without a test centre.
  await removeFile(settingsPath());
  expect(await call('test:campaigns')).toEqual(elsewhere);
  await clearApiKey();
  // The project is named here, so the lack of settings does not matter and the missing key is what
  // stops the request.
  expect(await call('test:itv2Progress', 'pelorin')).toEqual(
    refused('トークンが未設定です。設定ページで指定してください'),
  );
});

test.each<[RequestChannel, unknown, string]>([
  ['test:run', { scopes: [] }, 'テストする機能を1つ以上選択してください'],
  ['test:cancelRun', { runId: 1, requestId: 'a b' }, '停止する通常テストの指定が不正です'],
  ['test:cancelAllRuns', 'all', '一括停止の指定が不正です'],
  ['test:startCampaign', { targetUrl: 'http://dev.example/', units: ['orders'] }, 'Enforceの開始条件が不正です'],
  ['test:stopCampaign', { campaignId: 'ab' }, 'Enforceの停止条件が不正です'],
  ['test:saveEvidenceFile', { key: '' }, '証跡の指定が不正です'],
])('%s refuses what it cannot use, and sends nothing', async (channel, input, error) => {
  // An equal count afterwards shows that the input was refused before the test centre was asked.
  const before = practice.requests.length;
  expect(await call(channel, input)).toEqual(refused(error));
  expect(practice.requests.length).toBe(before);
});

// Only a refusal with words of its own is passed on as it is. An error status outweighs a body
// that says ok, and a body that does not fit is reported with its status even when that is 200.
test.each<[string, Partial<Trouble>, string]>([
  ['its own refusal', { reply: { status: 500, error: '保守中です' } }, '保守中です'],
  ['a page of another server', { reply: { status: 502 }, body: '<html>' }, 'Cloudflare結合テストAPIエラー（HTTP 502）'],
  [
    'data beside an error status',
    { reply: { status: 503 }, body: '{"ok":true,"data":{}}' },
    'Cloudflare結合テストAPIエラー（HTTP 503）',
  ],
  [
    'a refusal without words',
    { body: '{"ok":false,"error":""}' },
    'Cloudflare結合テストAPIの応答が不正です（HTTP 200）',
  ],
  ['other data', { body: '{"ok":true,"data":{}}' }, 'Cloudflare結合テストAPIの応答が不正です（HTTP 200）'],
  ['silence', { drop: 'request' }, 'チケットのサーバーに接続できません。ネットワークを確認してください'],
])('the test centre answers with %s', async (_name, trouble, error) => {
  answers('/vms', trouble);
  expect(await call('test:vms')).toEqual(refused(error));
});

test('a run tells its stages until it has ended, and gives the verdict of each case', async () => {
  const stages: string[] = [];
  const result = await runCloudflareTest(centre, signInTest, {
    wait: pass,
    onProgress: ({ stage, runUrl }) => stages.push(`${stage} ${runUrl !== null}`),
  });
  // A stage can be heard several times; the Set drops the repeats and keeps the order of first
  // hearing. The run has no address at dispatch and has one from queued on.
  expect([...new Set(stages)]).toEqual(['dispatch false', 'queued true', 'running true', 'download true']);
  expect(result).toMatchObject({ status: 'completed', conclusion: 'success', target: 'https://dev.example/' });
  expect(result.units[0]?.cases.map(({ verdict }) => verdict)).toEqual(['ok', 'ok', 'ok', 'ok']);

  const polls = () => practice.requests.filter(({ method, url }) => method === 'GET' && url.includes('/runs/')).length;
  const before = polls();
  // This wait neither sleeps nor moves the clock, so the run cannot end in time and the limit of
  // three polls decides.
  const givenUp = runCloudflareTest(centre, signInTest, { wait: async () => {}, maximumPolls: 3 });
  await expect(givenUp).rejects.toThrow('Cloudflareでの結合テストが時間内に完了しませんでした');
  expect(polls() - before).toBe(3);
});

test('the page hears of the run under the id that it gave', async () => {
  const requestId = crypto.randomUUID();
  const heard: IntegrationProgress[] = [];
  // The handler passes no wait of its own, so its polls are spaced in real time. Holding the first
  // poll while the clock moves on by 600 seconds lets the run end without that waiting.
  const letGo = practice.hold(`/runs/${requestId}`);
  // Progress goes to the caller's send function, so the test dispatches with a caller of its own
  // to listen in.
  const reply = dispatch(
    'test:run',
    { ...signInTest, requestId },
    { send: (_channel, payload) => heard.push(payload as IntegrationProgress) },
  );
  // The clock may move only once the poll has arrived, which also proves that the run was started.
  await expect.poll(() => practice.requests.at(-1)?.url).toContain(requestId);
  await pass(600_000);
  letGo();
  expect(await reply).toMatchObject({ ok: true, units: [{ unitId: 'signin' }] });
  expect(new Set(heard.map((progress) => progress.requestId))).toEqual(new Set([requestId]));
});

test('live progress follows the cases, and a run that has ended tells it from its result', async () => {
  // Giving up after one poll stops the following, not the run: it goes on at the practice server,
  // where the test can look at it.
  const running = runCloudflareTest(centre, { ...signInTest, scopes: ['signin', 'reports'] }, { maximumPolls: 1 });
  await expect(running).rejects.toThrow();
  const run = await newestRun();
  expect(await fetchCloudflareTestLive(centre, run.requestId)).toBeNull();
  // There is no live state yet and no finished result to take its place, which is answered with
  // null and not with an error.
  expect(await call('test:live', run)).toEqual({ ok: true, live: null });

  await pass(18_000);
  const { live } = await call('test:live', run);
  // After 18 seconds the four signin cases are through, four of nine in all, and the reports cases
  // are under way.
  expect(live).toMatchObject({ completed: 4, resolved: 4, total: 9, verdictCounts: { ok: 4, ng: 0, unknown: 0 } });
  expect(live?.current).toContain('reports:');
  expect(live?.logTail?.split('\n')).toHaveLength(7);

  await pass(60_000);
  // The run has ended by now, so the nine of nine are told from its result and no case is current.
  expect((await call('test:live', run)).live).toMatchObject({ completed: 9, total: 9, current: null });
});

test('the result of a run is read from the test centre again until the run has ended', async () => {
  await expect(runCloudflareTest(centre, signInTest, { maximumPolls: 1 })).rejects.toThrow();
  const run = await newestRun();
  const casesOf = async () => (await call('test:runResult', run)).units.flatMap(({ cases }) => cases).length;
  await pass(12_000);
  // After 12 seconds one case has a result. This early answer must not be cached, or the next
  // reading would still show one case instead of four.
  expect(await casesOf()).toBe(1);
  await pass(60_000);
  expect(await casesOf()).toBe(4);
  // The reading before this found the run ended and stored it, so the same question now sends
  // nothing and the cache folder holds a single file.
  const sent = practice.requests.length;
  expect(await casesOf()).toBe(4);
  expect(practice.requests.length).toBe(sent);
  expect(await readdir(join(folder, 'test-result-cache'))).toHaveLength(1);
});

test('a run is stopped once', async () => {
  await expect(runCloudflareTest(centre, signInTest, { maximumPolls: 1 })).rejects.toThrow();
  const run = await newestRun();
  expect(await call('test:cancelRun', run)).toEqual({ ok: true, alreadyCompleted: false });
  // Stopping a run that has already ended is no error; only the flag tells the difference.
  expect(await call('test:cancelRun', run)).toEqual({ ok: true, alreadyCompleted: true });
  expect(await newestRun()).toMatchObject({ conclusion: 'cancelled' });
});

test('evidence is listed, read and saved where people want it', async () => {
  const { items } = (await call('test:caseEvidence', { caseKey: 'orders:TC-007' })).evidence;
  const keyOf = (kind: string) => items.find((item) => item.kind === kind)?.key ?? '';
  expect(await call('test:evidenceFile', { key: keyOf('screenshot') })).toMatchObject({ contentType: 'image/png' });
  expect((await call('test:evidenceTrace', { key: keyOf('trace') })).actions[0]?.text).toBe('画面を開く /orders/new');

  const key = keyOf('video');
  // A small script takes the place of the zenity dialog. Exit code 1 means that the user
  // cancelled, which is still a success, only without a file.
  await installProgram('zenity', 'exit 1');
  expect(await call('test:saveEvidenceFile', { key })).toEqual({ ok: true, saved: false, path: null });
  const path = join(folder, 'saved.webm');
  // The script notes its arguments in the file "words", where the proposed name can be checked,
  // and prints the chosen path as zenity does.
  await installProgram('zenity', `printf '%s\\n' "$@" > '${folder}/words'; echo '${path}'`);
  expect(await call('test:saveEvidenceFile', { key })).toEqual({ ok: true, saved: true, path });
  expect((await readFile(path)).length).toBe(items.find((item) => item.key === key)?.bytes);
  expect(await readFile(join(folder, 'words'), 'utf8')).toContain('/video.webm');

  // The body is plain text without an error message to pass on, so the answer carries the status.
  answers('/evidence?key=', { reply: { status: 404 }, body: 'gone' });
  expect(await call('test:evidenceFile', { key })).toEqual(refused('証跡を取得できませんでした（HTTP 404）'));
  expect(await call('test:caseDetail', { caseKey: 'orders:none' })).toEqual({ ok: true, detail: null });
});

test('a spec is read from the repository: a document as it stands, a folder as one text', async () => {
  expect(await call('test:spec', { path: 'docs/spec/orders.md' })).toEqual(
    refused('GitHubトークンが未設定です。設定ページで指定してください'),
  );
  await saveGhToken('gho_practice');
  // The first path lies outside docs and the second climbs out of it, so both are refused as paths
  // although a token is there.
  for (const path of ['README.md', 'docs/../secrets.md']) {
    expect(await call('test:spec', { path })).toEqual(refused('仕様書のパスが不正です'));
  }
  expect((await call('test:spec', { path: 'docs/spec/orders.md' })).markdown).toContain('| TC-007 |');
  // The slash at the end is gone from the path that comes back. The files are joined in the order
  // 01, 02, each under a line with its name and with a rule between them.
  const folderSpec = await call('test:spec', { path: 'docs/spec/reports/' });
  expect(folderSpec.path).toBe('docs/spec/reports');
  expect(folderSpec.markdown).toMatch(
    /^> 📄 01-請求書\.md\n\n# 請求書[\s\S]+\n\n---\n\n> 📄 02-納品書\.md\n\n# 納品書/,
  );
  // The Japanese file name has to be percent-encoded in the address, and the text is read from the
  // dev branch.
  expect(practice.requests.at(-1)?.url).toMatch(/02-%E7%B4.*\.md\?ref=dev$/);
  expect(await call('test:spec', { path: 'docs/none' })).toEqual(refused('リポジトリに docs/none がありません'));
  // GitHub's 403 is turned into a hint at the permission that the token needs.
  answers('/contents/', { reply: { status: 403 } });
  expect(await call('test:spec', { path: 'docs/a.md' })).toMatchObject({
    error: expect.stringContaining('Contents: Read'),
  });
});

const observed = {
  unitId: 'orders',
  unitName: '受注管理',
  specDoc: 'docs/spec/orders.md',
  caseId: 'TC-007',
  caseName: '数量が1未満の行は登録できない',
  details: ['数量0は見本として登録できる'],
};

test('a spec follows what was observed: through the test centre, or through the repository', async () => {
  // Held as the server's own record, so that its completedAt shows after the call whether the
  // ticket was closed along with the correction.
  const issue = [...practice.world.tickets.values()].find(
    ({ number, projectKey }) => projectKey === 'pelorin' && number === 488,
  );
  const extraCases = [{ caseId: 'TC-008', caseName: '与信枠' }];
  expect(
    await call('test:markSpecOk', { ...observed, extraCases, issue: { id: issue?.id, identifier: 'PEL-488' } }),
  ).toEqual({
    ok: true,
  });
  expect(issue?.completedAt).not.toBeNull();
  expect((await call('test:caseDetail', { caseKey: 'orders:TC-007' })).detail?.specText).toContain('見本として');

  await saveGhToken('gho_practice');
  // This project has no test centre, so its repository is asked to start a workflow instead. The
  // inputs of such a start are texts, which is why the corrections travel as JSON inside one of
  // them.
  expect(await call('test:markSpecOk', { ...observed, teamName: 'TavinHR' })).toEqual({ ok: true });
  const { body } = practice.requests.at(-1) as { body: { ref: string; inputs: { spec_fixes: string } } };
  expect(body.ref).toBe('dev');
  expect(JSON.parse(body.inputs.spec_fixes)).toMatchObject([{ caseId: 'TC-007', observed: observed.details }]);
  // A 404 on the start is told as a missing workflow file, which names what the repository lacks.
  answers('/dispatches', { reply: { status: 404 } });
  expect(await call('test:markSpecOk', { ...observed, teamName: 'TavinHR' })).toMatchObject({
    error: expect.stringContaining('spec-refresh.yml がありません'),
  });
});
