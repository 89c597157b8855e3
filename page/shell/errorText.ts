import { z } from '#shared/lib/schema';

/** What to show for a failed call: the text that came with the refusal, never the problems of a malformed reply. */
export function managementErrorText(error: unknown, fallback: string): string {
  return error instanceof Error && !(error instanceof z.ZodError) ? error.message : fallback;
}

/** A call that fails altogether reads as a refusal with this text. */
export const orRefusal = <Reply extends { ok: boolean }>(call: Promise<Reply>, error: string) =>
  call.catch(() => ({ ok: false as const, error }));
