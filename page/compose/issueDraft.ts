/*
 * Keeps the unfinished new ticket of each project. Saving turns the draft into JSON and hands it
 * to `writeDraft`, clearing writes null under the same key, and loading passes the schema along
 * with the key. The emptiness check tells a caller whether a draft holds anything beyond what a
 * new ticket starts with.
 */
import { ticketTestDraftSchema } from '#shared/compose/ticketTest';
import { incidentSeveritySchema } from '#shared/incidents/incidentLabels';
import { z } from '#shared/lib/schema';
import { readStoredRecord } from '../shell';
import { storedAttachmentSchema } from './attachmentUpload';
import { writeDraft } from './draftStorage';

/** A new ticket that somebody is writing. Each project keeps one. */
const issueDraftSchema = z.object({
  formMode: z.enum(['normal', 'test']).optional(),
  ticketTest: ticketTestDraftSchema.nullish(),
  reporter: z.string(),
  title: z.string(),
  body: z.string(),
  kindLabelId: z.string().nullable(),
  assigneeId: z.string().nullable(),
  agentEnabled: z.boolean().default(false),
  parentId: z.string().nullable().default(null),
  assigneeLabelIds: z.array(z.string()),
  labelIds: z.array(z.string()).default([]),
  incidentSeverity: incidentSeveritySchema.nullable().default(null),
  priority: z.int(),
  attachments: z.array(storedAttachmentSchema),
});
/**
 * Fields with a default are always present here, even if the parsed record lacked them; `formMode`
 * can be missing, and `ticketTest` null or missing.
 */
export type IssueDraft = z.infer<typeof issueDraftSchema>;

const draftKey = (teamId: string) => `quillmark.issue-draft.v1.${teamId}`;

export const loadIssueDraft = (teamId: string) => readStoredRecord(draftKey(teamId), issueDraftSchema);
export const saveIssueDraft = (teamId: string, draft: IssueDraft) =>
  writeDraft(draftKey(teamId), JSON.stringify(draft));
export const clearIssueDraft = (teamId: string) => writeDraft(draftKey(teamId), null);

/** Whether nobody would miss the draft. Labels that every new ticket of the project starts with do not count. */
export function isEmptyIssueDraft(draft: IssueDraft, defaultReporter: string, defaultLabelIds: readonly string[]) {
  const { title, body, kindLabelId, assigneeId, parentId, incidentSeverity } = draft;
  // Removing starting labels leaves a draft empty, adding another does not: with defaults a and b,
  // a draft with only a is empty, one with a and c is not. A title of one space already counts as
  // written.
  return (
    draft.formMode !== 'test' &&
    !draft.ticketTest &&
    title === '' &&
    body === '' &&
    [kindLabelId, assigneeId, parentId, incidentSeverity].every((choice) => choice === null) &&
    !draft.agentEnabled &&
    draft.priority === 0 &&
    draft.assigneeLabelIds.length === 0 &&
    draft.attachments.length === 0 &&
    draft.labelIds.every((id) => defaultLabelIds.includes(id)) &&
    draft.reporter === defaultReporter
  );
}
