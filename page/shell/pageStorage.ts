import type { z } from '#shared/lib/schema';

/** What the page remembers on this computer. The storage may be missing or full; nothing depends on it. */

export function readStorage(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

/** Null forgets the value. */
export function writeStorage(key: string, value: string | null): void {
  try {
    if (value === null) localStorage.removeItem(key);
    else localStorage.setItem(key, value);
  } catch {
    // The page works on without the memory.
  }
}

/** The record stored as JSON, or null when there is none or it is not one (any more). */
export function readStoredRecord<Schema extends z.ZodType>(key: string, schema: Schema): z.output<Schema> | null {
  try {
    return schema.safeParse(JSON.parse(readStorage(key) ?? '')).data ?? null;
  } catch {
    return null;
  }
}
