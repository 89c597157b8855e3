import { resultOf, trimmedText, z } from '../lib/schema';

/** A way of speaking of one of the engine's speakers. */
export const voicevoxStyleSchema = z.object({
  id: z.int().min(0),
  speaker: z.string(),
  style: z.string(),
});
export type VoicevoxStyle = z.infer<typeof voicevoxStyleSchema>;

/** Whether the speech engine can be used, from which folder, and with which voice. */
export const voicevoxStatusSchema = z.discriminatedUnion('ok', [
  z.object({
    ok: z.literal(true),
    directory: z.string(),
    version: z.string(),
    styles: z.array(voicevoxStyleSchema),
    styleId: z.int().min(0),
  }),
  z.object({ ok: z.literal(false), directory: z.string(), error: z.string() }),
]);
export type VoicevoxStatus = z.infer<typeof voicevoxStatusSchema>;

export const voicevoxStyleInputSchema = z.object({ styleId: z.int().min(0) });
export type VoicevoxStyleInput = z.infer<typeof voicevoxStyleInputSchema>;

export const voicevoxSynthesizeInputSchema = z.object({ text: trimmedText(1, 500) });
export type VoicevoxSynthesizeInput = z.infer<typeof voicevoxSynthesizeInputSchema>;

/** The bridge carries text, so the bytes of the WAV file cross it as Base64. */
const bytesAsBase64 = z.string().transform((text) => Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0)));

export const voicevoxSynthesizeResultSchema = resultOf({ wav: bytesAsBase64 });
