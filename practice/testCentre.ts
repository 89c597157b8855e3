/*
 * Serves the test centre's routes: manifest, runs, campaigns, spec fixes, case details and
 * evidence. State lives in one `TestedProject` per product, made once with the service; the
 * functions here check requests, call its methods and shape the answers. Every route goes through
 * `on`, which finds the project for the viewer and advances its tests before the work starts, and
 * routes about a single run go through `onRun` on top of that. Failures are thrown as `Refusal`
 * and written in the envelope form.
 */
import { configuredRepositoryForTeam } from '#shared/core/registry';
import { z } from '#shared/lib/schema';
import { site } from '#shared/site';
import type { CaseDetail } from '#shared/tests/evidence';
import type { testManifestSchema } from '#shared/tests/records';
import { newId } from './ids';
import { type ViewerHandler, withBareToken } from './login';
import { casesOf, specCasesOf } from './sampleTests';
import { type Arrived, envelope, type MakeService, Refusal, readJson } from './service';
import { correctSpec, documentOf, specPathOf } from './specs';
import { caseEvidence, evidenceFile } from './testEvidence';
import { fleet } from './testFleet';
import { campaignSummary, judgedAt, ledger } from './testLedger';
import { runLive, runResult, runSummary, runUrlOf } from './testRecords';
import { createTestedProject, type TestedProject, type TestRun } from './testRuns';
import { change, projectFor, ticketFor } from './tickets';
import type { Person, World } from './world';

/**
 * `scopes` holds unit ids and needs at least one. `cases` must be present but may be empty, which
 * means every case of those units.
 */
const runRequestSchema = z.strictObject({
  requestId: z.string().min(1),
  scopes: z.array(z.string()).min(1),
  targetUrl: z.url(),
  cases: z.array(z.string()),
});
const selectors = z.array(z.string());
/**
 * `operation` decides the shape: starting and resetting need the full plan, with at least one unit
 * and limits of 1 or more, while stopping takes only the campaign's id.
 */
const campaignRequestSchema = z.discriminatedUnion('operation', [
  z.strictObject({
    operation: z.enum(['start', 'reset']),
    targetUrl: z.url(),
    units: z.array(z.string()).min(1),
    judgedOkCases: selectors,
    judgedNgCases: selectors,
    unitsPerRun: z.int().positive(),
    maxRuns: z.int().positive(),
  }),
  z.strictObject({ operation: z.literal('stop'), campaignId: z.string() }),
]);
const specFixSchema = z.strictObject({
  fixes: z
    .array(
      z.strictObject({
        unitId: z.string(),
        caseId: z.string(),
        caseName: z.string(),
        specDoc: z.string().nullable(),
        observed: z.array(z.string()),
      }),
    )
    .min(1),
  issue: z.strictObject({ id: z.string(), identifier: z.string() }).nullable(),
});

/**
 * A unit with several spec documents gets their folder as `specDoc`. A disabled unit stays listed,
 * but with a null `caseCount`; the count covers the spec's cases, while runs choose from
 * `casesOf`.
 */
const manifestOf = ({ project, units }: TestedProject): z.input<typeof testManifestSchema> => ({
  schemaVersion: 1,
  description: `${project.name}の結合テスト`,
  targetUrl: project.key === 'pelorin' ? site.TEST_TARGET_URL : null,
  units: units.map((unit) => ({
    id: unit.id,
    name: unit.name,
    description: unit.description,
    specDoc: specPathOf(unit),
    codePaths: [`apps/web/src/features/${unit.id}`],
    executor: unit.executor,
    enabled: unit.enabled,
    caseCount: unit.enabled ? specCasesOf(unit).length : null,
  })),
});

function startRun(tested: TestedProject, request: Arrived): TestRun {
  const { requestId, scopes, targetUrl, cases } = readJson(request, runRequestSchema);
  // The client picks the `requestId`, and runs are later looked up by it, so a repeated one is
  // refused to keep each id pointing at one run.
  if (tested.runs.some((run) => run.requestId === requestId)) throw new Refusal(409, '受付済みの実行です');
  const units = scopes.map((id) => {
    const unit = tested.units.find((entry) => entry.id === id && entry.enabled);
    if (!unit) throw new Refusal(400, `テストユニット「${id}」は実行できません`);
    // A case can be asked for by bare id, by unit and id, or by a wildcard for its unit. For case
    // `c1` of unit `login` these are `c1`, `login:c1` and `login:*`; the bare form matches in
    // every unit in scope that has a `c1`.
    const names = (caseId: string) => [caseId, `${id}:${caseId}`, `${id}:*`];
    const chosen = casesOf(unit).filter((entry) => names(entry.id).some((name) => cases.includes(name)));
    return { unit, cases: cases.length === 0 ? casesOf(unit) : chosen };
  });
  // Units without a chosen case drop out. With scopes `login` and `board` and cases `["login:*"]`,
  // only `login` runs; the request is refused only when nothing is left.
  const chosen = units.filter((unit) => unit.cases.length > 0);
  if (chosen.length === 0) throw new Refusal(400, '指定されたケースが見つかりません');
  return tested.startRun({ requestId, units: chosen, targetUrl, campaignId: null });
}

function changeCampaign(tested: TestedProject, request: Arrived) {
  const input = readJson(request, campaignRequestSchema);
  const active = tested.activeCampaign();
  if (input.operation === 'stop') {
    // With no active campaign the left side is undefined, which never equals the id sent, so this
    // check also covers that case.
    if (active?.id !== input.campaignId) throw new Refusal(404, '実行中のキャンペーンが見つかりません');
    tested.stopCampaign(active);
    return { runUrl: null };
  }
  if (input.operation === 'start' && active) throw new Refusal(409, '別のキャンペーンが実行中です');
  // Only a reset gets here with an active campaign, since a start was refused above. The old
  // campaign is stopped and the verdicts are forgotten before the new one starts, so that it
  // begins without them.
  if (active) tested.stopCampaign(active);
  if (input.operation === 'reset') tested.forgetVerdicts();
  const { units: unitIds, targetUrl, unitsPerRun, maxRuns } = input;
  const campaign = tested.startCampaign({ unitIds, targetUrl, unitsPerRun, maxRuns });
  const [launch] = campaign.runs;
  return { campaignId: campaign.id, runUrl: launch ? runUrlOf(tested, launch) : null };
}

function fixSpecs(world: World, tested: TestedProject, viewer: Person, request: Arrived) {
  const { fixes, issue } = readJson(request, specFixSchema);
  // An unknown unit is refused, but `correctSpec` passes over a case id that the unit's spec
  // lacks. Stripping the prefix turns `login:c1` into `c1` and leaves a bare `c1` alone.
  for (const { unitId, caseId, observed } of fixes) {
    const unit = tested.units.find(({ id }) => id === unitId);
    if (!unit) throw new Refusal(404, 'テストユニットが見つかりません');
    // Ticket texts name a case with its unit, the test pages without.
    correctSpec(unit, caseId.replace(`${unitId}:`, ''), observed);
  }
  // The ticket is commented on and moved only if the request names one and the project has a state
  // of type `completed`; the first such state is used. Otherwise the specs are still corrected and
  // the ticket step is skipped.
  const done = tested.project.states.find(({ type }) => type === 'completed');
  if (issue && done) {
    const ticket = ticketFor(world, viewer, issue.id);
    const body = `仕様書を実際の動作に合わせました。\n\n${fixes.map(({ caseId, caseName }) => `- ${caseId} ${caseName}`).join('\n')}`;
    const createdAt = world.now().toISOString();
    ticket.comments.push({ id: newId(), body, kind: 'comment', actorKind: 'agent', authorId: null, createdAt });
    change(world, ticket, { stateId: done.id }, null);
  }
  return { instanceId: newId() };
}

function caseDetail(world: World, tested: TestedProject, caseKey: string): CaseDetail {
  const found = tested.findCase(caseKey);
  if (!found) throw new Refusal(404, `ケースが見つかりません: ${caseKey}`);
  const [unit, entry] = found;
  const sourceFile = documentOf(unit, entry);
  // Only cases listed for attention have notes and an issue here. For others the notes are empty
  // and the issue is null, while verdict and time come from the tested project itself.
  const ledgerCase = ledger(world, tested).attentionCases?.find((attention) => attention.caseKey === caseKey);
  return {
    caseKey,
    unitId: unit.id,
    caseId: entry.id,
    name: entry.name,
    specText: `画面: ${unit.route}\n手順: ${entry.steps}\n期待結果: ${entry.expected}`,
    sourceFile,
    specUrl: sourceFile
      ? `https://github.com/${configuredRepositoryForTeam(tested.project.name)}/blob/dev/${encodeURI(sourceFile)}`
      : null,
    current: {
      verdict: tested.verdictOf(caseKey, entry),
      notes: ledgerCase?.notes ?? [],
      lastJudgedAt: judgedAt(tested, caseKey),
      issueIdentifier: ledgerCase?.issueIdentifier ?? null,
    },
  };
}

/** Keeps each product's tests, runs them in simulated time, and remembers what came out. */
export const testCentre: MakeService = (world) => {
  // Test units whose project key is not in the world are left out, so their routes answer 404.
  const products = new Map(
    Object.entries(world.tests).flatMap(([key, units]) => {
      const project = world.projects.get(key);
      return project ? [[key, createTestedProject(world, project, units)] as const] : [];
    }),
  );

  // Wraps the work of a route. The project is resolved for the viewer first, and its own key is
  // used for the lookup. `advance` must come before the work, so that handlers see runs and
  // verdicts brought up to date.
  const on =
    (work: (tested: TestedProject, request: Arrived, viewer: Person) => unknown): ViewerHandler =>
    (request, viewer) => {
      const { key } = projectFor(world, viewer, request.param('key'));
      const tested = products.get(key);
      if (!tested) throw new Refusal(404, 'このプロジェクトはテストセンターに登録されていません');
      tested.advance();
      return work(tested, request, viewer);
    };
  // Looks the run up after `on` has advanced the project, by the `requestId` given when it was
  // started.
  const onRun = (work: (tested: TestedProject, run: TestRun) => unknown) =>
    on((tested, request) => {
      const run = tested.runs.find(({ requestId }) => requestId === request.param('run'));
      if (!run) throw new Refusal(404, '実行が見つかりません');
      return work(tested, run);
    });

  // `on` reads `:key` from this path. A route without it would look up an empty key.
  const PATH = '/api/test/projects/:key';
  return {
    host: site.PLATFORM_HOST,
    form: envelope,
    routes: withBareToken(world, {
      [`GET ${PATH}/manifest`]: on(manifestOf),
      [`GET ${PATH}/itv2-progress`]: on((tested) => (tested.hasLedger ? ledger(world, tested) : null)),
      [`GET ${PATH}/vms`]: on((tested) => fleet(world, tested)),
      [`GET ${PATH}/campaigns`]: on((tested) =>
        tested.listedCampaigns().map((campaign) => campaignSummary(tested, campaign)),
      ),
      [`POST ${PATH}/campaigns`]: on(changeCampaign),
      [`GET ${PATH}/runs`]: on((tested, { query }) =>
        [...tested.runs]
          .sort((a, b) => b.createdAt - a.createdAt)
          .slice(0, Number(query.get('limit') ?? 20))
          .map((run) => runSummary(tested, run)),
      ),
      [`POST ${PATH}/runs`]: on((tested, request) => {
        const run = startRun(tested, request);
        return { requestId: run.requestId, runUrl: runUrlOf(tested, run) };
      }),
      [`POST ${PATH}/runs/cancel-all`]: on((tested) => {
        // Taken before the runs are cancelled, so the answer tells whether a campaign was active
        // when the request came.
        const active = tested.activeCampaign();
        // The filter does the cancelling as well as the counting: `cancelRun` is called for every
        // run, and those for which it returns true make up the number.
        const cancelled = tested.runs.filter((run) => tested.cancelRun(run)).length;
        if (active) tested.stopCampaign(active);
        return { cancelled, dispatchingStopped: active !== undefined };
      }),
      [`GET ${PATH}/runs/:run`]: onRun(runResult),
      [`GET ${PATH}/runs/:run/live`]: onRun((tested, run) => runLive(tested, run, world.now().getTime())),
      [`POST ${PATH}/runs/:run/cancel`]: onRun((tested, run) => ({ cancelled: tested.cancelRun(run) })),
      [`POST ${PATH}/spec-fixes`]: on((tested, request, viewer) => fixSpecs(world, tested, viewer, request)),
      [`GET ${PATH}/cases/:case`]: on((tested, request) => caseDetail(world, tested, request.param('case'))),
      [`GET ${PATH}/cases/:case/evidence`]: on((tested, request) => caseEvidence(world, tested, request.param('case'))),
      [`GET ${PATH}/evidence`]: on((tested, { query }) => evidenceFile(tested, query.get('key') ?? '')),
    }),
  };
};
