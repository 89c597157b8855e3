/*
 * Simulates deployments of each project's environments without any timer or background work. A
 * deployment stores only when it started, what it carries and its error; whether it waits, builds
 * or has ended is worked out from the clock at each question. The lists start from samples and
 * grow by the POST route, and their order matters, because the last entry for an environment
 * counts as its latest. What an environment can receive comes from its source environment, or from
 * elapsed time where there is no source.
 */
import { z } from '#shared/lib/schema';
import {
  DEPLOYMENT_ACTIONS,
  DEV_REDEPLOY_STEP,
  type DeploymentHistory,
  type DeploymentStatus,
  type Environment,
  type EnvironmentBranches,
  environmentSchema,
  newestHistory,
  platformHistoryId,
  promotionStep,
  sourceEnvironmentOf,
} from '#shared/operations/deployment';
import { site } from '#shared/site';
import { newId, stableId } from './ids';
import { projectsOf, withBareToken } from './login';
import { BUILD_LOG, sampleBranches, sampleDeployments } from './sampleDeploys';
import { type Arrived, envelope, type MakeService, Refusal, readJson } from './service';
import type { Person } from './world';

const MINUTE_MS = 60_000;
/** Until a build begins, and from there to its end. */
const QUEUE_MS = 4_000;
/**
 * Together with the queue this makes 44 seconds from start to finish.
 */
const BUILD_MS = 40_000;
const LOG_TAIL = 8;
/** How often the developers bring something new. */
const NEWS_MS = 15 * MINUTE_MS;

interface Deployment {
  id: string;
  environment: Environment;
  startedAt: number;
  /** What was deployed; the same twice is nothing new. */
  revision: number;
  /**
   * Set from the beginning, but `recordOf` shows it only once the build has ended.
   */
  error: string | null;
}

/**
 * `confirmProduction` may be left out or true; false fails the schema. Whether it is needed
 * depends on the environment, which the route checks.
 */
const startSchema = z.strictObject({
  actor: z.string().min(1),
  commitMessage: z.string().min(1),
  sourceEnvironment: environmentSchema.optional(),
  confirmProduction: z.literal(true).optional(),
});

/** Builds the products and brings them to their environments. A deployment moves on with the clock. */
export const deploys: MakeService = (world) => {
  // Fixed when the service is made. The samples' ages count back from it, and new revisions count
  // forward from it.
  const opened = world.now().getTime();
  // Samples must be listed oldest first, since `latestOf` goes by position. The index serves as
  // the revision, so no two samples of a project carry the same one.
  const deployments = new Map(
    Object.entries(sampleDeployments).map(([key, samples]) => [
      key,
      samples.map(({ environment, minutesAgo, error = null }, index): Deployment => {
        const startedAt = opened - minutesAgo * MINUTE_MS;
        return { id: stableId(`deployment ${key} ${index}`), environment, startedAt, revision: index, error };
      }),
    ]),
  );

  /** The project's key, its branches and its deployments, oldest first. */
  function projectOf(request: Arrived, viewer: Person) {
    const key = request.param('key');
    const branches = sampleBranches[key];
    // A project without branches and one the viewer doesn't have get the same answer.
    if (!branches || !projectsOf(world, viewer).some(({ project }) => project.key === key)) {
      throw new Refusal(404, 'デプロイの設定がありません');
    }
    const list = deployments.get(key) ?? [];
    // Stores the list even when it was just made, so that the first deployment pushed onto it is
    // kept.
    deployments.set(key, list);
    return { key, branches, list };
  }

  function environmentOf(request: Arrived, branches: EnvironmentBranches): Environment {
    const { data } = environmentSchema.safeParse(request.param('environment'));
    // A null branch means that the project lacks this environment, which is answered like a name
    // the schema doesn't know.
    if (!data || branches[data] === null) throw new Refusal(404, '環境がありません');
    return data;
  }

  const ageOf = ({ startedAt }: Deployment) => world.now().getTime() - startedAt;
  // An age of 43,999 ms is still running; at 44,000 ms the deployment has ended.
  const isRunning = (deployment: Deployment) => ageOf(deployment) < QUEUE_MS + BUILD_MS;
  const isoOf = (time: number) => new Date(time).toISOString();

  // During the first four seconds there is no build yet, so its id and path are null. The end time
  // is calculated from the start, not recorded.
  const recordOf = (projectKey: string, deployment: Deployment) => {
    const running = isRunning(deployment);
    const { id, environment, startedAt, error } = deployment;
    return {
      projectKey,
      deploymentId: id,
      environment,
      status: running ? 'running' : error === null ? 'deployed' : 'failed',
      error: running ? null : error,
      startedAt: isoOf(startedAt),
      finishedAt: running ? null : isoOf(startedAt + QUEUE_MS + BUILD_MS),
      buildId: ageOf(deployment) < QUEUE_MS ? null : stableId(`build ${id}`),
      buildPath: ageOf(deployment) < QUEUE_MS ? null : 'cloudflare',
      buildRunUrl: null,
    };
  };

  // Meant for ended deployments: the title states an outcome and `createdAt` is the time of the
  // end. The caller filters out those still running. The build id in the address is derived just
  // as in `recordOf`, so both name the same build.
  function historyOf(key: string, { id, environment, startedAt, error }: Deployment): DeploymentHistory {
    const source = sourceEnvironmentOf(environment);
    const builds = `${site.CLOUDFLARE_DASHBOARD_URL}/workers/services/view/${key}-app-${environment}/production/builds`;
    return {
      id: platformHistoryId(id),
      category: 'app',
      kind: error === null ? 'success' : 'deploy-failed',
      title: `${environment}環境への反映が${error === null ? '完了しました' : '失敗しました'}`,
      steps: [source ? promotionStep(source, environment) : DEV_REDEPLOY_STEP],
      note: error,
      createdAt: isoOf(startedAt + QUEUE_MS + BUILD_MS),
      url: `${builds}/${stableId(`build ${id}`)}`,
    };
  }

  const latestOf = (list: readonly Deployment[], environment: Environment) =>
    list.findLast((deployment) => deployment.environment === environment);

  /** What the environment's source holds now. */
  const offeredTo = (list: readonly Deployment[], environment: Environment): number => {
    const source = sourceEnvironmentOf(environment);
    // Forty minutes after opening, two full quarters of an hour have passed, so this offers 102.
    // Starting at 100 keeps new revisions apart from the samples' indexes as long as a project has
    // no more than 100 samples.
    if (!source) return 100 + Math.floor((world.now().getTime() - opened) / NEWS_MS);
    return latestOf(list, source)?.revision ?? 0;
  };

  return {
    host: site.PLATFORM_HOST,
    form: envelope,
    routes: withBareToken(world, {
      'GET /api/deploy/:key/status': (request, viewer): DeploymentStatus => {
        const { key, branches, list } = projectOf(request, viewer);
        // An action is offered only if both ends of each of its steps have a branch. The history
        // leaves out deployments that are still running.
        return {
          project: { teamName: key, repository: null, provider: 'linear' },
          branches,
          availableActions: DEPLOYMENT_ACTIONS.filter(({ steps }) =>
            steps.every(({ source, target }) => branches[source] !== null && branches[target] !== null),
          ).map(({ id }) => id),
          ticket: null,
          activeAction: null,
          activeDeployments: [],
          ready: true,
          missingLabels: [],
          history: newestHistory(
            list.filter((deployment) => !isRunning(deployment)).map((deployment) => historyOf(key, deployment)),
          ),
        };
      },
      'GET /api/deploy/:key/:environment/latest': (request, viewer) => {
        const { key, branches, list } = projectOf(request, viewer);
        const latest = latestOf(list, environmentOf(request, branches));
        return latest && recordOf(key, latest);
      },
      'GET /api/deploy/:key/:environment/latest/log': (request, viewer) => {
        const { key, branches, list } = projectOf(request, viewer);
        const latest = latestOf(list, environmentOf(request, branches));
        // Nothing is logged while the deployment waits in the queue.
        if (!latest || ageOf(latest) < QUEUE_MS) return null;
        const { deploymentId, buildId, status } = recordOf(key, latest);
        // The log grows evenly with the build. At an age of 14 seconds, 10 of 40 have passed, so a
        // quarter of the lines is written, rounded up. After the end the number exceeds the log's
        // length, and `slice` stops at the last line.
        const written = Math.ceil(((ageOf(latest) - QUEUE_MS) / BUILD_MS) * BUILD_LOG.length);
        const lines = BUILD_LOG.slice(0, written).map((line, index) => {
          // Each line's time follows from its place in the whole log, so it stays the same from
          // one request to the next. The tail is therefore cut only afterwards.
          const time = isoOf(latest.startedAt + QUEUE_MS + (index / BUILD_LOG.length) * BUILD_MS);
          return `[${time.slice(11, 19)}] ${line}`;
        });
        return { deploymentId, buildId, status, lines: lines.slice(-LOG_TAIL) };
      },
      'POST /api/deploy/:key/:environment': (request, viewer) => {
        const { branches, list } = projectOf(request, viewer);
        const environment = environmentOf(request, branches);
        const { sourceEnvironment, confirmProduction } = readJson(request, startSchema);
        // The source must be exactly the one that belongs to the environment, so no stage can be
        // skipped.
        if (sourceEnvironment !== sourceEnvironmentOf(environment)) throw new Refusal(400, '反映元の環境が違います');
        if (environment === 'production' && !confirmProduction) throw new Refusal(400, '本番反映の確認がありません');
        const latest = latestOf(list, environment);
        const revision = offeredTo(list, environment);
        // Comes before the revision is compared, so asking again within the 44 seconds returns the
        // deployment under way rather than adding another.
        if (latest && isRunning(latest)) return { deploymentId: latest.id, outcome: 'already-running' };
        // A failed deployment may be repeated with the same revision, and dev is rebuilt even when
        // nothing is new.
        if (latest?.revision === revision && latest.error === null && environment !== 'dev') {
          return { deploymentId: latest.id, outcome: 'up-to-date' };
        }
        const id = newId();
        // Appending keeps the list oldest first. Deployments started here carry no error, so they
        // end as deployed.
        list.push({ id, environment, startedAt: world.now().getTime(), revision, error: null });
        return { deploymentId: id, outcome: latest?.error ? 'retried' : 'started' };
      },
    }),
  };
};
