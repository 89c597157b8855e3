/*
 * Talks to the platform's test centre for one project: catalogue, runs, campaigns, cases and their
 * evidence. Most functions pass a path and a schema to requestTestCenter, which sends the request,
 * opens the answer's envelope and returns checked data or throws a Failure. Evidence files come as
 * raw bytes, so they use send directly. Nothing is kept between calls; the TestCentre passed in
 * carries the project and the login.
 */
import { PLATFORM_ORIGIN } from '#shared/core/platform';
import { Failure } from '#shared/lib/failure';
import { parseJson } from '#shared/lib/json';
import { z } from '#shared/lib/schema';
import {
  integrationCampaignSummarySchema,
  startedCampaignSchema,
  type startIntegrationCampaignInputSchema,
  stoppedCampaignSchema,
} from '#shared/tests/campaigns';
import { caseDetailSchema, caseEvidenceSchema } from '#shared/tests/evidence';
import { integrationVmFleetSchema } from '#shared/tests/fleet';
import { itv2ProgressSchema } from '#shared/tests/ledger';
import {
  integrationRunSummarySchema,
  integrationUnitResultSchema,
  type TestManifest,
  testManifestSchema,
  testUnitSchema,
} from '#shared/tests/records';
import { cancelledRunsSchema } from '#shared/tests/runRequests';
import type { SpecFix } from '#shared/tests/specFix';
import { fetchOutside, noReply, type Response } from '../core';

/** The platform's test centre, asked with the user's login token for one of its projects. */
export interface TestCentre {
  /**
   * Goes into the URL as it is, once testCenterUrl has checked its form.
   */
  projectKey: string;
  /**
   * Sent unchanged as the whole authorization header, with no scheme put before it.
   */
  apiKey: string;
}

/**
 * Answers carry ok in the body beside the HTTP status. A refusal must bring a text, because that
 * text becomes the message of the Failure.
 */
const envelopeSchema = z.discriminatedUnion('ok', [
  z.object({ ok: z.literal(true), data: z.unknown() }),
  z.object({ ok: z.literal(false), error: z.string().min(1) }),
]);

export function testCenterUrl(projectKey: string, path: string): string {
  // One to 40 lower-case letters, digits or hyphens, not starting with a hyphen. The key is not
  // encoded below, so a "/", "?" or "." must not get through.
  if (!/^[a-z0-9][a-z0-9-]{0,39}$/.test(projectKey)) {
    throw new Failure('Cloudflareテストセンターのプロジェクト指定が不正です');
  }
  return `${PLATFORM_ORIGIN}/api/test/projects/${projectKey}${path}`;
}

/**
 * The id is encoded, so a "/" in it stays within its segment; action is appended raw and brings
 * its own slash, as in "/cancel".
 */
export const runPath = (requestId: string, action = '') => `/runs/${encodeURIComponent(requestId)}${action}`;
const casePath = (caseKey: string, part = '') => `/cases/${encodeURIComponent(caseKey)}${part}`;

/**
 * The presence of a body decides the method: undefined sends a GET, while even an empty object
 * sends a POST.
 */
function send({ projectKey, apiKey }: TestCentre, path: string, body?: unknown): Promise<Response> {
  const url = testCenterUrl(projectKey, path);
  const request =
    body === undefined
      ? { headers: { authorization: apiKey } }
      : {
          method: 'POST',
          headers: { authorization: apiKey, 'content-type': 'application/json' },
          body: JSON.stringify(body),
        };
  return fetchOutside(url, request).catch(noReply);
}

/** Reads the data of an answer as its record. A body without one is a POST's. */
export async function requestTestCenter<Data extends z.ZodType>(
  centre: TestCentre,
  path: string,
  dataSchema: Data,
  body?: unknown,
): Promise<z.output<Data>> {
  const reply = await send(centre, path, body);
  // Both failures are prepared here because each is thrown at two places below.
  const failed = new Failure(`Cloudflare結合テストAPIエラー（HTTP ${reply.status}）`);
  const malformed = new Failure(`Cloudflare結合テストAPIの応答が不正です（HTTP ${reply.status}）`);

  // The order of the checks decides the message. The centre's own error text comes before the HTTP
  // status, so a 409 with a readable refusal shows that refusal, while a 502 with an HTML page
  // shows the status.
  const content = parseJson(await reply.text().catch(noReply));
  if (content === undefined) throw failed;
  const envelope = envelopeSchema.safeParse(content);
  if (!envelope.success) throw malformed;
  if (!envelope.data.ok) throw new Failure(envelope.data.error);
  // An envelope that says ok under an error status still counts as failed.
  if (!reply.ok) throw failed;
  const data = dataSchema.safeParse(envelope.data.data);
  if (!data.success) throw malformed;
  return data.data;
}

/**
 * The replaced units rule lets an empty list through the schema, so that it meets the check below,
 * whose message tells the user to sync the catalogue.
 */
export async function fetchCloudflareTestManifest(centre: TestCentre): Promise<TestManifest> {
  const anyUnits = testManifestSchema.extend({ units: z.array(testUnitSchema) });
  const manifest = await requestTestCenter(centre, '/manifest', anyUnits);
  if (manifest.units.length === 0) {
    throw new Failure(
      'Cloudflareテストセンターにこのプロジェクトのテストカタログが未同期です。カタログ同期(POST /api/test/projects/<project>/catalog/sync)を実行してから再読込してください',
    );
  }
  return manifest;
}

/** Null for a project without a ledger. */
export const fetchCloudflareItv2Progress = (centre: TestCentre) =>
  requestTestCenter(centre, '/itv2-progress', itv2ProgressSchema.nullable());

export const fetchCloudflareTestVms = (centre: TestCentre) =>
  requestTestCenter(centre, '/vms', integrationVmFleetSchema);

/** The project's latest runs, newest first. */
export const listCloudflareTestRuns = (centre: TestCentre) =>
  requestTestCenter(centre, '/runs?limit=100', z.array(integrationRunSummarySchema));

/**
 * A default fills in a field that is absent. An explicit null is accepted for conclusion and
 * targetUrl, but for units or screenshotData it makes the answer malformed.
 */
const runResultDataSchema = z.object({
  status: z.string().min(1),
  conclusion: z.string().nullable().default(null),
  targetUrl: z.string().nullable().default(null),
  units: z.array(integrationUnitResultSchema).default([]),
  screenshotData: z.record(z.string(), z.string()).default({}),
});
export type RunPayload = z.output<typeof runResultDataSchema>;

/**
 * Makes a single request and does not wait: a run still under way gives its present status, so a
 * caller that needs the end must poll.
 */
export const fetchRunPayload = (centre: TestCentre, requestId: string): Promise<RunPayload> =>
  requestTestCenter(centre, runPath(requestId), runResultDataSchema);

/**
 * Fetches the full payload, screenshots included, and drops all but two fields; it is no lighter
 * than reading the result.
 */
export async function fetchCloudflareTestRunStatus(
  centre: TestCentre,
  requestId: string,
): Promise<Pick<RunPayload, 'status' | 'conclusion'>> {
  const { status, conclusion } = await fetchRunPayload(centre, requestId);
  return { status, conclusion };
}

/** False when the run had already ended. */
export async function cancelCloudflareTestRun(centre: TestCentre, requestId: string): Promise<boolean> {
  // The empty object passed as body is what makes this a POST.
  const cancelled = z.object({ cancelled: z.boolean() });
  return (await requestTestCenter(centre, runPath(requestId, '/cancel'), cancelled, {})).cancelled;
}

export const cancelAllCloudflareTestRuns = (centre: TestCentre) =>
  requestTestCenter(centre, '/runs/cancel-all', cancelledRunsSchema, {});

export const listCloudflareTestCampaigns = (centre: TestCentre) =>
  requestTestCenter(centre, '/campaigns', z.array(integrationCampaignSummarySchema));

type CampaignStart = z.output<typeof startIntegrationCampaignInputSchema>;

/**
 * Start and reset send the same body apart from operation. The fields are listed by name, so a new
 * input field does not reach the centre until it is added here.
 */
function launchCampaign(centre: TestCentre, operation: 'start' | 'reset', input: CampaignStart) {
  const { targetUrl, units, judgedOkCases, judgedNgCases, unitsPerRun, maxRuns } = input;
  const body = { operation, targetUrl, units, judgedOkCases, judgedNgCases, unitsPerRun, maxRuns };
  return requestTestCenter(centre, '/campaigns', startedCampaignSchema, body);
}

export const startCloudflareTestCampaign = (centre: TestCentre, input: CampaignStart) =>
  launchCampaign(centre, 'start', input);

/** Starts the verdict ledger over. */
export const resetCloudflareTestLedger = (centre: TestCentre, input: CampaignStart) =>
  launchCampaign(centre, 'reset', input);

/**
 * Shares the path with start and reset; operation tells them apart, and the answer has a schema of
 * its own.
 */
export const stopCloudflareTestCampaign = (centre: TestCentre, campaignId: string) =>
  requestTestCenter(centre, '/campaigns', stoppedCampaignSchema, { operation: 'stop', campaignId });

/** Asks the platform to rewrite a spec after what was observed, and to complete the finding ticket then. */
export async function requestCloudflareSpecFix(centre: TestCentre, input: SpecFix): Promise<void> {
  const { unitId, specDoc, details: observed, caseId, caseName, extraCases, issue } = input;
  // One fix per case: a finding with two extraCases gives three fixes, the main case first, all
  // with the same unitId, specDoc and observed text.
  const fixes = [{ caseId, caseName }, ...extraCases].map((fixed) => ({ unitId, ...fixed, specDoc, observed }));
  // The instanceId is required as a sign that the request was accepted, and is then dropped.
  await requestTestCenter(centre, '/spec-fixes', z.object({ instanceId: z.string().min(1) }), { fixes, issue });
}

/** Null for a case that the platform does not know. */
export async function fetchCloudflareCaseDetail(centre: TestCentre, caseKey: string) {
  try {
    return await requestTestCenter(centre, casePath(caseKey), caseDetailSchema);
  } catch (error) {
    // An unknown case is recognised by the centre's error text, which requestTestCenter passes on
    // as the Failure's message. If that wording changes, this throws instead of returning null.
    if (error instanceof Failure && error.message.includes('ケースが見つかりません')) return null;
    throw error;
  }
}

export const fetchCloudflareCaseEvidence = (centre: TestCentre, caseKey: string) =>
  requestTestCenter(centre, casePath(caseKey, '/evidence'), caseEvidenceSchema);

/**
 * A good answer is the file itself, not an envelope, so requestTestCenter would reject it as
 * unreadable.
 */
export async function fetchCloudflareEvidenceFile(centre: TestCentre, key: string) {
  const reply = await send(centre, `/evidence?key=${encodeURIComponent(key)}`);
  if (!reply.ok) {
    // A refusal may still be an envelope. If the body does not parse as one, data is undefined and
    // the message falls back to the HTTP status.
    const refusal = envelopeSchema.safeParse(parseJson(await reply.text().catch(noReply))).data;
    const text = refusal?.ok === false ? refusal.error : `証跡を取得できませんでした（HTTP ${reply.status}）`;
    throw new Failure(text);
  }
  return {
    bytes: Buffer.from(await reply.arrayBuffer().catch(noReply)),
    contentType: reply.headers.get('content-type') ?? 'application/octet-stream',
  };
}
