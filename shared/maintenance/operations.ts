/*
 * Checks batches of document operations and renders single ones as one-line Japanese text. The
 * `op` value decides which shape an operation must have, and the batch schema adds a size limit
 * and the rule of one operation per document. The text functions expect parsed operations, because
 * parsing is what fills in the absent parts of an update.
 */
import { z } from '../lib/schema';
import {
  documentDataSchema,
  documentPathSchema,
  fieldPathSchema,
  fieldValuesSchema,
  type JsonValue,
} from './documents';

/** What a request does to the documents of an environment. */

export const MAX_OPERATIONS = 50;

export const operationKindSchema = z.enum(['create', 'update', 'replace', 'delete']);
export type OperationKind = z.infer<typeof operationKindSchema>;
export const OPERATION_LABELS: Readonly<Record<OperationKind, string>> = {
  create: '作成',
  update: '一部更新',
  replace: '全置換',
  delete: '削除',
};

/**
 * The defaults are filled in before the check runs, so an update with only `removeFields` passes,
 * and one with neither part is rejected instead of failing on undefined.
 */
const updateOperationSchema = z
  .object({
    op: z.literal('update'),
    path: documentPathSchema,
    fields: fieldValuesSchema.default({}),
    removeFields: z.array(fieldPathSchema).default([]),
  })
  .refine(
    ({ fields, removeFields }) => Object.keys(fields).length > 0 || removeFields.length > 0,
    '更新するフィールドか削除するフィールドを1つ以上指定してください',
  );

export const dataOperationSchema = z.discriminatedUnion('op', [
  z.object({ op: z.literal('create'), path: documentPathSchema, data: documentDataSchema }),
  updateOperationSchema,
  z.object({ op: z.literal('replace'), path: documentPathSchema, data: documentDataSchema }),
  z.object({ op: z.literal('delete'), path: documentPathSchema }),
]);
export type DataOperation = z.infer<typeof dataOperationSchema>;

export const dataOperationsSchema = z
  .array(dataOperationSchema)
  .min(1, '操作を1つ以上追加してください')
  .max(MAX_OPERATIONS, `操作は${MAX_OPERATIONS}件までです`)
  .refine(
    (operations) => new Set(operations.map(({ path }) => path)).size === operations.length,
    '同じドキュメントへの操作は1件にまとめてください',
  );

const COMPACT_JSON_MAX = 60;

/** A value in a line of text, cut where it is long. */
export function compactJson(value: JsonValue | undefined): string {
  // JSON.stringify(undefined) gives undefined, not a text, and reading its length below would
  // throw.
  const text = JSON.stringify(value) ?? 'null';
  // A text of 60 characters stays whole; one of 61 becomes its first 57 and the ellipsis, 58 in
  // all.
  return text.length > COMPACT_JSON_MAX ? `${text.slice(0, COMPACT_JSON_MAX - 3)}…` : text;
}

/** An operation in a line, for tickets and lists. */
export function describeOperation(operation: DataOperation): string {
  const subject = `${OPERATION_LABELS[operation.op]} ${operation.path}`;
  switch (operation.op) {
    case 'create':
    case 'replace':
      return `${subject}(${Object.keys(operation.data).length}項目)`;
    case 'update': {
      const changes = [
        ...Object.entries(operation.fields).map(([field, value]) => `${field}=${compactJson(value)}`),
        ...operation.removeFields.map((field) => `${field} を削除`),
      ];
      return `${subject}: ${changes.join(', ')}`;
    }
    case 'delete':
      return subject;
  }
}
