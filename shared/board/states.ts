import type { StateChange } from './issue';

/** The states that the console itself acts on, by the names that every project gives them. */

/** From here the project's agent takes a ticket up. */
export const START_STATE_NAME = '未対応';
/** The state in which a ticket waits for a person because the agent did not finish it. */
export const HUMAN_ACTION_STATE_NAME = '要人間対応';
/** The state in which an agent implements; every entry into it is one lap. */
const IMPLEMENTATION_STATE_NAME = '実装中';
/** Entering this state reverts changes that were merged. */
export const REVERT_STATE_NAME = 'リバート';

/** After so many laps the agent stops trying again, unless its project says otherwise. */
export const MAX_LAPS = 4;

export const countImplementationLaps = (changes: readonly StateChange[]): number =>
  changes.filter((change) => change.toState === IMPLEMENTATION_STATE_NAME).length;
