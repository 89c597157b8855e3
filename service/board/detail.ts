import { AGENT_DISPLAY_NAME, type BoardIssue } from '#shared/board/board';
import { type IssueDetail, parseReporterName, type StateChange } from '#shared/board/issue';
import { type ApiTicketDetail, apiTicketDetailSchema, apiTicketSchema, type RelatedTicket } from '#shared/board/wire';
import { z } from '#shared/lib/schema';
import { callTicketsApi } from '../core';
import { delegationOf, toBoardIssue } from './boardRecords';
import { ticketPath } from './ticketServer';

type TicketEvent = ApiTicketDetail['events'][number];

const createdSchema = z.object({ state: z.string() });
const changedSchema = z.object({
  changes: z.object({ state: z.object({ from: z.string().nullable().catch(null), to: z.string() }) }),
});

/** The state changes in a ticket's history. Events that changed anything else are passed over. */
function stateChangesOf(events: readonly TicketEvent[]): StateChange[] {
  return events.flatMap(({ type, payload, createdAt }) => {
    if (type === 'issue.created') {
      const created = createdSchema.safeParse(payload);
      if (created.success) return [{ createdAt, fromState: null, toState: created.data.state }];
    }
    if (type === 'issue.changed') {
      const changed = changedSchema.safeParse(payload);
      if (changed.success) {
        const { from, to } = changed.data.changes.state;
        return [{ createdAt, fromState: from, toState: to }];
      }
    }
    return [];
  });
}

type Comment = ApiTicketDetail['comments'][number];

const commentAuthor = ({ author, actorKind }: Comment): string =>
  author?.displayName ?? (actorKind === 'agent' ? AGENT_DISPLAY_NAME : '不明');

const toRelationItem = ({ relationId, identifier, title, stateName, stateType }: RelatedTicket) => ({
  relationId,
  identifier,
  title,
  stateName,
  stateType,
});

export function toIssueDetail(ticket: ApiTicketDetail): IssueDetail {
  return {
    id: ticket.id,
    version: ticket.version,
    issue: toBoardIssue(ticket),
    description: ticket.description,
    blockers: ticket.blockers.map(toRelationItem),
    blocking: ticket.blocking.map(toRelationItem),
    labels: ticket.labels,
    createdAt: ticket.createdAt,
    updatedAt: ticket.updatedAt,
    creatorName: ticket.reporterName ?? parseReporterName(ticket.description) ?? ticket.creator?.displayName ?? null,
    updaterName: ticket.events.findLast((event) => event.actorName !== null)?.actorName ?? null,
    assigneeName: ticket.assignee?.displayName ?? null,
    ...delegationOf(ticket),
    comments: ticket.comments
      .filter((comment) => comment.kind === 'comment')
      .map((comment) => ({
        id: comment.id,
        body: comment.body,
        createdAt: comment.createdAt,
        authorName: commentAuthor(comment),
      })),
    stateChanges: stateChangesOf(ticket.events),
    attachments: ticket.attachments.flatMap(({ id, title, url }) => (url ? [{ id, title: title ?? url, url }] : [])),
  };
}

export const fetchIssueDetail = async (token: string, issueId: string): Promise<IssueDetail> =>
  toIssueDetail(await callTicketsApi(token, 'GET', ticketPath(issueId), apiTicketDetailSchema));

/** The ticket behind an identifier, in whatever project it lies. */
export async function fetchIssueByIdentifier(
  token: string,
  identifier: string,
): Promise<{ projectKey: string; issue: BoardIssue }> {
  const ticket = await callTicketsApi(token, 'GET', ticketPath(identifier), apiTicketSchema);
  return { projectKey: ticket.projectKey, issue: toBoardIssue(ticket) };
}
