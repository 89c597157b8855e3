/*
 * Collects what the detail modal needs about one chosen case. The choice holds either a case with
 * a result or a bare spec number, and the other values are derived from that. The store adds the
 * runs and results, from which the run behind the case is found, and with it the screenshots and
 * the link to that run.
 */
import type { IntegrationCase, TestUnit } from '#shared/tests/records';
import { CaseDetailModal } from './CaseDetailModal';
import { type Rerun, rerunOfCase, specCaseId } from './reruns';
import { caseNoOf } from './specCases';
import { useIntegrationTestStore } from './testStore';
import type { SpecCaseState } from './UnitCases';
import { caseResultSource, coveringRuns } from './unitResults';
import type { UnitProgressRow } from './unitRows';

/** A case that people look at: one with a result, or one that only the spec knows, by its number there. */
export type CaseChoice = { unit: TestUnit } & ({ case_: IntegrationCase; no?: never } | { no: string; case_?: never });

interface SelectedCaseProps {
  choice: CaseChoice;
  /** How the unit stands. */
  row?: UnitProgressRow;
  /**
   * Either the list of spec cases or a state without one. Undefined counts as loading if the unit
   * has a spec document.
   */
  specState: SpecCaseState;
  isBusy?(row: UnitProgressRow): boolean;
  onSelectRun(requestId: string): void;
  onOpenSpec(unit: TestUnit): void;
  /** Absent: the case can't be run from here. */
  onRun?(label: string, rerun: Rerun): void;
  onClose(): void;
}

/** The chosen case, with what its run left behind. */
export function SelectedCase(props: SelectedCaseProps) {
  const { choice, row, specState, isBusy, onSelectRun, onOpenSpec, onRun, onClose } = props;
  const { unit, case_ } = choice;
  const runs = useIntegrationTestStore((store) => store.ghRuns);
  const results = useIntegrationTestStore((store) => store.results);
  // A case known just from the spec has no run, so its source is null and the link to a run is
  // left out.
  const source = case_ ? caseResultSource(unit.id, coveringRuns(unit, runs, results), results, case_.caseId) : null;
  const no = choice.no ?? caseNoOf(case_?.caseId ?? '');
  const spec = typeof specState === 'object' ? specState.find((entry) => entry.no === no) : undefined;
  // A spec number is matched against the unit's known cases to get an id. If that gives null, the
  // modal gets no run action, just as when `onRun` is absent.
  const caseId = case_?.caseId ?? specCaseId(choice.no ?? '', row?.cases ?? []);

  return (
    <CaseDetailModal
      target={{ unit, case_: case_ ?? null, spec: spec ?? null }}
      specLoading={specState === 'loading' || (specState === undefined && unit.specDoc !== null)}
      screenshots={(case_?.screenshots ?? []).map((name) => ({ name, src: source?.screenshotData[name] ?? null }))}
      onOpenRun={source && (() => onSelectRun(source.requestId))}
      onOpenSpec={onOpenSpec}
      onRunCase={!onRun || caseId === null ? null : () => onRun('このケースを実行', rerunOfCase(unit, caseId))}
      runDisabled={row !== undefined && isBusy?.(row) === true}
      onClose={onClose}
    />
  );
}
