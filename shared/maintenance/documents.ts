import { z } from '../lib/schema';

/** Firestore documents as JSON, and the paths that lead to them. */

/** Characters of a path, whatever it leads to. */
export const MAX_PATH_LENGTH = 1500;

const segmentsOf = (path: string): string[] | null => {
  const segments = path.split('/');
  return path.length <= MAX_PATH_LENGTH && segments.every((segment) => segment !== '') ? segments : null;
};

/** Collections and documents take turns: "users/42" is a document, "users" and "users/42/notes" are collections. */
export const isDocumentPath = (path: string): boolean => (segmentsOf(path)?.length ?? 1) % 2 === 0;
export const isCollectionPath = (path: string): boolean => (segmentsOf(path)?.length ?? 0) % 2 === 1;

export const documentPathSchema = z
  .string()
  .trim()
  .refine(isDocumentPath, 'ドキュメントのパス(コレクション/ID の偶数段)を指定してください');
export const collectionPathSchema = z
  .string()
  .trim()
  .refine(isCollectionPath, 'コレクションのパス(奇数段)を指定してください');

const FIELD_PATH_MESSAGE = 'フィールド名はドット区切りの英数字で指定してください';
/** Dots lead into nested fields. */
export const fieldPathSchema = z
  .string()
  .trim()
  .regex(/^[A-Za-z0-9_-]+(\.[A-Za-z0-9_-]+)*$/, FIELD_PATH_MESSAGE);

/** Firestore values that JSON has no form for. */
export const typedValueSchema = z.discriminatedUnion('$type', [
  z.strictObject({ $type: z.literal('timestamp'), value: z.iso.datetime({ offset: true }) }),
  z.strictObject({ $type: z.literal('reference'), value: z.string().min(1).max(MAX_PATH_LENGTH) }),
  z.strictObject({
    $type: z.literal('geopoint'),
    latitude: z.number().min(-90).max(90),
    longitude: z.number().min(-180).max(180),
  }),
  z.strictObject({ $type: z.literal('bytes'), value: z.string() }),
  z.strictObject({ $type: z.literal('integer'), value: z.string().regex(/^-?[0-9]+$/) }),
]);

export type JsonValue = null | boolean | number | string | JsonValue[] | { [name: string]: JsonValue };

export const jsonValueSchema: z.ZodType<JsonValue> = z.lazy(() =>
  z.union([
    z.null(),
    z.boolean(),
    z.number(),
    z.string(),
    z.array(jsonValueSchema),
    z
      .record(z.string(), jsonValueSchema)
      .refine(
        (value) => !Object.hasOwn(value, '$type') || typedValueSchema.safeParse(value).success,
        '特殊型($type)は timestamp / reference / geopoint / bytes / integer の形式で指定してください',
      ),
  ]),
);

export const documentDataSchema = z.record(z.string().min(1), jsonValueSchema);
export type DocumentData = z.infer<typeof documentDataSchema>;

/** Some fields of a document with their new values. */
export const fieldValuesSchema = z.record(fieldPathSchema, jsonValueSchema, {
  error: (problem) => (problem.code === 'invalid_key' ? FIELD_PATH_MESSAGE : undefined),
});
