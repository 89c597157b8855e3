import {
  type CreateLabelInput,
  isAgentMemberId,
  type TeamLabel,
  teamLabelSchema,
  ticketUrl,
} from '#shared/board/board';
import {
  type BulkUpdateIssuesInput,
  buildIssueDescription,
  type CreateIssueInput,
  type IssueUpdate,
  type UploadFileInput,
} from '#shared/board/issue';
import { apiTicketSchema } from '#shared/board/wire';
import { projectKeyFor } from '#shared/core/registry';
import { Failure } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import { callTicketsApi, TicketsApiError, wasNeverSent } from '../core';
import { projectPath, relationPath, ticketPath } from './ticketServer';

const CONFLICT = 409;
/** A gateway gives these when it has lost sight of the server. */
const GATEWAY_STATUSES: readonly number[] = [502, 504];
const unread = z.unknown();

/** What a chosen member means to the ticket server: the agent is delegated to, a person is assigned. */
const assignmentOf = (assigneeId: string | null): { assigneeId: string | null; aiDelegated?: true } =>
  isAgentMemberId(assigneeId) ? { assigneeId: null, aiDelegated: true } : { assigneeId };

/** Whether the ticket may exist although no reply tells of it. Who tries again unseen may create it twice. */
const mayHaveCreated = (error: unknown): boolean =>
  error instanceof TicketsApiError &&
  (error.status === 0 ? !wasNeverSent(error) : error.status < 300 || GATEWAY_STATUSES.includes(error.status));

/** Creates a ticket whose text opens with the line that names its reporter. */
export async function createIssue(
  token: string,
  input: CreateIssueInput,
): Promise<{ id: string; identifier: string; url: string }> {
  const { assigneeId, aiDelegated = false } = assignmentOf(input.assigneeId);
  const ticket = await callTicketsApi(
    token,
    'POST',
    projectPath(projectKeyFor(input.teamId), '/tickets'),
    apiTicketSchema,
    {
      json: {
        title: input.title,
        description: buildIssueDescription(input.reporterName, input.body),
        stateId: input.stateId,
        labelIds: input.labelIds,
        priority: input.priority,
        assigneeId,
        parentId: input.parentId ?? null,
        reporterName: input.reporterName,
        aiDelegated: aiDelegated || Boolean(input.delegateId),
      },
    },
  ).catch((error) => {
    if (!mayHaveCreated(error)) throw error;
    throw new Failure('チケットを作成できたか確認できません。ボードを確認してから、もう一度お試しください');
  });
  return { id: ticket.id, identifier: ticket.identifier, url: ticketUrl(ticket.identifier) };
}

/** Saves a form's edit on the version that the form read: when the ticket changed since, the server refuses. */
export async function updateIssue(token: string, input: IssueUpdate): Promise<void> {
  const { assigneeId, aiDelegated } = assignmentOf(input.assigneeId);
  const { version, title, description, priority, labelIds, parentId, stateId, delegateId } = input;
  await callTicketsApi(token, 'PATCH', ticketPath(input.issueId), apiTicketSchema, {
    // Fields that are undefined are not sent and keep their values.
    json: {
      version,
      title,
      description,
      priority,
      assigneeId,
      labelIds,
      parentId,
      stateId,
      aiDelegated: delegateId === undefined ? aiDelegated : aiDelegated || delegateId !== null,
    },
  });
}

/** Sends a change with the ticket's current version, and once more when somebody else's came in between. */
async function atCurrentVersion(
  token: string,
  ticketId: string,
  send: (version: number) => Promise<unknown>,
): Promise<void> {
  for (let isLastAttempt = false; ; isLastAttempt = true) {
    const { version } = await callTicketsApi(token, 'GET', ticketPath(ticketId), apiTicketSchema);
    try {
      await send(version);
      return;
    } catch (error) {
      const isConflict = error instanceof TicketsApiError && error.status === CONFLICT;
      if (isLastAttempt || !isConflict) throw error;
    }
  }
}

interface TicketChanges {
  stateId?: string;
  assigneeId?: string | null;
  aiDelegated?: boolean;
}

const patchTicket = (token: string, ticketId: string, changes: TicketChanges): Promise<void> =>
  atCurrentVersion(token, ticketId, (version) =>
    callTicketsApi(token, 'PATCH', ticketPath(ticketId), apiTicketSchema, { json: { version, ...changes } }),
  );

export const moveIssue = (token: string, issueId: string, stateId: string) => patchTicket(token, issueId, { stateId });

/** Changes the tickets one after the other. Those that fail are named; the others stay changed. */
export async function bulkUpdateIssues(
  token: string,
  { issueIds, stateId, assigneeId }: BulkUpdateIssuesInput,
): Promise<{ updated: number; failed: string[] }> {
  const changes = { stateId, ...(assigneeId !== undefined && assignmentOf(assigneeId)) };
  const failed: string[] = [];
  for (const issueId of issueIds) {
    try {
      await patchTicket(token, issueId, changes);
    } catch {
      failed.push(issueId);
    }
  }
  return { updated: issueIds.length - failed.length, failed };
}

export const deleteIssue = (token: string, issueId: string): Promise<void> =>
  atCurrentVersion(token, issueId, (version) =>
    callTicketsApi(token, 'DELETE', ticketPath(issueId, `?version=${version}`), unread),
  );

export async function createComment(token: string, issueId: string, body: string): Promise<void> {
  await callTicketsApi(token, 'POST', ticketPath(issueId, '/comments'), unread, { json: { body } });
}

export const createLabel = (token: string, { teamId, name, color }: CreateLabelInput): Promise<TeamLabel> =>
  callTicketsApi(token, 'POST', projectPath(projectKeyFor(teamId), '/labels'), teamLabelSchema, {
    json: { name, color },
  });

/** Makes `issueId` wait for `blockerIssueId`. */
export async function addBlockerRelation(token: string, issueId: string, blockerIssueId: string): Promise<void> {
  await callTicketsApi(token, 'POST', ticketPath(issueId, '/blockers'), unread, { json: { blocker: blockerIssueId } });
}

export async function removeIssueRelation(token: string, relationId: string): Promise<void> {
  await callTicketsApi(token, 'DELETE', relationPath(relationId), unread);
}

/** Stores a file with a project and gives its address on the platform. */
export async function uploadFile(token: string, file: UploadFileInput, teamName: string): Promise<string> {
  const stored = await callTicketsApi(
    token,
    'POST',
    projectPath(projectKeyFor(teamName), '/uploads'),
    z.object({ url: z.string() }),
    { bytes: Buffer.from(file.data, 'base64'), contentType: file.contentType },
  );
  return stored.url;
}
