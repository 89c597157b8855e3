/*
 * Describes a request that is still being written and the assistant state beside it, and moves
 * both in and out of storage. A seed or an AI answer is turned into editor rows through
 * rowsFromOperations. takeDraft is pure: it returns the next editor, message and answer
 * visibility, and its caller has to put them into effect. keepWork and storedWork share one key
 * per project and must agree on the stored shape.
 */
import { projectKeyFor } from '#shared/core/registry';
import { z } from '#shared/lib/schema';
import type { DataOperation } from '#shared/maintenance/operations';
import { writeDraft } from '../compose';
import { readStoredRecord } from '../shell';
import { parseDraftAnswer } from './draftRequest';
import { operationRowSchema, rowsFromOperations } from './operationRows';

const editorSchema = z.object({
  title: z.string(),
  purpose: z.string(),
  createTicket: z.boolean(),
  rows: z.array(operationRowSchema),
});
/** A request that somebody is putting together. */
export type RequestEditorState = z.infer<typeof editorSchema>;

export interface AssistantState {
  instruction: string;
  /** A draft is being made, while people may be on any page. */
  busy: boolean;
  /** Markdown. */
  answer: string | null;
  answerOpen: boolean;
  message: { kind: 'ok' | 'error'; text: string } | null;
}

/**
 * storedWork hands out this very object, so it must be replaced and not mutated; a row pushed into
 * it would turn up in later blank requests.
 */
export const EMPTY_EDITOR: RequestEditorState = { title: '', purpose: '', createTicket: true, rows: [] };
export const EMPTY_ASSISTANT: AssistantState = {
  instruction: '',
  busy: false,
  answer: null,
  answerOpen: false,
  message: null,
};

/** What a new request begins with. */
export interface RequestSeed {
  title: string;
  purpose: string;
  operations: readonly DataOperation[];
}

export const editorFrom = ({ title, purpose, operations }: RequestSeed): RequestEditorState => ({
  title,
  purpose,
  createTicket: true,
  rows: rowsFromOperations(operations),
});

/**
 * createTicket does not count as input, and nothing is trimmed: a title of one space makes the
 * editor non-empty.
 */
export const isEditorEmpty = ({ title, purpose, rows }: RequestEditorState): boolean =>
  title === '' && purpose === '' && rows.length === 0;

/** What an answer of the AI brings: its operations follow the rows that are there, and it names only what has no name. */
export function takeDraft(answer: string, editor: RequestEditorState) {
  const draft = parseDraftAnswer(answer);
  // A refusal returns the editor untouched and opens the answer, so that people can read what the
  // AI wrote.
  const refusal = (text: string) => ({ editor, answerOpen: true, message: { kind: 'error' as const, text } });
  if (!draft) {
    return refusal('回答に操作案のブロックがありませんでした。回答を確認し、依頼を具体的にしてください');
  }
  if ('error' in draft) return refusal(`操作案を取り込めません: ${draft.error}`);

  const { title, summary, operations, skipped, skippedReasons } = draft;
  const text =
    `操作案を取り込みました(${operations.length}件)。内容を確認してからプレビューを作成してください` +
    (skipped > 0 ? `。形式が合わない${skipped}件は取り込んでいません(${skippedReasons.join(' / ')})` : '');
  // Text typed by people wins. A title of spaces trims to '' and is replaced by the draft's, while
  // 'Fix' stays. With 2 rows and 3 drafted operations, the new ones come after the existing rows.
  // The answer opens if something was skipped.
  return {
    editor: {
      ...editor,
      title: editor.title.trim() === '' ? title : editor.title,
      purpose: editor.purpose.trim() === '' ? summary : editor.purpose,
      rows: [...editor.rows, ...rowsFromOperations(operations)],
    },
    answerOpen: skipped > 0,
    message: { kind: 'ok' as const, text },
  };
}

const storedSchema = z.object({
  editor: editorSchema,
  assistant: z.object({ instruction: z.string(), answer: z.string().nullable() }),
});
interface RequestWork {
  editor: RequestEditorState;
  assistant: AssistantState;
}

const storageKey = (teamName: string) => `quillmark.data-maintenance.v1:${projectKeyFor(teamName)}`;

/** What was last written for a project and not sent yet. */
export function storedWork(teamName: string): RequestWork {
  const stored = readStoredRecord(storageKey(teamName), storedSchema);
  if (!stored) return { editor: EMPTY_EDITOR, assistant: EMPTY_ASSISTANT };
  // The empty state is spread first because busy, answerOpen and message are not stored; work that
  // is read back therefore starts idle, closed and without a message.
  return { editor: stored.editor, assistant: { ...EMPTY_ASSISTANT, ...stored.assistant } };
}

export function keepWork(teamName: string, { editor, assistant: { instruction, answer } }: RequestWork): void {
  // An answer alone is enough to keep the work. When nothing is left, null is passed on instead of
  // a JSON text of empty fields.
  const isEmpty = isEditorEmpty(editor) && instruction === '' && answer === null;
  writeDraft(storageKey(teamName), isEmpty ? null : JSON.stringify({ editor, assistant: { instruction, answer } }));
}
