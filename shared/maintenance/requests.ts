import { resultOf, trimmedText, z } from '../lib/schema';
import { documentDataSchema } from './documents';
import {
  confirmationSchema,
  dataMaintenanceEnvironmentSchema,
  PURPOSE_MAX,
  purposeSchema,
  recordFields,
  TITLE_MAX,
  teamNameSchema,
  titleSchema,
} from './environments';
import { dataOperationSchema, dataOperationsSchema, operationKindSchema } from './operations';

/** Requests to change documents: the platform previews them, applies them and can take them back. */

export const ASSISTANT_INSTRUCTION_MAX = 2000;
export const ASSISTANT_ANSWER_MAX = 200_000;

/** What was asked of the AI and what it answered, kept with a request that began as its draft. */
export const dataMaintenanceAssistantSchema = z.object({
  instruction: trimmedText(1, ASSISTANT_INSTRUCTION_MAX),
  answer: z.string().max(ASSISTANT_ANSWER_MAX),
});

/** An AI's draft before its operations are looked at one by one: one bad operation must not spoil the rest. */
export const looseDraftSchema = z.object({
  title: trimmedText(1, TITLE_MAX).optional(),
  summary: trimmedText(0, PURPOSE_MAX).optional(),
  operations: z.array(z.unknown()).optional(),
});

export const previewEntrySchema = z.object({
  path: z.string(),
  op: operationKindSchema,
  /** The document as it was read, to which a rollback returns. */
  before: z.object({ exists: z.boolean(), data: documentDataSchema.nullable(), updateTime: z.string().nullable() }),
  after: documentDataSchema.nullable(),
  changedFields: z.array(z.string()).default([]),
});
export type PreviewEntry = z.infer<typeof previewEntrySchema>;

export const previewSchema = z.object({
  generatedAt: z.string(),
  applicable: z.boolean(),
  /** What prevents applying. */
  problems: z.array(z.string()).default([]),
  entries: z.array(previewEntrySchema),
});
export type RequestPreview = z.infer<typeof previewSchema>;

export const requestStatusSchema = z.enum(['previewed', 'applied', 'failed', 'rolled_back']);
export type RequestStatus = z.infer<typeof requestStatusSchema>;

export const dataMaintenanceRequestSchema = z.object({
  ...recordFields,
  environment: dataMaintenanceEnvironmentSchema,
  purpose: z.string().default(''),
  assistant: dataMaintenanceAssistantSchema.nullable().default(null),
  operations: z.array(dataOperationSchema),
  preview: previewSchema,
  status: requestStatusSchema,
  result: z.object({ commitTime: z.string(), writeCount: z.number() }).nullable(),
  rollback: z.object({ at: z.string(), by: z.string(), byName: z.string(), commitTime: z.string() }).nullable(),
});
export type DataMaintenanceRequest = z.infer<typeof dataMaintenanceRequestSchema>;

export const createRequestInputSchema = z.object({
  teamName: teamNameSchema,
  environment: dataMaintenanceEnvironmentSchema,
  title: titleSchema,
  purpose: purposeSchema,
  operations: dataOperationsSchema,
  /** A ticket keeps what was asked and who approved it. */
  createTicket: z.boolean().default(true),
  assistant: dataMaintenanceAssistantSchema.nullable().default(null),
});
export type CreateRequestInput = z.infer<typeof createRequestInputSchema>;
/** As callers may give it, without what has a default. */
export type NewRequestInput = z.input<typeof createRequestInputSchema>;

export const requestActionInputSchema = z.object({
  teamName: teamNameSchema,
  requestId: z.uuid(),
  confirmation: confirmationSchema,
});
export type RequestActionInput = z.input<typeof requestActionInputSchema>;

export const requestsResultSchema = resultOf({ requests: z.array(dataMaintenanceRequestSchema) });
/** The warning tells that the request went well but its ticket could not be kept up to date. */
export const requestResultSchema = resultOf({
  request: dataMaintenanceRequestSchema,
  warning: z.string().nullable().default(null),
});
export type RequestResult = z.infer<typeof requestResultSchema>;
