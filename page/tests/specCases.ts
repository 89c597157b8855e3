import type { IntegrationCase } from '#shared/tests/records';

/** A case as a spec document's table lists it. */
export interface SpecCase {
  no: string;
  title: string;
  /** Its other cells, each with the heading of its column. */
  fields: { label: string; value: string }[];
}

const INVENTORY = /<!-- BEGIN INVENTORY[\s\S]*?<!-- END INVENTORY -->/g;
const TITLE = /テスト項目|検索項目/;
const ALIGNMENT = /^:?--/;
/** Such as "3-2" or "S3-10"; a plain number counts something else. */
const CASE_NO = /^(?=.*-)[A-Za-z0-9][A-Za-z0-9-]{0,9}$/;

const cellsOf = (row: string) =>
  row
    .replace(/^\||\|$/g, '')
    .split('|')
    .map((cell) => cell.trim());

/** The cases in the tables of a spec, in the order of the document. */
export function parseSpecCases(markdown: string): SpecCase[] {
  const cases: SpecCase[] = [];
  /** The headings of the table of cases that the lines belong to. */
  let headings: string[] | null = null;
  for (const line of markdown.replace(INVENTORY, '').split('\n')) {
    const row = line.trim();
    if (!row.startsWith('|')) {
      headings = null;
      continue;
    }
    const cells = cellsOf(row);
    const [first = '', ...others] = cells;
    if (first === 'No' && others.some((cell) => TITLE.test(cell))) {
      headings = cells;
      continue;
    }
    if (!headings || ALIGNMENT.test(first)) continue;
    const no = first.replace(/\s/g, '');
    const titleColumn = headings.findIndex((heading, column) => column > 0 && TITLE.test(heading));
    const title = cells[titleColumn];
    if (!CASE_NO.test(no) || !title) continue;
    const fields = cells.flatMap((value, column) => {
      const label = headings?.[column];
      return column > 0 && column !== titleColumn && label && value ? [{ label, value }] : [];
    });
    cases.push({ no, title, fields });
  }
  return cases;
}

/** Results name a case with its unit, perhaps with more; a spec by its number alone. */
export const caseNoOf = (caseId: string): string => caseId.slice(caseId.lastIndexOf(':') + 1);

/** The cases of the spec that are none of the others. */
export function specCasesBeyond(specCases: readonly SpecCase[], known: readonly { caseId: string }[]): SpecCase[] {
  const numbers = new Set(known.map(({ caseId }) => caseNoOf(caseId)));
  return specCases.filter(({ no }) => !numbers.has(no));
}

/** The cases that nothing has decided. */
export const pendingSpecCases = (
  specCases: readonly SpecCase[],
  judged: readonly Pick<IntegrationCase, 'caseId' | 'verdict'>[],
): SpecCase[] =>
  specCasesBeyond(
    specCases,
    judged.filter(({ verdict }) => verdict !== 'unknown'),
  );
