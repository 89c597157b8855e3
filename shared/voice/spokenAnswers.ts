import { resultOf, trimmedText, z } from '../lib/schema';

const SPOKEN_QUESTION_MAX = 4000;

/** A question whose answer is heard rather than read. */
export const voiceAskInputSchema = z.object({
  /** With the caller's own instructions. */
  question: trimmedText(1, SPOKEN_QUESTION_MAX),
  /** Null: the project chosen in the settings. */
  teamName: z.string().nullable(),
  /** What the answer may rest on, such as a list of tickets. */
  ticketContext: z.string().max(60_000).nullable(),
  /** Asks for an answer sentence by sentence. Each one carries this text. */
  requestId: z.string().min(1).max(100).optional(),
  /** The question as it was spoken. */
  rawQuestion: trimmedText(1, SPOKEN_QUESTION_MAX).optional(),
});
export type VoiceAskInput = z.input<typeof voiceAskInputSchema>;

export const voiceAskResultSchema = resultOf({
  answer: z.string(),
  teamName: z.string(),
  /** "fast": its sentences have arrived already. */
  source: z.enum(['fast', 'deep']).default('deep'),
});

export const voiceAnswerSentenceSchema = z.object({ requestId: z.string(), sentence: z.string() });
