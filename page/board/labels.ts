import type { BoardIssue, IssueLabel, TeamLabel } from '#shared/board/board';
import {
  assigneeLabelName,
  FABLE_IMPLEMENTATION_LABEL_NAME,
  HUMAN_VERIFY_LABEL_NAME,
  ISSUE_KIND_LABEL_NAMES,
  isFableImplementationLabel,
  isSkipReviewLabel,
  SKIP_REVIEW_LABEL_NAME,
} from '../shell';

/** Labels that steer the automation, with the colours that they get when the console creates them. */
export const FABLE_IMPLEMENTATION_LABEL: IssueLabel = { name: FABLE_IMPLEMENTATION_LABEL_NAME, color: '#7c3aed' };
export const SKIP_REVIEW_LABEL: IssueLabel = { name: SKIP_REVIEW_LABEL_NAME, color: '#0ea5e9' };
/** Asks the running automation to stop. */
export const STOP_REQUEST_LABEL: IssueLabel = { name: '自動化:停止要求', color: '#f97316' };

/** Carried by a ticket that was split into sub-tickets. */
export const SPLIT_PARENT_LABEL = '分割済み';

/** These start merges and deployments. */
export const TRIGGER_LABEL_NAMES: ReadonlySet<string> = new Set([
  'test反映',
  'staging反映',
  '本番反映',
  'stagingまで一括',
  '本番まで一括',
]);

/** Only the agents set labels that begin with these. A person's choice of route begins with "経路指定:". */
const AGENT_MANAGED_LABEL_PREFIXES = ['要対応:', '経路:', 'フェーズ:', '自動検出:', '判定:'];

type Labelled = Pick<BoardIssue, 'labels'>;

export const isSplitParentIssue = ({ labels }: Labelled): boolean =>
  labels.some((label) => label.name === SPLIT_PARENT_LABEL);

export const usesFableImplementation = ({ labels }: Labelled): boolean => labels.some(isFableImplementationLabel);

/** The labels that say something about the ticket, not who is in charge of it. */
export const nonAssigneeLabels = ({ labels }: Labelled): IssueLabel[] =>
  labels.filter((label) => assigneeLabelName(label.name) === undefined);

/** Whether a person sets this label by hand: neither the agents nor a field or switch of the form sets it. */
function isFreeLabel(label: TeamLabel): boolean {
  return !(
    assigneeLabelName(label.name) !== undefined ||
    label.name === HUMAN_VERIFY_LABEL_NAME ||
    isFableImplementationLabel(label) ||
    isSkipReviewLabel(label) ||
    ISSUE_KIND_LABEL_NAMES.includes(label.name) ||
    AGENT_MANAGED_LABEL_PREFIXES.some((prefix) => label.name.startsWith(prefix))
  );
}

export const pickableIssueLabels = (labels: readonly TeamLabel[]): TeamLabel[] => labels.filter(isFreeLabel);

/** The labels that a new ticket starts with: what is in production gets a person's check. */
export const defaultIssueLabelIds = (labels: readonly TeamLabel[], inProduction: boolean): string[] => {
  const verify = inProduction && labels.find((label) => label.name === HUMAN_VERIFY_LABEL_NAME);
  return verify ? [verify.id] : [];
};
