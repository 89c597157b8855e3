import { registerGhTokenHandlers } from './core';

/** The channels around tests, questions, agents and GitHub, which several subsystems answer. */
export function registerQaHandlers(): void {
  registerGhTokenHandlers();
}
