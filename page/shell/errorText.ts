import { z } from '#shared/lib/schema';

/** What to show for a failed call: the text that came with the refusal, never the problems of a malformed reply. */
export function managementErrorText(error: unknown, fallback: string): string {
  return error instanceof Error && !(error instanceof z.ZodError) ? error.message : fallback;
}
