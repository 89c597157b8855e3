/*
 * Joins the catalogue with what the store holds and derives the figures, plans and reruns that a
 * view of the tests needs. The rows are built first, and everything else is computed from them, so
 * the memo steps depend on each other in that order. An effect beside them asks the store for
 * tickets when failures or active units change; the tickets then flow back into the rows.
 */
import { useEffect, useMemo } from 'react';
import type { TestManifest } from '#shared/tests/records';
import { linkedNgCases } from './findings';
import { campaignPlan, overallCounts } from './progressFigures';
import { nextReruns } from './reruns';
import { useMissingResults } from './SummaryView';
import { useIntegrationTestStore } from './testStore';
import { buildUnitProgressRow, progressItem, type UnitProgressRow } from './unitRows';

export type TestProgress = ReturnType<typeof useTestProgress>;

/** How the units of the catalogue stand, and what follows from that. Derived anew only when something changed. */
export function useTestProgress({ units }: TestManifest, activeUnitIds: ReadonlySet<string>) {
  const pendingResults = useMissingResults(units);
  const runs = useIntegrationTestStore((store) => store.ghRuns);
  const results = useIntegrationTestStore((store) => store.results);
  const errors = useIntegrationTestStore((store) => store.resultErrors);
  const campaigns = useIntegrationTestStore((store) => store.campaigns);
  const ledger = useIntegrationTestStore((store) => store.itv2);
  const findings = useIntegrationTestStore((store) => store.findingIssues);

  const rows = useMemo(
    () => units.map((unit) => buildUnitProgressRow(unit, { runs, results, errors, campaigns, ledger, findings })),
    [units, runs, results, errors, campaigns, ledger, findings],
  );
  useFreshFindings(rows, activeUnitIds);
  const derived = useMemo(
    () => ({
      items: rows.map(progressItem),
      overall: overallCounts(rows, ledger),
      plan: campaignPlan(rows),
      ngEntries: rows.flatMap(({ unit, cases }) =>
        linkedNgCases(cases ?? [], findings).map((case_) => ({ unit, case_ })),
      ),
    }),
    [rows, ledger, findings],
  );
  // Kept apart from the memo above because it alone depends on the active units: starting a run
  // need not recompute the figures and the plan.
  const reruns = useMemo(() => nextReruns(rows, activeUnitIds, findings), [rows, activeUnitIds, findings]);
  return { rows, ...derived, reruns, pendingResults };
}

/** A run that found something new has had tickets opened for it. */
function useFreshFindings(rows: readonly UnitProgressRow[], activeUnitIds: ReadonlySet<string>): void {
  // Only the number is watched, so one failure replaced by another leaves it the same; the change
  // of active units covers that case when the run ends.
  const failed = rows.reduce(
    (sum, { cases }) => sum + (cases ?? []).filter(({ verdict }) => verdict === 'ng').length,
    0,
  );
  // Joined to a text because effects compare by identity, and a new set with the same ids in the
  // same order would otherwise trigger another load.
  const active = [...activeUnitIds].join();
  // The end of a run is a reason too.
  useEffect(() => {
    if (failed > 0) useIntegrationTestStore.getState().loadFindingIssues();
  }, [failed, active]);
}
