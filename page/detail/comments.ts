import type { WorkflowState } from '#shared/board/board';
import type { IssueComment, IssueDetail } from '#shared/board/issue';
import { HUMAN_ACTION_STATE_NAME } from '#shared/board/states';

/** What outside systems post to a ticket about themselves. Nobody reads it as a comment. */
const SYSTEM_NOTICE_PATTERNS: readonly { author: string; body: RegExp }[] = [
  { author: 'linear', body: /^this thread is for an agent session with\b/i },
  { author: 'github', body: /^this comment thread is synced to a corresponding .*github issue/i },
];

export const isSystemNoticeComment = ({ authorName, body }: Pick<IssueComment, 'authorName' | 'body'>): boolean =>
  SYSTEM_NOTICE_PATTERNS.some(
    (notice) => notice.author === authorName.trim().toLowerCase() && notice.body.test(body.trim()),
  );

export const visibleComments = (comments: readonly IssueComment[]): IssueComment[] =>
  comments.filter((comment) => !isSystemNoticeComment(comment));

export const latestCommentOf = (comments: readonly IssueComment[]): IssueComment | null =>
  comments.reduce<IssueComment | null>(
    (latest, comment) => (latest && latest.createdAt >= comment.createdAt ? latest : comment),
    null,
  );

/** A comment in one line: its first words, without the signs of headings, quotations and lists. */
export function commentSummary(body: string, maxLength = 80): string {
  const lines = body.split('\n').map((line) => line.replace(/^[#>\-*\s]+/u, '').trim());
  const first = [...(lines.find((line) => line !== '') ?? '')];
  return first.length > maxLength ? `${first.slice(0, maxLength).join('')}…` : first.join('');
}

/** Whether something happens to a ticket in this state, or waits for a person. */
export const isActiveFlowState = ({ type, name }: Pick<WorkflowState, 'type' | 'name'>): boolean =>
  type === 'started' || name === HUMAN_ACTION_STATE_NAME;

export function issueAssigneeNames({ assigneeName }: Pick<IssueDetail, 'assigneeName'>): string[] {
  const name = assigneeName?.trim();
  return name ? [name] : [];
}
