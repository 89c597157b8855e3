/*
 * Describes both halves of an import that runs in two calls. A preview takes a meeting's address
 * and day and answers with drafts and a token; a creation sends that token back with the selected
 * drafts, each now carrying a destination. Inputs are told apart by `operation`, successful
 * answers by `phase`. The draft schema is shared by both calls, so a draft that is changed in
 * between must still satisfy its limits.
 */
import { trimmedText, z } from '../lib/schema';

/** How the to-dos of a meeting become tickets: the platform reads the meeting, people choose, the platform creates. */

const MEET_HOST = 'meet.google.com';
const DOCS_HOST = 'docs.google.com';
export const MEETING_SOURCE_URL_MESSAGE = `${MEET_HOST}の参加URL、または${DOCS_HOST}の会議メモ(ドキュメント)URLを入力してください`;
export const MEETING_SOURCE_EXAMPLE = `https://${MEET_HOST}/abc-defg-hij または https://${DOCS_HOST}/document/d/…`;

/**
 * Both patterns are anchored and see only the path, so a query does not matter to them. The
 * document pattern also takes an account part and a tail: /document/u/0/d/abc/edit matches.
 * `longest` limits the whole address, query included.
 */
const SOURCES = [
  { host: MEET_HOST, path: /^\/[a-z]{3}-[a-z]{4}-[a-z]{3}\/?$/, longest: 200 },
  { host: DOCS_HOST, path: /^\/document\/(?:u\/\d+\/)?d\/([\w-]+)(?:\/.*)?$/, longest: 400 },
];

function isMeetingSource(text: string): boolean {
  // The URL constructor throws on text that is no address; this turns such input into an ordinary
  // validation message.
  if (!URL.canParse(text)) return false;
  const { protocol, hostname, pathname } = new URL(text);
  // The host must be equal, not merely end alike, so a subdomain does not pass.
  return SOURCES.some(
    ({ host, path, longest }) =>
      protocol === 'https:' && hostname === host && path.test(pathname) && text.length <= longest,
  );
}

/** Where a meeting was held, or where its notes stand. */
export const meetingSourceUrlSchema = z
  .string(MEETING_SOURCE_URL_MESSAGE)
  .trim()
  .refine(isMeetingSource, MEETING_SOURCE_URL_MESSAGE);

/**
 * Checks the shape alone, not the calendar: 2025-02-31 passes.
 */
const dateText = /^\d{4}-\d{2}-\d{2}$/;
export const meetingDateSchema = z.string('会議日を選択してください').regex(dateText, '会議日を選択してください');

/** The projects that take tickets from meetings, by the platform's names for them. */
export const meetingDestinationKeySchema = z.enum(['PELORIN', 'QTM', 'FENDRAL']);
export type MeetingDestinationKey = z.infer<typeof meetingDestinationKeySchema>;

export const meetingActionDraftSchema = z.object({
  id: z.string().regex(/^meet-preview-[0-9a-f]{32}$/),
  /** The transcript or the notes that it was read from. */
  transcriptName: z.string().regex(/^(conferenceRecords\/[\w-]+\/transcripts\/[\w-]+|documents\/[\w-]+)$/),
  suggestedDestinationKey: z.enum([...meetingDestinationKeySchema.options, 'UNKNOWN']),
  title: trimmedText(1, 200),
  description: trimmedText(1, 5000),
  /** As the meeting named them; not a member. */
  assigneeName: trimmedText(1, Infinity).nullable(),
  dueDate: z.string().regex(dateText).nullable(),
  /** What was said. */
  evidence: trimmedText(1, 1000),
  confidence: z.number().min(0).max(1),
});
export type MeetingActionDraft = z.infer<typeof meetingActionDraftSchema>;

/**
 * The suggestion may be UNKNOWN, but `destinationKey` may not, so a draft without a usable
 * suggestion needs a choice before it can be sent. The suggestion itself stays in the selection
 * beside that choice.
 */
export const meetingActionSelectionSchema = meetingActionDraftSchema.extend({
  destinationKey: meetingDestinationKeySchema,
});
export type MeetingActionSelection = z.infer<typeof meetingActionSelectionSchema>;

const MAX_ACTIONS = 30;
const previewToken = trimmedText(1, 4096);
const meetingSpaceName = z.string().regex(/^(spaces\/[\w-]+|documents\/[\w-]+)$/);

export const meetingPreviewInputSchema = z.object({
  operation: z.literal('preview'),
  meetingUrl: meetingSourceUrlSchema,
  meetingDate: meetingDateSchema,
});

/**
 * At least one action is required here, whereas a preview may come back with none. The upper limit
 * is shared, so a full preview can be sent in one call.
 */
export const meetingCreateInputSchema = z.object({
  operation: z.literal('create'),
  previewToken,
  meetingUrl: meetingSourceUrlSchema,
  meetingDate: meetingDateSchema,
  meetingSpaceName,
  actions: z.array(meetingActionSelectionSchema).min(1).max(MAX_ACTIONS),
});

export const meetingImportInputSchema = z.discriminatedUnion('operation', [
  meetingPreviewInputSchema,
  meetingCreateInputSchema,
]);
export type MeetingImportInput = z.infer<typeof meetingImportInputSchema>;

export const meetingPreviewResultSchema = z.object({
  success: z.literal(true),
  phase: z.literal('preview'),
  /** Ties the creation to what was shown. */
  previewToken,
  sourceKind: z.enum(['meet', 'document']).default('meet'),
  meetingUrl: meetingSourceUrlSchema,
  meetingDate: z.string(),
  meetingSpaceName,
  conferenceStartTime: z.iso.datetime().nullable(),
  conferenceEndTime: z.iso.datetime().nullable(),
  transcriptCount: z.int().min(0),
  availableDestinations: z.array(z.object({ key: meetingDestinationKeySchema, name: trimmedText(1, Infinity) })).min(1),
  actions: z.array(meetingActionDraftSchema).max(MAX_ACTIONS),
  skippedActionCount: z.int().min(0),
});
export type MeetingPreview = z.infer<typeof meetingPreviewResultSchema>;

export const meetingCreateResultSchema = z.object({
  success: z.literal(true),
  phase: z.literal('create'),
  issues: z.array(z.object({ id: z.string().min(1), identifier: z.string().min(1), url: z.url() })),
});
export type MeetingCreation = z.infer<typeof meetingCreateResultSchema>;

/**
 * `success: true` stands in two members, so that field alone cannot pick one, and a plain union is
 * used. After checking `success`, callers still have to look at `phase`. A failure without
 * `uncertain` reads as false.
 */
export const meetingImportResultSchema = z.union([
  meetingPreviewResultSchema,
  meetingCreateResultSchema,
  z.object({
    success: z.literal(false),
    error: z.string(),
    /** Nobody knows whether the tickets were created: asking again might create them twice. */
    uncertain: z.boolean().default(false),
  }),
]);
export type MeetingImportResult = z.infer<typeof meetingImportResultSchema>;
