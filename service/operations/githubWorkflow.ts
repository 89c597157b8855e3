/*
 * Reads and changes the pause state of a repository's workflow over the GitHub API. A status
 * request is answered from an in-memory entry while that is fresh; otherwise it checks that the
 * workflow exists, reads both variables, and falls back to the latest run when the variables are
 * refused. A switch writes both variables first, then dispatches the workflow, and finally puts
 * the announced state into the same entry. Reads and switches for one token and repository share
 * that entry, whose change counter keeps a slow read from overwriting a switch made meanwhile.
 */
import { randomUUID } from 'node:crypto';
import { Failure } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import {
  parseWorkflowControlVariables,
  type WorkflowControlAction,
  type WorkflowControlDetail,
  type WorkflowControlMode,
  type WorkflowControlStatus,
  workflowControlDetailSchema,
  workflowControlStatus,
} from '#shared/operations/workflowControl';
import {
  api,
  GithubApiResponseError,
  githubApiError,
  isGithubRateLimitError,
  type Response,
  resolveRef,
} from '../core';

/**
 * Automation that lives in a project's repository: a workflow pauses and resumes it, and two variables of
 * the repository tell how far it has come.
 */

const WORKFLOW = 'workflow-control.yml';
const MODE_VARIABLE = 'QUILLMARK_WORKFLOW_MODE';
const DETAIL_VARIABLE = 'QUILLMARK_WORKFLOW_DETAIL';
const STATUS_CACHE_MS = 60_000;
/**
 * While a change is under way the state is asked for again after 5 seconds instead of 60, so that
 * its end shows soon.
 */
const ACTIVE_STATUS_CACHE_MS = 5_000;

export interface GithubRepository {
  token: string;
  repo: string;
}

const runsSchema = z.object({
  workflow_runs: z.array(
    z.object({
      status: z.string(),
      conclusion: z.string().nullable(),
      display_title: z.string(),
      html_url: z.url(),
      updated_at: z.iso.datetime(),
      actor: z.object({ login: z.string() }).nullable().optional(),
    }),
  ),
});

/**
 * A body that is not JSON becomes undefined and fails the object schemas used here, so it ends in
 * the same Failure as JSON of the wrong shape. Callers check reply.ok first and turn error replies
 * into their own errors.
 */
async function read<Schema extends z.ZodType>(reply: Response, schema: Schema): Promise<z.output<Schema>> {
  const body = schema.safeParse(await reply.json().catch(() => undefined));
  if (!body.success) throw new Failure('GitHubの応答を読み取れませんでした');
  return body.data;
}

async function workflowExists({ token, repo }: GithubRepository): Promise<boolean> {
  const reply = await api(token, `/repos/${repo}/actions/workflows/${WORKFLOW}`);
  // Absence is an answer here and not an error. Other refusals throw, so that a failed request is
  // not taken for a missing workflow.
  if (reply.status === 404) return false;
  if (!reply.ok) throw await githubApiError(reply, '制御ワークフローの確認');
  return true;
}

async function repositoryVariable({ token, repo }: GithubRepository, name: string): Promise<string | null> {
  const reply = await api(token, `/repos/${repo}/actions/variables/${name}`);
  // An unset variable counts as null. A 403 has to throw instead, because fetchFresh recognises
  // missing permission by that error.
  if (reply.status === 404) return null;
  if (!reply.ok) throw await githubApiError(reply, '制御状態の取得');
  return (await read(reply, z.object({ value: z.string() }))).value;
}

/** A token that may not write variables can still start the workflow, so nobody waits for this to succeed. */
async function putRepositoryVariable({ token, repo }: GithubRepository, name: string, value: string): Promise<void> {
  const variables = `/repos/${repo}/actions/variables`;
  const body = JSON.stringify({ name, value });
  const reply = await api(token, `${variables}/${name}`, { method: 'PATCH', body }).catch(() => null);
  // PATCH changes an existing variable; its 404 leads to a POST that creates one. A request that
  // got no reply is null here and is not followed by a POST.
  if (reply?.status === 404) await api(token, variables, { method: 'POST', body }).catch(() => null);
}

const STEPS = {
  pause: { changing: 'pausing', reached: 'paused', running: '停止処理を実行しています', failed: '停止処理' },
  resume: { changing: 'resuming', reached: 'running', running: 'VMを再構築しています', failed: '開始処理' },
} as const;

/** For tokens that may see the repository's runs and not its variables. */
async function statusFromLatestRun({ token, repo }: GithubRepository): Promise<WorkflowControlStatus> {
  const reply = await api(token, `/repos/${repo}/actions/workflows/${WORKFLOW}/runs?per_page=1`);
  if (!reply.ok) throw await githubApiError(reply, '制御履歴の取得');
  const [run] = (await read(reply, runsSchema)).workflow_runs;
  // The action is taken from the run's title as a whole word in either case: "Resume VMs" gives
  // resume, while "paused" gives no match.
  const action = /\b(pause|resume)\b/i.exec(run?.display_title ?? '')?.[1]?.toLowerCase();
  if (!run || !action) return parseWorkflowControlVariables(null, null, repo);

  const { changing, reached, running, failed } = STEPS[action as WorkflowControlAction];
  const told = {
    targetMode: reached,
    repository: repo,
    updatedAt: run.updated_at,
    updatedBy: run.actor?.login ?? null,
    runUrl: run.html_url,
  };
  // The conclusion counts once the run is completed; until then the change reads as under way. A
  // completed run that did not succeed, a cancelled one for instance, becomes an error below.
  if (run.status !== 'completed') return workflowControlStatus({ ...told, mode: changing, message: running });
  if (run.conclusion === 'success') return workflowControlStatus({ ...told, mode: reached });
  const message = `${failed}が完了しませんでした (${run.conclusion ?? '不明'})`;
  return workflowControlStatus({ ...told, mode: 'error', message });
}

async function fetchFresh(repository: GithubRepository): Promise<WorkflowControlStatus> {
  const { repo } = repository;
  if (!(await workflowExists(repository))) {
    return workflowControlStatus({
      mode: 'running',
      supported: false,
      repository: repo,
      message: '制御ワークフローが未導入です',
    });
  }
  try {
    const [mode, detail] = await Promise.all([
      repositoryVariable(repository, MODE_VARIABLE),
      repositoryVariable(repository, DETAIL_VARIABLE),
    ]);
    return parseWorkflowControlVariables(mode, detail, repo);
  } catch (error) {
    // A 403 can mean missing permission or an exhausted rate limit. The first leads to the run
    // history; the second is thrown on, because readAnew may then answer with an older status.
    const isRefused = error instanceof GithubApiResponseError && error.status === 403 && !isGithubRateLimitError(error);
    if (!isRefused) throw error;
    return statusFromLatestRun(repository);
  }
}

interface Known {
  status?: WorkflowControlStatus;
  until: number;
  reading?: Promise<WorkflowControlStatus>;
  /** Counts the changes made here: a reading begun before one of them is not kept. */
  changes: number;
}

/** By token and repository. GitHub answers only so many questions an hour. */
const known = new Map<string, Known>();

/**
 * Gives the one mutable entry for this token and repository and stores it before anything is
 * requested, so that concurrent callers see each other's reading, status and change counter.
 */
function knownOf({ token, repo }: GithubRepository): Known {
  const key = `${token}\0${repo}`;
  const entry = known.get(key) ?? { until: 0, changes: 0 };
  known.set(key, entry);
  return entry;
}

const isChanging = (mode: WorkflowControlMode) => mode === 'pausing' || mode === 'resuming';

function keep(entry: Known, status: WorkflowControlStatus): void {
  entry.status = status;
  entry.until = Date.now() + (isChanging(status.mode) ? ACTIVE_STATUS_CACHE_MS : STATUS_CACHE_MS);
}

export async function fetchGithubWorkflowStatus(repository: GithubRepository): Promise<WorkflowControlStatus> {
  const entry = knownOf(repository);
  if (entry.status && entry.until > Date.now()) return entry.status;
  // Callers that arrive during a reading share its promise and cause no further requests. It is
  // cleared after a failure too; otherwise the rejected promise would be handed out again.
  entry.reading ??= readAnew(repository, entry).finally(() => {
    entry.reading = undefined;
  });
  return entry.reading;
}

async function readAnew(repository: GithubRepository, entry: Known): Promise<WorkflowControlStatus> {
  // Both values are copied before the first await. If changes is 0 here and a switch raises it to
  // 1 meanwhile, the result still goes to the waiting callers but is not kept over the switch's
  // status.
  const { changes, status: older } = entry;
  try {
    const status = await fetchFresh(repository);
    if (entry.changes === changes) keep(entry, status);
    return status;
  } catch (error) {
    // What was known a while ago says more than that GitHub wants a break.
    if (older && isGithubRateLimitError(error)) return older;
    throw error;
  }
}

/** Starts the workflow that pauses or resumes the project, and gives the state that this leads to. */
export async function switchOnGithub(
  repository: GithubRepository,
  { action, actor }: { action: WorkflowControlAction; actor: string },
): Promise<WorkflowControlStatus> {
  const { token, repo } = repository;
  if (!(await workflowExists(repository))) throw new Failure(`リポジトリに ${WORKFLOW} がありません`);
  const reply = await api(token, `/repos/${repo}`);
  if (!reply.ok) throw new Failure(`リポジトリ ${repo} にアクセスできません(HTTP ${reply.status})`);
  const { default_branch } = await read(reply, z.object({ default_branch: z.string() }));
  const ref = await resolveRef(token, repo, default_branch);

  const mode = STEPS[action].changing;
  const detail = workflowControlDetailSchema.parse({
    targetMode: STEPS[action].reached,
    phase: action === 'pause' ? 'blocking-dispatch' : 'creating-vms',
    message: action === 'pause' ? '新しい処理を遮断しています' : 'VMを再構築しています',
    updatedAt: new Date().toISOString(),
    updatedBy: actor,
  });
  // Written before the dispatch, so that these opening values cannot overwrite what is recorded
  // once the workflow runs.
  await Promise.all([
    putRepositoryVariable(repository, MODE_VARIABLE, mode),
    putRepositoryVariable(repository, DETAIL_VARIABLE, JSON.stringify(detail)),
  ]);
  const inputs = { action, actor, request_id: randomUUID() };
  // By now the variables may announce a change, so they are set to error before the original error
  // is passed on. The cached entry stays as it was, since the lines after this are not reached.
  await dispatch(repository, { ref, inputs }).catch(async (error) => {
    await recordFailure(repository, detail, error instanceof Failure ? error.message : '');
    throw error;
  });

  const entry = knownOf(repository);
  // Raised together with keeping the new status, with no await in between: a reading already under
  // way finds another count and leaves this status in place.
  entry.changes += 1;
  const status = parseWorkflowControlVariables(mode, JSON.stringify(detail), repo);
  keep(entry, status);
  return status;
}

async function dispatch({ token, repo }: GithubRepository, body: object): Promise<void> {
  const path = `/repos/${repo}/actions/workflows/${WORKFLOW}/dispatches`;
  const { status } = await api(token, path, { method: 'POST', body: JSON.stringify(body) });
  if (status !== 204 && status !== 200) throw new Failure(`制御ワークフローを起動できませんでした(HTTP ${status})`);
}

/** A change that did not start must not read as one that goes on for ever. */
async function recordFailure(repository: GithubRepository, detail: WorkflowControlDetail, message: string) {
  // The spread retains targetMode and updatedBy, so the record still tells what was tried and by
  // whom.
  const failed = { ...detail, phase: 'error', message };
  await putRepositoryVariable(repository, MODE_VARIABLE, 'error');
  await putRepositoryVariable(repository, DETAIL_VARIABLE, JSON.stringify(failed));
}
