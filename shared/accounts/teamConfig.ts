import { colorSchema, teamLabelSchema, workflowStateSchema } from '../board/board';
import { resultOf, trimmedText, z } from '../lib/schema';

/** A project as its settings page shows it: the page calls it a team. */

export const isValidColor = (text: string): boolean => colorSchema.safeParse(text).success;

export const teamMemberInfoSchema = z.object({
  avatarUrl: z.string().optional(),
  id: z.string(),
  displayName: z.string(),
  name: z.string(),
  active: z.boolean(),
});
export type TeamMemberInfo = z.infer<typeof teamMemberInfoSchema>;

/** What would move tickets on a pull request's events. The ticket server knows no such rules. */
export const gitAutomationSchema = z.object({
  id: z.string(),
  event: z.string(),
  stateName: z.string().nullable(),
  branchPattern: z.string().nullable(),
});

export const teamConfigSchema = z.object({
  /** The project's key. */
  id: z.string(),
  /** What its tickets' identifiers begin with. */
  key: z.string(),
  name: z.string(),
  description: z.string().nullable().default(null),
  issueCount: z.number(),
  states: z.array(workflowStateSchema),
  labels: z.array(teamLabelSchema),
  members: z.array(teamMemberInfoSchema),
  agent: z.object({ id: z.string(), name: z.string() }).nullable(),
  gitAutomations: z.array(gitAutomationSchema),
  fetchedAt: z.string(),
});
export type TeamConfig = z.infer<typeof teamConfigSchema>;

export const NAME_LENGTH_MAX = 80;
export const STATE_DESCRIPTION_MAX = 200;
const nameSchema = trimmedText(1, NAME_LENGTH_MAX);

export const createStatesInputSchema = z.object({
  teamId: z.string().min(1),
  states: z
    .array(
      z.object({
        name: nameSchema,
        type: z.enum(['triage', 'backlog', 'unstarted', 'started', 'completed', 'canceled', 'duplicate']),
        color: colorSchema,
        position: z.number(),
        description: trimmedText(0, STATE_DESCRIPTION_MAX).optional(),
      }),
    )
    .min(1)
    .max(30),
});
export type CreateStatesInput = z.infer<typeof createStatesInputSchema>;
export type StateType = CreateStatesInput['states'][number]['type'];

export const createLabelsInputSchema = z.object({
  teamId: z.string().min(1),
  labels: z
    .array(z.object({ name: nameSchema, color: colorSchema }))
    .min(1)
    .max(100),
});
export type CreateLabelsInput = z.infer<typeof createLabelsInputSchema>;

export const TEAM_NAME_MAX = 50;
export const TEAM_DESCRIPTION_MAX = 500;
export const updateTeamInputSchema = z.object({
  teamId: z.string().min(1),
  name: trimmedText(1, TEAM_NAME_MAX, {
    short: 'チーム名を入力してください',
    long: 'チーム名は50文字以内で入力してください',
  }),
  description: trimmedText(0, TEAM_DESCRIPTION_MAX, { long: '説明は500文字以内で入力してください' }),
});
export type UpdateTeamInput = z.infer<typeof updateTeamInputSchema>;

/** A project's name and description as the ticket server keeps them. */
export const projectProfileSchema = z.object({ name: z.string(), description: z.string().nullable() });

/** An accepted batch succeeds as a whole, whatever became of its items. */
export const batchCreateResultSchema = resultOf({
  created: z.array(z.string()),
  failed: z.array(z.object({ name: z.string(), error: z.string() })),
});
export type BatchCreateResult = z.infer<typeof batchCreateResultSchema>;

export const teamConfigResultSchema = resultOf({ config: teamConfigSchema });
export const updateTeamResultSchema = resultOf(projectProfileSchema.shape);
