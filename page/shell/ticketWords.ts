import {
  ASSIGNEE_LABEL_PREFIX,
  type BoardIssue,
  type BoardSnapshot,
  type IssueLabel,
  type WorkflowState,
} from '#shared/board/board';
import type { StateChange } from '#shared/board/issue';

/** The state in which a ticket waits for a person because the agent did not finish it. */
export const HUMAN_ACTION_STATE_NAME = '要人間対応';
/** The state in which an agent implements; every entry into it is one lap. */
export const IMPLEMENTATION_STATE_NAME = '実装中';
/** A label that begins with this asks a person to act. */
export const NEEDS_HUMAN_LABEL_PREFIX = '要対応';
/** In the order in which the new-ticket dialog offers them. */
export const ISSUE_KIND_LABEL_NAMES: readonly string[] = ['バグ', '機能追加', '調査', 'テスト'];
/** Asks that a person verifies the ticket before it is completed. */
export const HUMAN_VERIFY_LABEL_NAME = '人間検証あり';
/** Asks for the Claude Fable model in place of the usual one. */
export const FABLE_IMPLEMENTATION_LABEL_NAME = 'Fable実装';
export const SKIP_REVIEW_LABEL_NAME = 'レビューなしでマージ';

export const needsHumanAction = (issue: Pick<BoardIssue, 'labels'>): boolean =>
  issue.labels.some((label) => label.name.startsWith(NEEDS_HUMAN_LABEL_PREFIX));

/** The person whom a "担当:" label names. */
export function assigneeLabelName(labelName: string): string | undefined {
  if (!labelName.startsWith(ASSIGNEE_LABEL_PREFIX)) return undefined;
  return labelName.slice(ASSIGNEE_LABEL_PREFIX.length).trim() || undefined;
}

export const isFableImplementationLabel = (label: Pick<IssueLabel, 'name'>): boolean =>
  label.name === FABLE_IMPLEMENTATION_LABEL_NAME;

export const isSkipReviewLabel = (label: Pick<IssueLabel, 'name'>): boolean => label.name === SKIP_REVIEW_LABEL_NAME;

export const countImplementationLaps = (changes: readonly StateChange[]): number =>
  changes.filter((change) => change.toState === IMPLEMENTATION_STATE_NAME).length;

/** The board as it will look once the server has moved the ticket. */
export function moveIssueInSnapshot(
  snapshot: BoardSnapshot,
  issueId: string,
  stateId: WorkflowState['id'],
  now = new Date(),
): BoardSnapshot {
  const moved = (issue: BoardIssue) => ({ ...issue, stateId, updatedAt: now.toISOString() });
  return { ...snapshot, issues: snapshot.issues.map((issue) => (issue.id === issueId ? moved(issue) : issue)) };
}
