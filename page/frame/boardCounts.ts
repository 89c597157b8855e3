/*
 * Counts a snapshot's tickets by the type of their state, and separately those that need a person.
 */
import type { BoardSnapshot } from '#shared/board/board';
import { needsHumanAction } from '#shared/board/labels';
import { HUMAN_ACTION_STATE_NAME } from '#shared/board/states';

const CLOSED = ['completed', 'canceled', 'duplicate'];

/** How many tickets wait, run, and need a person. */
export function boardCounts({ states, issues }: BoardSnapshot) {
  const stateById = new Map(states.map((state) => [state.id, state]));
  const counts = { backlog: 0, unstarted: 0, started: 0, needsHuman: 0 };
  for (const issue of issues) {
    const state = stateById.get(issue.stateId);
    // A ticket whose state is not in the snapshot is counted nowhere.
    if (!state) continue;
    const waitsForPerson = state.name === HUMAN_ACTION_STATE_NAME;
    if (state.type === 'backlog') counts.backlog += 1;
    else if (state.type === 'unstarted' && !waitsForPerson) counts.unstarted += 1;
    else if (state.type === 'started') counts.started += 1;
    // Independent of the chain above: a started ticket that needs action adds to both started and
    // needsHuman.
    if (!CLOSED.includes(state.type) && (waitsForPerson || needsHumanAction(issue))) counts.needsHuman += 1;
  }
  return counts;
}
