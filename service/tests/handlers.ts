/*
 * Answers the channels for test definitions, runs, campaigns, evidence and spec corrections. For
 * most of them a wrapper settles the project from the request or the settings, turns it into a
 * test centre with its key and then calls the work, so a work function begins with a checked input
 * and a centre it can ask. Reading a spec goes to the project's GitHub repository instead, and
 * correcting one takes either way. Results of completed runs are kept in a cache folder, while
 * everything else is fetched anew for each request.
 */
import { writeFile } from 'node:fs/promises';
import { answer, type Caller, push } from '#bridge/service';
import { desktop } from '#desktop';
import { cloudflareProjectKeyFor, isCloudflareTestCenterTeam, qaRepoFor } from '#shared/core/registry';
import { Failure, parseInput } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import { startIntegrationCampaignInputSchema, stopIntegrationCampaignInputSchema } from '#shared/tests/campaigns';
import { caseEvidenceInputSchema, evidenceFileInputSchema } from '#shared/tests/evidence';
import { runIntegrationTestInputSchema, testProjectSchema } from '#shared/tests/records';
import {
  cancelAllIntegrationRunsInputSchema,
  cancelIntegrationRunInputSchema,
  integrationRunRefSchema,
  listRunsInputSchema,
} from '#shared/tests/runRequests';
import { markSpecOkInputSchema } from '#shared/tests/specFix';
import { loadGhToken, loadSettings, requireApiKey } from '../core';
import { readCachedRunResult, resultCacheDir, resultCacheKey, writeCachedRunResult } from './resultCache';
import { fetchCloudflareTestLive, fetchCloudflareTestRunResult, finishedProgress, runCloudflareTest } from './runs';
import { fetchTestSpec, requestSpecFix } from './specs';
import {
  cancelAllCloudflareTestRuns,
  cancelCloudflareTestRun,
  fetchCloudflareCaseDetail,
  fetchCloudflareCaseEvidence,
  fetchCloudflareEvidenceFile,
  fetchCloudflareItv2Progress,
  fetchCloudflareTestManifest,
  fetchCloudflareTestVms,
  listCloudflareTestCampaigns,
  listCloudflareTestRuns,
  requestCloudflareSpecFix,
  resetCloudflareTestLedger,
  startCloudflareTestCampaign,
  stopCloudflareTestCampaign,
  type TestCentre,
} from './testCentre';
import { summarizeTraceZip } from './trace';

/** The project that a request names, else the one chosen in the settings. */
const projectOf = async (teamName: string | null): Promise<string | null> =>
  teamName ?? (await loadSettings())?.teamName ?? null;

/** The test centre of a project, and the login to ask it with. `noLogin` says where to log in. */
export async function resolveTestBackend(
  teamName: string | null,
  noLogin = 'トークンが未設定です。設定ページで指定してください',
): Promise<TestCentre> {
  const project = await projectOf(teamName);
  const projectKey = project && cloudflareProjectKeyFor(project);
  // Checked before the key is asked for, so a project without a test centre gets this message even
  // when nobody is logged in.
  if (!projectKey) throw new Failure('このプロジェクトのテストはCloudflareテストセンターへ未移行です');
  return { projectKey, apiKey: await requireApiKey(noLogin) };
}

/** Binds the work on a test centre to an input that must be valid. */
const onCentre =
  <Schema extends z.ZodType<{ teamName: string | null }>, Reply>(
    schema: Schema,
    refusal: string,
    work: (centre: TestCentre, input: z.output<Schema>) => Promise<Reply>,
  ) =>
  async (given: unknown): Promise<Reply> => {
    // Parsing comes first: a bad input is refused in its own words even when project or key is
    // missing too.
    const input = parseInput(schema, given, refusal);
    return work(await resolveTestBackend(input.teamName), input);
  };

/** The same for requests that name a project at most. What names none means the chosen one. */
const onProjectCentre =
  <Reply>(work: (centre: TestCentre) => Promise<Reply>) =>
  async (teamName: unknown): Promise<Reply> =>
    work(await resolveTestBackend(testProjectSchema.catch(null).parse(teamName)));

/**
 * Answers only once the run is over. Until then the progress is pushed to the page that asked, not
 * to others.
 */
async function run(given: unknown, caller: Caller) {
  // A plain parse, so the schema's own message reaches the page, for instance the one for an empty
  // list of scopes.
  const input = runIntegrationTestInputSchema.parse(given);
  const { status, conclusion, ...result } = await runCloudflareTest(await resolveTestBackend(input.teamName), input, {
    onProgress: (progress) => push(caller, 'test:progress', progress),
  });
  return result;
}

/**
 * Only completed runs are written to the cache, so a cached result is final and can be given
 * without asking the centre. A run still going is fetched each time.
 */
async function runResult(centre: TestCentre, { runId, requestId }: z.output<typeof integrationRunRefSchema>) {
  const folder = resultCacheDir();
  // Project, run id and request id all go into the name, to keep the results of different runs and
  // projects apart.
  const name = resultCacheKey(`cloudflare/${centre.projectKey}`, runId, requestId);
  const cached = await readCachedRunResult(folder, name);
  if (cached) return cached;
  const { status, conclusion, ...result } = await fetchCloudflareTestRunResult(centre, requestId);
  // A failed write is only logged: the result is at hand, and the next request simply fetches it
  // again.
  if (status === 'completed') await writeCachedRunResult(folder, name, result).catch(console.error);
  return result;
}

async function live(centre: TestCentre, { requestId }: z.output<typeof integrationRunRefSchema>) {
  // A failure here counts like having no live state. Both lead to the result of the run, from
  // which the progress of an ended run is told; if that request fails too, its error reaches the
  // caller.
  const progress = await fetchCloudflareTestLive(centre, requestId).catch(() => null);
  return { live: progress ?? finishedProgress(await fetchCloudflareTestRunResult(centre, requestId)) };
}

/** Fetched first: nobody is asked where to put a file that cannot be had. */
async function saveEvidence(centre: TestCentre, { key }: z.output<typeof evidenceFileInputSchema>) {
  const { bytes } = await fetchCloudflareEvidenceFile(centre, key);
  // The part after the last slash: "a/b/video.webm" gives "video.webm". A key without a slash
  // stays whole, since lastIndexOf gives -1 and the slice then begins at 0.
  const proposedName = key.slice(key.lastIndexOf('/') + 1);
  const path = await desktop.dialogs.saveFile({ title: '証跡を保存', proposedName });
  // A cancelled dialog gives no path; then nothing is written and the answer says saved false.
  if (path) await writeFile(path, bytes);
  return { saved: path !== null, path };
}

/** The reference repository of a project and the token to read it with. `hint` says where to set them. */
async function resolveRepository(teamName: string | null, hint = ''): Promise<{ slug: string; token: string }> {
  const settings = await loadSettings();
  const project = teamName ?? settings?.teamName;
  // The repository is looked up with the settings, so without them even a request that names its
  // project ends in the refusal below.
  const slug = settings && project && qaRepoFor(settings, project);
  if (!slug) throw new Failure(`このプロジェクトの参照リポジトリが未設定です${hint}`);
  const token = await loadGhToken();
  if (!token) throw new Failure(`GitHubトークンが未設定です${hint}`);
  return { slug, token };
}

/**
 * Only an empty path is refused here. Whether a path is allowed is decided by fetchTestSpec, with
 * a message of its own.
 */
const specInputSchema = z.object({ path: z.string().min(1), teamName: testProjectSchema });

async function spec(given: unknown) {
  const { path, teamName } = parseInput(specInputSchema, given, '仕様書の指定が不正です');
  // The hint begins with the full stop because it is appended directly to the message.
  const { slug, token } = await resolveRepository(teamName, '。設定ページで指定してください');
  return fetchTestSpec(token, slug, path);
}

/** Projects without a test centre have their own repository correct the spec. */
async function markSpecOk(given: unknown): Promise<void> {
  const input = parseInput(markSpecOkInputSchema, given, 'ケースの指定が不正です');
  const project = await projectOf(input.teamName);
  // Asked beforehand, since resolveTestBackend would throw for a project without a centre. With no
  // project at all the other branch is taken, where resolveRepository refuses.
  if (project && isCloudflareTestCenterTeam(project)) {
    await requestCloudflareSpecFix(await resolveTestBackend(project), input);
  } else {
    // Gets the project as the request gave it, null included, because resolveRepository falls back
    // to the chosen one itself.
    const { slug, token } = await resolveRepository(input.teamName);
    await requestSpecFix(token, slug, input);
  }
}

const NO_RUN = '実行の指定が不正です';
const NO_CASE = 'ケースの指定が不正です';
const NO_EVIDENCE = '証跡の指定が不正です';

/**
 * Has to run before start checks that all channels are bound. A Failure thrown on the way, such as
 * a refused input, reaches the page with its own words instead of the general text given here for
 * the channel.
 */
export function registerTestHandlers(): void {
  answer(
    'test:manifest',
    'テスト定義を取得できませんでした',
    onProjectCentre(async (centre) => ({ manifest: await fetchCloudflareTestManifest(centre), warning: null })),
  );
  // Not wrapped in onCentre, which would refuse projects that have a repository but no test
  // centre.
  answer('test:spec', '仕様書を取得できませんでした', spec);
  answer('test:run', 'テストの実行に失敗しました', run);
  answer('test:runs', '実行一覧を取得できませんでした', async (given) => {
    // An input that does not fit is not refused here: it counts as naming no project, and the runs
    // of the chosen one are listed.
    const centre = await resolveTestBackend(listRunsInputSchema.safeParse(given).data?.teamName ?? null);
    return { runs: await listCloudflareTestRuns(centre) };
  });
  answer(
    'test:vms',
    'VM一覧を取得できませんでした',
    onProjectCentre(async (centre) => ({ fleet: await fetchCloudflareTestVms(centre) })),
  );
  // The centre's function tells whether this request stopped the run, hence the negation: a second
  // stop gets false there and answers alreadyCompleted true.
  answer(
    'test:cancelRun',
    '通常テストを停止できませんでした',
    onCentre(cancelIntegrationRunInputSchema, '停止する通常テストの指定が不正です', async (centre, { requestId }) => ({
      alreadyCompleted: !(await cancelCloudflareTestRun(centre, requestId)),
    })),
  );
  // When no input is given, prefault sends an empty object through the schema, so a bare request
  // passes for the chosen project. A text such as "all" is still refused.
  answer(
    'test:cancelAllRuns',
    '実行中のテストを停止できませんでした',
    onCentre(cancelAllIntegrationRunsInputSchema.prefault({}), '一括停止の指定が不正です', cancelAllCloudflareTestRuns),
  );
  answer(
    'test:campaigns',
    'Enforce進捗を取得できませんでした',
    onProjectCentre(async (centre) => ({ campaigns: await listCloudflareTestCampaigns(centre) })),
  );
  answer(
    'test:itv2Progress',
    'v2進捗を取得できませんでした',
    onProjectCentre(async (centre) => ({ progress: await fetchCloudflareItv2Progress(centre) })),
  );
  answer(
    'test:startCampaign',
    'Enforceを開始できませんでした',
    onCentre(startIntegrationCampaignInputSchema, 'Enforceの開始条件が不正です', startCloudflareTestCampaign),
  );
  // Takes the same conditions as starting a campaign, so a change to that schema affects both
  // channels.
  answer(
    'test:resetTestLedger',
    '判定台帳をやり直せませんでした',
    onCentre(startIntegrationCampaignInputSchema, 'やり直しの条件が不正です', resetCloudflareTestLedger),
  );
  answer(
    'test:stopCampaign',
    'Enforceを停止できませんでした',
    onCentre(stopIntegrationCampaignInputSchema, 'Enforceの停止条件が不正です', (centre, { campaignId }) =>
      stopCloudflareTestCampaign(centre, campaignId),
    ),
  );
  answer('test:runResult', '結果を取得できませんでした', onCentre(integrationRunRefSchema, NO_RUN, runResult));
  answer('test:live', '進捗を取得できませんでした', onCentre(integrationRunRefSchema, NO_RUN, live));
  answer(
    'test:caseDetail',
    'ケースの定義を取得できませんでした',
    onCentre(caseEvidenceInputSchema, NO_CASE, async (centre, { caseKey }) => ({
      detail: await fetchCloudflareCaseDetail(centre, caseKey),
    })),
  );
  answer(
    'test:caseEvidence',
    '証跡の一覧を取得できませんでした',
    onCentre(caseEvidenceInputSchema, NO_CASE, async (centre, { caseKey }) => ({
      evidence: await fetchCloudflareCaseEvidence(centre, caseKey),
    })),
  );
  answer(
    'test:evidenceFile',
    '証跡を取得できませんでした',
    onCentre(evidenceFileInputSchema, NO_EVIDENCE, async (centre, { key }) => {
      const { bytes, contentType } = await fetchCloudflareEvidenceFile(centre, key);
      // Base64 lets the file travel as text beside its type, at the price of a third more size: 3
      // bytes become 4 characters.
      return { contentType, base64: bytes.toString('base64') };
    }),
  );
  answer(
    'test:evidenceTrace',
    'トレースを読めませんでした',
    onCentre(evidenceFileInputSchema, NO_EVIDENCE, async (centre, { key }) => {
      // The whole archive is fetched, but only the summary of its actions goes to the page.
      const { bytes } = await fetchCloudflareEvidenceFile(centre, key);
      return { actions: summarizeTraceZip(bytes) };
    }),
  );
  answer(
    'test:saveEvidenceFile',
    '証跡を保存できませんでした',
    onCentre(evidenceFileInputSchema, NO_EVIDENCE, saveEvidence),
  );
  // Parses its input itself and chooses between test centre and repository, so it must not be
  // wrapped in onCentre either.
  answer('test:markSpecOk', '仕様書修正を依頼できませんでした', markSpecOk);
}
