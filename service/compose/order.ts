/*
 * Serves a project's work order: reading it returns the open tickets beside the stored queue and
 * mode, saving it overwrites queue and mode in the shared store. Both requests check their input
 * first and turn the team name into the store's project key. Nothing is cached, so each reading
 * shows what the board and the store hold at that moment.
 */
import { answer } from '#bridge/service';
import { byUpdatedDesc, CLOSED_STATE_TYPES } from '#shared/board/board';
import type { ApiTicket } from '#shared/board/wire';
import {
  applyOrderInputSchema,
  ORDER_ISSUE_LIMIT,
  type OrderExecutionMode,
  type OrderIssue,
  type OrderPlan,
  type OrderQueue,
  orderPlanInputSchema,
  orderQueueSchema,
} from '#shared/compose/order';
import { cloudflareQaProjectKeyFor, projectKeyFor } from '#shared/core/registry';
import { Failure, parseInput } from '#shared/lib/failure';
import { readBoardTickets } from '../board';
import { requestCloudflareSharedState, requireApiKey, sharedStateProjectPath } from '../core';

const FAILED = '不明なエラーが発生しました';

/**
 * Reading and saving must meet at the same path, so both take it from here.
 */
const orderPath = (projectKey: string) => sharedStateProjectPath(projectKey, 'order');

/**
 * A project that never saved an order yields null, which becomes an empty serial order, so callers
 * need not handle its absence.
 */
async function fetchCloudflareOrder(token: string, projectKey: string): Promise<OrderQueue> {
  const stored = await requestCloudflareSharedState(token, orderPath(projectKey), orderQueueSchema.nullable());
  return stored ?? { updatedAt: '', mode: 'serial', queue: [] };
}

/** Replaces the whole order. The last save wins, whoever makes it. */
async function publishCloudflareOrder(
  token: string,
  projectKey: string,
  queue: readonly string[],
  mode: OrderExecutionMode,
): Promise<void> {
  // The time comes from this computer's clock, in UTC.
  const body = { updatedAt: new Date().toISOString(), mode, queue };
  // After a save the reply has to be an order, so null is not accepted here as it is for reading.
  // Its content is not used.
  await requestCloudflareSharedState(token, orderPath(projectKey), orderQueueSchema, { method: 'PUT', body });
}

const isClosed = (ticket: ApiTicket) => CLOSED_STATE_TYPES.has(ticket.state.type);

/** The project's open tickets, newest first, as many as an order can hold. */
async function fetchActiveOrderIssues(token: string, teamName: string): Promise<OrderIssue[]> {
  // Closed tickets go before the cut, so they take no places from open ones, and sorting before
  // the cut makes it drop the oldest. `filter` returns a new array, so the sort leaves the board's
  // own list alone.
  const { tickets } = await readBoardTickets(token, projectKeyFor(teamName));
  return tickets
    .filter((ticket) => !isClosed(ticket))
    .sort(byUpdatedDesc)
    .slice(0, ORDER_ISSUE_LIMIT)
    .map(({ id, identifier, title, state, priority, assignee }) => ({
      id,
      identifier,
      title,
      stateName: state.name,
      priority,
      assigneeName: assignee?.displayName ?? null,
    }));
}

/**
 * Not every project has a shared store. Callers get a key that is never empty, or a failure that
 * tells the user why.
 */
function requireStoreKey(teamName: string): string {
  const projectKey = cloudflareQaProjectKeyFor(teamName);
  if (!projectKey) throw new Failure('このプロジェクトはCloudflare共有ストアに未登録です');
  return projectKey;
}

async function plan(input: unknown): Promise<{ plan: OrderPlan }> {
  const { teamName } = parseInput(orderPlanInputSchema, input, '取得条件が不正です');
  // The login is asked for before the project, the other way round from saving; the tests hold
  // both orders.
  const token = await requireApiKey();
  const projectKey = requireStoreKey(teamName);
  const issues = await fetchActiveOrderIssues(token, teamName);
  // The queue is returned as stored and not matched against `issues`: it can name tickets that
  // have been closed since or that fell beyond the limit.
  const { queue, mode } = await fetchCloudflareOrder(token, projectKey);
  return { plan: { issues, queue, mode } };
}

async function apply(input: unknown): Promise<void> {
  const { teamName, orderedIdentifiers, mode } = parseInput(applyOrderInputSchema, input, '並び順の指定が不正です');
  // Comes before the login, so an unregistered project is reported even without a token.
  const projectKey = requireStoreKey(teamName);
  await publishCloudflareOrder(await requireApiKey(), projectKey, orderedIdentifiers, mode);
}

export function registerOrderHandlers(): void {
  answer('order:plan', FAILED, plan);
  answer('order:apply', FAILED, apply);
}
