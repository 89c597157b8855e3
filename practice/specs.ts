import { specCasesOf, type TestCase, type TestUnit } from './sampleTests';

/** The spec documents that lie in the products' repositories. They say what the cases say now. */

const FOLDER = 'docs/spec';

const isFolder = (unit: TestUnit) => Object.keys(unit.documents).length > 1;

/** The path of a unit's spec: a document, or a folder of them. */
export function specPathOf(unit: TestUnit): string | null {
  const [document] = Object.keys(unit.documents);
  if (!document) return null;
  return isFolder(unit) ? `${FOLDER}/${unit.id}` : `${FOLDER}/${document}`;
}

const documentPath = (unit: TestUnit, document: string) =>
  isFolder(unit) ? `${FOLDER}/${unit.id}/${document}` : `${FOLDER}/${document}`;

const row = (cells: readonly string[]) => `| ${cells.join(' | ')} |`;

const text = (unit: TestUnit, document: string, cases: readonly TestCase[]) =>
  [
    `# ${isFolder(unit) ? document.replace(/^\d+-|\.md$/g, '') : unit.name}の結合テスト仕様書`,
    '',
    `${unit.description}。対象の画面は \`${unit.route}\` です。`,
    '',
    row(['No', 'テスト項目', '手順', '期待結果']),
    row(['---', '---', '---', '---']),
    ...cases.map(({ id, name, steps, expected }) => row([id, name, steps, expected])),
    '',
  ].join('\n');

/** All spec documents of a product, by path. */
export const specDocuments = (units: readonly TestUnit[]): Map<string, string> =>
  new Map(
    units.flatMap((unit) =>
      Object.entries(unit.documents).map(
        ([document, cases]) => [documentPath(unit, document), text(unit, document, cases)] as const,
      ),
    ),
  );

/** The document that lists a case; null for what the tester checks of its own accord. */
export function documentOf(unit: TestUnit, { id }: TestCase): string | null {
  const document = Object.entries(unit.documents).find(([, cases]) => cases.some((entry) => entry.id === id))?.[0];
  return document ? documentPath(unit, document) : null;
}

/** From now on the spec expects what was observed. */
export function correctSpec(unit: TestUnit, caseId: string, observed: readonly string[]): void {
  const corrected = specCasesOf(unit).find(({ id }) => id === caseId);
  if (!corrected) return;
  const seen = observed.find((line) => line.startsWith('実測値')) ?? observed[0];
  corrected.expected = seen?.replace(/^実測値\s*[:：]\s*/, '') ?? corrected.expected;
  corrected.trouble = null;
}
