/*
 * Simulates GitHub workflows, merges and repository variables, with all state in maps held by the
 * service. A dispatch or a merge puts a run at the head of its repository's list, and no timer is
 * involved: a run's status is worked out from its start time whenever somebody asks. In the same
 * way the outcome of a control run is written to the variables just before one is read. Branch
 * progress is a plain number per branch, which is enough to tell a merge that brings something
 * from one that does not.
 */
import { z } from '#shared/lib/schema';
import { type WorkflowControlAction, workflowControlActionSchema } from '#shared/operations/workflowControl';
import { BRANCHES, githubForm, withToken } from './github';
import { type Arrived, type Handler, json, type MakeService, Refusal, Reply, readJson } from './service';

/** How long a workflow runs. */
const RUN_MS = 30_000;
const CONTROL = 'workflow-control.yml';

/**
 * Holds what was fixed at the start of a run. Status, conclusion and end time are left out because
 * runOf derives them from `at`.
 */
interface Run {
  id: number;
  name: string;
  file: string;
  title: string;
  branch: string;
  actor: string;
  at: number;
}

/**
 * The presence of inputs decides what start does: without them it deploys the ref, with them it
 * begins a control run.
 */
const dispatchSchema = z.object({
  ref: z.string(),
  inputs: z.object({ action: workflowControlActionSchema, actor: z.string(), request_id: z.uuid() }).optional(),
});
const mergeSchema = z.object({ base: z.string(), head: z.string(), commit_message: z.string() });
const variableSchema = z.object({ name: z.string(), value: z.string() });

/** Workflows that deploy what arrives on a branch, and those that pause and resume a project's agents. */
export const githubAutomation: MakeService = (world) => {
  const runs = new Map<string, Run[]>();
  // Keys join the slug and the variable's name with a space, so repositories can use the same name
  // without clashing.
  const variables = new Map<string, string>();
  /** How far each branch has come. */
  const commits = new Map<string, number>();
  const now = () => world.now().getTime();

  function repositoryOf(request: Arrived) {
    const slug = `${request.param('owner')}/${request.param('repo')}`;
    const branches = BRANCHES[slug];
    if (!branches) throw new Refusal(404, 'Not Found');
    const list = runs.get(slug) ?? [];
    // Stores the list even when it is new and empty; begin changes it in place, and an unstored
    // list would lose its runs.
    runs.set(slug, list);
    return { slug, branches, list };
  }

  // Puts the newest run first, an order that finishControl relies on. Ids count up with the length
  // of the list, 7400000000 and then 7400000001, and stay unique within a repository because runs
  // are never removed.
  const begin = (list: Run[], run: Omit<Run, 'id' | 'at'>) =>
    list.unshift({ id: 7_400_000_000 + list.length, at: now(), ...run });

  const deploy = (list: Run[], branch: string) =>
    begin(list, { name: 'Cloud Run Deploy', file: 'cloud-run-deploy.yaml', title: 'Deploy', branch, actor: 'sagiri' });

  // A run begun at 12:00:00 is in progress until 12:00:30 and counts as done from that moment on.
  const isDone = ({ at }: Run) => now() - at >= RUN_MS;
  // Translates a stored run into GitHub's field names. The update time follows the clock while the
  // run lasts and then stays at start plus RUN_MS, so later reads do not move it.
  const runOf = (slug: string, run: Run) => ({
    id: run.id,
    name: run.name,
    path: `.github/workflows/${run.file}`,
    display_title: run.title,
    status: isDone(run) ? 'completed' : 'in_progress',
    conclusion: isDone(run) ? 'success' : null,
    head_branch: run.branch,
    html_url: `https://github.com/${slug}/actions/runs/${run.id}`,
    created_at: new Date(run.at).toISOString(),
    updated_at: new Date(Math.min(now(), run.at + RUN_MS)).toISOString(),
    actor: { login: run.actor },
  });

  /** The control workflow writes the state that it has reached. */
  function finishControl(slug: string, [latest]: Run[]) {
    // Looks at the newest run alone and leaves the variables untouched while that run is still
    // going or belongs to another workflow.
    if (latest?.file !== CONTROL || !isDone(latest)) return;
    // Reads the action back from the title that start composed, such as `pause by ...`. Changing
    // that wording means changing this test too.
    const mode = latest.title.startsWith('pause') ? 'paused' : 'running';
    variables.set(`${slug} QUILLMARK_WORKFLOW_MODE`, mode);
    variables.delete(`${slug} QUILLMARK_WORKFLOW_DETAIL`);
  }

  const start: Handler = (request) => {
    const { branches, list } = repositoryOf(request);
    const { ref, inputs } = readJson(request, dispatchSchema);
    if (!branches.includes(ref)) throw new Refusal(422, `No ref found for: ${ref}`);
    if (!inputs) deploy(list, ref);
    else {
      const title = (action: WorkflowControlAction) => `${action} by ${inputs.actor}`;
      begin(list, {
        name: 'Workflow Control',
        file: CONTROL,
        title: title(inputs.action),
        branch: ref,
        actor: 'sagiri',
      });
    }
    return new Reply(204);
  };

  const merge: Handler = (request) => {
    const { slug, branches, list } = repositoryOf(request);
    const { base, head } = readJson(request, mergeSchema);
    if (!branches.includes(base) || !branches.includes(head)) throw new Refusal(404, 'Base does not exist');
    // A branch without a recorded merge gets its number from its place in the list: with main,
    // kiosk-test and kiosk-production these are 3, 2 and 1. Merging main into kiosk-test therefore
    // offers 3.
    const offered = commits.get(`${slug} ${head}`) ?? branches.length - branches.indexOf(head);
    // After that first merge kiosk-test stands at 3, so the same merge again finds nothing new: it
    // answers 204 and starts no deployment.
    if (commits.get(`${slug} ${base}`) === offered) return new Reply(204);
    commits.set(`${slug} ${base}`, offered);
    deploy(list, base);
    // The number is padded to the 40 characters of a commit hash: 3 becomes 39 times `a` followed
    // by `3`.
    return json(201, { sha: String(offered).padStart(40, 'a') });
  };

  // Serves both POST and PATCH. PATCH first makes sure that the variable exists, while POST
  // creates it or replaces its value.
  const putVariable: Handler = (request) => {
    const { slug } = repositoryOf(request);
    const { name, value } = readJson(request, variableSchema);
    variables.set(`${slug} ${name}`, value);
    return new Reply(204);
  };

  const actions = '/repos/:owner/:repo/actions';
  return {
    host: 'api.github.com',
    form: githubForm,
    routes: {
      'GET /repos/:owner/:repo/branches': withToken((request) =>
        Number(request.query.get('page') ?? 1) === 1 ? repositoryOf(request).branches.map((name) => ({ name })) : [],
      ),
      [`GET ${actions}/runs`]: withToken((request) => {
        const { slug, list } = repositoryOf(request);
        // Without a branch in the query, get returns null, which equals no run's branch, so the
        // list is empty.
        const found = list.filter(({ branch }) => branch === request.query.get('branch'));
        return { total_count: found.length, workflow_runs: found.map((run) => runOf(slug, run)) };
      }),
      [`POST ${actions}/workflows/cloud-run-deploy.yaml/dispatches`]: withToken(start),
      'POST /repos/:owner/:repo/merges': withToken(merge),
      [`GET ${actions}/workflows/${CONTROL}`]: withToken((request) => {
        repositoryOf(request);
        return { id: 1, path: `.github/workflows/${CONTROL}`, state: 'active' };
      }),
      [`POST ${actions}/workflows/${CONTROL}/dispatches`]: withToken(start),
      [`GET ${actions}/workflows/${CONTROL}/runs`]: withToken((request) => {
        const { slug, list } = repositoryOf(request);
        const found = list.filter(({ file }) => file === CONTROL);
        return { total_count: found.length, workflow_runs: found.map((run) => runOf(slug, run)) };
      }),
      [`GET ${actions}/variables/:name`]: withToken((request) => {
        const { slug, list } = repositoryOf(request);
        // Must come before the lookup, or a control run that has just finished would still show
        // the old mode.
        finishControl(slug, list);
        const value = variables.get(`${slug} ${request.param('name')}`);
        if (value === undefined) throw new Refusal(404, 'Not Found');
        return { name: request.param('name'), value };
      }),
      [`PATCH ${actions}/variables/:name`]: withToken((request) => {
        const { slug } = repositoryOf(request);
        if (!variables.has(`${slug} ${request.param('name')}`)) throw new Refusal(404, 'Not Found');
        return putVariable(request);
      }),
      [`POST ${actions}/variables`]: withToken(putVariable),
    },
  };
};
