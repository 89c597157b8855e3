/*
 * Builds the deployment status of one project from several platform answers. The server's status
 * comes first, since its branches decide which environments are asked for their latest record;
 * logs are then fetched for the records that count as running. assembleStatus merges these into
 * one checked status, with running records as active deployments and finished ones as history. It
 * relies on the order that runningDeployments gives, because the first active deployment decides
 * whether the project is ready.
 */
import { Failure } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import {
  type ActiveDeployment,
  BUILD_PAGES,
  compareTexts,
  DEV_REDEPLOY_STEP,
  type DeploymentHistory,
  type DeploymentStatus,
  deploymentBuildPathLabel,
  deploymentBuildPathSchema,
  deploymentStatusSchema,
  ENVIRONMENTS,
  type Environment,
  environmentSchema,
  newestHistory,
  platformHistoryId,
  promotionStep,
  sourceEnvironmentOf,
} from '#shared/operations/deployment';
import { noReply } from '../core';
import { askDeployApi, envelopeOf } from './platformDeployApi';

/** How the deployments of the projects stand that the platform builds and delivers. */

const MINUTE_MS = 60_000;
/** A deployment that has run for longer has been forgotten by whoever ran it. */
const RUNNING_FRESHNESS_MS = 60 * MINUTE_MS;
const STATUS_MS = 30_000;
const LOG_MS = 20_000;

const recordSchema = z.object({
  projectKey: z.string().min(1),
  deploymentId: z.string().min(1),
  environment: environmentSchema,
  status: z.enum(['running', 'deployed', 'failed']),
  error: z.string().nullable(),
  startedAt: z.string().min(1),
  finishedAt: z.string().min(1).nullable(),
  buildId: z.string().nullable(),
  buildPath: deploymentBuildPathSchema.nullable().optional(),
  buildRunUrl: z.url().nullable().optional(),
});
export type PlatformDeployment = z.infer<typeof recordSchema>;

const statusEnvelope = envelopeOf(deploymentStatusSchema);
const latestEnvelope = envelopeOf(recordSchema);
const logEnvelope = envelopeOf(
  z.object({
    deploymentId: z.string().min(1),
    buildId: z.string().min(1),
    status: recordSchema.shape.status,
    lines: z.array(z.string()),
  }),
);

async function fetchServerStatus(token: string, projectKey: string): Promise<DeploymentStatus> {
  const refused = 'デプロイ画面の情報を取得できませんでした';
  const { data, status } = await askDeployApi({
    token,
    projectKey,
    path: 'status',
    within: STATUS_MS,
    envelope: statusEnvelope,
    unreadable: 'デプロイ画面の情報を読み取れませんでした',
    refused,
  }).catch(rejectSilence);
  // The envelope allows null data even in a successful answer. Without a base status nothing can
  // be assembled, so this fails, whereas fetchLatest passes null on.
  if (!data) throw new Failure(`${refused}${status}`);
  return data;
}

const fetchLatest = async (token: string, projectKey: string, environment: Environment) =>
  (
    await askDeployApi({
      token,
      projectKey,
      path: `${environment}/latest`,
      within: STATUS_MS,
      envelope: latestEnvelope,
      unreadable: 'Cloudflareデプロイ状態を読み取れませんでした',
      refused: 'Cloudflareデプロイ状態の取得に失敗しました',
    }).catch(rejectSilence)
  ).data;

/** A log that cannot be read is no reason to hide the deployment. */
const fetchBuildLog = (token: string, projectKey: string, environment: Environment): Promise<string[] | null> =>
  askDeployApi({
    token,
    projectKey,
    path: `${environment}/latest/log`,
    within: LOG_MS,
    envelope: logEnvelope,
    unreadable: '',
    refused: '',
  }).then(
    ({ data }) => data?.lines ?? null,
    () => null,
  );

/**
 * A Failure from askDeployApi already carries a text for people and passes unchanged. Anything
 * else, such as a timeout, goes to noReply, which must throw as well for the never type to hold.
 */
function rejectSilence(error: unknown): never {
  if (error instanceof Failure) throw error;
  noReply();
}

export async function fetchPlatformStatus(
  token: string,
  projectKey: string,
  teamName: string,
): Promise<DeploymentStatus> {
  const base = await fetchServerStatus(token, projectKey);
  // Environments without a branch are not asked about: with staging and production null, requests
  // go out for dev and test alone.
  const environments = ENVIRONMENTS.filter((environment) => base.branches[environment] !== null);
  // One failed request fails the whole status, so an environment is not silently left out. Null
  // means that there is no record, and is dropped next.
  const latest = await Promise.all(environments.map((environment) => fetchLatest(token, projectKey, environment)));
  const records = latest.filter((record) => record !== null);
  const running = runningDeployments(records, Date.now());
  const active = await Promise.all(
    running.map(async (record) => describe(record, await fetchBuildLog(token, projectKey, record.environment))),
  );
  // Passes on the full list of records and not just the running ones, because the finished ones
  // become history entries.
  return assembleStatus({ ...base, project: { ...base.project, teamName } }, records, active);
}

/** What runs now, the dev environment last: that one holds nobody up. */
export function runningDeployments(records: readonly PlatformDeployment[], now: number): PlatformDeployment[] {
  const isRunning = ({ status, startedAt }: PlatformDeployment) => {
    // An unreadable startedAt gives NaN, which fails both comparisons below, so such a record does
    // not count as running. A negative value means a start in the future and is ruled out too.
    const elapsed = now - Date.parse(startedAt);
    return status === 'running' && elapsed >= 0 && elapsed <= RUNNING_FRESHNESS_MS;
  };
  const isDev = ({ environment }: PlatformDeployment) => Number(environment === 'dev');
  // isDev gives 1 for dev and 0 otherwise, so the subtraction puts dev last; where it gives 0, the
  // text order of startedAt decides.
  return records.filter(isRunning).toSorted((a, b) => isDev(a) - isDev(b) || compareTexts(a.startedAt, b.startedAt));
}

/**
 * An empty buildId is turned into null, in line with buildPageOf, which gives no page for it.
 */
const describe = (record: PlatformDeployment, buildLog: string[] | null): ActiveDeployment => ({
  action: record.environment === 'dev' ? 'development' : record.environment,
  deploymentId: record.deploymentId,
  buildId: record.buildId || null,
  buildUrl: buildPageOf(record),
  buildLog,
  buildPath: record.buildPath ?? null,
});

export function assembleStatus(
  base: DeploymentStatus,
  records: readonly PlatformDeployment[],
  activeDeployments: ActiveDeployment[],
): DeploymentStatus {
  // Expects dev last, as runningDeployments sorts it. If the first is a development action,
  // nothing but dev is running and the project can still be ready; any other first entry makes
  // ready false.
  const [first] = activeDeployments;
  // Compared with ids from platformHistoryId: the record "known" becomes "cloudflare-known" and is
  // left out when the server has already told of it.
  const told = new Set(base.history.map(({ id }) => id));
  const finished = records
    .filter(({ status }) => status !== 'running')
    .map(historyEntryOf)
    .filter(({ id }) => !told.has(id));
  // Fields of base come first, so the values after the spread replace the server's own
  // activeAction, ready and history. The parse throws if the merged result breaks the schema.
  return deploymentStatusSchema.parse({
    ...base,
    activeAction: first?.action ?? null,
    activeBuildUrl: first?.buildUrl ?? null,
    activeBuildLog: first?.buildLog ?? null,
    activeDeployments,
    ready: base.availableActions.length > 0 && (!first || first.action === 'development'),
    missingLabels: [],
    history: newestHistory([...finished, ...base.history]),
  } satisfies DeploymentStatus);
}

/**
 * Expects a record that is no longer running: whatever is not deployed is described as failed.
 * Without a finishedAt the entry is dated by its start.
 */
function historyEntryOf(record: PlatformDeployment): DeploymentHistory {
  const { deploymentId, environment, status, error, startedAt, finishedAt, buildPath } = record;
  // Without a source environment there is nothing to promote from, so the step is a redeploy of
  // dev.
  const source = sourceEnvironmentOf(environment);
  const isDeployed = status === 'deployed';
  return {
    id: platformHistoryId(deploymentId),
    category: 'app',
    kind: isDeployed ? 'success' : 'deploy-failed',
    title: isDeployed ? 'Cloudflareへの環境反映が完了しました' : 'Cloudflareへのデプロイが失敗しました',
    steps: [
      source ? promotionStep(source, environment) : DEV_REDEPLOY_STEP,
      ...(buildPath ? [deploymentBuildPathLabel(buildPath)] : []),
    ],
    note: error,
    createdAt: finishedAt ?? startedAt,
    url: buildPageOf(record),
  };
}

export function buildPageOf(record: PlatformDeployment): string | null {
  const { projectKey, environment, buildId, buildPath, buildRunUrl } = record;
  // A GitHub Actions build without a run address goes on to the rule for buildId.
  if (buildPath === 'github-actions' && buildRunUrl) return buildRunUrl;
  if (!buildId) return null;
  // The environment is part of the worker's name, as in pelorin-app-test; the word production in
  // the path below is fixed and stays the same for a test build. Both parts are encoded, so an id
  // like a/b becomes a%2Fb and adds no path segment.
  const worker = encodeURIComponent(`${projectKey}-app-${environment}`);
  return `${BUILD_PAGES}workers/services/view/${worker}/production/builds/${encodeURIComponent(buildId)}`;
}
