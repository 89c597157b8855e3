import { projectKeyFor } from '#shared/core/registry';
import { z } from '#shared/lib/schema';
import { copyModeSchema, copyScopeSchema, MASTER_ROOT } from '#shared/maintenance/copies';
import { dataMaintenanceEnvironmentSchema } from '#shared/maintenance/environments';
import { writeDraft } from '../compose';
import { readStoredRecord } from '../shell';

const copyEditorSchema = z.object({
  sourceEnvironment: dataMaintenanceEnvironmentSchema.nullable(),
  mode: copyModeSchema,
  scope: copyScopeSchema,
  includeAuth: z.boolean(),
  /** The document whose collections are offered; empty for those of the database itself. */
  parent: z.string(),
  /** Collections, or the roots of a tree copy. */
  selected: z.array(z.string()),
  title: z.string(),
  purpose: z.string(),
  createTicket: z.boolean(),
});
/** A copy that somebody is putting together. Where it goes is the page's own choice. */
export type CopyEditorState = z.infer<typeof copyEditorSchema>;

export const EMPTY_COPY_EDITOR: CopyEditorState = {
  sourceEnvironment: null,
  mode: 'replace',
  scope: 'collections',
  includeAuth: false,
  parent: MASTER_ROOT,
  selected: [],
  title: '',
  purpose: '',
  createTicket: true,
};

const storageKey = (teamName: string) => `quillmark.data-copy.v1:${projectKeyFor(teamName)}`;

/** What was last written for a project and not sent yet. */
export const storedCopyWork = (teamName: string): CopyEditorState =>
  readStoredRecord(storageKey(teamName), copyEditorSchema) ?? EMPTY_COPY_EDITOR;

export const keepCopyWork = (teamName: string, editor: CopyEditorState): void =>
  writeDraft(storageKey(teamName), editor === EMPTY_COPY_EDITOR ? null : JSON.stringify(editor));
