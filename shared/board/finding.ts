import { resultOf, z } from '../lib/schema';
import { type BoardIssue, boardIssueSchema } from './board';

/** The label of the tickets that the platform opens for failed integration-test cases. */
export const FINDING_ISSUE_LABEL = '結合テストNG';

export const isIntegrationNgIssue = ({ labels }: Pick<BoardIssue, 'labels'>): boolean =>
  labels.some(({ name }) => name === FINDING_ISSUE_LABEL);

/** A finding ticket beside one of the cases it names. A ticket that names several stands once for each. */
export const findingIssueSchema = boardIssueSchema.extend({
  caseId: z.string(),
  stateName: z.string(),
  /** "completed" means that the finding is fixed. */
  stateType: z.string(),
});
export type FindingIssue = z.infer<typeof findingIssueSchema>;

export const findingIssuesResultSchema = resultOf({ issues: z.array(findingIssueSchema) });
