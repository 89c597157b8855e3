import { firstProblem, z } from '#shared/lib/schema';
import type { DocumentData } from '#shared/maintenance/documents';
import { type DataOperation, dataOperationSchema, operationKindSchema } from '#shared/maintenance/operations';
import { isRecord, parseDocumentJson } from './documentJson';

/** An operation as somebody types it. */
export const operationRowSchema = z.object({
  /** Stays the same for as long as the row exists. */
  key: z.string(),
  op: operationKindSchema,
  path: z.string(),
  /** JSON. A delete needs none, but keeps what was typed before. */
  payloadText: z.string(),
});
export type OperationRow = z.infer<typeof operationRowSchema>;

export const newOperationRow = (fields: Partial<Omit<OperationRow, 'key'>> = {}): OperationRow => ({
  key: `op-${crypto.randomUUID()}`,
  op: 'update',
  path: '',
  payloadText: '',
  ...fields,
});

type BuiltOperation = { operation: DataOperation } | { error: string };

/** The operation that a row describes, or what is wrong with it. */
export function buildOperation({ op, path: typedPath, payloadText }: OperationRow): BuiltOperation {
  const path = typedPath.trim();
  if (op === 'delete') return checked({ op, path }, '', 'パスが不正です');
  const place = `${path || '(パス未入力)'}: `;
  const payload = payloadText.trim() === '' ? {} : parseDocumentJson(payloadText);
  if (payload === undefined) return { error: `${place}JSONを読み取れません` };
  const content = op === 'update' ? changesIn(payload) : { data: payload };
  return checked({ ...content, op, path }, place, '操作が不正です');
}

/** The fields may stand by themselves when none is removed. */
function changesIn(payload: unknown) {
  const isWhole = isRecord(payload) && ('fields' in payload || 'removeFields' in payload);
  return isWhole ? { fields: payload.fields, removeFields: payload.removeFields } : { fields: payload };
}

function checked(operation: unknown, place: string, fallback: string): BuiltOperation {
  const read = dataOperationSchema.safeParse(operation);
  return read.success ? { operation: read.data } : { error: place + firstProblem(read.error, fallback) };
}

/** An operation's content as JSON that people can read and edit; empty for a delete. */
export function operationPayloadText(operation: DataOperation): string {
  switch (operation.op) {
    case 'delete':
      return '';
    case 'update':
      return pretty({ fields: operation.fields, removeFields: operation.removeFields });
    default:
      return pretty(operation.data);
  }
}

const pretty = (data: DocumentData) => JSON.stringify(data, null, 2);

export const rowsFromOperations = (operations: readonly DataOperation[]): OperationRow[] =>
  operations.map((operation) =>
    newOperationRow({ op: operation.op, path: operation.path, payloadText: operationPayloadText(operation) }),
  );
