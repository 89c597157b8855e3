import { registerGhTokenHandlers } from './core';
import { registerTestHandlers } from './tests';

/** The channels around tests, questions, agents and GitHub, which several subsystems answer. */
export function registerQaHandlers(): void {
  registerTestHandlers();
  registerGhTokenHandlers();
}
