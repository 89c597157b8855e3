/** How often the page asks for news while people see it, and while they do not. */
export const POLL_INTERVAL_VISIBLE_MS = 10_000;
export const POLL_INTERVAL_HIDDEN_MS = 60_000;
