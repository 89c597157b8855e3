/*
 * Connects the bridge's data-maintenance channels to the platform client and the tickets. Apart
 * from the target list, a call has its input parsed and its team resolved to a context, whose
 * token and project key the platform call then uses. Creating, applying and rolling back write
 * their ticket note after the platform has answered, so a failed note comes back as `warning`
 * beside a result that stands. The cached target list is the one piece of state shared between
 * calls.
 */
import { answer } from '#bridge/service';
import { createCache } from '#shared/lib/async';
import { parseInput } from '#shared/lib/failure';
import { listRequestsInputSchema } from '#shared/maintenance/environments';
import {
  createRequestInputSchema,
  type DataMaintenanceRequest,
  type RequestStatus,
  requestActionInputSchema,
} from '#shared/maintenance/requests';
import { requireApiKey } from '../core';
import { type MaintenanceContext, resolveMaintenanceContext } from './context';
import {
  applyDataMaintenanceRequest,
  createDataMaintenanceRequest,
  deleteDataMaintenanceRequest,
  fetchDataMaintenanceTargets,
  listDataMaintenanceRequests,
  previewDataMaintenanceRequest,
  rollbackDataMaintenanceRequest,
} from './requestClient';
import { buildRequestComment, buildRequestIssueBody } from './requestTexts';
import { createWithTicket, noteOnMaintenanceTicket, pruneRecordsWithDeletedTickets } from './tickets';

const TARGETS_CACHE_MS = 300_000;

/** What the platform reaches is the same for everybody: a new login need not ask again. */
const targets = createCache(TARGETS_CACHE_MS, async (_all: 'all') =>
  fetchDataMaintenanceTargets(await requireApiKey()),
);

/**
 * Just 'applied' also moves the ticket to a completed state; the other statuses leave a comment.
 * The result is null when the note was written or the request has no ticket.
 */
const noteOnTicket = (context: MaintenanceContext, request: DataMaintenanceRequest, status: RequestStatus) =>
  noteOnMaintenanceTicket(context, request, buildRequestComment(status, request, context.userName), {
    isDone: status === 'applied',
  });

/**
 * Parsing comes first, so malformed input fails before the team is resolved.
 */
async function readAction(input: unknown) {
  const action = parseInput(requestActionInputSchema, input, '依頼の指定が不正です');
  return { ...action, context: await resolveMaintenanceContext(action.teamName) };
}

export function registerRequestHandlers(): void {
  answer('dataMaintenance:targets', 'データ保守の接続先を取得できません', async (input) => {
    // The cache's loader asks for the key only when it runs, so this line demands one for a cached
    // answer too.
    await requireApiKey();
    return { targets: await targets.get('all', { force: input === true }) };
  });
  answer('dataMaintenance:list', 'データ保守の履歴を取得できませんでした', async (input) => {
    const { teamName } = parseInput(listRequestsInputSchema, input, 'プロジェクトの指定が不正です');
    const context = await resolveMaintenanceContext(teamName);
    const requests = await listDataMaintenanceRequests(context.token, context.projectKey);
    // Listing can delete. Where a ticket is gone, a 'previewed' request is removed on the platform
    // and left out of the list, while an 'applied' one stays, marked `ticketDeleted`, because its
    // record is needed for a rollback. If the tickets' existence cannot be settled, the list is
    // returned unchanged.
    return {
      requests: await pruneRecordsWithDeletedTickets(context, requests, {
        isNeeded: ({ status }) => status === 'applied',
        remove: deleteDataMaintenanceRequest,
      }),
    };
  });
  answer('dataMaintenance:create', 'プレビューの作成に失敗しました', async (input) => {
    const wanted = createRequestInputSchema.parse(input);
    // `teamName` and `createTicket` steer this handler and are not sent to the platform; the rest
    // becomes the request.
    const { teamName, createTicket, ...request } = wanted;
    const context = await resolveMaintenanceContext(teamName);
    const ticket = createTicket ? { title: request.title, body: buildRequestIssueBody(context, wanted) } : null;
    // The ticket is made first because its reference is stored with the request. Without a ticket
    // both reference fields are null.
    const created = await createWithTicket(context, ticket, (reference) =>
      createDataMaintenanceRequest(context.token, context.projectKey, {
        ...request,
        ...reference,
        requestedByName: context.userName,
      }),
    );
    return { request: created, warning: await noteOnTicket(context, created, 'previewed') };
  });
  answer('dataMaintenance:preview', 'プレビューの再作成に失敗しました', async (input) => {
    const { context, requestId } = await readAction(input);
    return { request: await previewDataMaintenanceRequest(context.token, context.projectKey, requestId) };
  });
  answer('dataMaintenance:apply', 'データ保守の適用に失敗しました', async (input) => {
    const { context, requestId, confirmation } = await readAction(input);
    const request = await applyDataMaintenanceRequest(context.token, context.projectKey, requestId, confirmation);
    // A reply that was accepted can still carry a request that is not 'applied'; it is noted as
    // failed and the ticket is not completed. If the call itself throws, no note is written.
    const status = request.status === 'applied' ? 'applied' : 'failed';
    return { request, warning: await noteOnTicket(context, request, status) };
  });
  answer('dataMaintenance:rollback', 'データ保守の取り消しに失敗しました', async (input) => {
    const { context, requestId, confirmation } = await readAction(input);
    const request = await rollbackDataMaintenanceRequest(context.token, context.projectKey, requestId, confirmation);
    // The ticket must not tell of a rollback that the record knows nothing of.
    if (request.status !== 'rolled_back' && !request.rollback) return { request };
    return { request, warning: await noteOnTicket(context, request, 'rolled_back') };
  });
}
