/*
 * Gathers the channel registrations of six subsystems into one call, which start makes before it
 * checks that every channel is bound; a group dropped here would leave its channels unbound at
 * that check.
 */
import { registerAgentHandlers } from './agents';
import { registerGhTokenHandlers } from './core';
import { registerPlanHandlers, registerResumeHandlers, registerRunHandlers } from './implementation';
import { registerHealthHandlers, registerMonitorHandlers } from './incidents';
import { registerTestHandlers } from './tests';
import { registerQuestionHandlers } from './voice';

/** The channels around tests, questions, agents and GitHub, which several subsystems answer. */
export function registerQaHandlers(): void {
  registerHealthHandlers();
  registerMonitorHandlers();
  registerQuestionHandlers();
  registerRunHandlers();
  registerAgentHandlers();
  registerResumeHandlers();
  registerPlanHandlers();
  registerTestHandlers();
  registerGhTokenHandlers();
}
