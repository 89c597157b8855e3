/*
 * Talks to the platform's endpoints for copies between environments. The functions build a project
 * path, pass it with a result schema to `callDataMaintenance` and unwrap the one field they want.
 * Calls that yield a single copy share one helper, and ids pass through one check before they
 * enter a path.
 */
import { Failure } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import {
  type CollectionEntry,
  type CreateCopyInput,
  collectionsResultSchema,
  copiesResultSchema,
  copyResultSchema,
  type DataCopy,
} from '#shared/maintenance/copies';
import type { DataMaintenanceEnvironment } from '#shared/maintenance/environments';
import { callDataMaintenance, projectPath, type Side } from './platform';
import { deletedSchema } from './requestClient';
import type { TicketReference } from './tickets';

/**
 * Calls get three minutes.
 */
const COPIES: Side = {
  timeout: 180_000,
  malformed: (status) => `環境間コピーAPIの応答が不正です（HTTP ${status}）`,
};
/**
 * Differs from `COPIES` in the message alone; the timeout is carried over.
 */
const COLLECTIONS: Side = { ...COPIES, malformed: (status) => `コレクション一覧を取得できません(HTTP ${status})` };

function copyPath(projectKey: string, id: string, action = ''): string {
  // The id becomes part of the path, so anything but a UUID is refused. An id such as `../targets`
  // would otherwise lead elsewhere.
  if (!z.uuid().safeParse(id).success) throw new Failure('コピーIDが不正です');
  return projectPath(projectKey, `copies/${id}${action}`);
}

/** The collections of a document, or those of the database when `parent` is empty. */
export async function listCopyCollections(
  token: string,
  projectKey: string,
  environment: DataMaintenanceEnvironment,
  parent: string,
): Promise<CollectionEntry[]> {
  // An empty `parent` spreads to nothing and leaves no `parent=` in the query: `dev` at the root
  // gives `collections?environment=dev`.
  const query = new URLSearchParams({ environment, ...(parent && { parent }) });
  const path = projectPath(projectKey, `collections?${query}`);
  return (await callDataMaintenance(COLLECTIONS, token, { method: 'GET', path }, collectionsResultSchema)).collections;
}

export async function listDataCopies(token: string, projectKey: string): Promise<DataCopy[]> {
  // Asks for up to 100 copies and fetches no further page.
  const path = projectPath(projectKey, 'copies?limit=100');
  return (await callDataMaintenance(COPIES, token, { method: 'GET', path }, copiesResultSchema)).copies;
}

/**
 * The reply is the whole copy in its new state, so callers read from its status how far the step
 * has come.
 */
const callForCopy = async (token: string, call: { method: 'GET' | 'POST'; path: string; body?: object }) =>
  (await callDataMaintenance(COPIES, token, call, copyResultSchema)).copy;

export const getDataCopy = (token: string, projectKey: string, id: string): Promise<DataCopy> =>
  callForCopy(token, { method: 'GET', path: copyPath(projectKey, id) });

/**
 * The purpose and the wish for a ticket stay on this side, where the ticket is written. The
 * platform gets the ticket's reference and the requester's name instead.
 */
export type NewCopy = Omit<CreateCopyInput, 'teamName' | 'purpose' | 'createTicket'> &
  TicketReference & { requestedByName: string };

/** A copy in the background comes back before its preview is there. */
export const createDataCopy = (token: string, projectKey: string, copy: NewCopy): Promise<DataCopy> =>
  callForCopy(token, { method: 'POST', path: projectPath(projectKey, 'copies'), body: copy });

export const previewDataCopy = (token: string, projectKey: string, id: string): Promise<DataCopy> =>
  callForCopy(token, { method: 'POST', path: copyPath(projectKey, id, '/preview'), body: {} });

/**
 * Sends the confirmation as given and does not compare it with the target environment itself.
 */
export const applyDataCopy = (token: string, projectKey: string, id: string, confirmation: string): Promise<DataCopy> =>
  callForCopy(token, { method: 'POST', path: copyPath(projectKey, id, '/apply'), body: { confirmation } });

export const rollbackDataCopy = (
  token: string,
  projectKey: string,
  id: string,
  confirmation: string,
): Promise<DataCopy> =>
  callForCopy(token, { method: 'POST', path: copyPath(projectKey, id, '/rollback'), body: { confirmation } });

export async function deleteDataCopy(token: string, projectKey: string, id: string): Promise<boolean> {
  const path = copyPath(projectKey, id);
  return (await callDataMaintenance(COPIES, token, { method: 'DELETE', path }, deletedSchema)).deleted;
}
