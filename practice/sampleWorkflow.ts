/*
 * Builds a project's states and labels from plain name, type and colour data. `standardWorkflow`
 * filters the shared standard, adds the project's own entries and hands both to `workflow`, which
 * does the conversion. Ids are derived from project key and name, so renaming an entry changes the
 * text its id comes from.
 */
import { STANDARD_LABELS, STANDARD_STATES } from '#shared/accounts/standardWorkflow';
import type { TeamLabel, WorkflowState } from '#shared/board/board';
import { stableId } from './ids';

type SampleState = readonly [name: string, type: string, color: string];

/**
 * The order of `states` sets the positions: the first gets 1000, the second 2000, the third 3000.
 */
export const workflow = (
  projectKey: string,
  states: readonly SampleState[],
  labels: Readonly<Record<string, string>>,
) => ({
  states: states.map(
    ([name, type, color], index): WorkflowState => ({
      id: stableId(`${projectKey} state ${name}`),
      name,
      type,
      position: (index + 1) * 1000,
      color,
    }),
  ),
  labels: Object.entries(labels).map(
    ([name, color]): TeamLabel => ({ id: stableId(`${projectKey} label ${name}`), name, color }),
  ),
});

interface Differences {
  without?: string[];
  states?: SampleState[];
  labels?: Readonly<Record<string, string>>;
}

/** The standard workflow, which most projects have, without what a project lacks and with what is its own. */
export function standardWorkflow(projectKey: string, { without = [], states = [], labels = {} }: Differences = {}) {
  const kept = <Entry extends { name: string }>(standard: readonly Entry[]) =>
    standard.filter(({ name }) => !without.includes(name));
  // Own states follow the standard ones. An own label with a standard name replaces that label's
  // colour instead of adding a second label.
  return workflow(
    projectKey,
    [...kept(STANDARD_STATES).map(({ name, type, color }): SampleState => [name, type, color]), ...states],
    { ...Object.fromEntries(kept(STANDARD_LABELS).map(({ name, color }) => [name, color])), ...labels },
  );
}
