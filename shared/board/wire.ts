/*
 * Describes the ticket server's answers and derives their types. The ticket and workflow shapes
 * are the bases: a board page is the workflow extended with tickets and a cursor, and a ticket's
 * detail is the ticket extended with its comments, events, relations and attachments. A required
 * field added to a base is therefore demanded of the extended answers too. States and labels reuse
 * the board's own schemas, so a change there alters what is accepted here.
 */
import { z } from '../lib/schema';
import { teamLabelSchema, workflowStateSchema } from './board';

/** What the ticket server answers. These records never reach the page. */

export const memberRefSchema = z.object({
  id: z.string(),
  displayName: z.string(),
});

/**
 * Nullable fields must still be present: null passes, a missing key fails the parse. Delegation is
 * only a yes or no here, while the board's record has delegateId and delegateName.
 */
export const apiTicketSchema = z.object({
  id: z.string(),
  projectKey: z.string(),
  number: z.number(),
  identifier: z.string(),
  title: z.string(),
  description: z.string().nullable(),
  state: z.object({ id: z.string(), name: z.string(), type: z.string() }),
  priority: z.number(),
  labels: z.array(teamLabelSchema),
  assignee: memberRefSchema.nullable(),
  aiDelegated: z.boolean(),
  parentId: z.string().nullable(),
  creator: memberRefSchema.nullable(),
  reporterName: z.string().nullable(),
  /** A change or deletion sends the version it was based on. */
  version: z.number(),
  changeSeq: z.number(),
  createdAt: z.string(),
  updatedAt: z.string(),
  completedAt: z.string().nullable(),
  canceledAt: z.string().nullable(),
  /** Set when the ticket was deleted: a board read reports deletions this way. */
  deletedAt: z.string().nullable(),
});
export type ApiTicket = z.infer<typeof apiTicketSchema>;

/**
 * The kind is a closed set, so one member of a third kind fails the whole workflow or board
 * answer; role accepts any text.
 */
export const apiMemberSchema = z.object({
  avatarVersion: z.uuid().optional(),
  id: z.string(),
  displayName: z.string(),
  kind: z.enum(['human', 'agent']),
  role: z.string(),
});
export type ApiMember = z.infer<typeof apiMemberSchema>;

export const apiWorkflowSchema = z.object({
  projectKey: z.string(),
  prefix: z.string(),
  name: z.string().optional(),
  description: z.string().nullable().optional(),
  states: z.array(workflowStateSchema),
  labels: z.array(teamLabelSchema),
  members: z.array(apiMemberSchema),
});
export type ApiWorkflow = z.infer<typeof apiWorkflowSchema>;

/** One page of a board read: the tickets changed since the position asked for. */
export const apiBoardSchema = apiWorkflowSchema.extend({
  tickets: z.array(apiTicketSchema),
  cursor: z.number(),
  hasMore: z.boolean(),
});
export type ApiBoard = z.infer<typeof apiBoardSchema>;

/**
 * Carries the ticket's own id beside relationId. issueRelationItemSchema has no such field.
 */
export const relatedTicketSchema = z.object({
  relationId: z.string(),
  id: z.string(),
  identifier: z.string(),
  title: z.string(),
  stateName: z.string(),
  stateType: z.string(),
});
export type RelatedTicket = z.infer<typeof relatedTicketSchema>;

/**
 * A payload can be any value, so readers must narrow it before use. An attachment's title and url
 * may be null here, while issueAttachmentSchema demands texts for both.
 */
export const apiTicketDetailSchema = apiTicketSchema.extend({
  comments: z.array(
    z.object({
      id: z.string(),
      body: z.string(),
      kind: z.enum(['comment', 'activity']),
      actorKind: z.string(),
      author: memberRefSchema.nullable(),
      createdAt: z.string(),
    }),
  ),
  events: z.array(
    z.object({
      seq: z.number(),
      type: z.string(),
      actorKind: z.string(),
      actorName: z.string().nullable(),
      payload: z.unknown(),
      createdAt: z.string(),
    }),
  ),
  blockers: z.array(relatedTicketSchema),
  blocking: z.array(relatedTicketSchema),
  attachments: z.array(
    z.object({
      id: z.string(),
      kind: z.string(),
      title: z.string().nullable(),
      url: z.string().nullable(),
    }),
  ),
});
export type ApiTicketDetail = z.infer<typeof apiTicketDetailSchema>;

/**
 * The prefix may be null here, unlike in apiWorkflowSchema, and the name may be null or absent.
 */
export const apiProjectSchema = z.object({
  projectKey: z.string(),
  role: z.string(),
  prefix: z.string().nullable(),
  name: z.string().nullable().optional(),
});
export type ApiProject = z.infer<typeof apiProjectSchema>;

export const apiMeSchema = z.object({
  member: memberRefSchema,
  projects: z.array(apiProjectSchema),
});
export type ApiMe = z.infer<typeof apiMeSchema>;

/**
 * Shared by the token list and the creation reply: a kind missing here makes both fail to parse.
 */
export const apiTokenKindSchema = z.enum(['mobile', 'personal', 'service']);

export const apiTokenSchema = z.object({
  id: z.string(),
  kind: apiTokenKindSchema,
  label: z.string().nullable(),
  createdAt: z.string(),
  lastUsedAt: z.string().nullable(),
  expiresAt: z.string().nullable(),
  revokedAt: z.string().nullable(),
  /** The token of this very call, which cannot be revoked. */
  current: z.boolean(),
});
export type ApiToken = z.infer<typeof apiTokenSchema>;

/** The token's text is given only in this reply. */
export const apiCreatedTokenSchema = z.object({
  id: z.string(),
  token: z.string(),
  kind: apiTokenKindSchema,
  label: z.string().nullable(),
  createdAt: z.string(),
  expiresAt: z.string().nullable(),
});

/**
 * Only true parses, so a reply that says false counts as malformed, not as a refusal.
 */
export const apiRevokedTokenSchema = z.object({
  id: z.string(),
  revoked: z.literal(true),
});
