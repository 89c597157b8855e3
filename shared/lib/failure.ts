import { firstProblem, z } from './schema';

/** A failure whose message is the Japanese text to show. Any other error's text is for developers only. */
export class Failure extends Error {
  override name = 'Failure';
}

/** What to tell people about a failure. What only developers understand goes to standard error instead. */
export function failureText(error: unknown, fallback: string): string {
  if (error instanceof Failure && error.message) return error.message;
  if (error instanceof z.ZodError) return firstProblem(error, fallback);
  console.error(error);
  return fallback;
}

/** What came from outside as its record, or a failure that says `refusal`. */
export function parseInput<Schema extends z.ZodType>(
  schema: Schema,
  input: unknown,
  refusal: string,
): z.output<Schema> {
  const read = schema.safeParse(input);
  if (!read.success) throw new Failure(refusal);
  return read.data;
}
