/** A field whose text changes during a Japanese conversion loses what is being converted. */

let converting = false;
if (typeof document !== 'undefined') {
  document.addEventListener('compositionstart', () => (converting = true), { capture: true });
  document.addEventListener('compositionend', () => (converting = false), { capture: true });
}

/** Waits for the moment in which a text may change by itself. */
export async function conversionEnd(): Promise<void> {
  while (converting) {
    await new Promise((resolve) => document.addEventListener('compositionend', resolve, { once: true }));
  }
}
