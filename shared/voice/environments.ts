import { resultOf, z } from '../lib/schema';

/** Where the real data of a project lies that questions, investigations and data maintenance may refer to. */
export const QA_BASE_ENVIRONMENTS = ['dev', 'test', 'staging', 'production'] as const;
/** Customers who share a project's code but have a database of their own. */
export const QA_TENANT_ENVIRONMENTS = ['nebrin-production'] as const;

export const qaBaseEnvironmentSchema = z.enum(QA_BASE_ENVIRONMENTS);
export const qaEnvironmentSchema = z.enum([...QA_BASE_ENVIRONMENTS, ...QA_TENANT_ENVIRONMENTS]);
export type QaEnvironment = z.infer<typeof qaEnvironmentSchema>;

export const QA_BASE_ENVIRONMENT_LABELS: Readonly<Record<z.infer<typeof qaBaseEnvironmentSchema>, string>> = {
  dev: '開発',
  test: 'テスト',
  staging: 'ステージング',
  production: '本番',
};
export const QA_ENVIRONMENT_LABELS: Readonly<Record<QaEnvironment, string>> = {
  ...QA_BASE_ENVIRONMENT_LABELS,
  'nebrin-production': 'ねぶりん本番',
};

export const qaEnvironmentLabel = (environment: QaEnvironment | null): string =>
  environment === null ? '環境未選択' : QA_ENVIRONMENT_LABELS[environment];

export const isQaTenantEnvironment = (environment: QaEnvironment | null): boolean =>
  QA_TENANT_ENVIRONMENTS.some((tenant) => tenant === environment);

export const isQaProductionEnvironment = (environment: QaEnvironment | null): boolean =>
  environment === 'production' || (environment?.endsWith('-production') ?? false);

/** Whether the platform can read the real data of a project's environment. */
export interface QaDataTarget {
  projectKey: string;
  environment: QaEnvironment;
  connected: boolean;
}

/** The platform may know environments that this console does not: those are left out. */
export const qaDataTargetListSchema = z
  .array(z.object({ projectKey: z.string().min(1), environment: z.string().min(1), connected: z.boolean() }))
  .transform((rows) =>
    rows.filter((row): row is QaDataTarget => qaEnvironmentSchema.safeParse(row.environment).success),
  );

export const qaDataTargetsResultSchema = resultOf({ targets: qaDataTargetListSchema });

export const isQaRealDataConnected = (
  projectKey: string | null,
  environment: QaEnvironment | null,
  targets: readonly QaDataTarget[],
): boolean =>
  targets.some((target) => target.projectKey === projectKey && target.environment === environment && target.connected);
