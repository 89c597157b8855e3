import { createStore, type StoreApi } from 'zustand';
import type { TeamLabel } from '#shared/board/board';
import { z } from '#shared/lib/schema';
import { readStoredRecord } from '../shell';
import { type Attachments, createAttachments, storedAttachmentSchema } from './attachmentUpload';
import { writeDraft } from './draftStorage';
import { type EditableTicket, type EditFields, editFieldsSchema, fieldsOf } from './issueEditRules';

const storedSchema = editFieldsSchema.extend({ attachments: z.array(storedAttachmentSchema) });

/** A ticket while somebody changes it, whatever becomes of the form that shows it. */
export interface IssueEdit extends EditFields {
  readonly files: Attachments;
  uploading: boolean;
  /** Labels that the project got for this ticket, in case its list of labels does not have them yet. */
  madeLabels: readonly TeamLabel[];
  busy: boolean;
  error: string | null;
  /** Saved or thrown away: nothing of it is kept. */
  ended: boolean;
}
export type IssueEditStore = StoreApi<IssueEdit>;

const unfinished = new Map<string, IssueEditStore>();

const storageKey = (issueId: string) => `quillmark.issue-edit.v1.${issueId}`;
const readStored = (issueId: string) => readStoredRecord(storageKey(issueId), storedSchema);

/** Whether somebody has begun to change the ticket and has neither saved that nor thrown it away. */
export const hasUnfinishedEdit = (issueId: string): boolean => unfinished.has(issueId) || readStored(issueId) !== null;

/** The edit that waits for the ticket, with the version that it began from, or a new one. */
export const editOf = (ticket: EditableTicket): IssueEditStore => unfinished.get(ticket.issue.id) ?? beginEdit(ticket);

function beginEdit(ticket: EditableTicket): IssueEditStore {
  const issueId = ticket.issue.id;
  const stored = readStored(issueId);
  const { attachments, ...fields } = stored ?? { ...fieldsOf(ticket), attachments: [] };
  const files = createAttachments(attachments);
  const edit = createStore<IssueEdit>()(() => ({
    ...fields,
    files,
    uploading: false,
    madeLabels: [],
    busy: false,
    error: null,
    ended: false,
  }));
  const written = () =>
    JSON.stringify(storedSchema.parse({ ...edit.getState(), attachments: files.store.getState().attachments }));
  const untouched = stored ? null : written();

  /** Writes at once: the window may close with the next key. */
  function keep(): void {
    const { ended, busy, uploading } = edit.getState();
    const text = written();
    const isTouched = !ended && text !== untouched;
    if (isTouched || ((busy || uploading) && !ended)) unfinished.set(issueId, edit);
    else if (unfinished.get(issueId) === edit) unfinished.delete(issueId);
    writeDraft(storageKey(issueId), isTouched ? text : null);
  }
  // A file that arrives after the end belongs to nothing, least of all to the next edit of the ticket.
  edit.subscribe((_, before) => before.ended || keep());
  files.store.subscribe(({ uploadCount }) => edit.setState({ uploading: uploadCount > 0 }));
  return edit;
}
