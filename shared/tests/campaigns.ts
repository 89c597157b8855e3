import { resultOf, z } from '../lib/schema';
import { testProjectSchema } from './records';

/** Campaigns: the test centre runs the whole catalogue by itself, round after round. */

export const campaignUnitIdSchema = z.string().regex(/^[a-z0-9][a-z0-9-]{0,63}$/, 'テストユニットIDの形式が不正です');
/** A unit id, a colon and a case id. Lists of them travel joined by commas. */
export const campaignCaseSelectorSchema = z
  .string()
  .regex(/^[a-z0-9][a-z0-9-]{0,63}:[^,\s]{1,200}$/, 'ケースIDの形式が不正です');

export const canonicalVerdictSchema = z.enum([
  'ok',
  'ng_unfiled',
  'ng_filed',
  'unknown_retryable',
  'unknown_needs_triage',
  'deferred_external',
  'unexecuted',
]);
export type CanonicalVerdict = z.infer<typeof canonicalVerdictSchema>;

const count = z.int().min(0);
const percent = z.int().min(0).max(100);

export const integrationCampaignCaseSummarySchema = z.object({
  caseId: z.string().min(1),
  name: z.string().min(1),
  route: z.string().nullable(),
  verdict: z.enum(['ok', 'ng', 'unknown']),
  canonicalVerdict: canonicalVerdictSchema,
  attempts: count,
  notes: z.array(z.string()),
  /** The finding ticket, once one was filed. */
  issueId: z.string().nullable(),
});

/** How far the cases of a unit, or of the whole campaign, are. */
const caseCounts = {
  totalCases: count,
  processedCases: count,
  remainingCases: count,
  okCases: count,
  ngCases: count,
  unknownCases: count,
  deferredCases: count,
};

export const integrationCampaignUnitSummarySchema = z.object({
  unitId: z.string().min(1),
  ...caseCounts,
  unexecutedCases: count,
  progressPercent: percent,
  remainingCaseIds: z.array(z.string()),
  /** In the form that a run request takes. */
  dispatchCaseIds: z.array(z.string()),
  cases: z.array(integrationCampaignCaseSummarySchema),
});

export const integrationCampaignSummarySchema = z.object({
  campaignId: z.string().min(1),
  mode: z.enum(['shadow', 'enforce']),
  /** All but "active" are final. */
  status: z.enum(['active', 'completed', 'stopped', 'aborted']),
  stopReason: z.string().nullable(),
  seq: z.int().positive(),
  updatedAt: z.string().min(1),
  round: z.int().positive().nullable(),
  runCount: count,
  maxRuns: z.int().positive(),
  unitsPerRun: z.int().positive(),
  currentRequestId: z.string().nullable(),
  currentScopes: z.array(z.string()),
  ...caseCounts,
  progressPercent: percent,
  targetOrigin: z.string(),
  firebaseProjectId: z.string(),
  runUrl: z.url().nullable(),
  units: z.array(integrationCampaignUnitSummarySchema).default([]),
});
export type IntegrationCampaign = z.infer<typeof integrationCampaignSummarySchema>;
export const integrationCampaignsResultSchema = resultOf({ campaigns: z.array(integrationCampaignSummarySchema) });

const selectors = z.array(campaignCaseSelectorSchema).max(2000).default([]);
/** What an input of the platform's workflow may hold. */
const JOINED_MAX = 60_000;

export const startIntegrationCampaignInputSchema = z
  .object({
    teamName: testProjectSchema,
    targetUrl: z.url({ protocol: /^https$/, error: 'HTTPSの検証環境を指定してください' }),
    units: z.array(campaignUnitIdSchema).min(1).max(100),
    /** Cases that already have a verdict. */
    judgedCases: selectors,
    judgedOkCases: selectors,
    judgedNgCases: selectors,
    unitsPerRun: z.int().min(1).max(8).default(8),
    maxRuns: z.int().min(1).max(30).default(30),
  })
  .superRefine((input, context) => {
    const problem = (field: keyof typeof input, message: string) =>
      context.addIssue({ code: 'custom', path: [field], message });
    for (const field of ['judgedCases', 'judgedOkCases', 'judgedNgCases'] as const) {
      if (input[field].join().length > JOINED_MAX) {
        problem(field, '判定済みケースがGitHub Actionsの入力上限を超えています');
      }
    }
    const ok = new Set(input.judgedOkCases);
    for (const selector of new Set(input.judgedNgCases)) {
      if (ok.has(selector)) problem('judgedNgCases', `OK/NG判定が競合しています: ${selector}`);
    }
    const typed = [
      ...input.judgedOkCases.map((selector) => `ok@${selector}`),
      ...input.judgedNgCases.map((selector) => `ng@${selector}`),
    ];
    if (typed.join().length > JOINED_MAX) {
      problem('judgedCases', '型付き判定済みケースがGitHub Actionsの入力上限を超えています');
    }
  });
export type StartIntegrationCampaignInput = z.input<typeof startIntegrationCampaignInputSchema>;

/** A campaign that was asked for. The run that launches it may not be known right away. */
export const startedCampaignSchema = z.object({
  campaignId: z.string().min(1),
  runUrl: z.url().nullable().default(null),
});
export const startIntegrationCampaignResultSchema = resultOf(startedCampaignSchema.shape);

export const stopIntegrationCampaignInputSchema = z.object({
  teamName: testProjectSchema,
  campaignId: z.string().regex(/^[a-zA-Z0-9][a-zA-Z0-9_-]{2,63}$/, 'campaignIdの形式が不正です'),
});
export type StopIntegrationCampaignInput = z.input<typeof stopIntegrationCampaignInputSchema>;
/** The run that stops the campaign shows up in the platform's list after a while. */
export const stoppedCampaignSchema = z.object({ runUrl: z.url().nullable().default(null) });
export const stopIntegrationCampaignResultSchema = resultOf(stoppedCampaignSchema.shape);
