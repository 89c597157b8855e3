import type { Window } from './desktop';
import type { Pipe, Session } from './pipe';

/** What the other abilities of this folder do with a window. */
export interface OpenWindow extends Window {
  /** The conversation with the browser that shows the window, and the one with the page in it. */
  readonly browser: Pipe;
  readonly page: Session;
  /** The page's name within the browser. */
  readonly pageId: string;
  /**
   * Calls a function in the page, as if the user had just pressed something there. It may use its argument and the
   * page, but nothing of this program.
   */
  run<Argument, Result>(call: (argument: Argument) => Result, argument: Argument): Promise<Awaited<Result>>;
}

/** The open windows, oldest first. */
export const openWindows: OpenWindow[] = [];

/** The window that something is to appear in. */
export function firstWindow(): OpenWindow {
  const [window] = openWindows;
  if (!window) throw new Error('The console has no open window');
  return window;
}

/** Answers to the requests of the layer's own scripts in the page, by channel. */
export type LayerAnswers = Record<string, (argument: never, window: OpenWindow) => unknown>;
