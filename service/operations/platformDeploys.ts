import { PLATFORM_ORIGIN } from '#shared/core/platform';
import { Failure, failureText } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import {
  type ActiveDeployment,
  BUILD_PAGES,
  compareTexts,
  DEV_REDEPLOY_STEP,
  type DeploymentActionId,
  type DeploymentHistory,
  type DeploymentStatus,
  deploymentActionTargets,
  deploymentBuildPathLabel,
  deploymentBuildPathSchema,
  deploymentStatusSchema,
  ENVIRONMENTS,
  type Environment,
  environmentSchema,
  newestHistory,
  platformHistoryId,
  promotionStep,
  type StartedDeployment,
  sourceEnvironmentOf,
} from '#shared/operations/deployment';
import { fetchOutside, noReply, type OutsideRequest } from '../core';

/** Deployments of the projects that the platform builds and delivers. */

const MINUTE_MS = 60_000;
/** A deployment that has run for longer has been forgotten by whoever ran it. */
const RUNNING_FRESHNESS_MS = 60 * MINUTE_MS;
const STATUS_MS = 30_000;
const LOG_MS = 20_000;
const START_MS = 60_000;

const envelopeOf = <Data extends z.ZodType>(data: Data) =>
  z.object({ ok: z.boolean(), data: data.nullable(), error: z.string().nullable() });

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

const outcomeSchema = z.enum(['started', 'retried', 'already-running', 'up-to-date']);
type Outcome = z.infer<typeof outcomeSchema>;
const startEnvelope = envelopeOf(
  z.object({
    deploymentId: z.string().min(1),
    outcome: z.union([outcomeSchema, z.literal('partial-failure')]).optional(),
    /** The project's own outcome, where others were deployed with it. */
    parentOutcome: outcomeSchema.optional(),
    siblings: z
      .array(
        z.union([
          z.object({ status: outcomeSchema, projectKey: z.string(), deploymentId: z.string() }),
          z.object({ status: z.literal('failed'), projectKey: z.string(), error: z.string() }),
          z.object({ status: z.literal('skipped'), projectKey: z.string(), reason: z.literal('not_configured') }),
        ]),
      )
      .default([]),
  }),
);
type StartAnswer = NonNullable<z.infer<typeof startEnvelope>['data']>;

interface Question<Envelope> extends OutsideRequest {
  token: string;
  projectKey: string;
  path: string;
  within: number;
  envelope: z.ZodType<Envelope>;
  /** What to say when the answer cannot be read, and when it is a refusal without a text. */
  unreadable: string;
  refused: string;
}

async function ask<Data>(question: Question<{ ok: boolean; data: Data | null; error: string | null }>) {
  const { token, projectKey, path, within, envelope, unreadable, refused, headers, ...request } = question;
  if (!/^[a-z0-9-]{1,40}$/.test(projectKey)) throw new Failure('デプロイ先のプロジェクト指定が不正です');
  const reply = await fetchOutside(`${PLATFORM_ORIGIN}/api/deploy/${projectKey}/${path}`, {
    ...request,
    silence: within,
    signal: AbortSignal.timeout(within),
    headers: { ...(headers as Record<string, string> | undefined), authorization: token.trim() },
  });
  const status = `(HTTP ${reply.status})`;
  const answer = envelope.safeParse(await reply.json().catch(() => undefined));
  if (!answer.success) throw new Failure(`${unreadable}${status}`);
  const { ok, data, error } = answer.data;
  if (!reply.ok || !ok) throw new Failure(error ?? `${refused}${status}`);
  return { data, status };
}

async function fetchServerStatus(token: string, projectKey: string): Promise<DeploymentStatus> {
  const refused = 'デプロイ画面の情報を取得できませんでした';
  const { data, status } = await ask({
    token,
    projectKey,
    path: 'status',
    within: STATUS_MS,
    envelope: statusEnvelope,
    unreadable: 'デプロイ画面の情報を読み取れませんでした',
    refused,
  }).catch(rejectSilence);
  if (!data) throw new Failure(`${refused}${status}`);
  return data;
}

const fetchLatest = async (token: string, projectKey: string, environment: Environment) =>
  (
    await ask({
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
  ask({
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
  const environments = ENVIRONMENTS.filter((environment) => base.branches[environment] !== null);
  const latest = await Promise.all(environments.map((environment) => fetchLatest(token, projectKey, environment)));
  const records = latest.filter((record) => record !== null);
  const running = runningDeployments(records, Date.now());
  const active = await Promise.all(
    running.map(async (record) => describe(record, await fetchBuildLog(token, projectKey, record.environment))),
  );
  return assembleStatus({ ...base, project: { ...base.project, teamName } }, records, active);
}

/** What runs now, the dev environment last: that one holds nobody up. */
export function runningDeployments(records: readonly PlatformDeployment[], now: number): PlatformDeployment[] {
  const isRunning = ({ status, startedAt }: PlatformDeployment) => {
    const elapsed = now - Date.parse(startedAt);
    return status === 'running' && elapsed >= 0 && elapsed <= RUNNING_FRESHNESS_MS;
  };
  const isDev = ({ environment }: PlatformDeployment) => Number(environment === 'dev');
  return records.filter(isRunning).toSorted((a, b) => isDev(a) - isDev(b) || compareTexts(a.startedAt, b.startedAt));
}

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
  const [first] = activeDeployments;
  const told = new Set(base.history.map(({ id }) => id));
  const finished = records
    .filter(({ status }) => status !== 'running')
    .map(historyEntryOf)
    .filter(({ id }) => !told.has(id));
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

function historyEntryOf(record: PlatformDeployment): DeploymentHistory {
  const { deploymentId, environment, status, error, startedAt, finishedAt, buildPath } = record;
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
  if (buildPath === 'github-actions' && buildRunUrl) return buildRunUrl;
  if (!buildId) return null;
  const worker = encodeURIComponent(`${projectKey}-app-${environment}`);
  return `${BUILD_PAGES}workers/services/view/${worker}/production/builds/${encodeURIComponent(buildId)}`;
}

/** Tells which deployments were set running before the rest of an action failed. */
export class DeploymentStartFailure extends Failure {
  override name = 'DeploymentStartFailure';
  constructor(
    message: string,
    readonly startedDeployments: StartedDeployment[],
  ) {
    super(message);
  }
}

interface PlatformStart {
  token: string;
  projectKey: string;
  action: DeploymentActionId;
  actor: string;
}

/**
 * Deploys one environment after the other. The first failure ends the action, because what follows would
 * carry on what did not arrive. Nothing is sent twice.
 */
export async function startOnPlatform({ action, ...start }: PlatformStart) {
  const startedDeployments: StartedDeployment[] = [];
  const notices: string[] = [];
  try {
    for (const environment of deploymentActionTargets(action)) {
      const answer = await deploy(start, environment);
      const outcome = answer.parentOutcome ?? answer.outcome;
      if (outcome === undefined || outcome === 'started' || outcome === 'retried') {
        startedDeployments.push({ id: answer.deploymentId, environment });
      }
      notices.push(...noticesOf(answer, environment));
    }
  } catch (error) {
    throw new DeploymentStartFailure(failureText(error, 'デプロイを開始できませんでした'), startedDeployments);
  }
  return { startedDeployments, notice: notices.join('。') || null };
}

async function deploy(
  { token, projectKey, actor }: Omit<PlatformStart, 'action'>,
  environment: Environment,
): Promise<StartAnswer> {
  const sourceEnvironment = sourceEnvironmentOf(environment);
  const refused = 'Cloudflareデプロイの起動に失敗しました';
  const { data, status } = await ask({
    token,
    projectKey,
    path: environment,
    within: START_MS,
    envelope: startEnvelope,
    unreadable: 'CloudflareデプロイAPIの応答を読み取れませんでした',
    refused,
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({
      actor: `${actor.trim() || 'tavin-dev-ops利用者'} (tavin-dev-ops)`,
      commitMessage: `tavin-dev-opsから${environment}へ反映`,
      ...(sourceEnvironment && { sourceEnvironment }),
      // Whoever asks for production has confirmed it before.
      ...(environment === 'production' && { confirmProduction: true }),
    }),
  }).catch((error) => {
    if (error instanceof Failure) throw error;
    // The request may have arrived all the same: nobody should start it again without looking.
    throw new Failure(
      `${environment}への反映を開始できたか確認できません(応答がありませんでした)。反映状況を確認してから操作してください`,
    );
  });
  if (!data) throw new Failure(`${refused}${status}`);
  return data;
}

/** What people should know of an answer besides that the deployment has started. Fails when a part of it did not. */
function noticesOf({ outcome, parentOutcome, siblings }: StartAnswer, environment: Environment): string[] {
  const failed = siblings.filter(({ status }) => status === 'failed').map(({ projectKey }) => projectKey);
  if (failed.length > 0 || outcome === 'partial-failure') {
    throw new Failure(
      `一部の反映を開始できませんでした: ${failed.join('、')} (${environment})。開始済みの反映は継続します。同じ操作で失敗した対象だけを再試行できます`,
    );
  }
  const own = describeOutcome(environment, parentOutcome ?? outcome);
  const others = siblings.flatMap((sibling) => {
    if (sibling.status === 'failed') return [];
    if (sibling.status === 'skipped') {
      return [`${sibling.projectKey} (${environment})は配信設定が未登録のため対象外です`];
    }
    const text = describeOutcome(environment, sibling.status) ?? `${environment}へ反映を開始しました`;
    return [`${sibling.projectKey}: ${text}`];
  });
  return [...(own ? [own] : []), ...others];
}

function describeOutcome(environment: Environment, outcome: Outcome | undefined): string | null {
  switch (outcome) {
    case 'retried':
      return `${environment}の前回失敗した反映を同じ内容でやり直します`;
    case 'already-running':
      return `${environment}へ同じ内容の反映がすでに実行中です`;
    case 'up-to-date':
      return `${environment}は最新の${sourceEnvironmentOf(environment) ?? 'dev'}をすでに反映済みです(新しい変更はありません)`;
    default:
      return null;
  }
}
