import {
  type ApiBoard,
  type ApiTicket,
  type ApiWorkflow,
  apiBoardSchema,
  apiTicketSchema,
  apiWorkflowSchema,
} from '#shared/board/wire';
import { Failure } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import { callTicketsApi } from '../core';

const LIST_PAGE_SIZE = 200;

/** Encodes one part of a path. Dots alone survive encoding and would lead to another path. */
export function pathSegment(text: string): string {
  if (text === '.' || text === '..') throw new Failure('IDの形式が不正です');
  return encodeURIComponent(text);
}

export const projectPath = (projectKey: string, suffix: string) => `/api/projects/${pathSegment(projectKey)}${suffix}`;
/** Reads take a ticket's identifier in place of its id. */
export const ticketPath = (ticketId: string, suffix = '') => `/api/tickets/${pathSegment(ticketId)}${suffix}`;
export const relationPath = (relationId: string) => `/api/relations/${pathSegment(relationId)}`;

export const readWorkflow = (token: string, projectKey: string): Promise<ApiWorkflow> =>
  callTicketsApi(token, 'GET', projectPath(projectKey, '/workflow'), apiWorkflowSchema);

/** One page of the board: everything, or what changed since a cursor. */
export const readBoardPage = (token: string, projectKey: string, cursor?: number): Promise<ApiBoard> =>
  callTicketsApi(
    token,
    'GET',
    projectPath(projectKey, cursor === undefined ? '/board' : `/board?since=${cursor}`),
    apiBoardSchema,
  );

interface ListParameters {
  /** A search text; an identifier finds its ticket. */
  q?: string;
  label?: string;
  /** Tickets come with their texts only when asked. */
  description?: '1';
  limit?: string;
  offset?: string;
}

export const listTickets = (token: string, projectKey: string, parameters: ListParameters): Promise<ApiTicket[]> =>
  callTicketsApi(
    token,
    'GET',
    projectPath(projectKey, `/tickets?${new URLSearchParams({ ...parameters })}`),
    z.array(apiTicketSchema),
  );

/** The same list page by page, up to `maxTickets` rounded up to whole pages. */
export async function listAllTickets(
  token: string,
  projectKey: string,
  parameters: ListParameters,
  maxTickets: number,
): Promise<ApiTicket[]> {
  const tickets: ApiTicket[] = [];
  for (let offset = 0; offset < maxTickets; offset += LIST_PAGE_SIZE) {
    const page = await listTickets(token, projectKey, {
      ...parameters,
      limit: String(LIST_PAGE_SIZE),
      offset: String(offset),
    });
    tickets.push(...page);
    if (page.length < LIST_PAGE_SIZE) break;
  }
  return tickets;
}
