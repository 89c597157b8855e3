import type { IntegrationRunSummary, TestUnit } from '#shared/tests/records';
import {
  type FindingIssues,
  fixedFindingCaseIds,
  isRunning,
  linkedNgCases,
  type ResultErrors,
  type RunResults,
  settledOf,
  type UnitCase,
  unitStatus,
  unitTotalCases,
} from '../tests';

/** The figures of the test flow, and how it words what a run is doing. */

export interface TestFlowStats {
  runningRuns: number;
  runningUnits: number;
  /** Failed cases that have a ticket: those still to be fixed and the fixed ones together. */
  ng: number;
  filed: number;
  fixed: number;
  /** The cases that `ng` counts. */
  ngEntries: UnitCase[];
}

interface StatsSources {
  runs: readonly IntegrationRunSummary[];
  results: RunResults;
  errors: ResultErrors;
  findings: FindingIssues;
}

export function testFlowStats(
  units: readonly TestUnit[],
  { runs, results, errors, findings }: StatsSources,
): TestFlowStats {
  const running = runs.filter(isRunning);
  const ngEntries = units.flatMap((unit) => {
    const status = unitStatus(unit, runs, results, errors);
    // What the newest run found may say otherwise: no figure until it is read.
    const settled = status.kind === 'done-loading' ? null : settledOf(status);
    return linkedNgCases(settled?.cases ?? [], findings).map((case_) => ({ unit, case_ }));
  });
  const fixed = fixedFindingCaseIds(
    ngEntries.map(({ case_ }) => case_),
    findings,
  ).length;
  return {
    runningRuns: running.length,
    runningUnits: new Set(running.flatMap(({ scopes }) => scopes)).size,
    ng: ngEntries.length,
    filed: ngEntries.length - fixed,
    fixed,
    ngEntries,
  };
}

/** How many cases a run goes through, as the catalogue has it. Null when it does not say. */
export function totalCasesOf(scopes: readonly string[], units: readonly TestUnit[]): number | null {
  let total = 0;
  for (const id of scopes) {
    const unit = units.find((entry) => entry.id === id);
    const count = unit ? unitTotalCases(unit) : null;
    if (count === null) return null;
    total += count;
  }
  return total || null;
}

/** Such as "3-2" or "TC-014", between blanks or colons. */
const CASE_NO = /(?<=^|[\s:：])(?:[0-9A-Z]{1,4}-)+[0-9A-Z]{1,4}(?=[\s:：]|$)/;

/** Testers name a case by its number and its title in one. */
export function splitLiveCaseName(name: string): { no: string | null; title: string } {
  const found = CASE_NO.exec(name);
  if (!found) return { no: null, title: name };
  const [no] = found;
  const rest = name.slice(found.index + no.length).replace(/^[\s:：]+/, '');
  return { no, title: rest.trim() || name };
}
