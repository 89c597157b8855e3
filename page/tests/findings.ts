import type { FindingIssue } from '#shared/board/finding';
import type { IntegrationCase } from '#shared/tests/records';
import { isFixedFinding } from './cases';

/** By case id. */
export type FindingIssues = Readonly<Record<string, FindingIssue>>;

/** The failed cases that count as such: those for which a ticket was opened. */
export const linkedNgCases = <Case extends Pick<IntegrationCase, 'caseId' | 'verdict'>>(
  cases: readonly Case[],
  findings: FindingIssues,
): Case[] => cases.filter(({ caseId, verdict }) => verdict === 'ng' && findings[caseId]);

/** The failed cases that may pass now: their tickets are done. */
export const fixedFindingCaseIds = (cases: readonly IntegrationCase[], findings: FindingIssues): string[] =>
  linkedNgCases(cases, findings).flatMap(({ caseId }) => {
    const finding = findings[caseId];
    return finding && isFixedFinding(finding) ? [caseId] : [];
  });
