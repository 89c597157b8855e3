import { failedResultSchema, resultOf, z } from '../lib/schema';
import { ticketOfProjectSchema } from './plan';

const rescueChoiceSchema = z.object({
  id: z.string(),
  label: z.string(),
  answer: z.string(),
  impact: z.string(),
  /** Why the ticket stays blocked with this choice. */
  blocker: z.string().optional(),
});

/** Something that is still open, and that a person settles. */
export const rescueRequirementSchema = z.object({
  /** The key of its answer. */
  id: z.string(),
  kind: z.enum(['decision', 'approval', 'external']),
  question: z.string(),
  recommendedAnswer: z.string().nullable(),
  scope: z.string().optional(),
  choices: z.array(rescueChoiceSchema).optional(),
  recommendedChoiceId: z.string().optional(),
  /** Who must do what outside the console, and how that is verified. */
  ownerAction: z.object({ owner: z.string(), action: z.string(), verification: z.string() }).optional(),
});
export type RescueRequirement = z.infer<typeof rescueRequirementSchema>;

/** Whether an agent can go on with a ticket that it gave up, and what must be settled before. */
export const rescueReadinessSchema = z.object({
  disposition: z.enum(['human_required', 'resume_implementation']),
  requirements: z.array(rescueRequirementSchema),
  resolution: z
    .object({
      policy: z.string(),
      scope: z.string(),
      outcome: z.string(),
      requiresHumanMerge: z.boolean(),
      requiresNoDeployment: z.boolean(),
    })
    .optional(),
  reviewed: z.boolean(),
  sourceRevision: z.string().nullable(),
  /** The run that worked this out. */
  generationId: z.string().nullable(),
});
export type RescueReadiness = z.infer<typeof rescueReadinessSchema>;

const generatedRescueSchema = z.object({
  issueId: z.string().min(1),
  /** How often an agent had begun when this was written. */
  laps: z.int().min(0),
  /** Why the ticket is stuck. */
  diagnosis: z.string().nullable(),
  recommendation: z.string().min(1),
  readiness: rescueReadinessSchema.optional(),
  stale: z.boolean().optional(),
});

/** The advice about a stuck ticket that the platform shares with everybody. */
export const sharedRescueSchema = generatedRescueSchema.extend({ capturedAt: z.string(), by: z.string() });
export type SharedRescue = z.infer<typeof sharedRescueSchema>;

export const publishRescueInputSchema = generatedRescueSchema.extend({
  teamName: ticketOfProjectSchema.shape.teamName,
});
export type PublishRescueInput = z.infer<typeof publishRescueInputSchema>;

export const generateRescueInputSchema = ticketOfProjectSchema.extend({
  laps: z.int().min(0).max(10_000),
  force: z.boolean().default(false),
});
export type GenerateRescueInput = z.input<typeof generateRescueInputSchema>;

/** Whether an agent can be sent back to the ticket now, and the state of things on which a person decides that. */
export const rescuePreflightSchema = z.object({
  version: z.number(),
  changeSeq: z.number(),
  sourceRevision: z.string(),
  execution: z
    .object({
      execution_id: z.string(),
      status: z.string(),
      error_code: z.string().nullable(),
      updated_at: z.string(),
      created_at: z.string(),
    })
    .nullable(),
  blockers: z.array(z.string()),
  confirmations: z.array(z.object({ id: z.string(), question: z.string(), detail: z.string() })).default([]),
  delegateBlockers: z.array(z.string()).optional(),
  continuation: z.string().optional(),
  operationRevision: z.string().optional(),
  /** By requirement, from the decision before. */
  previousAnswers: z.record(z.string(), z.string()).optional(),
  previousDecisionAt: z.string().nullish(),
});
export type RescuePreflight = z.infer<typeof rescuePreflightSchema>;

/** Sends an agent back to the ticket. The server takes one request id only once. */
export const rescueSubmissionSchema = z.object({
  issueId: z.string().min(1),
  requestId: z.uuid(),
  version: z.int().positive(),
  changeSeq: z.int().min(0),
  sourceRevision: z.string(),
  generationId: z.string(),
  executionId: z.string(),
  executionUpdatedAt: z.string(),
  /** What the agent is to follow. */
  policy: z.string().min(1),
  answers: z.record(z.string(), z.string()),
  fableEnabled: z.boolean(),
  acknowledgeSideEffects: z.literal(true),
  deploymentPauseSelected: z.boolean().optional(),
  deploymentPauseAcknowledged: z.boolean().optional(),
  guided: z.boolean().optional(),
  delegate: z.boolean().optional(),
  operationRevision: z.string().optional(),
});
export type RescueSubmission = z.infer<typeof rescueSubmissionSchema>;

export const rescueAcceptedSchema = z.object({
  status: z.literal('resume_requested'),
  requestId: z.string(),
  /** A newer execution than this one is the resumed work. */
  previousExecutionId: z.string(),
});
export type RescueAccepted = z.infer<typeof rescueAcceptedSchema>;

export const sharedRescueResultSchema = resultOf({ shared: sharedRescueSchema.nullable() });
export const rescuePreflightResultSchema = resultOf({ data: rescuePreflightSchema });
export const rescueSubmitResultSchema = z.discriminatedUnion('ok', [
  z.object({ ok: z.literal(true), data: rescueAcceptedSchema }),
  /** Uncertain: the server may have taken the request all the same. */
  failedResultSchema.extend({ uncertain: z.boolean().optional() }),
]);
