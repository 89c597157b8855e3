/*
 * Finds out which branch stands for which environment and reads the latest workflow runs of these
 * branches, from which the running action and the history are derived. A start fetches that status
 * anew and refuses an action that is not offered or comes while a run is active. It then either
 * dispatches the workflow for dev or merges from branch to branch. Nothing is stored between
 * calls: GitHub holds the whole state, and each request carries the token of the project.
 */
import type { DeployBranchOverrides } from '#shared/core/settings';
import { Failure } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import {
  type DeploymentActionId,
  type DeploymentHistory,
  type DeploymentStatus,
  deploymentActionById,
  ENVIRONMENTS,
  type Environment,
  type EnvironmentBranches,
  newestHistory,
  promotionStep,
  sourceEnvironmentOf,
} from '#shared/operations/deployment';
import { api, type Response } from '../core';

/** Deployments of the projects whose environments are branches on GitHub: what is merged into one is deployed there. */

const DEPLOY_WORKFLOW = 'cloud-run-deploy.yaml';
const PAGE = 100;
/**
 * Bounds the loop over the branches: 100 pages of 100 names, so 10,000 at most.
 */
const MAX_PAGES = 100;

const repositorySchema = z.object({ default_branch: z.string() });
const branchesSchema = z.array(z.object({ name: z.string() }));
/**
 * A single run that does not fit makes the whole reply unreadable. The fields that may be empty
 * are therefore nullable, and the path may also be absent.
 */
const runsSchema = z.object({
  workflow_runs: z.array(
    z.object({
      id: z.number(),
      name: z.string().nullable(),
      path: z.string().nullable().optional(),
      status: z.string().nullable(),
      conclusion: z.string().nullable(),
      head_branch: z.string().nullable(),
      html_url: z.url(),
      created_at: z.string(),
    }),
  ),
});
export type WorkflowRun = z.infer<typeof runsSchema>['workflow_runs'][number];

export interface GithubProject {
  token: string;
  teamName: string;
  /** Owner and name, joined by a slash. */
  repository: string;
  /** Branches that people have set by hand. */
  overrides: DeployBranchOverrides | undefined;
}

/**
 * The operation is a noun phrase that the texts continue. A caller with a better text for some
 * status has to check that status before calling this.
 */
function assertOk({ ok, status }: Response, operation: string): void {
  if (ok) return;
  if (status === 401) throw new Failure('GitHubトークンが無効です');
  if (status === 403) throw new Failure(`${operation}に必要なGitHub権限がありません`);
  if (status === 404) throw new Failure(`${operation}の対象が見つかりません`);
  throw new Failure(`${operation}に失敗しました(HTTP ${status})`);
}

async function read<Schema extends z.ZodType>(reply: Response, schema: Schema): Promise<z.output<Schema>> {
  // A body that is no JSON becomes undefined, which the schemas refuse, so both kinds of bad reply
  // end in the same failure.
  const body = schema.safeParse(await reply.json().catch(() => undefined));
  if (!body.success) throw new Failure('GitHubの応答を読み取れませんでした');
  return body.data;
}

async function fetchBranches({ token, repository, overrides }: GithubProject): Promise<EnvironmentBranches> {
  // The name is put into the paths as it stands, so it must be exactly an owner and a name with
  // one slash: "a/b" passes, "a/b/c" does not.
  if (!/^[\w.-]+\/[\w.-]+$/.test(repository)) throw new Failure('参照リポジトリの形式が不正です');
  const reply = await api(token, `/repos/${repository}`);
  assertOk(reply, `リポジトリ ${repository} の確認`);
  const { default_branch } = await read(reply, repositorySchema);

  const names: string[] = [];
  for (let page = 1; page <= MAX_PAGES; page += 1) {
    const list = await api(token, `/repos/${repository}/branches?per_page=${PAGE}&page=${page}`);
    assertOk(list, '環境ブランチの取得');
    const branches = await read(list, branchesSchema);
    names.push(...branches.map(({ name }) => name));
    // A page that is not full is the last. 250 branches take three requests, and so do exactly
    // 200, the third being empty.
    if (branches.length < PAGE) break;
  }
  return resolveDeploymentBranches(names, default_branch, overrides);
}

/**
 * The branch of each environment: its name alone, or that name behind the prefix of a product, such as
 * "app-web-staging". A branch set by hand replaces what is found; one that does not exist switches its
 * environment off.
 */
export function resolveDeploymentBranches(
  names: readonly string[],
  defaultBranch: string,
  overrides?: DeployBranchOverrides,
): EnvironmentBranches {
  const existing = new Set(names);
  const prefix = chosenPrefix(names, defaultBranch);
  const find = (environment: Environment): string | null => {
    const set = overrides?.[environment];
    // A branch set by hand is never replaced by a found one: if it is missing, the environment
    // gets null.
    if (set) return existing.has(set) ? set : null;
    // The order is the preference: "test" wins over "app-test". Dev may also fall back on the
    // default branch, so a repository with only "main" still has a dev environment.
    const usual = [environment, ...(prefix === null ? [] : [`${prefix}-${environment}`])];
    const candidates = environment === 'dev' ? [...usual, defaultBranch] : usual;
    return candidates.find((name) => existing.has(name)) ?? null;
  };
  return { dev: find('dev'), test: find('test'), staging: find('staging'), production: find('production') };
}

/** The product of the default branch, otherwise the one with the most environments. */
function chosenPrefix(names: readonly string[], defaultBranch: string): string | null {
  const environmentsOf = new Map<string, number>();
  // The set counts a repeated name once. The prefix reaches up to the last fitting ending, so
  // "app-web-staging" counts for "app-web".
  for (const name of new Set(names)) {
    const prefix = /^([\w.-]+)-(?:dev|test|staging|production)$/.exec(name)?.[1];
    if (prefix) environmentsOf.set(prefix, (environmentsOf.get(prefix) ?? 0) + 1);
  }
  // A default branch "web-dev" settles on "web", even if another product has more environments.
  const own = /^([\w.-]+)-dev$/.exec(defaultBranch)?.[1];
  if (own && environmentsOf.has(own)) return own;
  // Sorts by falling count, then by name, so that the choice does not depend on the order of the
  // branches: with three environments each, "app" comes before "web".
  const [most] = [...environmentsOf].toSorted(([a, many], [b, more]) => more - many || a.localeCompare(b));
  return most?.[0] ?? null;
}

/**
 * Each action is listed with all the branches it passes, and one null among them withdraws it.
 * With dev, test and staging but no production, four of the six remain.
 */
export function availableActions({ dev, test, staging, production }: EnvironmentBranches): DeploymentActionId[] {
  const offered: readonly [DeploymentActionId, ...(string | null)[]][] = [
    ['development', dev],
    ['test', dev, test],
    ['staging', test, staging],
    ['through-staging', dev, test, staging],
    ['production', staging, production],
    ['through-production', dev, test, staging, production],
  ];
  return offered.flatMap(([action, ...branches]) => (branches.includes(null) ? [] : [action]));
}

/**
 * Name and path are searched together, so that a run without a name is still recognised by its
 * workflow file.
 */
const isDeploymentRun = ({ name, path }: WorkflowRun) => /deploy/i.test(`${name ?? ''} ${path ?? ''}`);

/** A branch that serves two environments counts as the later one. */
const environmentOf = (branch: string | null, branches: EnvironmentBranches): Environment | undefined =>
  branch === null ? undefined : ENVIRONMENTS.findLast((environment) => branches[environment] === branch);

/**
 * For test this gives a step such as "main → kiosk-test". Where there is no environment before it,
 * or that one has no branch, only the branch itself is named.
 */
function stepFor(branch: string, branches: EnvironmentBranches): string {
  const environment = environmentOf(branch, branches);
  const source = environment && sourceEnvironmentOf(environment);
  const from = source && branches[source];
  return from ? promotionStep(from, branch) : `${branch}をデプロイ`;
}

/**
 * The keys are the kinds of the history, and the texts complete a title after its subject.
 */
const OUTCOMES = {
  success: '完了しました',
  skipped: 'スキップされました',
  'deploy-failed': '失敗しました',
};

/**
 * Whatever is neither a success nor cancelled or skipped counts as failed, such as "timed_out" or
 * a missing conclusion.
 */
function outcomeOf(conclusion: string | null): keyof typeof OUTCOMES {
  if (conclusion === 'success') return 'success';
  return conclusion === 'cancelled' || conclusion === 'skipped' ? 'skipped' : 'deploy-failed';
}

/**
 * The order matters: a run that mentions both Firebase and Cloud Run belongs to Firebase. The
 * pattern for Cloud Run takes a blank or a hyphen, to fit names as well as file names.
 */
function subjectOf({ name, path }: WorkflowRun): { category: DeploymentHistory['category']; subject: string } {
  const text = `${name ?? ''} ${path ?? ''}`;
  if (/firebase/i.test(text)) return { category: 'firebase', subject: 'Firebase設定の配備' };
  if (/cloud[- ]run/i.test(text)) return { category: 'app', subject: '環境反映' };
  return { category: 'workflow', subject: '配備ワークフロー' };
}

export function historyOfRuns(runs: readonly WorkflowRun[], branches: EnvironmentBranches): DeploymentHistory[] {
  return newestHistory(
    runs.flatMap((run) => {
      const { id, name, status, conclusion, head_branch, html_url, created_at } = run;
      // Runs that have not ended are left out here; they show as the active action instead. So are
      // runs on branches that no longer serve an environment.
      if (status !== 'completed' || head_branch === null || !environmentOf(head_branch, branches)) return [];
      const kind = outcomeOf(conclusion);
      const { category, subject } = subjectOf(run);
      return {
        id: `github-${id}`,
        category,
        kind,
        title: `${subject}が${OUTCOMES[kind]}`,
        steps: [category === 'firebase' ? `${head_branch}のFirebase設定` : stepFor(head_branch, branches)],
        note: name,
        createdAt: created_at,
        url: html_url,
      };
    }),
  );
}

/** A branch whose runs cannot be listed only lacks in the history. */
async function fetchRuns({ token, repository }: GithubProject, branch: string): Promise<WorkflowRun[]> {
  // Branch names may contain a slash or other special characters, so they are encoded. The ten
  // runs are counted before the filter, so fewer deployments may remain.
  const query = `branch=${encodeURIComponent(branch)}&per_page=10`;
  const reply = await api(token, `/repos/${repository}/actions/runs?${query}`);
  // Only a refused request gives an empty list. A good status with an unreadable body still throws
  // and fails the whole status.
  return reply.ok ? (await read(reply, runsSchema)).workflow_runs.filter(isDeploymentRun) : [];
}

export async function fetchGithubStatus(project: GithubProject): Promise<DeploymentStatus> {
  const branches = await fetchBranches(project);
  // A branch that serves two environments is asked for once; otherwise its runs would appear twice
  // in the history. Environments without a branch drop out.
  const distinct = new Set(ENVIRONMENTS.flatMap((environment) => branches[environment] ?? []));
  const runs = (await Promise.all([...distinct].map((branch) => fetchRuns(project, branch)))).flat();
  const running = runs.find(({ status }) => status === 'queued' || status === 'in_progress');
  const active = environmentOf(running?.head_branch ?? null, branches);
  // Only dev has an action of another name. The environment of the run is all that is known, so a
  // start through several environments shows as the one that is running now.
  const activeAction = active === 'dev' ? 'development' : (active ?? null);
  const actions = availableActions(branches);
  return {
    project: { teamName: project.teamName, repository: project.repository, provider: 'github' },
    branches,
    availableActions: actions,
    ticket: null,
    activeAction,
    activeDeployments: [],
    ready: actions.length > 0 && activeAction === null,
    missingLabels: [],
    history: historyOfRuns(runs, branches),
  };
}

export async function startOnGithub(project: GithubProject, action: DeploymentActionId): Promise<void> {
  const status = await fetchGithubStatus(project);
  // Uses a status fetched just now, not one that the caller saw earlier, since branches and runs
  // may have changed in the meantime.
  if (!status.availableActions.includes(action)) {
    throw new Failure('このプロジェクトでは選択したデプロイ操作を利用できません');
  }
  if (status.activeAction !== null) throw new Failure('別のデプロイを実行中です。完了後に再実行してください');
  const steps = deploymentActionById(action).steps.map(({ source, target }) => ({
    source: status.branches[source],
    target: status.branches[target],
  }));
  // One step after the other, because a later merge has to pass on what the earlier one brought. A
  // failure ends the loop, and merges already made stay.
  for (const { source, target } of steps) {
    if (!source || !target) throw new Failure('このプロジェクトには必要な環境ブランチがありません');
    // Development merges nothing: it runs the workflow again on the branch as it is.
    if (action === 'development') await redeploy(project, target);
    else await merge(project, source, target);
  }
}

async function redeploy({ token, repository }: GithubProject, ref: string): Promise<void> {
  const reply = await post(token, `/repos/${repository}/actions/workflows/${DEPLOY_WORKFLOW}/dispatches`, { ref });
  // Comes before the general check, whose text for 403 would not name the permission that the
  // token lacks.
  if (reply.status === 403) throw new Failure('GitHubトークンにActions「Read and write」権限がありません');
  assertOk(reply, 'dev環境の再デプロイ');
}

async function merge({ token, teamName, repository }: GithubProject, source: string, target: string): Promise<void> {
  const promotion = promotionStep(source, target);
  const reply = await post(token, `/repos/${repository}/merges`, {
    base: target,
    head: source,
    commit_message: `${teamName}: ${promotion} (tavin-dev-ops)`,
  });
  // Both cases are told apart before the general check, which would report a conflict only by its
  // number and a refusal without the missing permission.
  if (reply.status === 409) throw new Failure(`${promotion} でマージ競合が発生しました`);
  if (reply.status === 403) throw new Failure('GitHubトークンにContents「Read and write」権限がありません');
  // An answer without content means that the target already holds everything.
  assertOk(reply, `${promotion} のマージ`);
}

/** What gets no answer may have been done all the same: nobody should repeat it without looking. */
const post = (token: string, path: string, body: object): Promise<Response> =>
  api(token, path, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  }).catch(() => {
    // Reached only when the request itself fails. A reply with an error status passes through, and
    // the callers judge it.
    throw new Failure(
      '反映を開始できたか確認できません(GitHubから応答がありませんでした)。反映状況を確認してから操作してください',
    );
  });
