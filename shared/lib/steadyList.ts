import { isSameJson } from './json';
import { z } from './schema';

/** Entries in memory, of all lists together. When there are more, reading begins afresh. */
const MOST_REMEMBERED = 20_000;

/**
 * For long lists that arrive again and again with few changes. An entry that reads as it did the last time is not
 * checked once more: it stays the same record.
 */
export function steadyList<Entry extends z.ZodType<{ id: string }>>(
  entry: Entry,
): z.ZodType<z.output<Entry>[], z.input<Entry>[]> {
  const known = new Map<unknown, { text: unknown; record: z.output<Entry> }>();
  const list = z.array(z.unknown()).transform((texts, context) => {
    if (known.size > MOST_REMEMBERED) known.clear();
    return texts.map((text, place) => {
      const before = known.get((text as { id?: unknown } | null)?.id);
      if (before && isSameJson(before.text, text)) return before.record;
      const { data, error } = entry.safeParse(text);
      if (data) known.set(data.id, { text, record: data });
      for (const issue of error?.issues ?? []) {
        context.addIssue({ ...issue, path: [place, ...issue.path] } as Parameters<typeof context.addIssue>[0]);
      }
      return data;
    });
  });
  return list as unknown as z.ZodType<z.output<Entry>[], z.input<Entry>[]>;
}
