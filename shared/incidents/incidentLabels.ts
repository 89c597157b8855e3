import { creatableStates, type IssueLabel, type WorkflowState } from '../board/board';
import { z } from '../lib/schema';

/** An incident is a ticket that carries these labels; the whole console recognises it by them. */

/** In the order in which forms offer them. */
export const SEVERITIES = ['P0', 'P1'] as const;
export const incidentSeveritySchema = z.enum(SEVERITIES);
export type IncidentSeverity = z.infer<typeof incidentSeveritySchema>;

const INCIDENT_LABEL: IssueLabel = { name: '障害対応', color: '#ef4444' };
const SEVERITY_LABELS: Readonly<Record<IncidentSeverity, IssueLabel>> = {
  P0: { name: '障害:P0', color: '#dc2626' },
  P1: { name: '障害:P1', color: '#f97316' },
};

const SEVERITY_CAPTIONS: Readonly<Record<IncidentSeverity, string>> = {
  P0: 'P0(サービス停止)',
  P1: 'P1(重大な機能障害)',
};
export const incidentSeverityLabel = (severity: IncidentSeverity) => SEVERITY_CAPTIONS[severity];

/** The labels that a ticket needs to be an incident of this severity. */
export const incidentLabelSpecs = (severity: IncidentSeverity): IssueLabel[] => [
  INCIDENT_LABEL,
  SEVERITY_LABELS[severity],
];

type Named = Pick<IssueLabel, 'name'>;
const has = (labels: readonly Named[], { name }: Named) => labels.some((label) => label.name === name);

export const isIncidentIssue = (labels: readonly Named[]): boolean => has(labels, INCIDENT_LABEL);
export const incidentSeverityFromLabels = (labels: readonly Named[]): IncidentSeverity | null =>
  SEVERITIES.find((severity) => has(labels, SEVERITY_LABELS[severity])) ?? null;

/** Where incidents are filed, the best place first. */
export const INCIDENT_STATE_NAMES: readonly string[] = ['課題発生', '未対応'];

/** The state in which an incident is filed, if the project has one for it. */
export function incidentCreateState(states: readonly WorkflowState[]): WorkflowState | undefined {
  const offered = creatableStates(states);
  return INCIDENT_STATE_NAMES.flatMap((name) => offered.find((state) => state.name === name) ?? [])[0];
}

/** Urgent, whatever the severity. */
export const INCIDENT_ISSUE_PRIORITY = 1;

/** The models of the incident lane, by the names that people know. */
export const INCIDENT_INVESTIGATION_MODEL_NAME = 'GPT-6.2 Astra';
export const INCIDENT_IMPLEMENTATION_MODEL_NAME = 'Claude Code Fable 5.2';
export const INCIDENT_REVIEW_MODEL_NAME = 'GPT-6.2 Astra';
