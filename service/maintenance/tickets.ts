import { defaultCreateState } from '#shared/board/board';
import { apiTicketSchema } from '#shared/board/wire';
import { mapWithConcurrency } from '#shared/lib/async';
import { Failure, failureText } from '#shared/lib/failure';
import { createComment, createIssue, createLabel, moveIssue, readWorkflow, ticketPath } from '../board';
import { callTicketsApi, TicketsApiError } from '../core';
import type { MaintenanceContext } from './context';

/** A request or a copy may have a ticket that records what was asked, by whom, and what came of it. */

const DATA_MAINTENANCE_LABEL = { name: 'データ保守', color: '#0ea5e9' };
const COMPLETED_STATE_NAME = '完了';
const EXISTENCE_CONCURRENCY = 10;

export interface TicketReference {
  issueId: string | null;
  issueIdentifier: string | null;
}

async function createMaintenanceTicket(
  { token, projectKey, userName }: MaintenanceContext,
  title: string,
  body: string,
): Promise<TicketReference> {
  const { states, labels } = await readWorkflow(token, projectKey);
  const state = defaultCreateState(states);
  if (!state) throw new Failure('起票先のステータスが見つかりません');
  const label =
    labels.find(({ name }) => name === DATA_MAINTENANCE_LABEL.name) ??
    (await createLabel(token, { teamId: projectKey, ...DATA_MAINTENANCE_LABEL }));
  const { id, identifier } = await createIssue(token, {
    teamId: projectKey,
    stateId: state.id,
    reporterName: userName,
    title: `【データ保守】${title}`,
    body,
    labelIds: [label.id],
    priority: 0,
    assigneeId: null,
  });
  return { issueId: id, issueIdentifier: identifier };
}

/** Makes something on the platform, with a ticket before it where one is wanted. */
export async function createWithTicket<Made>(
  context: MaintenanceContext,
  ticket: { title: string; body: string } | null,
  create: (reference: TicketReference) => Promise<Made>,
): Promise<Made> {
  if (!ticket) return create({ issueId: null, issueIdentifier: null });
  const reference = await createMaintenanceTicket(context, ticket.title, ticket.body).catch((error) => {
    throw new Failure(`依頼チケットを作成できませんでした: ${failureText(error, '不明なエラー')}`);
  });
  return create(reference).catch((error) => {
    const reason = failureText(error, 'プレビューの作成に失敗しました');
    throw new Failure(`チケット ${reference.issueIdentifier} は作成済みです。${reason}`);
  });
}

async function complete(token: string, projectKey: string, issueId: string): Promise<void> {
  const { states } = await readWorkflow(token, projectKey);
  const state =
    states.find(({ name }) => name === COMPLETED_STATE_NAME) ?? states.find(({ type }) => type === 'completed');
  if (state) await moveIssue(token, issueId, state.id);
}

/**
 * Writes a step that the platform has done on the record's ticket. The step stands whatever happens here,
 * so that a failure is no more than the warning that comes back.
 */
export async function noteOnMaintenanceTicket(
  { token, projectKey }: MaintenanceContext,
  { issueId, issueIdentifier }: TicketReference,
  comment: string,
  { isDone = false } = {},
): Promise<string | null> {
  if (!issueId) return null;
  try {
    await createComment(token, issueId, comment);
    if (isDone) await complete(token, projectKey, issueId);
    return null;
  } catch (error) {
    return `チケット${issueIdentifier ?? ''}への記録に失敗しました: ${failureText(error, '不明なエラー')}`;
  }
}

const GONE_STATUSES: readonly number[] = [400, 404];

/** Fails unless each ticket is known to exist or to be gone: records are deleted on this word. */
async function fetchExistingIssueIds(token: string, issueIds: readonly string[]): Promise<Set<string>> {
  const existing = await mapWithConcurrency(issueIds, EXISTENCE_CONCURRENCY, async (issueId) => {
    try {
      await callTicketsApi(token, 'GET', ticketPath(issueId), apiTicketSchema);
      return [issueId];
    } catch (error) {
      if (error instanceof TicketsApiError && GONE_STATUSES.includes(error.status)) return [];
      throw error;
    }
  });
  return new Set(existing.flat());
}

interface Pruning<Listed> {
  /** The record is the only way back from what it wrote. */
  isNeeded(record: Listed): boolean;
  remove(token: string, projectKey: string, id: string): Promise<unknown>;
}

/** Who deletes the ticket of a request or a copy wants it gone, unless what it wrote can still be taken back. */
export async function pruneRecordsWithDeletedTickets<Listed extends TicketReference & { id: string }>(
  { token, projectKey }: MaintenanceContext,
  records: readonly Listed[],
  { isNeeded, remove }: Pruning<Listed>,
): Promise<(Listed & { ticketDeleted?: boolean })[]> {
  const issueIds = new Set(records.flatMap(({ issueId }) => issueId ?? []));
  const existing = await fetchExistingIssueIds(token, [...issueIds]).catch(() => null);
  if (!existing) return [...records];
  const hasTicket = ({ issueId }: Listed) => issueId === null || existing.has(issueId);
  const dropped = records.filter((record) => !hasTicket(record) && !isNeeded(record));
  // One that stays on the platform is asked for again with the next list.
  await Promise.allSettled(dropped.map(({ id }) => remove(token, projectKey, id)));
  return records
    .filter((record) => !dropped.includes(record))
    .map((record) => (hasTicket(record) ? record : { ...record, ticketDeleted: true }));
}
