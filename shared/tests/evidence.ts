import { resultOf, z } from '../lib/schema';
import { testProjectSchema } from './records';

/** What is known about one case: its definition, its verdict, and the files that its runs left behind. */

/** People drop a saved trace there to replay it step by step. */
export const PLAYWRIGHT_TRACE_VIEWER_URL = 'https://trace.playwright.dev/';

export const caseEvidenceInputSchema = z.object({
  /** A unit id, a colon and a case id; for ticket tests the ticket's identifier. */
  caseKey: z.string().min(1).max(200),
  teamName: testProjectSchema,
});
export type CaseEvidenceInput = z.input<typeof caseEvidenceInputSchema>;

export const caseEvidenceItemSchema = z.object({
  /** Given back to fetch the file. */
  key: z.string().min(1),
  kind: z.enum(['screenshot', 'log', 'trace', 'video']),
  fileName: z.string(),
  bytes: z.int().min(0),
  runId: z.string(),
  campaignId: z.string(),
  uploadedAt: z.string(),
});
export type CaseEvidenceItem = z.infer<typeof caseEvidenceItemSchema>;

/** Items of the newest run come first. */
export const caseEvidenceSchema = z.object({
  caseKey: z.string().min(1),
  items: z.array(caseEvidenceItemSchema),
});
export type CaseEvidence = z.infer<typeof caseEvidenceSchema>;
export const caseEvidenceResultSchema = resultOf({ evidence: caseEvidenceSchema });

export const caseDetailSchema = z.object({
  caseKey: z.string().min(1),
  unitId: z.string(),
  caseId: z.string(),
  name: z.string(),
  specText: z.string().nullable(),
  sourceFile: z.string().nullable(),
  specUrl: z.string().nullable(),
  /** How the ledger has the case now. */
  current: z
    .object({
      verdict: z.string(),
      notes: z.array(z.string()),
      lastJudgedAt: z.string().nullable(),
      issueIdentifier: z.string().nullable(),
    })
    .nullable(),
});
export type CaseDetail = z.infer<typeof caseDetailSchema>;
/** Null for a case that the platform does not know. */
export const caseDetailResultSchema = resultOf({ detail: caseDetailSchema.nullable() });

export const evidenceFileInputSchema = z.object({
  key: z.string().min(1).max(700),
  teamName: testProjectSchema,
});
export type EvidenceFileInput = z.input<typeof evidenceFileInputSchema>;
export const evidenceFileResultSchema = resultOf({ contentType: z.string(), base64: z.string() });
/** `saved` is false when the person changed their mind. */
export const saveEvidenceFileResultSchema = resultOf({ saved: z.boolean(), path: z.string().nullable() });

/** One step of a recorded browser session, in words. */
export const traceActionSchema = z.object({
  /** Seconds since the recording began. */
  at: z.number().min(0),
  kind: z.enum(['goto', 'fill', 'click', 'select', 'key', 'wait', 'error', 'http']),
  text: z.string(),
});
export type TraceAction = z.infer<typeof traceActionSchema>;
export const evidenceTraceResultSchema = resultOf({ actions: z.array(traceActionSchema) });
