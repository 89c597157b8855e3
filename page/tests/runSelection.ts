import { useMemo } from 'react';
import type { IntegrationRunSummary } from '#shared/tests/records';
import { isRunOf, type OwnRun } from './testState';
import { useIntegrationTestStore } from './testStore';

/** The runs of the project that this window started and still awaits, by request id. */
export function useOwnRuns(teamName: string): [requestId: string, run: OwnRun][] {
  const myRuns = useIntegrationTestStore((store) => store.myRuns);
  return Object.entries(myRuns).filter(([, run]) => isRunOf(run, teamName));
}

/** The units that these runs are testing. */
export function useActiveUnitIds(teamName: string): ReadonlySet<string> {
  const myRuns = useIntegrationTestStore((store) => store.myRuns);
  return useMemo(() => {
    const runs = Object.values(myRuns).filter((run) => isRunOf(run, teamName));
    return new Set(runs.flatMap(({ scopes }) => scopes));
  }, [myRuns, teamName]);
}

/** The chosen run: as this window started it, as the history lists it, or both. */
export interface RunSelection {
  own: OwnRun | undefined;
  listed: IntegrationRunSummary | undefined;
}

export function useRunSelection(teamName: string): RunSelection {
  const selectedId = useIntegrationTestStore((store) => store.selectedRequestId);
  const listed = useIntegrationTestStore((store) => store.ghRuns.find(({ requestId }) => requestId === selectedId));
  const own = useOwnRuns(teamName).find(([requestId]) => requestId === selectedId)?.[1];
  return { own, listed };
}
