import {
  type BoardIssue,
  byUpdatedDesc,
  CLOSED_STATE_TYPES,
  COMPLETED_VISIBLE_DAYS,
  sortStates,
  type WorkflowState,
} from '#shared/board/board';

const DAY_MS = 24 * 60 * 60 * 1000;

/** Columns of finished work show only what changed lately. */
export const isRecentOnlyState = (state: Pick<WorkflowState, 'type'>): boolean => CLOSED_STATE_TYPES.has(state.type);

/** The tickets of one column, newest first. */
export function issuesForState(
  issues: readonly BoardIssue[],
  state: WorkflowState,
  now: number,
  includeAllCompleted = false,
  visibleDays = COMPLETED_VISIBLE_DAYS,
): BoardIssue[] {
  const oldest = includeAllCompleted || !isRecentOnlyState(state) ? null : now - visibleDays * DAY_MS;
  return issues
    .filter((issue) => issue.stateId === state.id && (oldest === null || Date.parse(issue.updatedAt) >= oldest))
    .sort(byUpdatedDesc);
}

export interface SubIssue {
  issue: BoardIssue;
  /** Null when the board does not know the ticket's state. */
  state: WorkflowState | null;
}

/** Sorts PEL-9 before PEL-10. */
const byNumber = new Intl.Collator('ja', { numeric: true });

/** The sub-tickets of each parent, in the order of the board's states, then by number. */
export function subIssuesByParent(
  issues: readonly BoardIssue[],
  states: readonly WorkflowState[],
): Map<string, SubIssue[]> {
  const sorted = sortStates(states);
  const places = new Map(sorted.map((state, place) => [state.id, { state, place }]));
  const placeOf = ({ issue }: SubIssue) => places.get(issue.stateId)?.place ?? sorted.length;

  const families = new Map<string, SubIssue[]>();
  for (const issue of issues) {
    if (!issue.parentId) continue;
    const child = { issue, state: places.get(issue.stateId)?.state ?? null };
    const siblings = families.get(issue.parentId);
    if (siblings) siblings.push(child);
    else families.set(issue.parentId, [child]);
  }
  for (const children of families.values()) {
    children.sort((a, b) => placeOf(a) - placeOf(b) || byNumber.compare(a.issue.identifier, b.issue.identifier));
  }
  return families;
}
