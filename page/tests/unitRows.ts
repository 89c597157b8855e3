/*
 * Joins what is known of one test unit into a single row. Runs give the status, runs and campaigns
 * together give the cases and verdicts, and the ledger's figures are preferred wherever it knows
 * the unit. The finished row is then cut down to a flat item, which is sorted into one of three
 * categories and matched against a search text. Nothing is stored here: each function works from
 * its arguments, so the caller builds the rows again when its sources change.
 */
import type { IntegrationCampaign } from '#shared/tests/campaigns';
import type { Itv2Progress } from '#shared/tests/ledger';
import type { IntegrationCase, IntegrationRunSummary, TestUnit } from '#shared/tests/records';
import { unitTotalCases } from './cases';
import { buildItv2View } from './figures';
import { type FindingIssues, linkedNgCases } from './findings';
import { matchesQuery } from './search';
import {
  coveringRuns,
  mergeUnitCasesWithSnapshots,
  type ResultErrors,
  type RunResults,
  type SettledUnitStatus,
  settledOf,
  type UnitStatus,
  type UnitVerdicts,
  unitStatus,
  unitVerdicts,
} from './unitResults';

type CampaignUnit = IntegrationCampaign['units'][number];

/** How a unit stands, from all that is known: runs, campaigns and the verdict ledger. */
export interface UnitProgressRow {
  unit: TestUnit;
  status: UnitStatus<UnitVerdicts>;
  /** What runs and campaigns found together. */
  settled: UnitVerdicts | null;
  /** The newest run behind it, to be opened. */
  resultSource: Pick<SettledUnitStatus, 'requestId' | 'at'> | null;
  /** Cases with a final verdict. */
  executed: number;
  /** Null when nobody knows how many cases the unit has. */
  total: number | null;
  cases: IntegrationCase[] | null;
  /** The unit in the active campaign. */
  campaign: CampaignUnit | null;
  /** The active campaign runs the unit now. */
  campaignRunning: boolean;
  ok: number;
  ng: number;
  unknown: number;
  deferred: number;
}

/** What the rows are made from, as the store holds it. */
interface ProgressSources {
  runs: readonly IntegrationRunSummary[];
  results: RunResults;
  errors: ResultErrors;
  /** Newest first. */
  campaigns: readonly IntegrationCampaign[];
  ledger: Itv2Progress | null;
  findings: FindingIssues;
}

const unitOf = ({ units }: IntegrationCampaign, unitId: string) => units.find((entry) => entry.unitId === unitId);

/**
 * A campaign's notes become the details of the case, while its own notes and screenshots stay
 * empty, so that it can be merged with the cases from runs.
 */
const asCase = ({ caseId, name, route, verdict, notes }: CampaignUnit['cases'][number]): IntegrationCase => ({
  caseId,
  name,
  route,
  verdict,
  details: notes,
  notes: [],
  screenshots: [],
});

/** The first of the two when they can't be compared. */
function laterOf(first: string | undefined, second: string | undefined): string | undefined {
  // With one time missing the other is the answer, and with both missing the result is undefined.
  if (first === undefined || second === undefined) return first ?? second;
  // An unreadable date parses to NaN, and a comparison with NaN is false, so the first is kept, as
  // it is for equal times.
  return Date.parse(second) > Date.parse(first) ? second : first;
}

/**
 * Puts the merged verdicts into a status that was made from runs alone. A disabled unit keeps its
 * status, a running or loading one keeps its kind and carries the verdicts as "done", and
 * otherwise the verdicts replace the status.
 */
function withSettled(status: UnitStatus, settled: UnitVerdicts | null): UnitStatus<UnitVerdicts> {
  if (!settled || status.kind === 'disabled') return status;
  return status.kind === 'running' || status.kind === 'done-loading' ? { ...status, done: settled } : settled;
}

export function buildUnitProgressRow(unit: TestUnit, sources: ProgressSources): UnitProgressRow {
  const { runs, results, errors, campaigns, ledger, findings } = sources;
  const status = unitStatus(unit, runs, results, errors);
  const fromRuns = settledOf(status);

  // The order of the campaigns is kept, so known[0] comes from the newest campaign that has the
  // unit, which is not always the newest campaign.
  const known = campaigns.flatMap((campaign) => {
    const entry = unitOf(campaign, unit.id);
    return entry ? [{ at: campaign.updatedAt, cases: entry.cases.map(asCase) }] : [];
  });
  const cases = mergeUnitCasesWithSnapshots(unit.id, coveringRuns(unit, runs, results), results, known);
  // Without a single case nothing is settled, and the row's cases become null too.
  const settled = cases.length > 0 ? { ...unitVerdicts(cases), at: laterOf(fromRuns?.at, known[0]?.at) } : null;

  // Only the newest campaign can count as active. An older one is not looked at, whatever its
  // status.
  const active = campaigns[0]?.status === 'active' ? campaigns[0] : null;
  const campaign = (active && unitOf(active, unit.id)) ?? null;
  // Stays undefined without a ledger or without the unit in it, which sends the figures below to
  // their fallbacks.
  const totals = ledger?.units[unit.id];
  const view = totals && buildItv2View(totals);
  // The fallbacks use ??, so a zero from the ledger stands. The total alone ends with ||: with no
  // other source, 3 executed cases give a total of 3, but 0 give null, for "not known".
  return {
    unit,
    status: withSettled(status, settled),
    settled,
    resultSource: fromRuns && { requestId: fromRuns.requestId, at: fromRuns.at },
    executed: view?.executed ?? settled?.executed ?? 0,
    total: view?.total ?? unitTotalCases(unit) ?? (settled?.executed || null),
    cases: settled && cases,
    campaign,
    campaignRunning: active?.currentScopes.includes(unit.id) ?? false,
    ok: view?.okConfirmed ?? settled?.ok ?? 0,
    ng: view?.ng ?? linkedNgCases(cases, findings).length,
    unknown: view?.unknown ?? settled?.unknown ?? 0,
    deferred: view?.deferred ?? campaign?.deferredCases ?? 0,
  };
}

/** A row as people search and filter it. */
export interface ProgressItem {
  id: string;
  name: string;
  description: string;
  enabled: boolean;
  running: boolean;
  loading: boolean;
  executed: number;
  total: number | null;
  ng: number;
  unknown: number;
}

/**
 * A unit also counts as running when only the campaign says so.
 */
export function progressItem({ unit, status, campaignRunning, ...counts }: UnitProgressRow): ProgressItem {
  const { id, name, description, enabled } = unit;
  const { executed, total, ng, unknown } = counts;
  const running = campaignRunning || status.kind === 'running';
  return {
    id,
    name,
    description,
    enabled,
    running,
    loading: status.kind === 'done-loading',
    executed,
    total,
    ng,
    unknown,
  };
}

/** "attention" is for what a person has to look at. */
export type ProgressCategory = 'attention' | 'complete' | 'pending';

/**
 * The order of the checks matters. A disabled unit is pending even with NG cases, and 4 of 4
 * executed with one NG is "attention", not "complete". An unknown total can't be complete.
 */
export function progressCategory(item: ProgressItem): ProgressCategory {
  const { enabled, running, loading, executed, total, ng, unknown } = item;
  if (!enabled) return 'pending';
  if (ng > 0 || unknown > 0) return 'attention';
  return !running && !loading && total !== null && executed >= total ? 'complete' : 'pending';
}

/**
 * An item has to pass both the query and the filter. Its category is worked out only after the
 * text has matched and when the filter isn't "all".
 */
export const filterProgressItems = (
  items: readonly ProgressItem[],
  query: string,
  filter: ProgressCategory | 'all',
): ProgressItem[] =>
  items.filter(
    (item) =>
      matchesQuery(`${item.name} ${item.description}`, query) &&
      (filter === 'all' || filter === progressCategory(item)),
  );
