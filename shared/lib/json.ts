/** The value of a JSON text from outside; undefined when it is not one. No error may carry the text, which can hold secrets. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

type Fields = Readonly<Record<string, unknown>>;

/** Whether two values made of JSON say the same. It runs over every ticket with each refresh, so it makes nothing. */
export function isSameJson(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false;
  if (Array.isArray(a) && Array.isArray(b)) {
    return a.length === b.length && a.every((entry, place) => isSameJson(entry, b[place]));
  }
  let surplus = 0;
  for (const key in a) {
    if (!isSameJson((a as Fields)[key], (b as Fields)[key])) return false;
    surplus += 1;
  }
  for (const _ in b) surplus -= 1;
  return surplus === 0;
}
