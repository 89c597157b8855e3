/*
 * Answers the `dataCopy` channels. The handlers check the input, resolve the project's context and
 * call the copy client. When a step has ended, they also leave a comment on the copy's ticket and
 * return what came of that as `warning` beside the copy. The states noted so far are shared by the
 * whole process, so reading a copy repeatedly does not repeat its comments.
 */
import { answer } from '#bridge/service';
import { parseInput } from '#shared/lib/failure';
import {
  copyActionInputSchema,
  createCopyInputSchema,
  type DataCopy,
  getCopyInputSchema,
  listCollectionsInputSchema,
} from '#shared/maintenance/copies';
import { listRequestsInputSchema } from '#shared/maintenance/environments';
import { type MaintenanceContext, resolveMaintenanceContext } from './context';
import {
  applyDataCopy,
  createDataCopy,
  deleteDataCopy,
  getDataCopy,
  listCopyCollections,
  listDataCopies,
  previewDataCopy,
  rollbackDataCopy,
} from './copyClient';
import { buildCopyComment, buildCopyIssueBody, type NotedCopyStatus } from './copyTexts';
import { createWithTicket, noteOnMaintenanceTicket, pruneRecordsWithDeletedTickets } from './tickets';

/** States of copies that their tickets know of already, because a copy in the background is read again and again. */
const notedOutcomes = new Set<string>();

async function noteOnTicket(context: MaintenanceContext, copy: DataCopy, status: NotedCopyStatus | null) {
  // `updatedAt` is part of the key so that a second apply of the same copy counts as news:
  // `id:applied:T1` and `id:applied:T2` are two states.
  const state = `${copy.id}:${copy.status}:${copy.updatedAt}`;
  if (!status || notedOutcomes.has(state)) return null;
  // Marked before the comment is awaited. Two reads at the same moment would otherwise both find
  // the state new and write twice.
  notedOutcomes.add(state);
  // Only an applied copy marks the ticket's work as done; a preview, a failure or a rollback does
  // not.
  return noteOnMaintenanceTicket(context, copy, buildCopyComment(status, copy, context.userName), {
    isDone: status === 'applied',
  });
}

/** What a write came to, or null while it still runs. */
function outcomeOf({ status }: DataCopy): NotedCopyStatus | null {
  // States such as `applying` give null, which `noteOnTicket` takes as nothing to tell yet.
  return status === 'applied' || status === 'rolled_back' || status === 'failed' ? status : null;
}

/** Who began the step that has ended: often somebody else than the one whose console sees it end. */
function actorOf({ status, requestedByName, appliedByName, rollback }: DataCopy): string | null | undefined {
  if (status === 'previewed') return requestedByName;
  // Any state but `previewed` and `rolled_back` names who applied the copy, `failed` included.
  return status === 'rolled_back' ? rollback?.byName : appliedByName;
}

/** A preview after a write is only a look at what a next write would do. */
const isFirstPreview = ({ status, appliedAt, rollback }: DataCopy): boolean =>
  status === 'previewed' && !appliedAt && !rollback;

/** What was written, even in part, can be taken back only as long as its record exists. */
const hasWritten = ({ status, result }: DataCopy): boolean =>
  ['applying', 'applied', 'rolling_back'].includes(status) || (status === 'failed' && result !== null);

/**
 * Shared by preview, apply and rollback. The preview handler leaves the confirmation unused.
 */
async function readAction(input: unknown) {
  const action = parseInput(copyActionInputSchema, input, 'コピーの指定が不正です');
  return { ...action, context: await resolveMaintenanceContext(action.teamName) };
}

export function registerDataCopyHandlers(): void {
  answer('dataCopy:collections', 'コレクション一覧を取得できません', async (input) => {
    const { teamName, environment, parent } = listCollectionsInputSchema.parse(input);
    const { token, projectKey } = await resolveMaintenanceContext(teamName);
    return { collections: await listCopyCollections(token, projectKey, environment, parent) };
  });
  answer('dataCopy:list', '環境間コピーの履歴を取得できませんでした', async (input) => {
    const { teamName } = parseInput(listRequestsInputSchema, input, 'プロジェクトの指定が不正です');
    const context = await resolveMaintenanceContext(teamName);
    const copies = await listDataCopies(context.token, context.projectKey);
    // Listing also tidies up: records whose tickets were deleted are candidates for removal, and
    // `hasWritten` holds back those that a rollback may still need.
    return {
      copies: await pruneRecordsWithDeletedTickets(context, copies, { isNeeded: hasWritten, remove: deleteDataCopy }),
    };
  });
  answer('dataCopy:get', 'コピーの状態を取得できませんでした', async (input) => {
    const { teamName, copyId } = parseInput(getCopyInputSchema, input, 'コピーの指定が不正です');
    const context = await resolveMaintenanceContext(teamName);
    const copy = await getDataCopy(context.token, context.projectKey, copyId);
    // The handlers that ran a synchronous copy have already told its ticket, so a read has nothing
    // to add.
    if (copy.execution === 'sync') return { copy };
    // `||` also catches an empty name, in which case the reader is named instead.
    const actor = { ...context, userName: actorOf(copy) || context.userName };
    // A new preview of a copy that was applied before is not a first preview, and `outcomeOf`
    // gives null for it, so no comment is written.
    return { copy, warning: await noteOnTicket(actor, copy, isFirstPreview(copy) ? 'previewed' : outcomeOf(copy)) };
  });
  answer('dataCopy:create', 'プレビューの作成に失敗しました', async (input) => {
    const wanted = createCopyInputSchema.parse(input);
    // The parsed input is also kept whole as `wanted`, because the ticket's text needs the purpose
    // that is left out of `copy`.
    const { teamName, createTicket, purpose, ...copy } = wanted;
    const context = await resolveMaintenanceContext(teamName);
    const ticket = createTicket ? { title: copy.title, body: buildCopyIssueBody(context, wanted) } : null;
    // The callback receives the ticket's reference, so the platform's record points to its ticket
    // from the beginning.
    const created = await createWithTicket(context, ticket, (reference) =>
      createDataCopy(context.token, context.projectKey, {
        ...copy,
        ...reference,
        requestedByName: context.userName,
      }),
    );
    // A synchronous copy comes back as `previewed` and is noted at once. One in the background is
    // still `previewing`, and `dataCopy:get` writes the comment later.
    const status = created.status === 'previewed' ? 'previewed' : null;
    return { copy: created, warning: await noteOnTicket(context, created, status) };
  });
  answer('dataCopy:preview', 'プレビューの再作成に失敗しました', async (input) => {
    const { context, copyId } = await readAction(input);
    // Writes no comment, so previews can be renewed without filling up the ticket.
    return { copy: await previewDataCopy(context.token, context.projectKey, copyId) };
  });
  answer('dataCopy:apply', '環境間コピーの適用に失敗しました', async (input) => {
    const { context, copyId, confirmation } = await readAction(input);
    const copy = await applyDataCopy(context.token, context.projectKey, copyId, confirmation);
    // A background copy comes back as `applying`, which has no outcome. The read that first sees
    // it end leaves the comment.
    return { copy, warning: await noteOnTicket(context, copy, outcomeOf(copy)) };
  });
  answer('dataCopy:rollback', '環境間コピーの取り消しに失敗しました', async (input) => {
    const { context, copyId, confirmation } = await readAction(input);
    const copy = await rollbackDataCopy(context.token, context.projectKey, copyId, confirmation);
    // The comment follows the status that came back, not the channel called. An `applied` state
    // that was already noted adds nothing here.
    return { copy, warning: await noteOnTicket(context, copy, outcomeOf(copy)) };
  });
}
