import { ASSIGNEE_LABEL_PREFIX, type BoardIssue, type IssueLabel, type TeamLabel } from './board';

/** Labels steer the automation and say what a ticket waits for. They are known by their names alone. */

/** A label that begins with this asks a person to act. */
const NEEDS_HUMAN_LABEL_PREFIX = '要対応';
/** Asks that a person verifies the ticket before it is completed. */
export const HUMAN_VERIFY_LABEL_NAME = '人間検証あり';
/** Carried by a ticket that was split into sub-tickets. */
const SPLIT_PARENT_LABEL = '分割済み';
/** In the order in which the new-ticket dialog offers them. */
export const ISSUE_KIND_LABEL_NAMES: readonly string[] = ['バグ', '機能追加', '調査', 'テスト'];

/** Asks for the Claude Fable model in place of the usual one. */
export const FABLE_IMPLEMENTATION_LABEL_NAME = 'Fable実装';
export const SKIP_REVIEW_LABEL_NAME = 'レビューなしでマージ';

/** Labels that the console creates where a project lacks them. */
export const FABLE_IMPLEMENTATION_LABEL: IssueLabel = { name: FABLE_IMPLEMENTATION_LABEL_NAME, color: '#7c3aed' };
export const SKIP_REVIEW_LABEL: IssueLabel = { name: SKIP_REVIEW_LABEL_NAME, color: '#0ea5e9' };
/** Asks the running automation to stop. */
export const STOP_REQUEST_LABEL: IssueLabel = { name: '自動化:停止要求', color: '#f97316' };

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

type Named = Pick<IssueLabel, 'name'>;
type Labelled = Pick<BoardIssue, 'labels'>;

export const isFableImplementationLabel = ({ name }: Named): boolean => name === FABLE_IMPLEMENTATION_LABEL_NAME;
const isSkipReviewLabel = ({ name }: Named): boolean => name === SKIP_REVIEW_LABEL_NAME;

/** The person whom a "担当:" label names. */
export function assigneeLabelName(labelName: string): string | undefined {
  if (!labelName.startsWith(ASSIGNEE_LABEL_PREFIX)) return undefined;
  return labelName.slice(ASSIGNEE_LABEL_PREFIX.length).trim() || undefined;
}

export const needsHumanAction = ({ labels }: Labelled): boolean =>
  labels.some(({ name }) => name.startsWith(NEEDS_HUMAN_LABEL_PREFIX));

export const isSplitParentIssue = ({ labels }: Labelled): boolean =>
  labels.some(({ name }) => name === SPLIT_PARENT_LABEL);

export const usesFableImplementation = ({ labels }: Labelled): boolean => labels.some(isFableImplementationLabel);

/** The labels that say something about the ticket, not who is in charge of it. */
export const nonAssigneeLabels = ({ labels }: Labelled): IssueLabel[] =>
  labels.filter(({ name }) => !assigneeLabelName(name));

/** Whether a person sets this label by hand: neither the agents nor a field or switch of the form sets it. */
const isFreeLabel = (label: TeamLabel): boolean =>
  !(
    assigneeLabelName(label.name) ||
    label.name === HUMAN_VERIFY_LABEL_NAME ||
    isFableImplementationLabel(label) ||
    isSkipReviewLabel(label) ||
    ISSUE_KIND_LABEL_NAMES.includes(label.name) ||
    AGENT_MANAGED_LABEL_PREFIXES.some((prefix) => label.name.startsWith(prefix))
  );

export const pickableIssueLabels = (labels: readonly TeamLabel[]): TeamLabel[] => labels.filter(isFreeLabel);

/** The labels that a new ticket starts with: what is in production gets a person's check. */
export function defaultIssueLabelIds(labels: readonly TeamLabel[], inProduction: boolean): string[] {
  const verify = inProduction && labels.find((label) => label.name === HUMAN_VERIFY_LABEL_NAME);
  return verify ? [verify.id] : [];
}
