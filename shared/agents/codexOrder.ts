import { resultOf, z } from '../lib/schema';
import { CODEX_SLOTS, codexSlotSchema } from './accounts';

/** The order in which the automation turns to the Codex accounts, one for all members. */
export const codexAccountOrderSchema = z.object({
  provider: z.literal('codex'),
  slots: z.array(z.string()),
  updatedAt: z.string(),
  updatedBy: z.string(),
});
export type CodexAccountOrder = z.infer<typeof codexAccountOrderSchema>;
export const codexOrderResultSchema = resultOf({ order: codexAccountOrderSchema.nullable() });

export const codexOrderSaveInputSchema = z.object({
  slots: z
    .array(codexSlotSchema)
    .length(CODEX_SLOTS.length, 'Codex枠は4件すべてを並べてください')
    .refine((slots) => new Set(slots).size === slots.length, 'Codex枠が重複しています'),
  /** The order that the change was made from; another one by now means that somebody was faster. */
  expectedUpdatedAt: z.string().nullable().default(null),
});
export type CodexOrderSaveInput = z.input<typeof codexOrderSaveInputSchema>;

export const CODEX_ORDER_CONFLICT = '別のユーザーが先に並び替えました。最新の順序を読み込みました';
