/** How often the page asks for news while people see it, and while they do not. */
export const POLL_INTERVAL_VISIBLE_MS = 10_000;
const POLL_INTERVAL_HIDDEN_MS = 60_000;

/** The pace for the window as it is now. */
export const pollInterval = (): number =>
  document.visibilityState === 'hidden' ? POLL_INTERVAL_HIDDEN_MS : POLL_INTERVAL_VISIBLE_MS;
