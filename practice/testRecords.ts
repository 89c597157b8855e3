/*
 * Describes a test run in three ways: a summary, a result with pictures, and a live log. They set
 * the planned cases in run.units against run.findings, where a missing entry means not judged yet.
 * They only read, so the TestedProject has to be advanced first for the findings to match the
 * clock.
 */
import { PLATFORM_ORIGIN } from '#shared/core/platform';
import type { z } from '#shared/lib/schema';
import type { integrationRunSummarySchema, integrationUnitResultSchema } from '#shared/tests/records';
import { screenshot, seedOf } from './pictures';
import type { TestCase, TestUnit } from './sampleTests';
import { keyOf, type TestedProject, type TestRun } from './testRuns';

/** What the test centre tells of a run. */

const iso = (time: number) => new Date(time).toISOString();

export const runUrlOf = ({ project }: TestedProject, run: TestRun) =>
  `${PLATFORM_ORIGIN}/api/test/projects/${project.key}/runs/${run.requestId}`;

/**
 * Counts the planned cases, judged or not.
 */
const countOf = (run: TestRun) => run.units.reduce((sum, { cases }) => sum + cases.length, 0);

/**
 * Names up to two units and counts the rest: four units with 12 cases in all read as A・Bほか2機能 12件.
 * The range of case ids is added only for a run of one unit with at least two ids that begin with
 * TC-, as the first and the last of them.
 */
export function labelOf(run: TestRun): string {
  const [first, second, ...others] = run.units;
  const names = [first, second].flatMap((entry) => entry?.unit.name ?? []).join('・');
  const listed = first?.cases.filter(({ id }) => id.startsWith('TC-')) ?? [];
  const cases = listed.length > 1 && !second ? ` (${listed[0]?.id}〜${listed.at(-1)?.id})` : '';
  return `${names}${others.length > 0 ? `ほか${others.length}機能` : ''} ${countOf(run)}件${cases}`;
}

const countVerdicts = (verdicts: readonly string[]) => {
  const count = (verdict: string) => verdicts.filter((other) => other === verdict).length;
  return { ok: count('ok'), ng: count('ng'), unknown: count('unknown') };
};

/**
 * Null until the run has ended. A run with failed cases is still a success: the conclusion tells
 * whether the run went through, not what it found.
 */
function conclusionOf(tested: TestedProject, run: TestRun): string | null {
  if (!tested.hasEnded(run)) return null;
  if (run.cancelledAt) return 'cancelled';
  return run.isBroken ? 'failure' : 'success';
}

export function runSummary(tested: TestedProject, run: TestRun): z.input<typeof integrationRunSummarySchema> {
  const conclusion = conclusionOf(tested, run);
  // A conclusion of success isn't in the runStatus table below, so it falls through to completed.
  return {
    runId: run.id,
    requestId: run.requestId,
    scopes: run.units.map(({ unit }) => unit.id),
    status: tested.statusOf(run),
    conclusion,
    runUrl: runUrlOf(tested, run),
    createdAt: iso(run.createdAt),
    label: labelOf(run),
    origin: run.campaignId ? 'ledger' : 'manual',
    caseCount: countOf(run),
    outcome:
      conclusion === null
        ? null
        : {
            runStatus: { cancelled: 'cancelled', failure: 'failed' }[conclusion] ?? 'completed',
            infraStatus: run.isBroken ? 'sandbox_failed' : 'ok',
            failureSummary: run.isBroken ? '検証環境の入れ替えで中断されました' : null,
            ...countVerdicts([...run.findings.values()].map(({ verdict }) => verdict)),
          },
  };
}

/**
 * The unit id is part of the name because screenshotData holds the pictures of all units in one
 * record.
 */
const screenshotName = (unit: TestUnit, { id }: TestCase) => `${unit.id}-${id}.png`;

/** What a run has found so far, with a picture of each case that did not pass. */
export async function runResult(tested: TestedProject, run: TestRun) {
  const screenshotData: Record<string, string> = {};
  const units: z.input<typeof integrationUnitResultSchema>[] = [];
  for (const { unit, cases } of run.units) {
    const judged = cases.filter((entry) => run.findings.has(keyOf(unit, entry)));
    for (const entry of judged) {
      if (run.findings.get(keyOf(unit, entry))?.verdict === 'ok') continue;
      // The seed comes from the case key, as for screenshot.png in the evidence.
      const picture = await screenshot(seedOf(keyOf(unit, entry)));
      screenshotData[screenshotName(unit, entry)] = `data:image/png;base64,${picture.toString('base64')}`;
    }
    units.push({
      unitId: unit.id,
      unitName: unit.name,
      cases: judged.map((entry) => {
        // The judged list holds only cases with a finding, so the defaults just satisfy the types.
        const { verdict = 'unknown', notes = [] } = run.findings.get(keyOf(unit, entry)) ?? {};
        const name = screenshotName(unit, entry);
        // Cases that are ok have no entry in screenshotData and so get an empty list.
        const screenshots = screenshotData[name] ? [name] : [];
        return { caseId: entry.id, name: entry.name, route: unit.route, verdict, details: notes, screenshots };
      }),
    });
  }
  return {
    status: tested.statusOf(run),
    conclusion: conclusionOf(tested, run),
    targetUrl: run.targetUrl,
    units: units.filter(({ cases }) => cases.length > 0),
    screenshotData,
  };
}

/** The log that the tester writes while it works through the cases. */
export function runLive(tested: TestedProject, run: TestRun, now: number) {
  const all = run.units.flatMap(({ unit, cases }) => cases.map((entry) => ({ key: keyOf(unit, entry), entry })));
  const time = iso(now);
  const lines = run.units.flatMap(({ unit, cases }) => {
    // The cases of a unit are judged in order, so the judged ones come first and their count is
    // the index of the next one. Past the last case there is no next and no start line.
    const done = cases.filter((entry) => run.findings.has(keyOf(unit, entry)));
    const next = cases[done.length];
    const title = (entry: TestCase) => `${keyOf(unit, entry)} ${entry.name}`;
    return [
      ...done.map((entry) => `✔ 完了: ${title(entry)} (${run.findings.get(keyOf(unit, entry))?.verdict})`),
      ...(next ? [`▶ 開始: ${title(next)}`] : []),
    ];
  });
  // The case that runs now stands last, as it does in a log that grows.
  lines.sort((a, b) => Number(a.startsWith('▶')) - Number(b.startsWith('▶')));
  // Dividing by 6000 and, once rounded, by 10 keeps one decimal: 95 seconds give 16 and then 1.6
  // minutes.
  return {
    requestId: run.requestId,
    status: tested.statusOf(run),
    elapsedMinutes: Math.round((now - run.createdAt) / 6000) / 10,
    progressLog: [`▷ 合計: ${all.length}`, ...lines].map((line) => `${time} ${line}`).join('\n'),
    cases: all.flatMap(({ key, entry }) => {
      const verdict = run.findings.get(key)?.verdict;
      return verdict ? [{ caseId: key, name: entry.name, verdict }] : [];
    }),
    expectedCases: all.length,
    caseKeys: all.map(({ key }) => key),
  };
}
