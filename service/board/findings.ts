import { FINDING_ISSUE_LABEL, type FindingIssue } from '#shared/board/finding';
import { projectKeyFor } from '#shared/core/registry';
import { parentLookupOf, toBoardIssue } from './boardRecords';
import { listAllTickets } from './ticketServer';

const FINDING_CASES_MARKER = '検出ケース';
const FINDING_SOURCE_MARKER = '結合テスト(Tavin Corvel)';
/** Written before the test centre had its present name. */
const LEGACY_FINDING_SOURCE_MARKERS = ['結合テスト(Quillmark)'];
const MAX_FINDING_ISSUES = 5000;

/** What a line says after a marker, or null when it lacks the marker. */
function textAfter(line: string, marker: string): string | null {
  const start = line.indexOf(marker);
  return start < 0 ? null : line.slice(start + marker.length).replace(/^\s*[:：]\s*/, '');
}

/** What stands before the last "/" says where the cases come from. */
const withoutSource = (text: string) => text.slice(text.lastIndexOf('/') + 1).trim();

function listedCases(line: string): string[] {
  const text = textAfter(line, FINDING_CASES_MARKER);
  if (text === null) return [];
  const withoutNote = text.split(/[(（]/, 1)[0] ?? '';
  const ids = withoutSource(withoutNote)
    .split(/[,、]/)
    .map((id) => id.trim())
    .filter(Boolean);
  return [...new Set(ids)];
}

function sourceCase(line: string): string {
  for (const marker of [FINDING_SOURCE_MARKER, ...LEGACY_FINDING_SOURCE_MARKERS]) {
    const text = textAfter(line, marker);
    if (text !== null) return withoutSource(text);
  }
  return '';
}

/** The test cases that a finding ticket names: in its line of cases, else in the line that names its source. */
export function parseFindingCaseIds(description: string | null | undefined): string[] {
  const lines = description?.split('\n') ?? [];
  for (const line of lines) {
    const ids = listedCases(line);
    if (ids.length > 0) return ids;
  }
  for (const line of lines) {
    const id = sourceCase(line);
    if (id) return [id];
  }
  return [];
}

export async function fetchFindingIssues(token: string, teamName: string): Promise<FindingIssue[]> {
  const tickets = await listAllTickets(
    token,
    projectKeyFor(teamName),
    { label: FINDING_ISSUE_LABEL, description: '1' },
    MAX_FINDING_ISSUES,
  );
  const parents = parentLookupOf(tickets);
  return tickets.flatMap((ticket) => {
    const issue = { ...toBoardIssue(ticket, parents), stateName: ticket.state.name, stateType: ticket.state.type };
    return parseFindingCaseIds(ticket.description).map((caseId) => ({ ...issue, caseId }));
  });
}
