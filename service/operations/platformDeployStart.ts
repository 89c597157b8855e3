import { Failure, failureText } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import {
  type DeploymentActionId,
  deploymentActionTargets,
  type Environment,
  type StartedDeployment,
  sourceEnvironmentOf,
} from '#shared/operations/deployment';
import { askDeployApi, envelopeOf } from './platformDeployApi';

/** Starts deployments of the projects that the platform builds and delivers. */

const START_MS = 60_000;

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
  const { data, status } = await askDeployApi({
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
