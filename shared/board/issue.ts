import { NAME_MAX } from '../core/settings';
import { resultOf, trimmedText, z } from '../lib/schema';
import { boardIssueSchema } from './board';

export const issueCommentSchema = z.object({
  id: z.string(),
  body: z.string(),
  createdAt: z.string(),
  authorName: z.string(),
});
export type IssueComment = z.infer<typeof issueCommentSchema>;

export const stateChangeSchema = z.object({
  createdAt: z.string(),
  /** Null for the state in which the ticket was created. */
  fromState: z.string().nullable(),
  toState: z.string(),
});
export type StateChange = z.infer<typeof stateChangeSchema>;

export const issueAttachmentSchema = z.object({
  id: z.string(),
  title: z.string(),
  url: z.string(),
});
export type IssueAttachment = z.infer<typeof issueAttachmentSchema>;

/** A blocking relation as seen from one ticket. */
export const issueRelationItemSchema = z.object({
  relationId: z.string(),
  identifier: z.string(),
  title: z.string(),
  stateName: z.string(),
  stateType: z.string(),
});

export const issueDetailSchema = z.object({
  id: z.string(),
  /** An edit is sent back with the version it was based on. */
  version: z.int().positive().optional(),
  issue: boardIssueSchema.optional(),
  description: z.string().nullable(),
  blockers: z.array(issueRelationItemSchema).default([]),
  blocking: z.array(issueRelationItemSchema).default([]),
  labels: z.array(z.object({ id: z.string(), name: z.string(), color: z.string() })).default([]),
  createdAt: z.string().default(''),
  updatedAt: z.string().default(''),
  creatorName: z.string().nullable().default(null),
  updaterName: z.string().nullable().default(null),
  assigneeName: z.string().nullable().default(null),
  delegateId: z.string().nullable().default(null),
  delegateName: z.string().nullable().default(null),
  /** Oldest first, as are the state changes. */
  comments: z.array(issueCommentSchema),
  stateChanges: z.array(stateChangeSchema),
  attachments: z.array(issueAttachmentSchema),
});
export type IssueDetail = z.infer<typeof issueDetailSchema>;

export const mentionUserSchema = z.object({
  id: z.string().min(1),
  name: z.string(),
  /** The handle that a mention writes into a text, after "@". */
  displayName: z.string().min(1),
});
export type MentionUser = z.infer<typeof mentionUserSchema>;

const id = z.string().min(1);
const title = trimmedText(1, 200, { short: 'タイトルを入力してください' });
const priority = z.int().min(0).max(4);

export const createIssueInputSchema = z.object({
  teamId: id,
  stateId: id,
  reporterName: trimmedText(1, NAME_MAX),
  title,
  body: z.string().max(10_000, '本文は10,000文字以内にしてください'),
  labelIds: z.array(z.string()),
  priority,
  assigneeId: z.string().nullable(),
  parentId: id.nullable().default(null),
  delegateId: z.string().nullable().default(null),
});
export type CreateIssueInput = z.input<typeof createIssueInputSchema>;

const UNREAD_MESSAGE = '課題を読み直してから編集してください';
export const updateIssueInputSchema = z.object({
  issueId: id,
  version: z.int(UNREAD_MESSAGE).positive(UNREAD_MESSAGE),
  title,
  description: z.string().max(20_000, '説明は20,000文字以内にしてください'),
  priority,
  assigneeId: z.string().nullable(),
  /** Null removes the parent; absent keeps it. The delegation likewise. */
  parentId: id.nullable().optional(),
  delegateId: z.string().nullable().optional(),
  /** The complete set after the edit. */
  labelIds: z.array(z.string()).default([]),
  stateId: id.optional(),
});
export type UpdateIssueInput = z.input<typeof updateIssueInputSchema>;
export type IssueUpdate = z.output<typeof updateIssueInputSchema>;

export const moveIssueInputSchema = z.object({ issueId: id, stateId: id });
export type MoveIssueInput = z.infer<typeof moveIssueInputSchema>;

export const bulkUpdateIssuesInputSchema = z
  .object({
    issueIds: z.array(id).min(1, '対象のIssueを選択してください').max(50, '一度に変更できるのは50件までです'),
    stateId: id.optional(),
    /** Null leaves the tickets without anybody in charge. */
    assigneeId: z.string().nullable().optional(),
  })
  .refine((input) => input.stateId !== undefined || input.assigneeId !== undefined, '変更する項目を指定してください');
export type BulkUpdateIssuesInput = z.infer<typeof bulkUpdateIssuesInputSchema>;

/** `issueId` waits for `blockerIssueId`. */
export const addBlockerInputSchema = z.object({
  issueId: id,
  blockerIssueId: id,
});
export type AddBlockerInput = z.infer<typeof addBlockerInputSchema>;

export const addCommentInputSchema = z.object({
  issueId: id,
  body: z.string().min(1).max(10_000),
});
export type AddCommentInput = z.infer<typeof addCommentInputSchema>;

export const MAX_UPLOAD_BYTES = 10 * 1024 * 1024;

/** How many bytes a Base64 text stands for, told from its length alone. */
const decodedLength = (base64: string) => (base64.length / 4) * 3 - (base64.match(/=*$/)?.[0].length ?? 0);

export const uploadFileInputSchema = z.object({
  filename: z.string().min(1).max(200, 'ファイル名は200文字以内にしてください'),
  contentType: z.string().min(1).max(200),
  /** The file's bytes in Base64: the bridge carries text. */
  data: z
    .string()
    .refine((text) => text !== '' && decodedLength(text) <= MAX_UPLOAD_BYTES, 'ファイルは10MB以内にしてください')
    .pipe(z.base64()),
});
export type UploadFileInput = z.infer<typeof uploadFileInputSchema>;

export const issueDetailResultSchema = resultOf({ detail: issueDetailSchema });
export const listUsersResultSchema = resultOf({
  users: z.array(mentionUserSchema),
});
export const createIssueResultSchema = resultOf({
  issueId: z.string(),
  identifier: z.string(),
  url: z.string(),
});
export const bulkUpdateResultSchema = resultOf({
  updated: z.int(),
  failed: z.array(z.string()),
});
export const uploadFileResultSchema = resultOf({ assetUrl: z.string() });

/** Every ticket written here opens with a quotation that names its reporter. */
export function buildIssueDescription(reporterName: string, body: string): string {
  const header = `> 起票者: ${reporterName}(tavin-dev-ops より登録)`;
  return body.trim() ? `${header}\n\n${body.trim()}` : header;
}

/** The console's earlier names still stand in older tickets. */
const REPORTER_LINE = /^>\s*起票者:\s*(.+?)\((?:tavin-dev-ops|Tavin Corvel|Quillmark) より登録\)/mu;

export const parseReporterName = (description: string | null): string | null =>
  description?.match(REPORTER_LINE)?.[1]?.trim() ?? null;
