/*
 * Maps each path that a phone may request to a function that parses the body with a schema and
 * passes the typed result on. The work itself lies with the modules for tests, costs, operations,
 * incidents and voice; this code chooses the project and login where a call needs them and shapes
 * the answer. Nothing is kept between requests: settings, login and test backend are looked up
 * anew each time. A body that does not fit its schema makes the function reject before any work
 * starts.
 */
import { cloudflareQaProjectKeyFor } from '#shared/core/registry';
import { incidentPrepareInputSchema, incidentStartInputSchema } from '#shared/incidents/lane';
import { Failure } from '#shared/lib/failure';
import { trimmedText, z } from '#shared/lib/schema';
import { deploymentStartInputSchema, deploymentStatusInputSchema } from '#shared/operations/deployment';
import { runIntegrationTestInputSchema, testProjectSchema } from '#shared/tests/records';
import { cancelIntegrationRunInputSchema, listRunsInputSchema } from '#shared/tests/runRequests';
import { QUESTION_MAX } from '#shared/voice/questions';
import { loadSettings, requireApiKey } from '../core';
import { fetchCostSnapshotForCompanion } from '../costs';
import { prepareIncidentResponse, startIncidentResponse } from '../incidents';
import { deploymentStatusForTeam, startDeploymentForTeam } from '../operations';
import {
  cancelCloudflareTestRun,
  fetchCloudflareTestManifest,
  fetchCloudflareTestVms,
  listCloudflareTestRuns,
  resolveTestBackend,
  runCloudflareTest,
} from '../tests';
import { askViaCloudflare, recentTicketContext } from '../voice';
import type { CompanionRoutes } from './companionServer';

/**
 * Goes along wherever a login is needed here, for questions as well as for the test backend,
 * because the phone's user has to set the token on the desktop and not on the phone.
 */
const NO_LOGIN = 'トークンが未設定です。デスクトップ版の設定ページで指定してください';

/** Null: the project chosen on this computer. */
const teamInputSchema = z.object({ teamName: testProjectSchema });

/**
 * The question must still have a character after trimming. A body with only `teamName` and
 * `question` is complete: it counts as having no images and as wanting ticket context.
 */
const askInputSchema = teamInputSchema.extend({
  question: trimmedText(1, QUESTION_MAX, { short: '質問を入力してください' }),
  imageUrls: z.array(z.url()).max(4).default([]),
  includeTicketContext: z.boolean().default(true),
});

/**
 * Settles the project first, then the login, then the optional ticket context, and asks only with
 * all of them at hand.
 */
async function ask({ question, teamName, imageUrls, includeTicketContext }: z.output<typeof askInputSchema>) {
  // Only a null team falls back to the stored settings. Without settings the project stays
  // undefined, which the check of the key below turns into the same failure as an unregistered
  // project.
  const project = teamName ?? (await loadSettings())?.teamName;
  const projectKey = project && cloudflareQaProjectKeyFor(project);
  if (!projectKey) throw new Failure('このプロジェクトはCloudflare質問機能に未登録です');
  // Comes after the project check, so an unregistered project is reported even when nobody is
  // logged in.
  const token = await requireApiKey(NO_LOGIN);
  // Null tells the call below to go without tickets. When fetching them fails, the whole question
  // fails; it is not asked without them.
  const ticketContext = includeTicketContext ? await recentTicketContext(token, project) : null;
  return { answer: await askViaCloudflare({ token, projectKey, question, imageUrls, ticketContext }) };
}

/**
 * Binds the login message to the lookup, so that all test routes and the list of machines refuse a
 * missing login in the same words.
 */
const testCentre = (teamName: string | null) => resolveTestBackend(teamName, NO_LOGIN);

/**
 * Names the four fields one by one, so that a field added to the run's result does not reach
 * phones until it is listed here.
 */
async function runTest(input: z.output<typeof runIntegrationTestInputSchema>) {
  const { runUrl, target, units, screenshotData } = await runCloudflareTest(await testCentre(input.teamName), input);
  return { runUrl, target, units, screenshotData };
}

/** A path whose body must be such a record. */
const route = <Schema extends z.ZodType>(
  path: string,
  schema: Schema,
  work: (input: z.output<Schema>) => Promise<unknown>,
) => [path, async (body: unknown) => work(schema.parse(body))] as const;

/**
 * For paths that need no input: parsing accepts whatever arrives, also an absent body, and hands
 * it on unchecked.
 */
const anything = z.unknown();

/** Everything that phones may do, each time in the name of whoever is logged in on this computer. */
export const MOBILE_COMPANION_ROUTES: CompanionRoutes = new Map([
  route('/v1/health', anything, async () => ({ status: 'ready' })),
  route('/v1/qa/ask', askInputSchema, ask),
  route('/v1/test/manifest', teamInputSchema, async ({ teamName }) => ({
    manifest: await fetchCloudflareTestManifest(await testCentre(teamName)),
    warning: null,
  })),
  route('/v1/test/runs', listRunsInputSchema, async ({ teamName }) =>
    listCloudflareTestRuns(await testCentre(teamName)),
  ),
  route('/v1/test/run', runIntegrationTestInputSchema, runTest),
  route('/v1/test/cancel', cancelIntegrationRunInputSchema, async ({ teamName, requestId }) => ({
    alreadyCompleted: !(await cancelCloudflareTestRun(await testCentre(teamName), requestId)),
  })),
  route('/v1/cost/shared', anything, fetchCostSnapshotForCompanion),
  route('/v1/cost/refresh', anything, fetchCostSnapshotForCompanion),
  route('/v1/vms', teamInputSchema, async ({ teamName }) => fetchCloudflareTestVms(await testCentre(teamName))),
  route('/v1/deploy/status', z.object({ teamName: deploymentStatusInputSchema }), ({ teamName }) =>
    deploymentStatusForTeam(teamName),
  ),
  // The phone has people confirm what reaches production.
  route('/v1/deploy/start', deploymentStartInputSchema, ({ teamName, action }) =>
    startDeploymentForTeam(teamName, action),
  ),
  route('/v1/incident/start', incidentStartInputSchema, async (input) => {
    // The answer waits for this call, so a failed start rejects and the phone never reads
    // `started`. What the call returns is not passed on.
    await startIncidentResponse(input);
    return { started: true };
  }),
  route('/v1/incident/prepare', incidentPrepareInputSchema, async ({ teamName }) => {
    // Awaited for the same reason as above: `ready` may be said only once the preparation has gone
    // through.
    await prepareIncidentResponse(teamName);
    return { ready: true };
  }),
]);
