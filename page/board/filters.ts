import { type BoardIssue, type BoardSnapshot, isSameAgent } from '#shared/board/board';

/** The value of the assignee filter for tickets that nobody, not even an agent, has taken. */
export const NOBODY = 'none';

export interface BoardFilter {
  query: string;
  /** A member, `NOBODY`, or null for everyone. */
  assigneeId: string | null;
  priority: number | null;
  labelName: string | null;
}

export const EMPTY_BOARD_FILTER: BoardFilter = { query: '', assigneeId: null, priority: null, labelName: null };

export const PRIORITY_OPTIONS = [
  { value: 0, label: 'なし' },
  { value: 1, label: '緊急' },
  { value: 2, label: '高' },
  { value: 3, label: '中' },
  { value: 4, label: '低' },
] as const;

/** The priorities that a card is marked with. */
export const PRIORITY_LABELS: Readonly<Partial<Record<number, string>>> = { 1: '緊急', 2: '高' };

export const isFilterActive = ({ query, assigneeId, priority, labelName }: BoardFilter): boolean =>
  query.trim() !== '' || assigneeId !== null || priority !== null || labelName !== null;

/** The tickets with the query in one of the texts that a card shows. */
function filterIssues(issues: readonly BoardIssue[], query: string): BoardIssue[] {
  const wanted = query.trim().toLowerCase();
  if (!wanted) return [...issues];
  const holds = (text: string | null | undefined) => Boolean(text?.toLowerCase().includes(wanted));
  return issues.filter(
    (issue) =>
      holds(issue.title) ||
      holds(issue.identifier) ||
      holds(issue.assigneeName) ||
      holds(issue.delegateName) ||
      issue.labels.some((label) => holds(label.name)),
  );
}

/** The project whose tickets are filtered. */
type Project = Pick<BoardSnapshot, 'teamId' | 'members'>;

function matchesAssigneeFilter(issue: BoardIssue, assigneeId: string, project: Project): boolean {
  if (assigneeId === NOBODY) return issue.assigneeId === null && issue.delegateId == null;
  if (issue.assigneeId === assigneeId || issue.delegateId === assigneeId) return true;
  const isAgent = project.members.some((member) => member.id === assigneeId && member.isAgent);
  return isAgent && isSameAgent(project.teamId, assigneeId, issue.delegateId);
}

export function applyBoardFilter(issues: readonly BoardIssue[], filter: BoardFilter, project: Project): BoardIssue[] {
  const { query, assigneeId, priority, labelName } = filter;
  return filterIssues(issues, query).filter(
    (issue) =>
      (assigneeId === null || matchesAssigneeFilter(issue, assigneeId, project)) &&
      (priority === null || issue.priority === priority) &&
      (labelName === null || issue.labels.some((label) => label.name === labelName)),
  );
}

/** The first list, then what only the second one has. */
export function mergeIssues(primary: readonly BoardIssue[], extra: readonly BoardIssue[]): readonly BoardIssue[] {
  if (extra.length === 0) return primary;
  const known = new Set(primary.map((issue) => issue.id));
  return [...primary, ...extra.filter((issue) => !known.has(issue.id))];
}
