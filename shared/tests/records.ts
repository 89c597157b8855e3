import { resultOf, trimmedText, z } from '../lib/schema';
import { site } from '../site';

/** The screen that tests open when neither the request nor the catalogue names one. */
export const DEFAULT_TEST_TARGET_URL = site.TEST_TARGET_URL;

function isPlainWebAddress(text: string): boolean {
  if (!URL.canParse(text)) return false;
  const url = new URL(text);
  return ['https:', 'http:'].includes(url.protocol) && !url.username && !url.password;
}

export const targetUrlSchema = z
  .string()
  .refine((text) => URL.canParse(text), '対象画面のURLを入力してください')
  .max(2000)
  .refine(isPlainWebAddress, '認証情報を含まないHTTP(S)のURLを入力してください');

/** One unit of the catalogue. A spec kept in several files is named by its folder. */
export const testUnitSchema = z
  .object({
    id: z.string().min(1),
    name: z.string().min(1),
    description: z.string().default(''),
    specDoc: z.string().nullable().default(null),
    specDir: z.string().nullable().default(null),
    codePaths: z.array(z.string()).default([]),
    executor: z.enum(['playwright', 'llm']),
    /** False: in preparation, cannot be chosen. */
    enabled: z.boolean().default(false),
    caseCount: z.int().nullable().default(null),
  })
  .transform(({ specDir, ...unit }) => ({
    ...unit,
    specDoc: unit.specDoc ?? specDir,
  }));
export type TestUnit = z.infer<typeof testUnitSchema>;

export const testManifestSchema = z.object({
  schemaVersion: z.int(),
  description: z.string().optional(),
  targetUrl: z.url().nullable().default(null),
  units: z.array(testUnitSchema).min(1),
});
export type TestManifest = z.infer<typeof testManifestSchema>;

/** The project that a request is about; null for the one chosen in the settings. */
export const testProjectSchema = trimmedText(1, 50).nullable().default(null);

export const runIntegrationTestInputSchema = z.object({
  scopes: z.array(z.string().min(1)).min(1, 'テストする機能を1つ以上選択してください'),
  targetUrl: z.url().default(DEFAULT_TEST_TARGET_URL),
  teamName: testProjectSchema,
  /** Case ids, or a unit id followed by ":*"; empty for all cases. */
  cases: z.array(z.string().min(1)).default([]),
  /** Made by the page, so that progress reaches the right run when runs overlap. */
  requestId: z.uuid().nullable().default(null),
});
export type RunIntegrationTestInput = z.input<typeof runIntegrationTestInputSchema>;

export const integrationCaseSchema = z.object({
  caseId: z.string().min(1),
  name: z.string().min(1),
  route: z.string().nullable().default(null),
  verdict: z.enum(['ok', 'ng', 'unknown']),
  details: z.array(z.string()).default([]),
  notes: z.array(z.string()).default([]),
  screenshots: z.array(z.string()).default([]),
});
export type IntegrationCase = z.infer<typeof integrationCaseSchema>;

export const integrationUnitResultSchema = z.object({
  unitId: z.string().min(1),
  unitName: z.string().min(1),
  cases: z.array(integrationCaseSchema),
});
export type IntegrationUnitResult = z.infer<typeof integrationUnitResultSchema>;

const count = z.int().min(0);
export const integrationLiveVerdictCountsSchema = z.object({
  ok: count,
  ng: count,
  unknown: count,
});
export type VerdictCounts = z.infer<typeof integrationLiveVerdictCountsSchema>;

const liveProgress = {
  /** Null when the progress cannot be read. */
  completed: z.int().nullable(),
  /** Distinct cases judged ok or ng. */
  resolved: z.int().nullable().optional(),
  verdictCounts: integrationLiveVerdictCountsSchema.nullable().optional(),
  total: z.int().nullable(),
  current: z.string().nullable(),
  /** Newest first. */
  recent: z.array(z.string()),
};

/** The progress of one parallel job. */
export const integrationLiveStreamSchema = z.object({
  key: z.string().min(1),
  ...liveProgress,
});

export const integrationLiveProgressSchema = z.object({
  ...liveProgress,
  streams: z.array(integrationLiveStreamSchema).optional(),
  logTail: z.string().optional(),
});
export type IntegrationLiveProgress = z.infer<typeof integrationLiveProgressSchema>;

export const integrationProgressSchema = z.object({
  stage: z.enum(['dispatch', 'queued', 'running', 'download']),
  runUrl: z.string().nullable(),
  requestId: z.string().nullable().default(null),
  live: integrationLiveProgressSchema.nullable().default(null),
});
export type IntegrationProgress = z.infer<typeof integrationProgressSchema>;

export const integrationRunOutcomeSchema = z.object({
  runStatus: z.string(),
  infraStatus: z.string(),
  failureSummary: z.string().nullable(),
  ok: z.int(),
  ng: z.int(),
  unknown: z.int(),
});

export const integrationRunSummarySchema = z.object({
  runId: z.int(),
  requestId: z.string(),
  scopes: z.array(z.string()).default([]),
  status: z.string(),
  conclusion: z.string().nullable(),
  runUrl: z.string(),
  createdAt: z.string(),
  label: z.string().optional(),
  /** Sent by the verdict ledger, or started by a person. */
  origin: z.enum(['ledger', 'manual']).optional(),
  caseCount: z.int().optional(),
  outcome: integrationRunOutcomeSchema.nullable().optional(),
});
export type IntegrationRunSummary = z.infer<typeof integrationRunSummarySchema>;

export const testManifestResultSchema = resultOf({
  manifest: testManifestSchema,
  warning: z.string().nullable(),
});
export const testSpecResultSchema = resultOf({
  path: z.string(),
  markdown: z.string(),
});
export const integrationRunResultSchema = resultOf({
  runUrl: z.string().nullable(),
  target: z.string(),
  units: z.array(integrationUnitResultSchema),
  /** Screenshot names to data addresses. */
  screenshotData: z.record(z.string(), z.string()).default({}),
});
export type IntegrationRunResult = Omit<Extract<z.infer<typeof integrationRunResultSchema>, { ok: true }>, 'ok'>;
export const integrationRunsResultSchema = resultOf({ runs: z.array(integrationRunSummarySchema) });
/** Null for a run that has no progress to tell. */
export const integrationLiveResultSchema = resultOf({ live: integrationLiveProgressSchema.nullable() });
