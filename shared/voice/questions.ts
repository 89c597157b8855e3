import { resultOf, trimmedText, z } from '../lib/schema';
import { qaEnvironmentSchema } from './environments';

/** What people may type as one question. */
export const QUESTION_MAX = 4000;
/** What a question may grow to once the console has added to it. */
const QUESTION_HARD_MAX = 24_000;
export const QA_MAX_IMAGES = 3;

const HISTORY_TURNS = 6;
const QA_HISTORY_TURN_MAX_CHARS = 1500;

/** Something said earlier in the same conversation. */
export const qaHistoryTurnSchema = z.object({
  role: z.enum(['user', 'assistant']),
  text: z.string().max(QUESTION_HARD_MAX),
});
export type QaHistoryTurn = z.infer<typeof qaHistoryTurnSchema>;

export const askQuestionInputSchema = z.object({
  question: trimmedText(1, QUESTION_HARD_MAX, { short: '質問を入力してください' }),
  /** Oldest first. */
  history: z.array(qaHistoryTurnSchema).max(20).default([]),
  /** Pictures that the ticket server already keeps. */
  imageUrls: z.array(z.url()).max(QA_MAX_IMAGES, `画像は${QA_MAX_IMAGES}枚までです`).default([]),
  /** Whether the answer should know the project's newest tickets. */
  includeTicketContext: z.boolean().default(false),
  /** Null: the project chosen in the settings. */
  teamName: trimmedText(1, 50).nullable().default(null),
  /** Whose real data the question is about. Naming it grants no access. */
  environment: qaEnvironmentSchema.nullable().default(null),
  reportProgress: z.boolean().default(true),
  /** Whether a question for the items of one estimate may be answered from the data alone. */
  deterministicDataAnswer: z.boolean().default(true),
});
export type AskQuestionInput = z.input<typeof askQuestionInputSchema>;

export const qaAnswerResultSchema = resultOf({
  /** Markdown. */
  answer: z.string(),
  /** A caution about what the answer rests on. */
  pullWarning: z.string().nullable(),
});

/** How far a question has come, in this order. */
export const QA_STAGES = ['dispatch', 'queued', 'running', 'download'] as const;

export const qaProgressSchema = z.object({
  stage: z.enum(QA_STAGES),
  runUrl: z.string().nullable(),
  /** Where the question is worked on. */
  backend: z.enum(['github', 'cloudflare']).optional(),
});
export type QaProgress = z.infer<typeof qaProgressSchema>;

const shortened = (text: string, length: number) => (text.length > length ? `${text.slice(0, length)}…` : text);

/** As much of a conversation as its next question takes along. */
export const recentQaHistory = (turns: readonly QaHistoryTurn[]): QaHistoryTurn[] =>
  turns
    .map(({ role, text }) => ({ role, text: text.trim() }))
    .filter(({ text }) => text !== '')
    .slice(-HISTORY_TURNS)
    .map(({ role, text }) => ({ role, text: shortened(text, QA_HISTORY_TURN_MAX_CHARS) }));
