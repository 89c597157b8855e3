/*
 * Answers requests about runs, pull requests, resumes and plans. Each handler first parses its
 * input, then settles which project and credential apply, and only then calls the function that
 * talks to a server. Checks that need no network therefore refuse a request before anything is
 * sent. GitHub work uses the GitHub token and the repository of the chosen project; work on the
 * platform uses the API key. The handlers share no state and load settings and tokens anew for
 * each request.
 */
import { answer, handle } from '#bridge/service';
import { isCloudflareNativeExecutionTeam, qaRepoFor } from '#shared/core/registry';
import { decidePlanInputSchema, ticketOfProjectSchema } from '#shared/implementation/plan';
import { prDiffInputSchema } from '#shared/implementation/pullRequest';
import {
  generateRescueInputSchema,
  publishRescueInputSchema,
  rescueAcceptedSchema,
  rescuePreflightSchema,
  rescueSubmissionSchema,
} from '#shared/implementation/rescue';
import { isCloudflareExecutionLogUrl, parseCloudflareTestRunUrl } from '#shared/implementation/run';
import { Failure, failureText, parseInput } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import { ticketPath } from '../board';
import { callTicketsApi, loadGhToken, loadSettings, requireApiKey, TicketsApiError } from '../core';
import {
  decideCloudflarePlan,
  fetchCloudflarePlan,
  fetchCloudflareRescue,
  generateCloudflareRescue,
} from './plansAndRescues';
import { fetchPrDiff } from './pullRequests';
import { triggerResume } from './resume';
import { fetchRunLog, fetchRunStatus } from './runs';

const NOT_ON_PLATFORM = 'Cloudflare未登録のプロジェクトです';

/**
 * Throws for a missing token, so callers can use the result unchecked. The message can be replaced
 * where the person should be told what to do next.
 */
async function requireGhToken(message = 'GitHubトークンが未設定です'): Promise<string> {
  const token = await loadGhToken();
  if (!token) throw new Failure(message);
  return token;
}

/**
 * Checks only that the input is a URL; whether it names a run is decided later by the run
 * functions.
 */
const parseRunUrl = (input: unknown) => parseInput(z.url(), input, '実行URLが不正です');

/** The token that reads what the address names. An execution log takes none. */
async function tokenFor(runUrl: string): Promise<string> {
  return isCloudflareExecutionLogUrl(runUrl) ? '' : requireGhToken();
}

/** The repository of the project that is chosen in the settings. */
async function chosenRepository(): Promise<{ teamName: string; repository: string } | null> {
  const settings = await loadSettings();
  // Missing settings and a project without a repository both end in null, and callers cannot tell
  // them apart.
  const repository = settings && qaRepoFor(settings, settings.teamName);
  return repository ? { teamName: settings.teamName, repository } : null;
}

export function registerRunHandlers(): void {
  answer('actions:runStatus', '実行状況を取得できませんでした', async (input) => {
    const runUrl = parseRunUrl(input);
    // A test run on the platform is read with the API key, so it must be recognised before
    // tokenFor, which would ask for a GitHub token.
    const token = parseCloudflareTestRunUrl(runUrl) ? await requireApiKey() : await tokenFor(runUrl);
    return { run: await fetchRunStatus(token, runUrl) };
  });

  answer('actions:runLog', 'ログを取得できませんでした', async (input) => {
    const runUrl = parseRunUrl(input);
    return fetchRunLog(await tokenFor(runUrl), runUrl);
  });

  answer('actions:prDiff', 'ディフを取得できませんでした', async (input) => {
    const { prUrl, prNumber } = parseInput(prDiffInputSchema, input, 'PRの指定が不正です');
    const token = await requireGhToken('GitHubトークンが未設定です。設定ページで指定してください');
    // An address is enough by itself, so the chosen project matters only when there is just a
    // number.
    if (prUrl !== null) return { diff: await fetchPrDiff(token, prUrl) };
    const chosen = await chosenRepository();
    if (!chosen) throw new Failure('このプロジェクトの参照リポジトリが未設定です。設定ページで指定してください');
    return { diff: await fetchPrDiff(token, `https://github.com/${chosen.repository}/pull/${prNumber}`) };
  });
}

/** Sends agents back to tickets that they gave up. */
export function registerResumeHandlers(): void {
  answer('rescue:publish', NOT_ON_PLATFORM, (input) => {
    // The platform shares its own advice; that of other projects stays on the computer that asked for it.
    const { teamName } = parseInput(publishRescueInputSchema, input, '共有データが不正です');
    // For a platform project the handler ends without a result and sends nothing.
    if (!isCloudflareNativeExecutionTeam(teamName)) throw new Failure(NOT_ON_PLATFORM);
  });

  answer('rescue:preflight', '再開条件を確認できませんでした', async (input) => {
    const issueId = parseInput(z.string().min(1), input, 'チケットIDが不正です');
    const token = await requireApiKey();
    return { data: await callTicketsApi(token, 'GET', resumePath(issueId), rescuePreflightSchema) };
  });

  // Uses handle because its failures carry more than a text: uncertain tells the caller whether
  // the request may have taken effect, which decides how a repeat with the same requestId is to be
  // understood.
  handle('rescue:submit', async (input) => {
    let isSent = false;
    try {
      const { issueId, ...json } = parseInput(rescueSubmissionSchema, input, '再開入力が不正です');
      const token = await requireApiKey();
      const path = resumePath(issueId);
      // Set directly before the request. Invalid input or a missing key fails earlier and leaves
      // uncertain undefined; set any sooner, such failures would be reported as possibly accepted.
      isSent = true;
      return { ok: true, data: await callTicketsApi(token, 'POST', path, rescueAcceptedSchema, { json }) };
    } catch (error) {
      const text = failureText(error, '受付を確認できません。同じ受付IDで再確認してください');
      return { ok: false, error: text, uncertain: isSent ? isUncertain(error) : undefined };
    }
  });

  answer('rescue:resume', '再開の起動に失敗しました', async (input) => {
    // The pattern covers the whole text: ksk-1 passes, PEL-1x does not.
    const identifier = parseInput(z.string().regex(/^[A-Za-z]+-\d+$/), input, 'チケット識別子が不正です');
    const chosen = await chosenRepository();
    if (!chosen) throw new Failure('再開に必要な設定がありません');
    // This comes before the token is asked for, so a platform project needs no GitHub token.
    if (isCloudflareNativeExecutionTeam(chosen.teamName)) return;
    await triggerResume(await requireGhToken(), chosen.repository, identifier);
  });
}

/**
 * Preflight and submission use the same path and differ only in the method.
 */
const resumePath = (issueId: string) => ticketPath(issueId, '/rescue-resume');

/**
 * Whether the server may have taken the request all the same. Undefined where it has not even looked at it: that says
 * nothing about the same request when it was sent before.
 */
function isUncertain(error: unknown): boolean | undefined {
  // Anything but an answer with a 4xx status leaves the outcome open: a lost connection, an
  // unreadable reply or a 502 may all follow a request that was accepted.
  if (!(error instanceof TicketsApiError) || error.status < 400 || error.status >= 500) return true;
  // A 401 or 429 gives undefined, while another refusal such as 409 gives false, a definite no.
  return error.status === 401 || error.status === 429 ? undefined : false;
}

export function registerPlanHandlers(): void {
  answer('rescue:shared', 'Cloudflareから取得できませんでした', async (input) => {
    const { issueId, teamName } = parseInput(ticketOfProjectSchema, input, 'Issue IDが不正です');
    if (!isCloudflareNativeExecutionTeam(teamName)) throw new Failure(NOT_ON_PLATFORM);
    return { shared: await fetchCloudflareRescue(await requireApiKey(), issueId) };
  });

  answer('rescue:generateCloudflare', 'Cloudflareで生成できませんでした', async (input) => {
    // One text serves both malformed input and a project that is not on the platform.
    const refusal = 'Cloudflare native対象の指定が不正です';
    const { teamName, ...ticket } = parseInput(generateRescueInputSchema, input, refusal);
    if (!isCloudflareNativeExecutionTeam(teamName)) throw new Failure(refusal);
    return { shared: await generateCloudflareRescue(await requireApiKey(), ticket) };
  });

  answer('plan:shared', 'Cloudflareから実装計画を取得できませんでした', async (input) => {
    const { issueId, teamName } = parseInput(ticketOfProjectSchema, input, 'Issue IDが不正です');
    // Gives null instead of an error, so callers can ask for any project's plan without knowing
    // where it runs.
    if (!isCloudflareNativeExecutionTeam(teamName)) return { plan: null };
    return { plan: await fetchCloudflarePlan(await requireApiKey(), issueId) };
  });

  answer('plan:decide', 'Cloudflareへ決定を送れませんでした', async (input) => {
    const { teamName, ...decision } = parseInput(decidePlanInputSchema, input, '計画の決定内容が不正です');
    if (!isCloudflareNativeExecutionTeam(teamName)) {
      throw new Failure('このプロジェクトは実装計画の承認に対応していません');
    }
    const token = await requireApiKey();
    const settings = await loadSettings();
    // The decision needs a name to stand under, and that name is found only in the settings.
    if (!settings) throw new Failure('ユーザー設定がありません');
    // decidedBy follows the spread, so the name from the settings wins over a field of that name
    // in the input.
    return { plan: await decideCloudflarePlan(token, { ...decision, decidedBy: settings.userName }) };
  });
}
