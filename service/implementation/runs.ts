/*
 * Reads the state and the log of a run, given only its address. The form of the address decides
 * which service is asked; what no other check claims is treated as a GitHub Actions run, and fails
 * if it is not one. For GitHub both readers list the run's jobs and settle on one, by different
 * rules: the status follows the job in progress, the log a job that failed. GitHub's logs are cut
 * to their end here, while execution logs bring their own truncated flag.
 */
import { githubRunIn } from '#shared/implementation/githubLinks';
import {
  type ActionsRunStatus,
  cloudflareExecutionLogSchema,
  isCloudflareExecutionLogUrl,
  parseCloudflareTestRunUrl,
  type RunLog,
} from '#shared/implementation/run';
import { Failure } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import { api, fetchOutside, noReply } from '../core';
import { fetchCloudflareTestRunStatus } from '../tests';

const LOG_MAX_CHARS = 400_000;
const LOG_TAIL_LINES = 500;

const runSchema = z.object({ status: z.string().nullable(), conclusion: z.string().nullable(), html_url: z.string() });
const stepSchema = z.object({ name: z.string(), status: z.string(), conclusion: z.string().nullable() });
/**
 * A job without steps in the answer gets an empty list, so readers need no check of their own.
 */
const jobsSchema = z.object({
  jobs: z.array(
    stepSchema.extend({
      id: z.number(),
      steps: z.array(stepSchema).default([]),
    }),
  ),
});

function githubRunPath(runUrl: string): string {
  const run = githubRunIn(runUrl);
  if (!run) throw new Failure('GitHub Actionsの実行URLではありません');
  return `/repos/${run.slug}/actions/runs/${run.number}`;
}

const readJobs = (token: string, runPath: string) => api(token, `${runPath}/jobs?per_page=10`);

/** The log's own address opens it; nothing else of the caller's goes along, and no redirect takes it elsewhere. */
async function fetchExecutionLog(address: string, subject: '実行情報' | '実行ログ') {
  const headers = { Accept: 'application/json' };
  // With manual redirects a 3xx reply comes back as it is, is not ok, and so ends in the Failure
  // below.
  const reply = await fetchOutside(address, { headers, redirect: 'manual' }).catch(noReply);
  if (!reply.ok) throw new Failure(`Cloudflare${subject}を取得できません(HTTP ${reply.status})`);
  return cloudflareExecutionLogSchema.parse(await reply.json());
}

/** The token is the one that the kind of address takes: of the platform for a test run, else of GitHub. */
export async function fetchRunStatus(token: string, runUrl: string): Promise<ActionsRunStatus> {
  const testRun = parseCloudflareTestRunUrl(runUrl);
  if (testRun) {
    const { projectKey, requestId } = testRun;
    const { status, conclusion } = await fetchCloudflareTestRunStatus({ apiKey: token, projectKey }, requestId);
    return { status, conclusion, htmlUrl: runUrl, jobName: null, steps: [] };
  }
  if (isCloudflareExecutionLogUrl(runUrl)) {
    // One answer holds both state and log. The fields for the log are taken off here, and what is
    // left is the status.
    const { executionId, log, truncated, ...run } = await fetchExecutionLog(runUrl, '実行情報');
    return run;
  }
  return fetchGithubRun(token, githubRunPath(runUrl));
}

async function fetchGithubRun(token: string, runPath: string): Promise<ActionsRunStatus> {
  const reply = await api(token, runPath);
  if (!reply.ok) throw new Failure(`実行情報を取得できません(HTTP ${reply.status})`);
  const { status, conclusion, html_url } = runSchema.parse(await reply.json());
  const jobsReply = await readJobs(token, runPath);
  // The jobs are an extra: if their list is refused, the run's status is still given, with a null
  // job name and no steps.
  const { jobs } = jobsReply.ok ? jobsSchema.parse(await jobsReply.json()) : { jobs: [] };
  // While no job is in progress, the last one listed stands for the run.
  const job = jobs.find((entry) => entry.status === 'in_progress') ?? jobs.at(-1);
  return {
    status: status ?? 'unknown',
    conclusion,
    htmlUrl: html_url,
    jobName: job?.name ?? null,
    steps: job?.steps ?? [],
  };
}

/**
 * A null conclusion means that the job has not ended, so it is no failure. Whatever else is
 * neither success nor skipped counts as one, such as cancelled or timed_out.
 */
const hasFailed = ({ conclusion }: { conclusion: string | null }) =>
  conclusion !== null && conclusion !== 'success' && conclusion !== 'skipped';

/** The log of the job that explains how the run ended. */
export async function fetchRunLog(token: string, runUrl: string): Promise<RunLog> {
  if (isCloudflareExecutionLogUrl(runUrl)) {
    const { log, jobName, truncated } = await fetchExecutionLog(runUrl, '実行ログ');
    return { log, jobName, truncated };
  }
  const runPath = githubRunPath(runUrl);
  const jobsReply = await readJobs(token, runPath);
  if (!jobsReply.ok) throw new Failure(`ジョブ一覧を取得できません(HTTP ${jobsReply.status})`);
  const { jobs } = jobsSchema.parse(await jobsReply.json());
  // The first failed job is preferred, since a later one may have ended well; without a failure
  // the last job is taken.
  const job = jobs.find(hasFailed) ?? jobs.at(-1);
  if (!job) throw new Failure('ログのあるジョブが見つかりませんでした');

  // Logs hang on the job, not on the run: /repos/a/b/actions/runs/12 with job 34 becomes
  // /repos/a/b/actions/jobs/34/logs.
  const reply = await api(token, `${runPath.replace(/runs\/\d+$/, 'jobs')}/${job.id}/logs`);
  if (reply.status === 404) throw new Failure('ログはまだ取得できません(実行完了後に見られます)');
  if (!reply.ok) throw new Failure(`ログの取得に失敗しました(HTTP ${reply.status})`);
  return { ...endOfLog(await reply.text()), jobName: job.name };
}

/** The last lines of a job's log, without the time that GitHub puts before each. */
export function endOfLog(text: string): Pick<RunLog, 'log' | 'truncated'> {
  // Characters are cut before lines, so the first line kept may be a fragment. A text of 600 short
  // lines passes this cut whole and then loses its first 100.
  const lines = text.slice(-LOG_MAX_CHARS).split('\n');
  return {
    log: lines
      .slice(-LOG_TAIL_LINES)
      .map((line) => line.replace(/^\S*Z /, ''))
      .join('\n')
      .trimEnd(),
    truncated: text.length > LOG_MAX_CHARS || lines.length > LOG_TAIL_LINES,
  };
}
