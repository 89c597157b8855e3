import type { IntegrationCase, TestUnit } from '#shared/tests/records';
import { isPlaceholderCaseId, normalizeRerunCaseIds } from './cases';
import { type FindingIssues, fixedFindingCaseIds, linkedNgCases } from './findings';
import { type SpecCase, specCasesBeyond } from './specCases';
import type { RunRequest } from './testStore';
import type { UnitProgressRow } from './unitRows';

/** What is to run again: units, and cases of them. */
export type Rerun = Required<Omit<RunRequest, 'targetUrl'>>;

export const rerunOf = ({ id, name }: Pick<TestUnit, 'id' | 'name'>, cases: string[]): Rerun => ({
  scopes: [id],
  scopeNames: [name],
  cases,
});

export const rerunOfCase = (unit: Pick<TestUnit, 'id' | 'name'>, caseId: string): Rerun =>
  rerunOf(unit, normalizeRerunCaseIds(unit.id, [caseId]));

const allOf = (unitId: string) => `${unitId}:*`;

/** What people read before it starts. */
export function describeRun({ scopeNames, cases }: Rerun): string {
  const count = cases.filter((caseId) => !caseId.endsWith(':*')).length;
  const hasWholeUnits = cases.length === 0 || cases.length > count;
  const named = hasWholeUnits ? `${count}件+未実施ユニットの全ケース` : `${count}件`;
  return [
    `対象ユニット: ${scopeNames.join('、')}`,
    `対象ケース: ${count === 0 ? '全ケース' : named}`,
    '',
    'プラットフォームのテストセンターでテストを始めます。',
  ].join('\n');
}

/** The units of which there is something to run, with their cases. */
function collect(rows: readonly UnitProgressRow[], casesOf: (row: UnitProgressRow) => string[]): Rerun {
  const chosen = rows.map((row) => rerunOf(row.unit, casesOf(row))).filter(({ cases }) => cases.length > 0);
  return {
    scopes: chosen.flatMap(({ scopes }) => scopes),
    scopeNames: chosen.flatMap(({ scopeNames }) => scopeNames),
    cases: chosen.flatMap(({ cases }) => cases),
  };
}

const undecided = (cases: readonly IntegrationCase[]): string[] =>
  cases.filter(({ verdict }) => verdict === 'unknown').map(({ caseId }) => caseId);

/** What people may want to run next, over all units that this window is not testing already. */
export function nextReruns(rows: readonly UnitProgressRow[], active: ReadonlySet<string>, findings: FindingIssues) {
  const free = rows.filter(({ unit }) => !active.has(unit.id));
  const judged = free.filter(({ campaign, status }) => campaign !== null || status.kind === 'done');
  return {
    ng: collect(judged, ({ cases }) => linkedNgCases(cases ?? [], findings).map(({ caseId }) => caseId)),
    fixed: collect(judged, ({ cases }) => fixedFindingCaseIds(cases ?? [], findings)),
    pending: collect(free, ({ unit, status, cases }) => {
      if (status.kind === 'never') return [allOf(unit.id)];
      return status.kind === 'done' ? normalizeRerunCaseIds(unit.id, undecided(cases ?? [])) : [];
    }),
  };
}

/**
 * How a run names the case that has this number in the spec: like the unit's other cases. Null when there are none to
 * go by.
 */
export function specCaseId(no: string, cases: readonly Pick<IntegrationCase, 'caseId'>[]): string | null {
  const known = cases.find(({ caseId }) => caseId.includes(':') && !isPlaceholderCaseId(caseId))?.caseId;
  return known === undefined ? null : known.slice(0, known.lastIndexOf(':') + 1) + no;
}

/** The cases of a unit that nothing has decided, in its results or, as far as it is read, in its spec. */
export function openCaseIds(
  { unit, status, cases }: Pick<UnitProgressRow, 'unit' | 'status' | 'cases'>,
  specCases: readonly SpecCase[],
): string[] {
  if (status.kind === 'never') return [allOf(unit.id)];
  const known = cases ?? [];
  const untested = unit.executor === 'llm' ? specCasesBeyond(specCases, known) : [];
  const named = untested.map(({ no }) => specCaseId(no, known) ?? allOf(unit.id));
  return normalizeRerunCaseIds(unit.id, [...new Set([...undecided(known), ...named])]);
}
