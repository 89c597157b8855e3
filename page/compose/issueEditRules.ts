import {
  type BoardIssue,
  type IssueLabel,
  isSameAgent,
  type TeamLabel,
  type TeamMember,
  type WorkflowState,
} from '#shared/board/board';
import type { IssueUpdate } from '#shared/board/issue';
import { assigneeLabelName, isFableImplementationLabel, TRIGGER_LABEL_NAMES } from '#shared/board/labels';
import { z } from '#shared/lib/schema';
import { configuredAgentForTeam } from '../shell';

/** A ticket and its project, as far as an edit needs to know them. */
export interface EditableTicket {
  issue: BoardIssue;
  /** Of the ticket when it was read. The server refuses an edit of an older one. */
  version: number | undefined;
  description: string;
  states: readonly WorkflowState[];
  members: readonly TeamMember[];
  teamLabels: readonly TeamLabel[];
  /** The labels that the ticket carries now. */
  initialLabelIds: readonly string[];
  /** Tickets offered as parents. */
  issues: readonly BoardIssue[];
  teamId: string;
  teamName: string;
  /** The agent to whom the ticket is delegated now. */
  delegateId: string | null;
}

const ids = z.array(z.string()).readonly();
/** What the form holds. The labels that a switch stands for are not among its labels. */
export const editFieldsSchema = z.object({
  version: z.int().optional(),
  title: z.string(),
  description: z.string(),
  stateId: z.string(),
  priority: z.number(),
  parentId: z.string().nullable(),
  assigneeId: z.string().nullable(),
  agentEnabled: z.boolean(),
  fableEnabled: z.boolean(),
  labelIds: ids,
  /** What the ticket carried when the edit began. */
  initialLabelIds: ids,
});
export type EditFields = z.infer<typeof editFieldsSchema>;

export const agentOf = ({ teamName, members }: EditableTicket) => configuredAgentForTeam(teamName, members);

function isDelegatedToAgent(ticket: EditableTicket): boolean {
  const agent = agentOf(ticket);
  return agent !== undefined && isSameAgent(ticket.teamId, agent.id, ticket.delegateId);
}

/** Whether the ticket is delegated to an agent that does not work for the project. */
export const hasForeignDelegate = (ticket: EditableTicket): boolean =>
  ticket.delegateId !== null && !isDelegatedToAgent(ticket);

/** Whether people choose the label by itself: one that names a person or belongs to a switch is not offered. */
const isOrdinary = (label: TeamLabel) => !assigneeLabelName(label.name) && !isFableImplementationLabel(label);
export const ordinaryLabels = (labels: readonly TeamLabel[]): TeamLabel[] => labels.filter(isOrdinary);

export function fieldsOf(ticket: EditableTicket): EditFields {
  const { issue, version, description, teamLabels, initialLabelIds } = ticket;
  const { title, stateId, priority, parentId, assigneeId } = issue;
  const fable = teamLabels.find(isFableImplementationLabel);
  const hidden = teamLabels.filter((label) => !isOrdinary(label)).map(({ id }) => id);
  return {
    version,
    title,
    description,
    stateId,
    priority,
    parentId,
    assigneeId,
    agentEnabled: isDelegatedToAgent(ticket),
    fableEnabled: fable !== undefined && initialLabelIds.includes(fable.id),
    labelIds: initialLabelIds.filter((id) => !hidden.includes(id)),
    initialLabelIds,
  };
}

/** The names of the labels that will start a merge or a deployment as soon as the edit is saved. */
export const addedTriggerLabels = ({ teamLabels }: EditableTicket, { labelIds, initialLabelIds }: EditFields) =>
  teamLabels
    .filter(({ id, name }) => TRIGGER_LABEL_NAMES.has(name) && labelIds.includes(id) && !initialLabelIds.includes(id))
    .map(({ name }) => name);

/** The state of a ticket on which an agent works at this moment. */
export const runningState = ({ issue, states }: EditableTicket): WorkflowState | undefined =>
  states.find(({ id, type }) => id === issue.stateId && type === 'started');

/**
 * Whether the ticket has changed since the edit began and reads just as the edit wants it. Then an earlier save has
 * arrived although its answer got lost, and the server would refuse the next one.
 */
export function hasArrived(ticket: EditableTicket, update: IssueUpdate): boolean {
  const { issue, version, description, initialLabelIds, delegateId } = ticket;
  const fields = ['title', 'stateId', 'priority', 'parentId', 'assigneeId'] as const;
  return (
    version !== update.version &&
    description === update.description &&
    fields.every((field) => issue[field] === update[field]) &&
    (update.delegateId ? isDelegatedToAgent(ticket) : delegateId === null) &&
    initialLabelIds.length === update.labelIds.length &&
    initialLabelIds.every((id) => update.labelIds.includes(id))
  );
}

/** The ticket's record after the update, until the board has read it anew. */
export function updatedIssue(
  ticket: EditableTicket,
  update: Omit<IssueUpdate, 'version' | 'description'>,
  labels: readonly TeamLabel[],
): BoardIssue {
  const { issue, issues, members } = ticket;
  const { title, priority, stateId = issue.stateId, assigneeId, parentId = null, delegateId = null, labelIds } = update;
  const parent = issues.find(({ id }) => id === parentId);
  const keepsParent = parentId === issue.parentId;
  const agent = agentOf(ticket);
  return {
    ...issue,
    title,
    priority,
    stateId,
    assigneeId,
    assigneeName: members.find(({ id }) => id === assigneeId)?.displayName ?? null,
    delegateId,
    delegateName: agent && agent.id === delegateId ? agent.name : null,
    parentId,
    parentIdentifier: parent?.identifier ?? (keepsParent ? issue.parentIdentifier : null),
    parentTitle: parent?.title ?? (keepsParent ? issue.parentTitle : null),
    labels: labels.filter(({ id }) => labelIds.includes(id)).map(({ name, color }): IssueLabel => ({ name, color })),
    updatedAt: new Date().toISOString(),
  };
}
