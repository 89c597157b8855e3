import { resultOf, trimmedText, z } from '../lib/schema';

/** The ticket whose plan or rescue is meant. Whether the platform has any depends on its project. */
export const ticketOfProjectSchema = z.object({ issueId: z.string().min(1), teamName: trimmedText(1, 50) });
export type TicketOfProject = z.infer<typeof ticketOfProjectSchema>;

export const PLAN_NOTE_MAX = 2000;

export const planDecisionSchema = z.enum(['approve', 'reject']);
export type PlanDecision = z.infer<typeof planDecisionSchema>;

/** What an agent means to do with a ticket, where a person must agree first. */
export const sharedPlanSchema = z.object({
  issueId: z.string().min(1),
  identifier: z.string(),
  /** The agent's run that wrote the plan. */
  executionId: z.string(),
  reason: z.enum(['plan_needs_approval', 'split_proposal_requires_approval']),
  /** Markdown. */
  planText: z.string().nullable(),
  /** JSON. */
  splitProposal: z.string().nullable(),
  status: z.enum(['pending', 'approved', 'rejected']),
  createdAt: z.string(),
  decidedAt: z.string().nullable(),
  decidedBy: z.string().nullable(),
  /** What was said with the decision. */
  note: z.string().nullable(),
});
export type SharedPlan = z.infer<typeof sharedPlanSchema>;

export const decidePlanInputSchema = ticketOfProjectSchema.extend({
  decision: planDecisionSchema,
  note: trimmedText(0, PLAN_NOTE_MAX).optional(),
});
export type DecidePlanInput = z.infer<typeof decidePlanInputSchema>;

export const sharedPlanResultSchema = resultOf({ plan: sharedPlanSchema.nullable() });
export const planDecisionResultSchema = resultOf({ plan: sharedPlanSchema });
