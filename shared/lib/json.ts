/** The value of a JSON text from outside; undefined when it is not one. No error may carry the text, which can hold secrets. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
