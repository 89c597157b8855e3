/*
 * Defines the shapes in which a project's health is checked and stored. Workflow, tests and
 * automation each extend one common signal of tone, label and detail. A stored project joins these
 * three with an overall tone and, at times, an assessment that holds summaries and next actions.
 * Two kinds of snapshot wrap the projects: one carries the full health, the other the assessments
 * alone. The types are inferred from the schemas, so a changed field changes both the check and
 * the type.
 */
import { z } from '../lib/schema';

/** How a project stands, in signals that are put together from several readings, and what that means for people. */

const count = z.int().min(0);
/**
 * Whole numbers only: 66.7 is refused, so a computed share must be rounded first.
 */
const percent = z.int().min(0).max(100);
const text = z.string().min(1);

export const healthToneSchema = z.enum(['healthy', 'running', 'warning', 'danger', 'stopped', 'unknown']);
export type HealthTone = z.infer<typeof healthToneSchema>;

/**
 * Label and detail may be empty here, unlike the texts of an assessment.
 */
export const healthSignalSchema = z.object({ tone: healthToneSchema, label: z.string(), detail: z.string() });

/**
 * Null and 0 are both accepted and stay distinct: a count that is not known need not pass for
 * none.
 */
export const workflowHealthSchema = healthSignalSchema.extend({
  runnerCount: count.nullable(),
  vmCount: count.nullable(),
});
export type WorkflowHealth = z.infer<typeof workflowHealthSchema>;

/**
 * Progress may be a fraction here, while the summary in an assessment takes whole percents. 66.7
 * passes here but must be rounded before it goes there.
 */
export const testHealthSchema = healthSignalSchema.extend({
  progress: z.number().min(0).max(100).nullable(),
  completed: count.nullable(),
  total: count.nullable(),
  /** Cases that a person should look at. */
  attention: count,
  active: z.boolean(),
});
export type TestHealth = z.infer<typeof testHealthSchema>;

export const automationHealthSchema = healthSignalSchema.extend({
  incidentCount: count,
  runUrl: z.url().nullable(),
  lastProgressAt: z.string().nullable(),
});
export type AutomationHealth = z.infer<typeof automationHealthSchema>;

/**
 * Each count is checked by itself. Nothing here compares `completed` with `total`, so whoever
 * fills the summary keeps them consistent.
 */
export const ticketProgressSummarySchema = z.object({
  available: z.boolean(),
  /** Null without a ticket to count. */
  progress: percent.nullable(),
  completed: count,
  total: count,
  active: count,
  inProgress: count,
  /** They wait for a person. */
  blocked: count,
  /** Nobody has touched them for days. */
  stale: count,
});
export type TicketProgressSummary = z.infer<typeof ticketProgressSummarySchema>;

/**
 * `pendingDeploy` has three values: null is neither true nor false, so a plain truth test would
 * merge it with false.
 */
export const gitDeliverySummarySchema = z.object({
  available: z.boolean(),
  activeRuns: count,
  pendingDeploy: z.boolean().nullable(),
  /** Since the last deployment that succeeded. */
  deployFailures: count,
  lastActivityAt: z.string().nullable(),
  lastDeployAt: z.string().nullable(),
});
export type GitDeliverySummary = z.infer<typeof gitDeliverySummarySchema>;

export const testDeliverySummarySchema = z.object({
  tone: healthToneSchema,
  label: text,
  progress: percent.nullable(),
  attention: count,
  active: z.boolean(),
});

export const projectNextActionKindSchema = z.enum([
  'blocked_tickets',
  'restore_automation',
  'test_infrastructure',
  'deploy_failures',
  'workflow_runner',
  'test_attention',
  'pending_deploy',
]);

/** "required": something stands still until a person acts. */
export const projectNextActionLevelSchema = z.enum(['required', 'review']);

export const projectNextActionSchema = z.object({
  kind: projectNextActionKindSchema,
  level: projectNextActionLevelSchema,
  /** What to do. */
  title: text,
  /** Why now. */
  reason: text,
  /** How many things it is about; null where there is nothing to count. */
  count: count.nullable(),
});
export type ProjectNextAction = z.infer<typeof projectNextActionSchema>;

/**
 * A longer list is refused, not cut: whoever collects the actions must shorten it to three, or the
 * whole assessment fails.
 */
export const NEXT_ACTIONS_MAX = 3;

export const projectManagerStatusSchema = z.enum(['at_risk', 'watch', 'on_track', 'idle', 'paused', 'insufficient']);
export type ProjectManagerStatus = z.infer<typeof projectManagerStatusSchema>;

/**
 * Status and tone are separate fields, and no rule here ties one to the other.
 */
export const projectManagerAssessmentSchema = z.object({
  status: projectManagerStatusSchema,
  tone: healthToneSchema,
  headline: text,
  comment: text,
  actions: z.array(projectNextActionSchema).max(NEXT_ACTIONS_MAX),
  tickets: ticketProgressSummarySchema,
  tests: testDeliverySummarySchema,
  git: gitDeliverySummarySchema,
});
export type ProjectManagerAssessment = z.infer<typeof projectManagerAssessmentSchema>;

/**
 * `management` may be null but not left out. `checkedAt` must be in UTC with a closing Z; a time
 * with an offset such as +09:00 is refused.
 */
export const storedProjectHealthSchema = z.object({
  teamName: text,
  overall: healthToneSchema,
  workflow: workflowHealthSchema,
  tests: testHealthSchema,
  automation: automationHealthSchema,
  /** Made once a day; null in the checks between. */
  management: projectManagerAssessmentSchema.nullable(),
  checkedAt: z.iso.datetime(),
});
export type StoredProjectHealth = z.infer<typeof storedProjectHealthSchema>;

export const projectHealthTriggerSchema = z.enum(['initial', 'poll', 'scheduled', 'manual']);
export type ProjectHealthTrigger = z.infer<typeof projectHealthTriggerSchema>;

/**
 * Data with another version number fails the check, and so does a snapshot in which a single
 * project is malformed. A change of the stored shape therefore affects snapshots already written.
 */
export const projectHealthSnapshotSchema = z.object({
  version: z.literal(1),
  checkedAt: z.iso.datetime(),
  trigger: projectHealthTriggerSchema,
  projects: z.array(storedProjectHealthSchema),
});
export type ProjectHealthSnapshot = z.infer<typeof projectHealthSnapshotSchema>;

/**
 * An assessment is required for each project listed, whereas a stored project may have null in its
 * place.
 */
export const projectManagerCommentSnapshotSchema = z.object({
  version: z.literal(1),
  commentedAt: z.iso.datetime(),
  projects: z.array(z.object({ teamName: text, assessment: projectManagerAssessmentSchema })),
});
export type ProjectManagerCommentSnapshot = z.infer<typeof projectManagerCommentSnapshotSchema>;
