import { creatableStates, defaultCreateState, type WorkflowState } from '#shared/board/board';
import { normalizedProjectName } from '#shared/core/registry';
import { type IncidentSeverity, incidentCreateState } from '#shared/incidents/incidentLabels';
import type { TicketForm } from './ticketForm';

/** What follows from the fields of a new ticket. */

/** The project's name for people. The form itself knows projects by key. */
export const projectNameOf = ({ teams, options }: TicketForm): string =>
  teams.find(({ id }) => id === options.teamId)?.name.trim() || normalizedProjectName(options.teamName);

/** How bad the incident is that the ticket will be. A ticket test is none, whatever was chosen before. */
export const severityOf = ({ formMode, incidentSeverity }: TicketForm): IncidentSeverity | null =>
  formMode === 'normal' ? incidentSeverity : null;

/** The state in which the ticket will be created. */
export function targetState(form: TicketForm): WorkflowState | undefined {
  const { formMode, stateId, options } = form;
  const { states } = options;
  if (severityOf(form)) return incidentCreateState(states);
  const chosen = formMode === 'normal' ? creatableStates(states).find(({ id }) => id === stateId) : undefined;
  return chosen ?? defaultCreateState(states);
}

/** Whether the ticket will carry the label of this name, also one that the project has yet to get. */
export function hasLabel({ options, labelIds, wantedLabels }: TicketForm, name: string): boolean {
  const label = options.labels.find((entry) => entry.name === name);
  return label ? labelIds.includes(label.id) : wantedLabels.includes(name);
}

export const toggled = (list: readonly string[], entry: string) =>
  list.includes(entry) ? list.filter((other) => other !== entry) : [...list, entry];

/** The change that gives the ticket this label or takes it away. */
export function withLabelToggled({ options, labelIds, wantedLabels }: TicketForm, name: string): Partial<TicketForm> {
  const label = options.labels.find((entry) => entry.name === name);
  return label ? { labelIds: toggled(labelIds, label.id) } : { wantedLabels: toggled(wantedLabels, name) };
}

/** The one condition for sending. The rest of what may be missing is said when somebody tries. */
export function isSendable({ busy, uploading, optionsLoading, formMode, title, ticketTest }: TicketForm): boolean {
  if (busy || uploading || optionsLoading) return false;
  const goal = formMode === 'test' && ticketTest?.mode === 'goal' ? ticketTest.goal : undefined;
  return Boolean(title.trim() || goal?.trim());
}
