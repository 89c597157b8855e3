import { parseJson } from '../lib/json';
import { resultOf, trimmedText, z } from '../lib/schema';
import { qaEnvironmentSchema } from '../voice/environments';
import { QA_MAX_IMAGES } from '../voice/questions';
import { incidentSeveritySchema } from './incidentLabels';

export const INCIDENT_REPORT_MAX = 4000;

export const incidentInvestigateInputSchema = z.object({
  teamName: trimmedText(1, 50, { short: 'プロジェクトを選んでください' }),
  /** What happened, in the words of whoever noticed. */
  report: trimmedText(1, INCIDENT_REPORT_MAX, { short: '障害の内容を入力してください' }),
  /** Pictures that the ticket server already keeps. */
  imageUrls: z.array(z.url()).max(QA_MAX_IMAGES, `画像は${QA_MAX_IMAGES}枚までです`).default([]),
  /** Null: the code alone is looked at. */
  environment: qaEnvironmentSchema.nullable().default(null),
});
export type IncidentInvestigateInput = z.input<typeof incidentInvestigateInputSchema>;
export type IncidentReport = z.output<typeof incidentInvestigateInputSchema>;

/** The ticket that an investigation proposes. */
export const incidentAnalysisSchema = z.object({
  title: trimmedText(1, 200),
  severity: incidentSeveritySchema,
  summary: trimmedText(0, 2000).default(''),
});
export type IncidentAnalysis = z.infer<typeof incidentAnalysisSchema>;

export const incidentInvestigateResultSchema = resultOf({
  /** Markdown, without the proposed ticket. */
  answer: z.string(),
  /** Null: the answer proposes none that can be read. */
  analysis: incidentAnalysisSchema.nullable(),
});

/** Marks the block of an answer that holds the proposed ticket. */
export const INCIDENT_TICKET_FENCE = 'incident-ticket';

const TICKET_BLOCK = new RegExp(`\`\`\`${INCIDENT_TICKET_FENCE}[^\\S\\n]*\\n(.*?)\\n\`\`\``, 's');
/** Some answers end with the ticket as plain JSON instead. */
const LAST_JSON_BLOCK = /(?:^|\n)```json[^\S\n]*\n((?:(?!\n```).)*)\n```$/s;

export function parseIncidentAnalysis(answer: string): IncidentAnalysis | null {
  const block = TICKET_BLOCK.exec(answer) ?? LAST_JSON_BLOCK.exec(answer.trimEnd());
  return incidentAnalysisSchema.safeParse(parseJson(block?.[1] ?? '')).data ?? null;
}

/** The answer as people read it. */
export const stripIncidentTicketBlock = (answer: string): string =>
  answer.replace(TICKET_BLOCK, '').trimEnd().replace(LAST_JSON_BLOCK, '').trim();
