import { useMemo } from 'react';
import { type BoardIssue, type BoardSnapshot, CLOSED_STATE_TYPES, type WorkflowState } from '#shared/board/board';
import { needsHumanAction } from '#shared/board/labels';
import { issuesForState, subIssuesByParent } from './columns';
import { applyBoardFilter, type BoardFilter, isFilterActive, mergeIssues } from './filters';
import { isServerSearched } from './serverSearch';

export interface BoardColumn {
  state: WorkflowState;
  issues: BoardIssue[];
}

interface View {
  snapshot: BoardSnapshot;
  /** In the user's order. */
  states: readonly WorkflowState[];
  filter: BoardFilter;
  /** What the search over all periods has found. */
  found: readonly BoardIssue[];
  hiddenColumnIds: ReadonlySet<string>;
  hideEmpty: boolean;
  now: number;
  visibleDays: number;
}

/** The tickets that pass the filter. The server has compared its own finds with the text already. */
function matchingIssues(
  snapshot: BoardSnapshot,
  filter: BoardFilter,
  found: readonly BoardIssue[],
): readonly BoardIssue[] {
  const own = isFilterActive(filter) ? applyBoardFilter(snapshot.issues, filter, snapshot) : snapshot.issues;
  return found.length > 0 ? mergeIssues(own, applyBoardFilter(found, { ...filter, query: '' }, snapshot)) : own;
}

/** Everything that the board shows, worked out from its tickets and the user's choices. */
export function useBoardView(view: View) {
  const { snapshot, states, filter, found, hiddenColumnIds, hideEmpty, now, visibleDays } = view;
  const issues = useMemo(() => matchingIssues(snapshot, filter, found), [snapshot, filter, found]);
  const showsAllPeriods = isServerSearched(filter.query);
  const columns = useMemo(
    () => states.map((state) => ({ state, issues: issuesForState(issues, state, now, showsAllPeriods, visibleDays) })),
    [states, issues, now, showsAllPeriods, visibleDays],
  );
  const shownColumns = useMemo(
    () => columns.filter(({ state, issues }) => !hiddenColumnIds.has(state.id) && !(hideEmpty && issues.length === 0)),
    [columns, hiddenColumnIds, hideEmpty],
  );
  return {
    shownColumns,
    matchCount: issues.length,
    columnCounts: useMemo(() => new Map(columns.map(({ state, issues }) => [state.id, issues.length])), [columns]),
    activeCount: shownColumns
      .filter(({ state }) => !CLOSED_STATE_TYPES.has(state.type))
      .reduce((sum, column) => sum + column.issues.length, 0),
    humanActionCount: useMemo(() => issues.filter(needsHumanAction).length, [issues]),
  };
}

/** Every ticket that the page can open, drag or act on, and the families among them. */
export function useKnownIssues(
  snapshot: BoardSnapshot,
  states: readonly WorkflowState[],
  found: readonly BoardIssue[],
  linked: readonly BoardIssue[],
) {
  const known = useMemo(
    () => mergeIssues(mergeIssues(snapshot.issues, found), linked),
    [snapshot.issues, found, linked],
  );
  const findIssue = useMemo(() => {
    const byId = new Map(known.map((issue) => [issue.id, issue]));
    return (issueId: string) => byId.get(issueId);
  }, [known]);
  const subIssues = useMemo(() => subIssuesByParent(known, states), [known, states]);
  return { known, findIssue, subIssues };
}
