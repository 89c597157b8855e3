import type { BoardIssue } from '#shared/board/board';
import { isIntegrationNgIssue } from '#shared/board/finding';

/** The text that the test centre gives the ticket of a finding: what was observed, and in which cases. */

export interface NgTicketCase {
  /** A unit id, a colon and a case id. */
  caseKey: string;
  unitId: string;
  caseId: string;
  /** Empty when the ticket gives none. */
  name: string;
  /** The document that describes the case. */
  specPath: string | null;
}

export interface NgTicket {
  unitId: string;
  /** All of the same unit, and at least one. */
  cases: readonly [NgTicketCase, ...NgTicketCase[]];
  observed: string[];
}

const CASE_KEY_PATTERN = /^([a-z0-9-]+):(\S+)$/;
const CASE_HEADING_PATTERN = /^#{3,4}\s+(\S+)\s*(.*)$/;
const SPEC_PATH_PATTERN = /^仕様書:\s*`?([^`\s(]+)/;

function sectionLines(lines: readonly string[], name: string): readonly string[] {
  const headings = lines.flatMap((line, index) => (/^##\s/.test(line) ? [index] : []));
  const start = headings.find((index) => lines[index]?.replace(/^##\s+/, '').startsWith(name));
  return start === undefined ? [] : lines.slice(start + 1, headings.find((index) => index > start) ?? lines.length);
}

const bulletOf = (line: string): string | undefined => /^[-*]\s+(.+)$/.exec(line)?.[1];
const bulletsOf = (lines: readonly string[]) => lines.flatMap((line) => bulletOf(line) ?? []);

function toCase(caseKey: string, name = ''): NgTicketCase | null {
  const [, unitId, caseId] = CASE_KEY_PATTERN.exec(caseKey) ?? [];
  return unitId && caseId ? { caseKey, unitId, caseId, name, specPath: null } : null;
}

/** A case has a heading, with its document in a bullet below, or is a bullet alone. */
function describedCases(lines: readonly string[]): NgTicketCase[] {
  const cases: NgTicketCase[] = [];
  let open: NgTicketCase | null = null;
  for (const line of lines) {
    if (/^#{3,4}\s/.test(line)) {
      const [, caseKey = '', name] = CASE_HEADING_PATTERN.exec(line) ?? [];
      open = toCase(caseKey, name);
      if (open) cases.push(open);
      continue;
    }
    const bullet = bulletOf(line) ?? '';
    if (open) {
      open.specPath = SPEC_PATH_PATTERN.exec(bullet)?.[1] ?? open.specPath;
    } else {
      const bare = toCase(bullet);
      if (bare) cases.push(bare);
    }
  }
  return cases;
}

/** Null for a text that names no case. */
export function parseNgTicket(description: string | null): NgTicket | null {
  const lines = (description ?? '').split('\n').map((line) => line.trim());
  const named = [
    ...describedCases(sectionLines(lines, 'テストケース')),
    ...bulletsOf(sectionLines(lines, '対象ケース')).flatMap((bullet) => toCase(bullet) ?? []),
  ];
  const [first] = named;
  if (!first) return null;
  const { unitId } = first;
  const others = named.filter(
    (entry, index) =>
      index > 0 && entry.unitId === unitId && named.findIndex(({ caseKey }) => caseKey === entry.caseKey) === index,
  );
  return { unitId, cases: [first, ...others], observed: bulletsOf(sectionLines(lines, '検出内容')) };
}

/** What the ticket says when it is one of a finding. */
export const ngTicketOf = (issue: Pick<BoardIssue, 'labels'>, description: string | null): NgTicket | null =>
  isIntegrationNgIssue(issue) ? parseNgTicket(description) : null;
