/*
 * Runs each sample answer through both the parser and the stripper, since the two must agree on
 * which block is the ticket. A last test covers the length limits of a report.
 */
import { expect, test } from 'vitest';
import { incidentInvestigateInputSchema, parseIncidentAnalysis, stripIncidentTicketBlock } from './investigation';

const fenced = (info: string, body: unknown) => `\`\`\`${info}\n${JSON.stringify(body)}\n\`\`\``;
const ticket = { title: '確定できない', severity: 'P0', summary: '空の明細' };
const code = fenced('json', { setting: true });

// A marked block counts anywhere, a plain JSON block only at the very end. A marked block whose
// ticket is refused, such as one with a title of 201 characters, still disappears from the text.
test.each([
  ['in the middle', `前\n${fenced('incident-ticket', ticket)}\n後`, ticket, '前\n\n後'],
  ['as plain JSON at the end', `前\n${fenced('json', ticket)}\n`, ticket, '前'],
  [
    'after another JSON block',
    `${code}\n続き\n${fenced('json', { title: ' 題名 ', severity: 'P1' })}`,
    { title: '題名', severity: 'P1', summary: '' },
    `${code}\n続き`,
  ],
  ['with an unknown severity', `前\n${fenced('incident-ticket', { ...ticket, severity: 'P2' })}`, null, '前'],
  ['with a long title', fenced('incident-ticket', { ...ticket, title: 'あ'.repeat(201) }), null, ''],
  ['that is no JSON', '前\n```incident-ticket\n{"title":\n```', null, '前'],
  ['nowhere', `${code}\n後`, null, `${code}\n後`],
])('the proposed ticket %s', (_where, answer, analysis, text) => {
  expect(parseIncidentAnalysis(answer)).toEqual(analysis);
  expect(stripIncidentTicketBlock(answer)).toBe(text);
});

test('blanks around a report do not count towards its length', () => {
  const accepts = (report: string) => incidentInvestigateInputSchema.safeParse({ teamName: 'qtm', report }).success;
  // The first report is 4002 characters long but 4000 once trimmed. The last consists of blanks
  // alone, a full-width one among them, and is empty after trimming.
  expect([` ${'あ'.repeat(4000)}\n`, 'あ'.repeat(4001), '　 '].map(accepts)).toEqual([true, false, false]);
});
