import { registerAgentHandlers } from './agents';
import { registerGhTokenHandlers } from './core';
import { registerPlanHandlers, registerResumeHandlers, registerRunHandlers } from './implementation';
import { registerTestHandlers } from './tests';

/** The channels around tests, questions, agents and GitHub, which several subsystems answer. */
export function registerQaHandlers(): void {
  registerRunHandlers();
  registerAgentHandlers();
  registerResumeHandlers();
  registerPlanHandlers();
  registerTestHandlers();
  registerGhTokenHandlers();
}
