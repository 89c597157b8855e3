import { z } from 'zod';
import ja from 'zod/v4/locales/ja.js';

/** Problems that a record has no words of its own for reach people too, so the defaults are Japanese. */
z.config(ja());

export { z };

/** The message of the first problem found, in the order of the record's fields. */
export function firstProblem(error: z.ZodError, fallback: string): string {
  return error.issues[0]?.message || fallback;
}

/** Text without the blanks around it (the full-width one included), within the given length. */
export const trimmedText = (min: number, max: number, messages: { short?: string; long?: string } = {}) =>
  z.string().trim().min(min, messages.short).max(max, messages.long);

/** A channel's answer: the data beside `ok` true, or a Japanese text for the user beside `ok` false. */
export const resultOf = <Shape extends z.ZodRawShape>(data: Shape) =>
  z.discriminatedUnion('ok', [z.object({ ok: z.literal(true), ...data }), failedResultSchema]);

export const failedResultSchema = z.object({
  ok: z.literal(false),
  error: z.string(),
});
export const simpleResultSchema = resultOf({});
