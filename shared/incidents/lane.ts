import { failedResultSchema, simpleResultSchema, trimmedText, z } from '../lib/schema';
import { incidentSeveritySchema } from './incidentLabels';

/** The lane in which agents mend an incident at once, past the queue of ordinary tickets. */

export const incidentPrepareInputSchema = z.object({ teamName: trimmedText(1, Infinity) });
export type IncidentPrepareInput = z.infer<typeof incidentPrepareInputSchema>;

export const incidentStartInputSchema = z.object({
  teamName: trimmedText(1, Infinity),
  issueId: z.string().min(1),
  identifier: z.string().regex(/^[A-Za-z]+-\d+$/),
  title: trimmedText(1, 500),
  description: z.string().max(50_000),
  severity: incidentSeveritySchema,
});
export type IncidentStartInput = z.infer<typeof incidentStartInputSchema>;

export const incidentTicketInputSchema = z.object({
  teamName: trimmedText(1, 50),
  title: trimmedText(1, 500, { short: 'チケットの題名を入力してください' }),
  /** Markdown. */
  body: z.string().max(50_000),
  severity: incidentSeveritySchema,
});
export type IncidentTicketInput = z.infer<typeof incidentTicketInputSchema>;

/** Nobody knows whether the lane runs: starting it again might have two agents mend the same thing. */
const uncertain = z.boolean().default(false);

export const incidentPrepareResultSchema = simpleResultSchema;
export const incidentStartResultSchema = z.discriminatedUnion('ok', [
  z.object({ ok: z.literal(true) }),
  failedResultSchema.extend({ uncertain }),
]);
export type IncidentStartResult = z.infer<typeof incidentStartResultSchema>;

export const createdIncidentSchema = z.object({
  issueId: z.string(),
  identifier: z.string(),
  url: z.string(),
  incidentStarted: z.boolean(),
  /** Why the lane did not start. */
  warning: z.string().nullable(),
  uncertain,
});
export type CreatedIncident = z.infer<typeof createdIncidentSchema>;

export const incidentTicketResultSchema = z.discriminatedUnion('ok', [
  createdIncidentSchema.extend({ ok: z.literal(true) }),
  failedResultSchema,
]);

export const UNCERTAIN_START =
  '障害対応を開始できたか確認できません。二重に起動しないよう、ボードでチケットの動きを確認してください';
