/** A field whose text changes during a Japanese conversion loses what is being converted. */

let converting: Element | null = null;
if (typeof document !== 'undefined') {
  document.addEventListener('compositionstart', ({ target }) => (converting = target as Element), { capture: true });
  document.addEventListener('compositionend', () => (converting = null), { capture: true });
}

const LOOK_AGAIN_MS = 50;

/** Waits for the moment in which a text may change by itself. */
export async function conversionEnd(): Promise<void> {
  // A field that is taken away during a conversion never says that it ended.
  while (converting?.isConnected) await new Promise((resolve) => setTimeout(resolve, LOOK_AGAIN_MS));
}
