/*
 * Runs the test-centre store against a practice server with the board, test and run handlers, and
 * checks what pages would see. The tests share one store, one clock offset and one log of
 * requests, so their order matters: state, time and request counts carry over. While actions run,
 * replies are held back or made to fail, and requests are counted, which shows what is joined,
 * dropped or asked again.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { startTestPage } from '../../practice/testPage';
import { registerLinearHandlers } from '../../service/board';
import { registerRunHandlers } from '../../service/implementation';
import { registerTestHandlers } from '../../service/tests';

/**
 * Milliseconds by which the practice clock runs ahead, read at each call of `now`. Raising it lets
 * runs and campaigns move on without waiting; it only grows, so later tests start at a later time.
 */
let ahead = 0;
const { practice, settings } = await startTestPage({ now: () => new Date(Date.now() + ahead) });
registerLinearHandlers();
registerTestHandlers();
registerRunHandlers();
/**
 * Imported only now because the store subscribes to test progress while it is created; a static
 * import would run before the page and its handlers are set up.
 */
const { useIntegrationTestStore } = await import('.');
const { useSettingsStore } = await import('../shell');

const store = useIntegrationTestStore.getState;
const choose = (teamName: string) => useSettingsStore.setState({ settings: { ...settings, teamName } });
/**
 * Counts by substring over the whole log, so a short match also catches longer URLs and requests
 * of earlier tests.
 */
const sent = (match: string) =>
  practice.requests.filter(({ method, url }) => `${method} ${url}`.includes(match)).length;

const signIn = { scopes: ['signin'], scopeNames: ['ログイン'], targetUrl: 'https://dev.example/' };

beforeEach(() => choose('PelorinTeam'));

test('the catalogue brings the runs, and asking twice asks once', async () => {
  await Promise.all([store().loadManifest(), store().loadManifest()]);
  expect(sent('pelorin/manifest')).toBe(1);
  expect(store().manifest?.units[0]?.name).toBe('受注管理');
  await vi.waitUntil(() => store().ghRuns.length > 0);
  expect(store().manifestLoading).toBe(false);

  practice.trouble({ match: 'pelorin/runs', reply: { status: 503, error: '保守中です' } });
  // The failed reload must leave this list standing, and show the server's message instead of the
  // store's general one.
  const { ghRuns } = store();
  await store().loadRuns();
  expect(store()).toMatchObject({ runsError: '保守中です', ghRuns });
});

test('what arrives for another project is dropped, and the chosen one is read at once', async () => {
  await store().loadVms();
  const letGo = practice.hold('pelorin/manifest');
  // Not awaited: its reply is held until the other project has its own catalogue, so the old one
  // arrives last and would overwrite the newer if it were not dropped.
  const late = store().loadManifest();
  choose('FendralTeam');
  await store().loadManifest();
  letGo();
  await late;
  expect(store()).toMatchObject({ dataTeamName: 'FendralTeam', vmFleet: null, manifestLoading: false });
  expect(store().manifest?.units[0]?.name).toBe('写真台帳');
});

test('a run started here is followed to its result, also from another project', async () => {
  const letGo = practice.hold('GET /api/test/projects/pelorin/runs/');
  const run = store().run(signIn);
  // `run` enters and selects the run before its first await, so the id can be read at once.
  const [requestId = ''] = Object.keys(store().myRuns);
  expect(store().selectedRequestId).toBe(requestId);
  await vi.waitUntil(() => store().myRuns[requestId]?.progress?.stage === 'queued');

  // The settings name a project by its key once people have changed to it.
  for (const spelling of ['PelorinTeam', 'pelorin']) {
    choose(spelling);
    store().clearRunError();
    // One shared unit, "signin", is enough for a refusal. It comes before a request id is made, so
    // `myRuns` keeps its single entry.
    await store().run({ ...signIn, scopes: ['orders', 'signin'] });
    expect(store().lastRunError).toBe('選択したユニットのテストが実行中です。完了を待ってください');
  }
  expect(Object.keys(store().myRuns)).toEqual([requestId]);

  choose('FendralTeam');
  // A load under the new settings takes the store to the other project before the result arrives.
  // `run` files the result by request id without asking which project is shown.
  await store().loadVms();
  ahead += 600_000;
  letGo();
  await run;
  expect(store().myRuns).toEqual({});
  expect(store().results[requestId]?.units[0]?.cases).toHaveLength(4);
});

test('a run that people stop ends without an error, and a stop that fails can be tried again', async () => {
  const letGo = practice.hold('GET /api/test/projects/pelorin/runs/', { drop: 'request' });
  const run = store().run(signIn);
  const [requestId = ''] = Object.keys(store().myRuns);
  await vi.waitUntil(() => store().myRuns[requestId]?.progress?.stage === 'queued');
  await store().loadRuns();
  const listed = store().ghRuns.find((entry) => entry.requestId === requestId);
  if (!listed) throw new Error('the run is not listed');

  practice.trouble({ match: '/cancel', reply: { status: 500, error: '混み合っています' } });
  await store().cancelRun(listed);
  // A failed stop also takes back the mark in `cancelRequestedRunIds`; with the mark left, the
  // next call would return without a request.
  expect(store().cancelRunErrors).toEqual({ [requestId]: '混み合っています' });
  await store().cancelRun(listed);
  const before = sent('/cancel');
  // `listed` still has its status from before the stop, so the mark alone holds this call back. It
  // also keeps a failed reply of the stopped run out of `lastRunError`.
  await store().cancelRun(listed);
  expect(sent('/cancel')).toBe(before);
  expect(store()).toMatchObject({ cancelRunErrors: {}, cancelRequestedRunIds: { [requestId]: true } });
  letGo();
  await run;
  expect(store().lastRunError).toBeNull();
});

test('a result that could not be read is asked for again only when somebody wants it, progress is asked once at a time', async () => {
  await store().loadRuns();
  const [first, second] = store().ghRuns.filter(({ status }) => status === 'completed');
  if (!first || !second) throw new Error('no runs have ended');
  practice.trouble({ match: `/runs/${first.requestId}`, reply: { status: 500, error: '読めません' } });
  await store().ensureResult(first);
  await store().ensureResult(first);
  expect(store().resultErrors).toEqual({ [first.requestId]: '読めません' });
  // `ensureResult` returns early while an error is noted for the run, so `retryResult` removes the
  // error first.
  await store().retryResult(first);
  expect([store().resultErrors, store().results[first.requestId]?.units.length]).toEqual([{}, expect.any(Number)]);
  await Promise.all([store().ensureResult(second), store().ensureResult(second)]);
  // Counted before the polling, whose URL contains this one and would raise the count.
  expect(sent(`/runs/${second.requestId}`)).toBe(1);
  await Promise.all([store().pollLive(second), store().pollLive(second)]);
  expect(sent(`/runs/${second.requestId}/live`)).toBe(1);
  expect(store().liveByRequest[second.requestId]?.current).toBeNull();
});

test('finding tickets are known by their cases', async () => {
  await Promise.all([store().loadFindingIssues(), store().loadFindingIssues()]);
  expect(sent('label=')).toBe(1);
  expect(store().findingIssues['TC-015']?.identifier).toBe('PEL-489');
});

test('one campaign runs at a time, from its start to the list that shows it stopped', async () => {
  choose('FendralTeam');
  await store().loadCampaigns();
  const target = { units: ['photos'], judgedCases: [], judgedOkCases: [], judgedNgCases: [] };
  await store().startCampaign('http://dev.example/', target);
  expect(store().campaignStartError).toBe('Enforceの開始条件が不正です');

  // The reset brings a campaign of its own: the start after it is refused, and the list then shows
  // one active campaign.
  await store().resetLedger('https://dev.example/', target);
  await vi.waitUntil(() => !store().campaignsLoading);
  await store().startCampaign('https://dev.example/', target);
  expect(store().campaignStartError).toBe('別のキャンペーンが実行中です');
  ahead += 9_000;
  await store().loadCampaigns();
  expect(store()).toMatchObject({ campaignStartError: null, campaigns: [{ status: 'active' }] });

  const campaignId = store().campaigns[0]?.campaignId ?? '';
  const starts = sent('POST /api/test/projects/fendral/campaigns');
  await store().startCampaign('https://dev.example/', target);
  expect(sent('POST /api/test/projects/fendral/campaigns')).toBe(starts);
  await Promise.all([store().stopCampaign(campaignId), store().stopCampaign(campaignId)]);
  // The match also covers the URL of a stop, so two stops at once add exactly one request.
  expect(sent('POST /api/test/projects/fendral/campaigns')).toBe(starts + 1);
  await vi.waitUntil(() => store().stopRequestedCampaignId === null);

  await store().startCampaign('https://dev.example/', target);
  const pending = store().pendingCampaign?.campaignId;
  expect(pending).toBeTruthy();
  await vi.waitUntil(() => !store().campaignsLoading);
  ahead += 9_000;
  await store().loadCampaigns();
  // `toMatchObject` compares arrays by length too, so the empty object demands that the stopped
  // campaign is still listed second.
  expect(store()).toMatchObject({ pendingCampaign: null, campaigns: [{ campaignId: pending }, {}] });
});

test('people stop waiting for a campaign whose launch was stopped', async () => {
  choose('FendralTeam');
  // Ends the campaign that the previous test left behind, which would stand in the way of a new
  // start.
  await store().cancelAllRuns();
  await store().loadCampaigns();
  const target = { units: ['reports'], judgedCases: [], judgedOkCases: [], judgedNgCases: [] };
  await store().startCampaign('https://dev.example/', target);
  await vi.waitUntil(() => !store().campaignsLoading);
  expect(store().pendingCampaign?.runUrl).toContain('/runs/');
  await store().cancelAllRuns();
  expect(store().cancelAllRunsLast).toEqual({ cancelled: 1, dispatchingStopped: true });
  await store().loadCampaigns();
  expect(store()).toMatchObject({
    pendingCampaign: null,
    campaignStartError: 'Enforceの起動処理がキャンセルで終了しました。GitHubの実行結果を確認してください。',
  });
});
