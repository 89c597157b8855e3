/*
 * Turns each operation on a maintenance request into one call to the platform. A path is built
 * first, and a bad project key or request id throws there, before anything is sent. The path then
 * goes to `callDataMaintenance` with the schema of the expected reply, and the caller gets just
 * the field it needs. Nothing is kept between calls, and failures reach the caller as exceptions.
 */
import { Failure } from '#shared/lib/failure';
import { resultOf, z } from '#shared/lib/schema';
import { dataMaintenanceTargetsResultSchema } from '#shared/maintenance/environments';
import {
  type CreateRequestInput,
  type DataMaintenanceRequest,
  requestResultSchema,
  requestsResultSchema,
} from '#shared/maintenance/requests';
import { callDataMaintenance, projectPath, type Side } from './platform';
import type { TicketReference } from './tickets';

const REQUESTS: Side = {
  timeout: 60_000,
  malformed: (status) => `データ保守APIの応答が不正です（HTTP ${status}）`,
};
/**
 * Keeps the 60 seconds of `REQUESTS`; just the message for an unreadable reply differs.
 */
const TARGETS: Side = { ...REQUESTS, malformed: (status) => `データ保守の接続先を取得できません(HTTP ${status})` };

export const deletedSchema = resultOf({ deleted: z.boolean() });

/**
 * The id becomes part of the path, so anything but a UUID is refused before it could change the
 * route. `action` brings its own slash: '/apply' gives `/projects/<key>/requests/<id>/apply`, and
 * the empty default addresses the request itself, as deletion needs.
 */
function requestPath(projectKey: string, id: string, action = ''): string {
  if (!z.uuid().safeParse(id).success) throw new Failure('依頼IDが不正です');
  return projectPath(projectKey, `requests/${id}${action}`);
}

/** The environments of all projects that the platform knows. */
export const fetchDataMaintenanceTargets = async (token: string) =>
  (await callDataMaintenance(TARGETS, token, { method: 'GET', path: '/targets' }, dataMaintenanceTargetsResultSchema))
    .targets;

export async function listDataMaintenanceRequests(
  token: string,
  projectKey: string,
): Promise<DataMaintenanceRequest[]> {
  // One call with a limit of 100; no further page is asked for.
  const path = projectPath(projectKey, 'requests?limit=100');
  return (await callDataMaintenance(REQUESTS, token, { method: 'GET', path }, requestsResultSchema)).requests;
}

async function post(token: string, path: string, body: object): Promise<DataMaintenanceRequest> {
  return (await callDataMaintenance(REQUESTS, token, { method: 'POST', path, body }, requestResultSchema)).request;
}

export type NewRequest = Pick<CreateRequestInput, 'environment' | 'title' | 'purpose' | 'operations' | 'assistant'> &
  TicketReference & { requestedByName: string };

/** The platform previews a request while it takes it. */
export const createDataMaintenanceRequest = (token: string, projectKey: string, request: NewRequest) =>
  post(token, projectPath(projectKey, 'requests'), request);

export const previewDataMaintenanceRequest = (token: string, projectKey: string, id: string) =>
  post(token, requestPath(projectKey, id, '/preview'), {});

export const applyDataMaintenanceRequest = (token: string, projectKey: string, id: string, confirmation: string) =>
  post(token, requestPath(projectKey, id, '/apply'), { confirmation });

export const rollbackDataMaintenanceRequest = (token: string, projectKey: string, id: string, confirmation: string) =>
  post(token, requestPath(projectKey, id, '/rollback'), { confirmation });

/**
 * `deleted` is separate from `ok`: a refusal throws, while an accepted call may still resolve to
 * false.
 */
export async function deleteDataMaintenanceRequest(token: string, projectKey: string, id: string): Promise<boolean> {
  const path = requestPath(projectKey, id);
  return (await callDataMaintenance(REQUESTS, token, { method: 'DELETE', path }, deletedSchema)).deleted;
}
