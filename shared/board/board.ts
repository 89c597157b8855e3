import { PLATFORM_ORIGIN } from '../core/platform';
import { ownEntry } from '../lib/lookup';
import { resultOf, trimmedText, z } from '../lib/schema';
import { steadyList } from '../lib/steadyList';

export const TEAM_NAME = 'PelorinTeam';
export const COMPLETED_VISIBLE_DAYS = 7;
export const COMPLETED_VISIBLE_DAYS_MAX = 365;
/** The periods that the settings page offers. */
export const COMPLETED_VISIBLE_DAYS_OPTIONS: readonly number[] = [3, 7, 14, 30, 60, 90];
const COMPLETED_ISSUE_LIMIT = 50;
export const CANCELED_ISSUE_LIMIT = 50;

/** How many completed tickets the board shows: a longer period shows more. */
export function completedIssueLimitFor(completedVisibleDays: number): number {
  if (completedVisibleDays <= 7) return COMPLETED_ISSUE_LIMIT;
  return completedVisibleDays <= 30 ? COMPLETED_ISSUE_LIMIT * 2 : COMPLETED_ISSUE_LIMIT * 3;
}

/** A label that names a person in charge without making them the ticket's assignee. */
export const ASSIGNEE_LABEL_PREFIX = '担当:';
export const ASSIGNEE_LABEL_COLOR = '#6e7a87';
/** The implementation agent's name where the ticket server gives none. */
export const AGENT_DISPLAY_NAME = 'tavin-dev-ops エージェント';
const PROJECT_AGENT_ID_PREFIX = 'agent:';

export const workflowStateSchema = z.object({
  id: z.string(),
  name: z.string(),
  /** triage, backlog, unstarted, started, completed, canceled, duplicate; unknown kinds are accepted. */
  type: z.string(),
  position: z.number(),
  color: z.string(),
});
export type WorkflowState = z.infer<typeof workflowStateSchema>;

export const issueLabelSchema = z.object({
  name: z.string(),
  color: z.string(),
});
export type IssueLabel = z.infer<typeof issueLabelSchema>;

export const teamLabelSchema = z.object({
  id: z.string(),
  name: z.string(),
  color: z.string(),
});
export type TeamLabel = z.infer<typeof teamLabelSchema>;

export const teamMemberSchema = z.object({
  avatarUrl: z.string().optional(),
  id: z.string(),
  displayName: z.string(),
  name: z.string(),
  isAgent: z.boolean(),
});
export type TeamMember = z.infer<typeof teamMemberSchema>;

export const boardIssueSchema = z.object({
  id: z.string(),
  identifier: z.string(),
  title: z.string(),
  /** 0 none, 1 urgent, 2 high, 3 medium, 4 low. */
  priority: z.number(),
  updatedAt: z.string(),
  url: z.string(),
  stateId: z.string(),
  assigneeId: z.string().nullable(),
  assigneeName: z.string().nullable(),
  delegateId: z.string().nullable().optional(),
  delegateName: z.string().nullable().optional(),
  labels: z.array(issueLabelSchema),
  parentId: z.string().nullable().default(null),
  parentIdentifier: z.string().nullable().default(null),
  parentTitle: z.string().nullable().default(null),
});
export type BoardIssue = z.infer<typeof boardIssueSchema>;

export const boardSnapshotSchema = z.object({
  /** The project key, in both fields. */
  teamId: z.string(),
  teamName: z.string(),
  fetchedAt: z.string(),
  states: z.array(workflowStateSchema),
  issues: steadyList(boardIssueSchema),
  labels: z.array(teamLabelSchema),
  members: z.array(teamMemberSchema),
});
export type BoardSnapshot = z.infer<typeof boardSnapshotSchema>;

/** The board as it will look once the server has moved the ticket. The other tickets stay the same records. */
export function moveIssueInSnapshot(
  snapshot: BoardSnapshot,
  issueId: string,
  stateId: string,
  now = new Date(),
): BoardSnapshot {
  const moved = (issue: BoardIssue) => ({ ...issue, stateId, updatedAt: now.toISOString() });
  return { ...snapshot, issues: snapshot.issues.map((issue) => (issue.id === issueId ? moved(issue) : issue)) };
}

export const teamInfoSchema = z.object({ id: z.string(), name: z.string() });
export type TeamInfo = z.infer<typeof teamInfoSchema>;

export const issueFormOptionsSchema = z.object({
  teamId: z.string(),
  teamName: z.string(),
  states: z.array(workflowStateSchema),
  labels: z.array(teamLabelSchema),
  members: z.array(teamMemberSchema),
  /** Tickets offered as parents. */
  issues: z.array(boardIssueSchema).default([]),
});
export type IssueFormOptions = z.infer<typeof issueFormOptionsSchema>;

const completedVisibleDays = z.int().min(1).max(COMPLETED_VISIBLE_DAYS_MAX);
export const boardFetchInputSchema = z.union([
  z.string().trim().min(1),
  z.object({
    teamName: z.string().trim().min(1),
    completedVisibleDays: completedVisibleDays.optional(),
  }),
]);
export type BoardFetchInput = z.infer<typeof boardFetchInputSchema>;

export function normalizeBoardFetchInput(input: BoardFetchInput): {
  teamName: string;
  completedVisibleDays: number;
} {
  const { teamName, completedVisibleDays } = typeof input === 'string' ? { teamName: input } : input;
  return {
    teamName,
    completedVisibleDays: completedVisibleDays ?? COMPLETED_VISIBLE_DAYS,
  };
}

export const colorSchema = z.string().regex(/^#[0-9a-fA-F]{6}$/);

export const createLabelInputSchema = z.object({
  teamId: z.string().min(1),
  name: trimmedText(1, 80),
  color: colorSchema,
});
export type CreateLabelInput = z.infer<typeof createLabelInputSchema>;

export const searchIssuesInputSchema = z.object({
  teamName: trimmedText(1, 50),
  query: trimmedText(2, 200, { short: '検索語は2文字以上で入力してください' }),
});
export type SearchIssuesInput = z.infer<typeof searchIssuesInputSchema>;

export const teamsListResultSchema = resultOf({
  teams: z.array(teamInfoSchema),
});
export const issueFormOptionsResultSchema = resultOf({
  options: issueFormOptionsSchema,
});
export const createLabelResultSchema = resultOf({ label: teamLabelSchema });
export const issueSearchResultSchema = resultOf({
  issues: z.array(boardIssueSchema),
});
export const boardFetchResultSchema = resultOf({
  snapshot: boardSnapshotSchema,
});
export const apiKeySaveResultSchema = resultOf({ viewerName: z.string() });
export const teamAgentResultSchema = resultOf({
  agent: z.object({ id: z.string(), name: z.string() }),
});

const STATE_TYPE_RANK: Readonly<Record<string, number>> = {
  triage: 0,
  backlog: 1,
  unstarted: 2,
  started: 3,
  completed: 4,
  canceled: 5,
  duplicate: 6,
};
const UNKNOWN_TYPE_RANK = 9;

const CANONICAL_STATE_ORDER: Readonly<Record<string, number>> = {
  課題発生: 0,
  未対応: 1,
  要人間対応: 2,
  実装中: 3,
  レビュー中: 4,
  検証中: 5,
  リバート: 6,
  完了: 7,
};

/** The standard states come first, whatever their kind; the others follow by kind. */
const stateRank = (state: Pick<WorkflowState, 'name' | 'type'>): number =>
  ownEntry(CANONICAL_STATE_ORDER, state.name) ??
  100 + 10 * (ownEntry(STATE_TYPE_RANK, state.type) ?? UNKNOWN_TYPE_RANK);

export const sortStates = (states: readonly WorkflowState[]): WorkflowState[] =>
  states.toSorted((a, b) => stateRank(a) - stateRank(b) || a.position - b.position);

/** The board's columns, and the states in which a ticket may be created. */
export const creatableStates = (states: readonly WorkflowState[]): WorkflowState[] =>
  sortStates(states).filter((state) => state.type !== 'duplicate');
export const visibleStates = creatableStates;

export function defaultCreateState(states: readonly WorkflowState[]): WorkflowState | undefined {
  const offered = creatableStates(states);
  return offered.find((state) => state.type === 'backlog') ?? offered[0];
}

/** The kinds of state in which a ticket is done with. */
export const CLOSED_STATE_TYPES: ReadonlySet<string> = new Set(['completed', 'canceled']);

/** Newest first. Times are compared as the texts they are. */
export function byUpdatedDesc(a: { updatedAt: string }, b: { updatedAt: string }): number {
  if (a.updatedAt === b.updatedAt) return 0;
  return a.updatedAt < b.updatedAt ? 1 : -1;
}

export const toAssigneeLabelName = (personName: string) => `${ASSIGNEE_LABEL_PREFIX}${personName.trim()}`;

export const isSamePerson = (name: string | null | undefined, other: string): boolean =>
  Boolean(name?.trim()) && name?.trim() === other.trim();

export const agentMemberId = (projectKey: string) => `${PROJECT_AGENT_ID_PREFIX}${projectKey}`;
export const isAgentMemberId = (memberId: string | null | undefined): boolean =>
  Boolean(memberId?.startsWith(PROJECT_AGENT_ID_PREFIX));

/**
 * Whether a ticket is delegated to this agent of the project. Tickets always name the agent by its
 * virtual member id; the project's member list may know it under another.
 */
export const isSameAgent = (projectKey: string, agentId: string, delegateId: string | null | undefined): boolean =>
  delegateId != null && (delegateId === agentId || delegateId === agentMemberId(projectKey));

export const ticketUrl = (identifier: string) => `${PLATFORM_ORIGIN}/t/${encodeURIComponent(identifier)}`;
