import { resultOf, trimmedText, z } from '../lib/schema';
import { site } from '../site';

/** In the order in which changes travel. */
export const ENVIRONMENTS = ['dev', 'test', 'staging', 'production'] as const;
export const environmentSchema = z.enum(ENVIRONMENTS);
export type Environment = z.infer<typeof environmentSchema>;

export const deploymentActionSchema = z.enum([
  'development',
  'test',
  'staging',
  'production',
  'through-staging',
  'through-production',
]);
export type DeploymentActionId = z.infer<typeof deploymentActionSchema>;

export interface DeploymentAction {
  id: DeploymentActionId;
  /** The short tag on the action's card. */
  label: string | null;
  title: string;
  description: string;
  /** One promotion after the other. */
  steps: readonly { source: Environment; target: Environment }[];
  includesProduction: boolean;
  mode: 'single' | 'batch';
}

const toTest = { source: 'dev', target: 'test' } as const;
const toStaging = { source: 'test', target: 'staging' } as const;
const toProduction = { source: 'staging', target: 'production' } as const;

export const DEPLOYMENT_ACTIONS: readonly DeploymentAction[] = [
  {
    id: 'development',
    label: null,
    title: 'devへ再デプロイ',
    description: '現在の開発ブランチをもう一度開発環境へデプロイします',
    steps: [{ source: 'dev', target: 'dev' }],
    includesProduction: false,
    mode: 'single',
  },
  {
    id: 'test',
    label: 'test反映',
    title: 'testへ反映',
    description: '開発ブランチの変更をテスト環境へ送ります',
    steps: [toTest],
    includesProduction: false,
    mode: 'single',
  },
  {
    id: 'staging',
    label: 'staging反映',
    title: 'stagingへ反映',
    description: 'テスト済みの変更を検証環境へ送ります',
    steps: [toStaging],
    includesProduction: false,
    mode: 'single',
  },
  {
    id: 'production',
    label: '本番反映',
    title: '本番へ反映',
    description: '検証済みの変更を本番環境へ即時反映します',
    steps: [toProduction],
    includesProduction: true,
    mode: 'single',
  },
  {
    id: 'through-staging',
    label: 'stagingまで一括',
    title: 'stagingまで一括反映',
    description: '開発環境から検証環境までを順番に昇格します',
    steps: [toTest, toStaging],
    includesProduction: false,
    mode: 'batch',
  },
  {
    id: 'through-production',
    label: '本番まで一括',
    title: '本番まで一括反映',
    description: '開発環境から本番環境までを順番に昇格します',
    steps: [toTest, toStaging, toProduction],
    includesProduction: true,
    mode: 'batch',
  },
];

export const deploymentActionById = (id: DeploymentActionId): DeploymentAction =>
  DEPLOYMENT_ACTIONS.find((action) => action.id === id) as DeploymentAction;

/** The environments that an action deploys, in its order. */
export const deploymentActionTargets = (id: DeploymentActionId): Environment[] =>
  deploymentActionById(id).steps.map(({ target }) => target);

/** Where the changes of an environment come from; those of "dev" are written there. */
export const sourceEnvironmentOf = (environment: Environment): Environment | undefined =>
  ENVIRONMENTS[ENVIRONMENTS.indexOf(environment) - 1];

/** Whether two actions deploy the same environment. */
export const deploymentActionsConflict = (a: DeploymentActionId, b: DeploymentActionId): boolean =>
  deploymentActionTargets(a).some((target) => deploymentActionTargets(b).includes(target));

export const deploymentHistoryKindSchema = z.enum(['success', 'skipped', 'timeout', 'deploy-failed', 'conflict']);
export type DeploymentHistoryKind = z.infer<typeof deploymentHistoryKindSchema>;

/** How the platform delivers: by its usual road, or by GitHub Actions where that one has failed. */
export const deploymentBuildPathSchema = z.enum(['cloudflare', 'github-actions']);
export type DeploymentBuildPath = z.infer<typeof deploymentBuildPathSchema>;

export const deploymentBuildPathLabel = (buildPath: DeploymentBuildPath): string =>
  buildPath === 'github-actions' ? 'GitHub Actionsで配信(Workers Builds失敗の代替)' : 'Cloudflare Workers Buildsで配信';

/** What the history says of a dev environment that was deployed anew. */
export const DEV_REDEPLOY_STEP = 'devを再デプロイ';
/** In the history, a deployment of the platform is known by this and its id. */
export const platformHistoryId = (deploymentId: string) => `cloudflare-${deploymentId}`;
export const promotionStep = (source: string, target: string) => `${source} → ${target}`;

export const deploymentHistorySchema = z.object({
  id: z.string(),
  category: z.enum(['app', 'firebase', 'workflow']).optional(),
  kind: deploymentHistoryKindSchema,
  title: z.string(),
  /** Promotions such as "dev → test", and other short phrases. */
  steps: z.array(z.string()),
  note: z.string().nullable(),
  createdAt: z.string(),
  url: z.url().nullable().default(null),
});
export type DeploymentHistory = z.infer<typeof deploymentHistorySchema>;

export const activeDeploymentSchema = z.object({
  action: deploymentActionSchema,
  deploymentId: z.string().min(1).optional(),
  /** Null until the platform has started a build. */
  buildId: z.string().min(1).nullable().optional(),
  buildUrl: z.url().nullable(),
  /** The end of the build's log. */
  buildLog: z.array(z.string()).nullable(),
  buildPath: deploymentBuildPathSchema.nullable().default(null),
});
export type ActiveDeployment = z.infer<typeof activeDeploymentSchema>;

const branchSchema = z.string().nullable();
/** The branch behind each environment; null where the project has no such environment. */
export const environmentBranchesSchema = z.object({
  dev: branchSchema,
  test: branchSchema,
  staging: branchSchema,
  production: branchSchema,
});
export type EnvironmentBranches = z.infer<typeof environmentBranchesSchema>;

export const deploymentStatusSchema = z.object({
  project: z.object({
    teamName: z.string(),
    repository: z.string().nullable(),
    provider: z.enum(['linear', 'github']),
  }),
  branches: environmentBranchesSchema,
  availableActions: z.array(deploymentActionSchema),
  ticket: z
    .object({
      id: z.string(),
      identifier: z.string().regex(/^[A-Z][A-Z0-9]+-\d+$/),
      title: z.string(),
      url: z.url(),
      teamName: z.string(),
      stateName: z.string(),
      updatedAt: z.string(),
    })
    .nullable(),
  /** Of the first running deployment, like the two fields after it. */
  activeAction: deploymentActionSchema.nullable(),
  activeBuildUrl: z.url().nullable().optional(),
  activeBuildLog: z.array(z.string()).nullable().optional(),
  activeDeployments: z.array(activeDeploymentSchema).default([]),
  /** A new deployment may start. */
  ready: z.boolean(),
  missingLabels: z.array(z.string()),
  /** Newest first. */
  history: z.array(deploymentHistorySchema),
});
export type DeploymentStatus = z.infer<typeof deploymentStatusSchema>;

const HISTORY_LENGTH = 10;

export const compareTexts = (a: string, b: string): number => (a < b ? -1 : Number(a > b));

/** The newest entries first. Entries of the same moment keep their order. */
export const newestHistory = (entries: readonly DeploymentHistory[]): DeploymentHistory[] =>
  entries.toSorted((a, b) => compareTexts(b.createdAt, a.createdAt)).slice(0, HISTORY_LENGTH);

export const deploymentStatusInputSchema = trimmedText(1, 50);
export const deploymentStatusResultSchema = resultOf({ status: deploymentStatusSchema });

export const deploymentStartInputSchema = z.object({
  teamName: deploymentStatusInputSchema,
  action: deploymentActionSchema,
});
export type DeploymentStartInput = z.input<typeof deploymentStartInputSchema>;

/** A deployment that the platform has set running. */
export const startedDeploymentSchema = z.object({ id: z.string().min(1), environment: environmentSchema });
export type StartedDeployment = z.infer<typeof startedDeploymentSchema>;

/** Also a failed start may have set deployments running before it failed. */
const startedDeployments = z.array(startedDeploymentSchema).default([]);
export const deploymentStartResultSchema = z.discriminatedUnion('ok', [
  z.object({
    ok: z.literal(true),
    identifier: z.string().nullable(),
    repository: z.string().nullable(),
    action: deploymentActionSchema,
    label: z.string().nullable(),
    notice: z.string().nullable().optional(),
    startedDeployments,
  }),
  z.object({ ok: z.literal(false), error: z.string(), startedDeployments }),
]);
export type DeploymentStartResult = z.infer<typeof deploymentStartResultSchema>;

/** Pages under this address tell of the platform's builds; a deployment's other pages are runs on GitHub. */
export const BUILD_PAGES = `${site.CLOUDFLARE_DASHBOARD_URL}/`;
