import { type BoardIssue, type BoardSnapshot, visibleStates, type WorkflowState } from '#shared/board/board';
import { HUMAN_ACTION_STATE_NAME } from '#shared/board/states';
import { issuesForState } from '../board';
import { isActiveFlowState } from '../detail';

/** A state of the project as a place on the tickets' way. */
export interface FlowStation {
  state: WorkflowState;
  /** Newest first. */
  issues: BoardIssue[];
  /** Something happens to the tickets here, or they wait for a person. */
  active: boolean;
}

export interface StationSummary extends FlowStation {
  count: number;
  /** Never for a station that is not active. */
  hasTickets: boolean;
}

export const flowStations = (
  { states, issues }: Pick<BoardSnapshot, 'states' | 'issues'>,
  completedVisibleDays: number,
  now = Date.now(),
): FlowStation[] =>
  visibleStates(states).map((state) => ({
    state,
    issues: issuesForState(issues, state, now, false, completedVisibleDays),
    active: isActiveFlowState(state),
  }));

/** By the name of the state, in the order of the stations. */
export const stationsByName = (stations: readonly FlowStation[]): Map<string, StationSummary> =>
  new Map(
    stations.map((station) => {
      const count = station.issues.length;
      return [station.state.name, { ...station, count, hasTickets: station.active && count > 0 }];
    }),
  );

/** How many tickets are on their way, and who moves them on. */
export function flowFigures(stations: readonly FlowStation[]): Record<'moving' | 'automatic' | 'waiting', number> {
  const active = stations.filter((station) => station.active);
  const count = (of: readonly FlowStation[]) => of.reduce((sum, { issues }) => sum + issues.length, 0);
  const waiting = count(active.filter(({ state }) => state.name === HUMAN_ACTION_STATE_NAME));
  return { moving: count(active), automatic: count(active) - waiting, waiting };
}
