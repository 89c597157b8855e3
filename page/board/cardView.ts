import { type BoardIssue, CLOSED_STATE_TYPES, type IssueLabel } from '#shared/board/board';
import { isSplitParentIssue, needsHumanAction, nonAssigneeLabels, usesFableImplementation } from '#shared/board/labels';
import { type IncidentSeverity, incidentSeverityFromLabels, isIncidentIssue } from '#shared/incidents/incidentLabels';
import { PRIORITY_LABELS } from './filters';

/** The labels that a card or a row shows; it counts the others. */
export const MAX_LABELS = 3;

/** What a ticket's record says about it, before one knows where it is shown. */
interface IssueCardView {
  humanAction: boolean;
  incident: boolean;
  incidentSeverity: IncidentSeverity | null;
  isSub: boolean;
  splitParent: boolean;
  fable: boolean;
  priorityLabel?: string;
  labels: IssueLabel[];
  assignees: string[];
  agentName: string | null;
}

export const buildIssueCardView = (issue: BoardIssue): IssueCardView => ({
  humanAction: needsHumanAction(issue),
  incident: isIncidentIssue(issue.labels),
  incidentSeverity: incidentSeverityFromLabels(issue.labels),
  isSub: issue.parentIdentifier !== null,
  splitParent: isSplitParentIssue(issue),
  fable: usesFableImplementation(issue),
  priorityLabel: PRIORITY_LABELS[issue.priority],
  labels: nonAssigneeLabels(issue),
  assignees: issue.assigneeName === null ? [] : [issue.assigneeName],
  agentName: issue.delegateName ?? null,
});

export interface CardFlags {
  incidentActive: boolean;
  alert: boolean;
  unassigned: boolean;
  agentMissing: boolean;
}

/** What somebody has to act on, given the state under which the ticket is shown and the agent that its project has. */
export function cardFlags(
  view: IssueCardView,
  { stateType, requiredAgentName }: { stateType?: string; requiredAgentName: string | null },
): CardFlags {
  const incidentActive = view.incident && !CLOSED_STATE_TYPES.has(stateType ?? '');
  return {
    incidentActive,
    alert: view.humanAction || incidentActive,
    unassigned: view.assignees.length === 0 && view.agentName === null,
    agentMissing: requiredAgentName !== null && view.agentName === null,
  };
}

/** What a card or a row is coloured for: of several reasons the first. */
type Surface = 'incident' | 'alert' | 'fable' | 'split' | 'unassigned' | 'agent-missing';
export function surfaceOf(view: IssueCardView, flags: CardFlags): Surface | undefined {
  if (flags.incidentActive) return 'incident';
  if (flags.alert) return 'alert';
  if (view.fable) return 'fable';
  if (view.splitParent) return 'split';
  if (flags.unassigned) return 'unassigned';
  return flags.agentMissing ? 'agent-missing' : undefined;
}

/** The attributes by which a ticket's element can be found, and told from others. */
export function cardMarkers(issue: BoardIssue, view: IssueCardView, flags: CardFlags, checked: boolean) {
  const mark = (holds: boolean) => holds || undefined;
  return {
    'data-issue': issue.identifier,
    'data-checked': mark(checked),
    'data-incident': mark(flags.incidentActive),
    'data-unassigned': mark(flags.unassigned),
    'data-agent-missing': mark(flags.agentMissing),
    'data-fable': mark(view.fable),
    'data-split-parent': mark(view.splitParent),
  };
}

export const parentTooltip = ({ parentIdentifier, parentTitle }: BoardIssue): string =>
  `親チケット: ${parentIdentifier ?? ''} ${parentTitle ?? ''}`.trim();

/**
 * The class that cuts a text off at the end of its line, for texts longer than so many characters. Each text that
 * has it costs the browser a clip of its own, and a full board shows hundreds that never need one.
 */
export const cutOff = (text: string, characters: number): string | undefined =>
  text.length > characters ? 'truncate' : undefined;
