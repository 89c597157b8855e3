import type { IssueComment } from '#shared/board/issue';

/** A fault that reviews keep finding in the same place: trying again does not help. */
export interface RecurringFinding {
  /** A workflow cannot be mended from inside a ticket at all. */
  kind: 'workflow' | 'general';
  /** How many reviews name the file. */
  rounds: number;
  file: string;
}

const REVIEW_MARKER = /レビュー(結果|指摘)/;
/** It begins where a word does: a long text without a break would otherwise be searched from each of its letters. */
const PATH = /(?<![\w-])(?:\.?[\w-]+\/)+[\w.-]+\.[A-Za-z0-9]+/g;
const WORKFLOW_FOLDER = '.github/workflows/';
const THRESHOLD = 2;

export function detectRecurringFinding(comments: readonly Pick<IssueComment, 'body'>[]): RecurringFinding | null {
  const rounds = new Map<string, number>();
  for (const { body } of comments) {
    if (!REVIEW_MARKER.test(body)) continue;
    for (const file of new Set(body.match(PATH))) rounds.set(file, (rounds.get(file) ?? 0) + 1);
  }
  const [worst] = [...rounds]
    .filter(([, count]) => count >= THRESHOLD)
    .map(([file, count]): RecurringFinding => {
      return { kind: file.includes(WORKFLOW_FOLDER) ? 'workflow' : 'general', rounds: count, file };
    })
    .toSorted((a, b) => Number(b.kind === 'workflow') - Number(a.kind === 'workflow') || b.rounds - a.rounds);
  return worst ?? null;
}
