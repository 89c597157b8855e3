import { resultOf, z } from '../lib/schema';

/** "serial": one ticket at a time. "parallel": as many as the automation has room for. */
export const orderExecutionModeSchema = z.enum(['serial', 'parallel']);
export type OrderExecutionMode = z.infer<typeof orderExecutionModeSchema>;
const mode = orderExecutionModeSchema.default('serial');

/** A project's implementation order as the platform keeps it: the first ticket is taken up first. */
export const orderQueueSchema = z.object({
  updatedAt: z.string().catch(''),
  mode,
  queue: z.array(z.string()),
});
export type OrderQueue = z.infer<typeof orderQueueSchema>;

export const ORDER_ISSUE_LIMIT = 100;

export const orderIssueSchema = z.object({
  id: z.string(),
  identifier: z.string(),
  title: z.string(),
  stateName: z.string(),
  /** 0 none, 1 urgent, 2 high, 3 medium, 4 low. */
  priority: z.number().default(0),
  assigneeName: z.string().nullable().default(null),
});
export type OrderIssue = z.infer<typeof orderIssueSchema>;

export const orderPlanSchema = z.object({
  issues: z.array(orderIssueSchema),
  /** As stored: it may name tickets that are closed or gone. */
  queue: z.array(z.string()),
  mode,
});
export type OrderPlan = z.infer<typeof orderPlanSchema>;
export const orderPlanResultSchema = resultOf({ plan: orderPlanSchema });

const teamName = z.string().min(1);
export const orderPlanInputSchema = z.object({ teamName });
export type OrderPlanInput = z.infer<typeof orderPlanInputSchema>;

export const applyOrderInputSchema = z.object({
  teamName,
  orderedIdentifiers: z.array(z.string().regex(/^[A-Za-z]+-\d+$/)).max(ORDER_ISSUE_LIMIT),
  mode,
});
export type ApplyOrderInput = z.input<typeof applyOrderInputSchema>;
